/*
 * Fills the panel of a group from the hall's reply and carries out the player's wish to leave or
 * dissolve it. Each reply sets the texts first and then the buttons; the way to leave comes before
 * the placing of the block button, which looks at whether the other is visible. Ending goes
 * through a static method that knows only the group's id, so it does not need the panel that
 * asked. Whatever the hall says, the contact list hears of it through refreshList_callback.
 */
#include "social/contacts/SocialFriendListGroupInfoController.h"

#include "engine/ui/Button.h"
#include "framework/JsonUtil.h"
#include "framework/StringUtil.h"
#include "session/UserManager.h"
#include "session/services/ServiceCall.h"
#include "ui/ConfirmController.h"
#include "ui/MessageController.h"
#include "ui/ShortText.h"
#include "ui/Texts.h"
#include "wire/group2.h"
#include "wire/message2.h"

#include <utility>

using qel::StringUtil;

void SocialFriendListGroupInfoController::onEnter() {
    ContactPanel::onEnter();
    if (!entry) return;
    // Who owns the group is known only from the reply, so renaming stays hidden until then.
    reader->setNodeVisiable("btn_rename", false);
    refreshRoomInfo();
}

void SocialFriendListGroupInfoController::refreshRoomInfo() {
    load("/rest/group2/Group/", {}, [this](const rapidjson::Document& reply) {
        ui::setShortText(reader->find<engine::Label>("title"), JsonUtil::getString(reply, group2::Name));
        ui::setShortText(reader->find<engine::Label>("detail"), JsonUtil::getString(reply, group2::Detail));
        // This has to run before placeBlock(), which reads the visibility that is set here for
        // btn_leave.
        offerLeaving(JsonUtil::getInt(reply, group2::Owner) == UserManager::getInstance()->getUser()->id);
        offerChat("btn_send", message2::chat::OfGroup);
        offerBlock("btn_block");
        // Only a plain false in the reply takes the chat away; any other value leaves it there.
        placeBlock(!JsonUtil::getValue(reply, group2::CanChat).IsFalse());
    });
}

void SocialFriendListGroupInfoController::offerLeaving(bool isOwner) {
    // The bound itself still belongs to the hall's own groups: an id equal to LastSystemGroup gets
    // neither leaving nor renaming, the next higher one can have both.
    const bool isOfPlayers = entry->kind == message2::chat::OfGroup && entry->id > ChatSession::LastSystemGroup;
    reader->setNodeVisiable("btn_leave", isOfPlayers);
    // The pictures are tried in turn and the last one with a loaded frame stays. Where the second
    // is missing, the button keeps the first.
    auto* button = reader->find<engine::Button>("btn_leave");
    // The later ones have words on them.
    for (const char* picture : {isOwner ? "btn_room_remove.png" : "btn_room_exit.png",
                                isOwner ? "btn_dissolve_group.png" : "btn_leave_group.png"})
        if (button && engine::spriteFrames().find(picture))
            button->setNormalPicture(picture, engine::PictureSource::Frame);
    reader->addClickEventListener("btn_leave", [this, isOwner] { isOwner ? askToDissolve() : leaveGroup(); });

    reader->setNodeVisiable("btn_rename", isOfPlayers && isOwner);
    reader->addClickEventListener("btn_rename", [this] {
        qel::QELDirector::getInstance()->addNode("layout/socialrename.qel", std::shared_ptr<Contact>(entry));
    });
}

// Without a chat it stands alone; without a way to leave it closes the gap, where the layout has a place for that.
void SocialFriendListGroupInfoController::placeBlock(bool canChat) {
    const engine::Vec2 Alone(445, 93);
    auto* block = reader->find("btn_block");
    const auto* leave = reader->find("btn_leave");
    const auto* place = reader->find("blockAlone");
    reader->setNodeVisiable("btn_send", canChat);
    if (!block) return;
    // A missing chat decides first, even when leaving is hidden too. With a chat and a visible
    // btn_leave neither branch applies, and the button stays where it stands.
    if (!canChat)
        block->setPosition(Alone);
    else if (place && leave && !leave->isVisible())
        block->setPosition(place->position());
}

void SocialFriendListGroupInfoController::askToDissolve() {
    const std::string question = StringUtil::fill(ui::text("group_dissolve_ask"), entry->name);
    // The panel may be another one by then: the contact list is made anew whenever something has changed.
    ConfirmController::confirm(question, [id = entry->id](engine::Widget*) { end(id, true); });
}

// Once: whatever comes of it, the contact list makes a new panel.
void SocialFriendListGroupInfoController::leaveGroup() {
    // The first tap finds false and goes on; every later one finds true and does nothing.
    if (!std::exchange(isEnding_, true)) end(entry->id, false);
}

void SocialFriendListGroupInfoController::end(int group, bool forEverybody) {
    // It captures nothing, so the answers below can carry copies of it and still report after the
    // panel has been replaced.
    const auto look = [](const char* what) { call("refreshList_callback", what); };
    service::ask({.method = forEverybody ? service::Method::Delete : service::Method::Post,
                  .path = forEverybody ? "/rest/group2/Group/{id}" : "/rest/group2/Group/{id}/members/leave",
                  .id = std::to_string(group),
                  .keys = service::Groups,
                  .onSuccess =
                      [forEverybody, look](const service::Reply&) {
                          MessageController::tipRes("main", forEverybody ? "group_dissolve_ok" : "group_leave_ok");
                          look(forEverybody ? "exit" : "leave");
                      },
                  .onRefused =
                      [look](const service::Reply& reply) {
                          reply.runMessage();
                          look("contacts");
                      },
                  .onFailed = [look] { look("contacts"); }});
}
