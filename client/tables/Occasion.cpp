/*
 * Handles what sets a room of friends or a match apart from the everyday game: the line about its
 * cost, the question after each round whether it is over, and the closing ranking. The ids choose
 * the path, and a match goes before a room when both are set. Room data is shared with the
 * session, so a change made here is seen there too.
 */
#include "tables/Occasion.h"

#include "engine/scene/Node.h"
#include "framework/JsonUtil.h"
#include "framework/QELDirector.h"
#include "framework/StringUtil.h"
#include "session/UserManager.h"
#include "ui/MainUtil.h"
#include "wire/game2/matches.h"

namespace tables {

namespace {

constexpr int HttpOk = 200;
constexpr int HasPlayed = 2; // the state of a match from which on nobody sits down for it

// Null outside a room of friends.
Room* roomOf(const Occasion& occasion) {
    const auto& rooms = UserManager::getInstance()->rooms;
    const auto room = rooms.find(occasion.roomId);
    // A room that the session does not know counts as none, too.
    return occasion.roomId < 1 || room == rooms.end() ? nullptr : room->second;
}

bool isOver(const rapidjson::Value& reply, bool isRoom) {
    if (isRoom) return JsonUtil::getInt(reply, game2::room::Played) >= JsonUtil::getInt(reply, game2::room::Rounds);
    return JsonUtil::getInt(reply, game2::match::State) >= HasPlayed;
}

} // namespace

std::string Occasion::ranking() const {
    return matchId > 0 ? std::to_string(matchId) + " match" : std::to_string(roomId) + " friend";
}

std::string Occasion::ticket(int fee, std::int64_t cap) const {
    const Room* room = roomOf(*this);
    const bool isShared = room && room->value8 > 0 && room->value10 != 0;
    const auto words = [](const char* key) { return qel::QELDirector::getInstance()->getResource("ddz", key); };
    std::string line = roomId < 1 ? "" : words(isShared ? "msg12_shared" : "msg12_room");
    // Outside a room, or where the room's own text is empty, the general line is used.
    if (line.empty()) line = words("msg12");
    return qel::StringUtil::fill(line, room ? room->value8 : fee, MainUtil::getExactByWan(cap));
}

void Occasion::countRound(qel::Owner table, std::function<void()> onOver) const {
    if (!*this) return;
    // Cleared without waiting for the reply, so from now on `ticket` shows 0 for this room in
    // place of a fee.
    if (Room* room = roomOf(*this)) room->value8 = 0;
    const bool isRoom = matchId < 1;
    const std::string path =
        qel::StringUtil::fill("/rest/game2/%s/%d", isRoom ? "room" : "match", isRoom ? roomId : matchId);
    qel::QELDirector::getInstance()->httpGetJson(
        path,
        [isRoom, onOver = std::move(onOver)](int status, rapidjson::Document& reply) {
            // Any other status leaves `onOver` uncalled, and the table goes on.
            if (status == HttpOk && isOver(reply, isRoom)) onOver();
        },
        table);
}

void Occasion::showEnd(engine::Node* table, std::function<void()> leave) const {
    engine::Node* popup = qel::QELDirector::getInstance()->addNode(table, "layout/zonematchresult.qel", ranking());
    // Without a popup nobody could close it, so the player leaves at once.
    if (!popup) return leave();
    // The table may be gone before the popup exits. The weak reference then reads as null, and a
    // table that has stopped running is not left again.
    popup->setOnExitCallback([table = engine::Weak<engine::Node>(table), leave = std::move(leave)] {
        if (table && table->isRunning()) leave();
    });
}

} // namespace tables
