/*
 * Fills one row of a ranking from a RankedPlayer and ties its two buttons to the player's card and
 * to a friend request. The parts are looked up by name in the layout, so screens with different
 * layouts can share it.
 */
#include "lobby/ranks/RankRow.h"

#include "framework/StringUtil.h"
#include "framework/layout/QELReader.h"
#include "session/UserManager.h"
#include "social/contacts/SocialUserInfoController.h"
#include "ui/ConfirmController.h"
#include "ui/MainUtil.h"
#include "ui/ShortText.h"
#include "ui/Texts.h"
#include "wire/message2.h"

using qel::StringUtil;

namespace {

constexpr engine::Size AvatarSize{60, 60};
constexpr int Medals = 3;

void showMedal(qel::QELReader* row, int place) {
    // A layout without this property keeps its rankTop node as it is.
    const std::string& hasMedals = row->getProperty("hasCrown");
    if (hasMedals != "yes" && hasMedals != "true") return;
    // Set both ways, as place 3 shows icon_rank3.png and place 4 must hide the node.
    row->setNodeVisiable("rankTop", place <= Medals);
    if (place <= Medals) row->setSpriteFrameName("rankTop", StringUtil::fill("icon_rank%d.png", place));
}

void askToBeFriend(int player) {
    ConfirmController::confirm(ui::text("request_friend_ask"), [player](engine::Widget*) {
        // The arguments go as one text, "7 0" for player 7.
        fn::FunctionFactory::getInstance()->invoke("requestFriend", StringUtil::fill("%d 0", player));
    });
}

} // namespace

void openCardFromList(int player, engine::Node* parent) {
    const auto session = std::make_shared<ChatSession>();
    session->id = player;
    session->key = ChatSession::keyOfPlayer(player);
    session->type = message2::chat::OfPlayer;
    session->text = "rank";
    SocialUserInfoController::showSocialInfo(parent, session);
}

void fillRankRow(qel::QELReader* row, const RankedPlayer& player, qel::QELController* screen) {
    row->setLabelString("rankNum", std::to_string(player.place));
    ui::setShortText(row->find<engine::Label>("nameLabel"), player.name.empty() ? "unknow" : player.name);
    ui::setShortText(row->find<engine::Label>("levelNameLabel"), player.levelName);
    // The label is shrunk after its text is set, since its width depends on the number.
    ui::shrinkTo(row->setLabelString("scoreLabel", StringUtil::getNumberByEurope(player.score)),
                 row->getPropertyFloat("scoreWidth"));
    showMedal(row, player.place);
    if (auto* avatar = row->find<engine::Sprite>("avatar"))
        MainUtil::showAvatar(avatar, player.avatar, player.gender, player.level, AvatarSize, screen);

    const bool isOwn = player.id == UserManager::getInstance()->user.id;
    row->setNodeVisiable("bg", isOwn);
    row->setNodeVisiable("addFriBtn", !isOwn && !player.isFriend);
    // The id is copied because player is a reference that need not outlive this call; screen is
    // kept as a pointer and must outlive the row.
    row->addClickEventListener("btn", [id = player.id, screen] { openCardFromList(id, screen->owner()); });
    row->addClickEventListener("addFriBtn", [id = player.id] { askToBeFriend(id); });
}
