/*
 * Fills the panel of a friend room from a single reply: the game, the number, the stakes, the
 * description and the rounds played. The stake is cut from the front of the description, since it
 * has a label of its own. A room whose reply shows that nothing is left to play is reported with
 * onGone(), and the rest of the panel is filled all the same.
 */
#include "social/contacts/SocialFriendListRoomInfoController.h"

#include "framework/JsonUtil.h"
#include "framework/StringUtil.h"
#include "ui/MainUtil.h"
#include "ui/ShortText.h"
#include "ui/Texts.h"
#include "wire/game2/rooms.h"
#include "wire/message2.h"

#include <cstring>

namespace {

// The hall's words may begin with the stake, which has its own place here.
std::string withoutStake(std::string detail, int stake) {
    // The front is compared with our own text for the same stake, and a separator must follow it.
    // So a stake of 5 does not cut into a text that begins with 50, and a description without the
    // stake comes back whole.
    const std::string known = qel::StringUtil::fill(ui::text("match_stake"), stake);
    for (const char* end : {" · ", "\n"})
        if (detail.starts_with(known + end)) return detail.substr(known.size() + std::strlen(end));
    return detail;
}

} // namespace

void SocialFriendListRoomInfoController::onEnter() {
    ContactPanel::onEnter();
    if (entry) refreshRoomInfo();
}

void SocialFriendListRoomInfoController::refreshRoomInfo() {
    load("/rest/game2/room/", {}, [this](const rapidjson::Document& reply) {
        const auto number = [&reply](const char* key) { return std::to_string(JsonUtil::getInt(reply, key)); };
        reader->setLabelString("zonetypeLabel",
                               MainUtil::getGameNameCNByType(JsonUtil::getInt(reply, game2::room::Game)));
        reader->setLabelString("roomidLabel", JsonUtil::getString(reply, game2::room::Number));
        reader->setLabelString("maxLoseScoreLabel", number(game2::room::Cap));
        reader->setLabelString("betScoreLabel", number(game2::room::Stake));
        ui::setShortText(
            reader->find<engine::Label>("descriptionLabel"),
            withoutStake(JsonUtil::getString(reply, game2::room::Detail), JsonUtil::getInt(reply, game2::room::Stake)));
        const int played = JsonUtil::getInt(reply, game2::room::Played);
        const int rounds = JsonUtil::getInt(reply, game2::room::Rounds);
        // With a fixed number of rounds the room is over once they are played: 8 of 8 is gone, 7
        // of 8 is not. Without one, it counts as gone while nothing has been played.
        if (rounds > 0 ? played >= rounds : played == 0) onGone();
        const std::string count = std::to_string(played);
        // 3 played of 8 reads "3/8"; where the rounds are 0 it is just "3".
        reader->setLabelString("roundLabel", rounds != 0 ? count + "/" + std::to_string(rounds) : count);
        offerChat("btn_faxiaoxi", message2::chat::OfRoom);
        offerBlock("btn_block_msg");
        // The way in goes by the entry's id, not by the room number that the label shows.
        reader->addClickEventListener("btn_enter_room", [this] { call("joinRoom", std::to_string(entry->id)); });
    });
}
