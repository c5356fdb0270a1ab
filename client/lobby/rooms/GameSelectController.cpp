/*
 * Offers a picture per game and asks the hall for a friends' room of the game that is tapped.
 * onEnter gathers the pictures and shows them in one row or, if the column layout exists, through
 * showInColumns; a tap goes to choose, which sets zone by getZoneData and then calls
 * postCreateRoom. The zone must be set first, as postCreateRoom does nothing without one.
 * isAsking_ guards the request against repeated taps.
 */
#include "lobby/rooms/GameSelectController.h"

#include "engine/draw/SpriteFrame.h"
#include "engine/store/Files.h"
#include "framework/JsonUtil.h"
#include "framework/StringUtil.h"
#include "lobby/rooms/Rooms.h"
#include "session/GameTypes.h"
#include "session/UserManager.h"
#include "ui/MainUtil.h"
#include "ui/WaitingController.h"
#include "wire/game2/rooms.h"

#include <algorithm>
#include <utility>

namespace {
constexpr const char* Column = "layout/gameselect_column.qel"; // without it they stand in one row
} // namespace

void GameSelectController::onEnter() {
    QELController::onEnter();
    const bool hasColumns = engine::files().exists(Column);
    games_.open(this, "listView", hasColumns ? Column : "layout/gameselect_item.qel",
                ui::RowList::Direction::Horizontal);
    const std::vector<Game*>& games = UserManager::getInstance()->games;
    if (games.size() == 1) {
        // The node is hidden but not removed, since it still carries the request.
        owner()->setVisible(false);
        getZoneData(games.front()->type);
        return postCreateRoom();
    }
    engine::spriteFrames().addSheetIfThere("ui/games.plist"); // the lobby may show others
    // A single property of this kind is enough to make the layout decide; otherwise a game gets
    // its usual tile if it has a friend zone.
    const bool choosesGames =
        std::ranges::any_of(reader->properties, [](const auto& each) { return each.first.starts_with("gameBtn_"); });
    std::vector<std::pair<int, std::string>> pictures; // by game type
    for (const Game* game : games) {
        std::string picture = reader->getProperty(qel::StringUtil::fill("gameBtn_%d", game->type));
        if (!choosesGames && MainUtil::getZoneByTypeMode(game->type, Zone::FriendRoomKind))
            picture = tileOfGame(game->type);
        if (engine::spriteFrames().find(picture)) pictures.emplace_back(game->type, picture);
    }
    if (hasColumns) return showInColumns(pictures);
    games_.show(pictures, [this](qel::QELReader* row, const auto& game) {
        rooms::fillPictureRow(row, game.second, [this, type = game.first] { choose(type); });
    });
}

// Three of them fill the list, more stand in two rows.
void GameSelectController::showInColumns(const std::vector<std::pair<int, std::string>>& pictures) {
    const std::size_t rows = pictures.size() > 3 ? 2 : 1;
    // Rounds up: 5 pictures in 2 rows need (5 + 1) / 2 = 3 columns, and i / rows puts them there
    // as 2, 2 and 1.
    std::vector<std::vector<std::pair<int, std::string>>> columns((pictures.size() + rows - 1) / rows);
    for (std::size_t i = 0; i < pictures.size(); ++i)
        columns[i / rows].push_back(pictures[i]);
    games_.show(columns, [this, rows](qel::QELReader* row, const auto& column) {
        engine::Node* place = row->find("column");
        const engine::Size size = place->contentSize();
        // A single row stands in the middle; two stand at 0.75 and 0.25 of the height.
        float y = size.height * (rows == 1 ? 0.5f : 0.75f);
        for (const auto& [type, picture] : column) {
            auto* cell = qel::QELReader::create();
            auto* root = cell->read<engine::Node>("layout/gameselect_item.qel");
            if (!root) return;
            rooms::fillPictureRow(cell, picture, [this, type] { choose(type); });
            root->setPosition(size.width / 2, y);
            place->addChild(root);
            y -= size.height / 2;
        }
    });
}

void GameSelectController::choose(int gameType) {
    // A type below 1 opens the form, which asks for the game itself.
    if (gameType < 1) {
        qel::QELDirector::getInstance()->addNode("layout/roomcreate.qel");
        return;
    }
    getZoneData(gameType);
    postCreateRoom();
}

void GameSelectController::getZoneData(int gameType) {
    zone = MainUtil::getZoneByTypeMode(gameType, Zone::FriendRoomKind);
}

void GameSelectController::postCreateRoom() {
    // The zone is tested first, so a tap without one does not set isAsking_. exchange sets the
    // flag and returns its old value, which makes a second tap leave here.
    if (!zone || std::exchange(isAsking_, true)) return;
    WaitingController::showDataWaiting(owner()); // who closes the games does not wait
    const auto end = [this] {
        // A hall nearby has answered before a double tap is over.
        owner()->scheduleOnce(
            "asking", [this](float) { isAsking_ = false; }, 1);
        WaitingController::hideDataWaiting(owner());
    };
    // The player finds his new room at the top of all that he is in.
    const auto showRooms = [this](const std::string&) {
        qel::QELDirector::getInstance()->addNode("layout/zonefriend.qel");
        // The owner goes last, since the controller may go with it.
        owner()->removeFromParent();
    };
    rooms::open(
        {.form = {{game2::room::Zone, std::to_string(zone->id)}}, .owner = this, .onEnd = end, .onOpened = showRooms});
}
