/*
 * Shows the rooms that the server lists as cells, with a last one for opening a new room, and
 * turns a tap into a chat message. A listed room goes straight to onInviteClicked, while a new one
 * first passes through the room dialog, whose callback brings the number. The message has a text
 * to be read and a command that names the room.
 */
#include "social/panels/SocialInviteController.h"

#include "framework/JsonUtil.h"
#include "framework/StringUtil.h"
#include "lobby/rooms/RoomCreateController.h"
#include "lobby/rooms/Rooms.h"
#include "ui/MainUtil.h"
#include "ui/ShortText.h"
#include "ui/Texts.h"
#include "wire/game2/rooms.h"

using qel::StringUtil;

namespace {

constexpr const char* CellLayout = "layout/socialinvite_item.qel";
constexpr float WidthOfName = 160;
constexpr float ColumnWidth = 200;

} // namespace

void SocialInviteController::onEnter() {
    ChatPanel::onEnter();
    rooms::hearShareResults();
    reader->addClickEventListener("roomBtn", [] { rooms::joinByNumber(nullptr, ""); });
}

void SocialInviteController::refreshListView() {
    loadCells("/rest/game2/rooms", ColumnWidth, [this](std::span<const rapidjson::Value> rooms) {
        std::vector<engine::Node*> cells;
        for (const rapidjson::Value& room : rooms)
            cells.push_back(createRoom(JsonUtil::getInt(room, game2::Id), JsonUtil::getInt(room, game2::room::Game)));
        // Stands after the loop, so it comes last and is there even when the list has no rooms.
        cells.push_back(createNew());
        return cells;
    });
}

engine::Node* SocialInviteController::createRoom(int id, int gameType) {
    const auto fill = [id, gameType](qel::QELReader* cell) {
        const std::string name = MainUtil::getGameNameCNByType(gameType) + ":" + std::to_string(id);
        ui::shrinkTo(cell->setLabelString("num", name), WidthOfName);
        cell->setSpriteFrameName("icon", StringUtil::fill("icon_friend_cell_%d.png", gameType));
        cell->setNodeVisiable("add", false);
    };
    return createCell(CellLayout, fill, [this, id] { onInviteClicked(id); });
}

engine::Node* SocialInviteController::createNew() {
    const auto fill = [](qel::QELReader* cell) {
        cell->setNodeVisiable("num", false);
        cell->setNodeVisiable("icon", false);
        cell->setNodeVisiable("add", true);
    };
    return createCell(CellLayout, fill, [this] {
        const auto invite = [this, panel = engine::Weak(owner())](const std::string& number) {
            const int room = StringUtil::stringToInt(number);
            // The dialog answers later and with text: a number below 1 names no room, and the
            // panel may have closed meanwhile, so it is checked before it is used.
            if (room >= 1 && panel && panel->isRunning()) onInviteClicked(room);
        };
        RoomCreateController::showCreateRoom(nullptr, "", invite);
    });
}

void SocialInviteController::onInviteClicked(int roomId) {
    // Room 12 is sent with the command joinRoom:12.
    const std::string id = std::to_string(roomId);
    send(StringUtil::fill(ui::text("social_invite_content"), id), "joinRoom:" + id);
}
