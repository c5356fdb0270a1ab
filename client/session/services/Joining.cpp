// The ways from the lobby to a table.
#include "session/services/GameServices.h"

#include "framework/JsonUtil.h"
#include "framework/StringUtil.h"
#include "room/NetworkManager.h"
#include "session/UserManager.h"
#include "session/services/MissingCoins.h"
#include "session/services/ServiceCall.h"
#include "ui/ConfirmController.h"
#include "ui/MainUtil.h"
#include "ui/MessageController.h"
#include "ui/Texts.h"
#include "wire/game2/matches.h"

namespace {

// joinMatch falls back to it when the answer names no room; the launcher then gets -1 in the
// room's place.
constexpr int NoRoom = -1;
constexpr int NoMatch = -1;

void call(const std::string& name, const std::string& argument = {}) {
    fn::FunctionFactory::getInstance()->invoke(name, argument);
}

void tip(const char* key) { MessageController::tipRes("main", key); }

// onLoaded runs after a successful answer, not after a failure. The request has no owner, which is
// why checkJoinGame and showZones compare the journeys themselves.
void loadZones(int gameType, std::function<void()> onLoaded) {
    service::ask({.method = service::Method::Get,
                  .path = "/rest/game2/zones",
                  .values = {{game2::zone::Game, std::to_string(gameType)}},
                  .onSuccess =
                      [onLoaded = std::move(onLoaded)](const service::Reply& reply) {
                          UserManager::getInstance()->readZones(reply.body);
                          onLoaded();
                      },
                  .failureTip = nullptr,
                  .showsWaiting = true});
}

// False while no zone of the game is known.
bool openZoneList(int gameType, const char* why) {
    if (!MainUtil::checkZoneExist(gameType)) return false;
    NetworkManager::sharedNetworkManager()->dropRoom(); // others at the table would wait for him
    UserManager::getInstance()->setIntegerForKey("zone_type", gameType);
    constexpr float SecondsOfTransition = 0.5f;
    qel::QELDirector* director = qel::QELDirector::getInstance();
    director->replaceScene("layout/zone.qel", "TransitionMoveInL", SecondsOfTransition);
    // The tip waits out the half second of the transition. The lambda keeps the bare pointer, not
    // the text, so why has to stay valid until then, and in showZones through the loading as well;
    // a string literal does.
    if (why) director->schedule([why](float) { tip(why); }, 0, 0, SecondsOfTransition, {}, "why to the zones");
    return true;
}

// Where the zone's tables are; "" when nobody knows.
std::string addressOf(const Zone& zone) {
    if (!zone.address.empty()) return zone.address;
    const Game* game = UserManager::getInstance()->getGame(zone.gameType);
    // Zone 12 without an address of its own, in a game whose address is "tables", gives
    // "tables/12".
    return game ? qel::StringUtil::format("%s/%d", 1024, game->address, zone.id) : "";
}

// What the hall says about a place, before the player decides to go there. An answer that takes its time, or none, is
// an empty one.
void lookAt(const std::string& path, int id, std::function<void(const rapidjson::Value& place)> tell,
            qel::Owner journey) {
    // When the request fails, tell gets a null value instead of a body, so offerRoom and
    // offerMatch can still open their dialogs.
    constexpr float GoodTime = 2;
    service::ask({.method = service::Method::Get,
                  .path = path,
                  .id = std::to_string(id),
                  .onSuccess = [tell](const service::Reply& reply) { tell(reply.body); },
                  .failureTip = nullptr,
                  .onFailed = [tell] { tell(rapidjson::Value()); },
                  .owner = journey,
                  .showsWaiting = true,
                  .patience = GoodTime});
}

// The zone comes out of the same answer, so joinRoom needs no list of zones, unlike joinMatch. An
// older room with the same id gives up its place in rooms to the new one.
Room* keepRoom(const rapidjson::Document& body) {
    UserManager* session = UserManager::getInstance();
    Room* room =
        session->keep(Room{JsonUtil::getInt(body, game2::Id), JsonUtil::getInt(body, game2::room::Value7),
                           JsonUtil::getInt(body, game2::room::Fee), JsonUtil::getInt(body, game2::room::IsFeeShared),
                           session->readZone(JsonUtil::getValue(body, game2::room::OwnZone))});
    return session->rooms[room->id] = room;
}

} // namespace

// Each new way to a table or to the zones begins here and so ends the one before it. The caller
// gives the new owner to its request, or compares it with journey_ later to notice that the player
// has gone another way.
qel::Owner GameServices::setOut() {
    journey_.leave();
    return journey_ = qel::Owner::makeNew();
}

void GameServices::joinGame(const Zone* zone, int roomId, int matchId) {
    // A score equal to the minimum is enough. With 800 coins and a minimum of 1000 nothing is
    // launched, and it is the missing 200 that tellMissingCoins has to explain.
    if (UserManager::getInstance()->user.score < zone->minScore)
        return service::tellMissingCoins(zone->minScore, [] { service::offerShop("msg59"); });
    const std::string game = MainUtil::getGameNameByType(zone->gameType);
    if (game.empty()) return;
    // Room 345 in zone 12, reached by its number, ends as "game_x  12 345 tables/12 -1". Match 7
    // that names no room has -1 in place of 345 and 7 at the end.
    const std::string table =
        qel::StringUtil::fill("game_%s  %d %d %s %d", game, zone->id, roomId, addressOf(*zone), matchId);
    engine::log("params==%s", table.c_str());
    call("launcher", table);
}

