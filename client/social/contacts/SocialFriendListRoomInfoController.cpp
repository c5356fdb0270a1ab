#include "social/contacts/SocialFriendListRoomInfoController.h"

#include "framework/JsonUtil.h"
#include "ui/MainUtil.h"
#include "ui/ShortText.h"

void SocialFriendListRoomInfoController::onEnter() {
    ContactPanel::onEnter();
    if (entry) refreshRoomInfo();
}

void SocialFriendListRoomInfoController::refreshRoomInfo() {
    load("/rest/game2/room/", {}, [this](const rapidjson::Document& reply) {
        const auto number = [&reply](const char* key) { return std::to_string(JsonUtil::getInt(reply, key)); };
        reader->setLabelString("zonetypeLabel", MainUtil::getGameNameCNByType(JsonUtil::getInt(reply, "19")));
        reader->setLabelString("roomidLabel", JsonUtil::getString(reply, "13"));
        reader->setLabelString("maxLoseScoreLabel", number("8"));
        reader->setLabelString("betScoreLabel", number("7"));
        ui::setShortText(reader->find<engine::Label>("descriptionLabel"), JsonUtil::getString(reply, "11"));
        const int played = JsonUtil::getInt(reply, "5");
        const int rounds = JsonUtil::getInt(reply, "10"); // 0: without end, or ended before the first one
        if (rounds > 0 ? played >= rounds : played == 0) onGone();
        reader->setLabelString("roundLabel", rounds != 0 ? number("5") + "/" + number("10") : number("5"));
        offerChat("btn_faxiaoxi", "r");
        offerBlock("btn_block_msg");
        reader->addClickEventListener("btn_enter_room", [this] { call("joinRoom", std::to_string(entry->id)); });
    });
}
