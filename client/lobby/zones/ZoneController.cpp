/*
 * Shows the zones of one game as a sideways list of cards and keeps it in step with the score and
 * the number of players. onEnter reads the game, then either builds the list from the zones at
 * hand and refreshes the counts, or fetches the zones first through httpZoneData. initListView
 * rebuilds all cards; countPlayers only updates those that stand. A notice about fresh data leads
 * back to initListView when shownScore_ no longer matches the user's score.
 */
#include "lobby/zones/ZoneController.h"

#include "engine/draw/Sprite.h"
#include "engine/scene/Notifications.h"
#include "engine/ui/ListView.h"
#include "framework/QELVisibleRect.h"
#include "framework/StringUtil.h"
#include "lobby/login/Entrance.h"
#include "lobby/zones/ZoneItemController.h"
#include "session/GameTypes.h"
#include "session/UserManager.h"
#include "session/services/GameServices.h"
#include "ui/Load.h"
#include "ui/MainUtil.h"
#include "wire/game2.h"

#include <algorithm>
#include <cmath>

namespace {
constexpr float ListHeight = 500;
constexpr float Margin = 19;
} // namespace

void ZoneController::onEnter() {
    QELController::onEnter();
    // Must come before the rest: the background, the choice of zones and both requests depend on
    // zoneType.
    zoneType = UserManager::getInstance()->getIntegerForKey("zone_type", 1);
    showBackground();
    login::prepareLobby(); // where a player goes on to who comes from a table

    listView = reader->find<engine::ListView>("listView");
    if (listView) {
        listView->setScrollBarEnabled(false);
        listView->setDirection(engine::ScrollView::Direction::Horizontal);
        listView->setContentSize({qel::QELVisibleRect::getVisibleSize().width, ListHeight});
    }
    if (MainUtil::checkZoneExist(zoneType)) {
        initListView();
        countPlayers();
    } else {
        owner()->scheduleOnce(
            "zones", [this](float) { httpZoneData(); }, 0.5f);
    }
    // The user's score may open or lock a zone.
    const auto showAnew = [this](const std::any&) {
        if (shownScore_ != UserManager::getInstance()->user.score) initListView();
    };
    engine::notifications().observe("refreshData", showAnew, this);
    // Such as how a round has ended that he has left.
    engine::notifications().observe(
        "newPushMsg", [](const std::any&) { GameServices::refreshScore(); }, this);
    // Asked last, when both observers are in place.
    GameServices::refreshScore();
}

void ZoneController::onExit() {
    // An observer captures this, so they all go with the screen; onEnter sets them again.
    engine::notifications().removeAll(this);
    QELController::onExit();
}

void ZoneController::showBackground() {
    auto* title = reader->find<engine::Sprite>("zoneTitle");
    engine::SpriteFrame* frame = engine::spriteFrames().find(letteringOfGame(zoneType));
    if (title && frame) title->initWithSpriteFrame(frame);
    auto* background = reader->find<engine::Sprite>("bg");
    // For game 3 the layout's property gamebg_3 names the picture; without that property this step
    // is skipped.
    const auto picture = reader->properties.find(qel::StringUtil::fill("gamebg_%d", zoneType));
    if (background && picture != reader->properties.end())
        if (engine::Texture* texture = engine::textures().load(picture->second)) background->setTexture(texture);
    MainUtil::setBackgroundImage(reader.get());
}

void ZoneController::initListView() {
    if (!listView) return;
    shownScore_ = UserManager::getInstance()->user.score;
    listView->removeAllItems();
    float width = 0;
    for (Zone* zone : MainUtil::getZoneByType(zoneType)) {
        const std::string layout = MainUtil::getPreQEL(zone->gameType, "zone_item.qel");
        if (engine::Node* cell = qel::QELDirector::getInstance()->addNode(listView, layout, zone))
            width = float(int(width + cell->contentSize().width));
    }
    // All are in view where they need not be much smaller for that; otherwise as many as fit.
    constexpr float Smallest = 0.7f;
    // With 1000 to fill, 5 cards of 250 take 1250: at 0.7 that is 875, so all are in view at scale
    // 0.8. 8 cards take 2000, still 1400 at 0.7; 1000 / 0.7 / 250 rounds down to 5, so the view is
    // 1250 wide, again at 0.8, and the rest is scrolled to.
    const float room = qel::QELVisibleRect::getVisibleSize().width - 2 * Margin;
    float view = width;
    if (width * Smallest > room) {
        const float card = width / float(listView->itemCount());
        view = card * std::max(1.f, std::floor(room / Smallest / card));
    }
    // The list is never enlarged; with no cards the width is 0 and the scale stays 1.
    listView->setScale(view > 0 ? std::min(1.f, room / view) : 1);
    listView->setContentSize({view, ListHeight});
    listView->layOut();
}

// The zones stay the same as long as he is signed in. Who plays there does not.
void ZoneController::countPlayers() {
    const auto show = [this](int, rapidjson::Document& reply) {
        UserManager::getInstance()->readZones(reply);
        if (!listView) return;
        // The cards read the count from the Zone that they point to, so readZones must come first.
        for (const engine::Node* card : listView->items())
            if (auto* zone = qel::findController<ZoneItemController>(card)) zone->showOnline();
    };
    qel::QELDirector::getInstance()->httpGetJson("/rest/game2/zones", {{game2::zone::Game, std::to_string(zoneType)}},
                                                 show, this);
}

void ZoneController::httpZoneData() {
    // One request at a time: the flag is taken here and given back by either outcome.
    if (!std::exchange(requestIdle, false)) return;
    const auto show = [this](const rapidjson::Document& reply) {
        UserManager::getInstance()->readZones(reply);
        initListView();
        requestIdle = true;
    };
    ui::load(listView, {.url = "/rest/game2/zones",
                        .values = {{game2::zone::Game, std::to_string(zoneType)}},
                        .onAnswered = show,
                        .onRefused = [this](int) { requestIdle = true; }});
}