void GameServices::offerRoom(int number) {
    const auto ask = [this, number](const rapidjson::Value& room) {
        std::string about = JsonUtil::getString(room, game2::room::Detail, ui::text("room_unknown"));
        // Without a positive game type the line with the game and its cap is left out, and the
        // detail stands alone.
        if (const int game = JsonUtil::getInt(room, game2::room::Game); game > 0)
            about = qel::StringUtil::fill(ui::text("room_game"), MainUtil::getGameNameCNByType(game),
                                          MainUtil::getExactByWan(JsonUtil::getLong(room, game2::room::Cap))) +
                    '\n' + about;
        ConfirmController::confirm(qel::StringUtil::fill(ui::text("room_join_ask"), about, number),
                                   [this, number](engine::Widget*) { joinRoom(std::to_string(number)); });
    };
    lookAt("/rest/game2/room/{id}", number, ask, setOut());
}

void GameServices::offerMatch(int matchId) {
    const auto ask = [this, matchId](const rapidjson::Value& match) {
        std::string about = JsonUtil::getString(match, game2::match::Name, ui::text("match_unknown"));
        if (const std::string detail = JsonUtil::getString(match, game2::match::Detail); !detail.empty())
            about += '\n' + detail;
        // No zones are loaded for the sake of the dialog: while the zone is unknown, the stake is
        // left out.
        if (const Zone* zone = MainUtil::getZoneById(JsonUtil::getInt(match, game2::match::Zone)))
            about += '\n' + qel::StringUtil::fill(ui::text("match_stake"), zone->baseScore);
        ConfirmController::confirm(qel::StringUtil::fill(ui::text("match_join_ask"), about),
                                   [this, matchId](engine::Widget*) { joinMatch(matchId); });
    };
    lookAt("/rest/game2/match/{id}", matchId, ask, setOut());
}

void GameServices::joinRoom(const std::string& roomNumber) {
    // The codes belong to this path: 1 is a full room here, but ScoreTooLow to explainRefusal,
    // which would talk about coins if it were given this reply.
    constexpr int Full = 1;
    service::ask({.path = "/rest/game2/room/{id}",
                  .id = roomNumber,
                  .keys = service::Game,
                  .onSuccess =
                      [this, roomNumber](const service::Reply& reply) {
                          joinGame(keepRoom(reply.body)->zone, qel::StringUtil::stringToInt(roomNumber), NoMatch);
                      },
                  .onRefused =
                      [](const service::Reply& reply) {
                          call("refreshList_callback", "contacts"); // where the room may stand though it has ended
                          if (reply.code == Full)
                              tip("room_status_full");
                          else
                              reply.runMessage();
                      },
                  .owner = setOut(),
                  .showsWaiting = true});
}

// With a known zone the answer leads straight to joinGame; otherwise checkJoinGame first loads the
// zones of the match's game.
void GameServices::joinMatch(int matchId) {
    service::ask({.method = service::Method::Get,
                  .path = "/rest/game2/match/{id}",
                  .id = std::to_string(matchId),
                  .onSuccess =
                      [this, matchId](const service::Reply& reply) {
                          const int zoneId = JsonUtil::getInt(reply.body, game2::match::Zone);
                          const int roomId = JsonUtil::getInt(reply.body, game2::match::Room, NoRoom);
                          if (const Zone* zone = MainUtil::getZoneById(zoneId))
                              joinGame(zone, roomId, matchId);
                          else
                              checkJoinGame(zoneId, JsonUtil::getInt(reply.body, game2::match::Game), roomId, matchId);
                      },
                  .failureTip = "msg83",
                  .owner = setOut(),
                  .useCache = true,
                  .showsWaiting = true});
}

// Goes on with the journey that joinMatch began, so it copies journey_ instead of calling setOut.
void GameServices::checkJoinGame(int zoneId, int gameType, int roomId, int matchId) {
    loadZones(gameType, [this, zoneId, roomId, matchId, journey = journey_] {
        // If the player enters a room number while the zones load, setOut has replaced journey_:
        // the zones are still read, but he is not taken to the old match.
        const Zone* zone = journey == journey_ ? MainUtil::getZoneById(zoneId) : nullptr;
        if (zone) joinGame(zone, roomId, matchId);
    });
}

void GameServices::showZones(int gameType, const char* why) {
    // Sets out even when the list can open at once, so that a join still under way does not pull
    // the player out of it.
    const qel::Owner journey = setOut();
    if (openZoneList(gameType, why)) return;
    loadZones(gameType, [this, gameType, why, journey] {
        if (journey == journey_) openZoneList(gameType, why);
    });
}

void GameServices::applyMatch(int matchId) {
    const auto succeed = [](const service::Reply& reply) {
        // The reply is a reference that need not last until the tip calls back, so the message is
        // copied.
        const auto tellScreens = [message = reply.message](engine::Node*) {
            call("match_callback", "apply ok");
            fn::FunctionFactory::getInstance()->invoke(message, fn::Source::Server);
        };
        MessageController::tipRes("main", "apply_ok", UserManager::getInstance()->forThisUser(tellScreens));
    };
    const auto showAnew = [] { call("match_callback", "apply refused"); }; // what the match offers
    // Refusal and failure both send the match screen the same word; a refusal also has a code,
    // which explainRefusal puts into words.
    const auto refuse = [showAnew](const service::Reply& reply) {
        showAnew();
        service::explainRefusal(reply);
    };
    service::ask({.path = "/rest/game2/match/{id}/member",
                  .id = std::to_string(matchId),
                  .keys = service::Game,
                  .onSuccess = succeed,
                  .onRefused = refuse,
                  .onFailed = showAnew,
                  .changesCoins = true, // there may be a fee
                  .wish = service::newWish()});
}
