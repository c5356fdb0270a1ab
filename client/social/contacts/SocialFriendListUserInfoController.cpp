/*
 * Shows another player and offers what fits his relation to us: chat, block and the end of the
 * friendship for a friend, or yes and no for somebody who asks. The reply is read into the user
 * first and the buttons get their clicks afterwards, so that a tap finds a real id. The same two
 * buttons serve both cases, with other pictures, places and clicks for a request.
 */
#include "social/contacts/SocialFriendListUserInfoController.h"

#include "engine/ui/Button.h"
#include "framework/JsonUtil.h"
#include "framework/StringUtil.h"
#include "ui/ConfirmController.h"
#include "ui/MainUtil.h"
#include "ui/PlayerProfile.h"
#include "ui/ShortText.h"
#include "ui/Texts.h"
#include "wire/friend2.h"
#include "wire/message2.h"
#include "wire/user2.h"

#include <utility>

namespace {

constexpr engine::Size AvatarSize{150, 150};
constexpr int TapPause = 1; // seconds
constexpr float Way = 170;  // from one button to the next

} // namespace

void SocialFriendListUserInfoController::onEnter() {
    ContactPanel::onEnter();
    if (!entry) return;
    // Both wait for the reply. The block button comes back in either case, the chat only when no
    // request is to be answered.
    reader->setNodeVisiable("btn_faxiaoxi", false);
    reader->setNodeVisiable("btn_block_msg", false);
    ui::setShortText(reader->find<engine::Label>("helloLabel"), entry->hello);
    refreshUserInfo();
}

void SocialFriendListUserInfoController::change(const char* command) {
    // Accepting and refusing share this flag, so after a tap on one a tap on the other does
    // nothing either.
    if (std::exchange(isChanging_, true)) return;
    call(command, std::to_string(user.id));
}

void SocialFriendListUserInfoController::refreshUserInfo() {
    load("/rest/user2/user/", {{user2::Place, "-1"}, {user2::Screen, "chat"}, {user2::Edition, "1"}},
         [this](const rapidjson::Document& reply) {
             constexpr int Friend = 0;
             // The list takes him for a friend but the hall gives another relation, so the entry
             // is out of date. Requests are not tested, as they are no friendships yet.
             if (entry->kind == message2::chat::OfPlayer && JsonUtil::getInt(reply, user2::Relation) != Friend)
                 onGone();
             user = ui::readPlayer(reply);
             ui::showPlayer(reader.get(), user, this, AvatarSize);
             if (auto* avatar = reader->find("avatar")) MainUtil::showUserMedals(avatar, reply);
             reader->setNodeVisiable("genderBoy", user.gender == 0);
             reader->setNodeVisiable("btn_block_msg", true);
             // btn_delete_friend accepts and btn_block_msg refuses when he is asking; otherwise
             // they do what their names say.
             entry->kind == friend2::IsAsking ? offerAnswer() : offerFriendship();
         });
}

void SocialFriendListUserInfoController::offerFriendship() {
    reader->setNodeVisiable("btn_faxiaoxi", true);
    offerChat("btn_faxiaoxi", message2::chat::OfPlayer);
    offerBlock("btn_block_msg");
    reader->addClickEventListener("btn_delete_friend", [this] { askToEndFriendship(); });
}

void SocialFriendListUserInfoController::askToEndFriendship() {
    const std::string question = qel::StringUtil::fill(ui::text("delete_friend_ask"), user.realName);
    // The panel may be another one by then: the contact list is made anew whenever something has changed.
    ConfirmController::confirm(question,
                               [id = std::to_string(user.id)](engine::Widget*) { call("deleteRelation", id); });
}

// The two buttons close up to where the chat would be offered, and stand in the middle.
void SocialFriendListUserInfoController::offerAnswer() {
    // Each button moves left by 170 and the box around them right by 85. Had three stood at -170,
    // 0 and 170, the last two would come to -170 and 0 in the box, and so to -85 and 85 on the
    // panel.
    if (auto* buttons = reader->find("buttons")) buttons->setPositionX(Way / 2);
    moveLeft("btn_delete_friend", "btn_accept_friend.png");
    moveLeft("btn_block_msg", "btn_refuse_friend.png");
    reader->addClickEventListener("btn_delete_friend", [this] { change("acceptFriend"); });
    reader->addClickEventListener("btn_block_msg", [this] { change("refuseFriend"); });
    // A panel that the player has opened himself needs no pause, because his finger was elsewhere
    // just before.
    if (!comesByItself) return;
    for (const char* button : {"btn_delete_friend", "btn_block_msg"}) // they stand where he has answered the last one
        reader->setBtnEnableDelay(button, TapPause);
}

void SocialFriendListUserInfoController::moveLeft(const char* name, const char* picture) {
    auto* button = reader->find<engine::Button>(name);
    if (!button) return;
    button->setNormalPicture(picture, engine::PictureSource::Frame);
    // The step counts from where the button stands now, so each call moves it on by another 170.
    button->setPositionX(button->position().x - Way);
}
