#include "landlord/table/DDZGameLauncher.h"

#include "engine/scene/Director.h"
#include "framework/StringUtil.h"
#include "landlord/table/GameScene.h"
#include "session/SuppliedFunction.h"
#include "session/UserManager.h"
#include "ui/MessageController.h"

namespace {

constexpr int NoMatch = -1;

const SuppliedFunction launcher("game_ddz", SuppliedFunction::When::StartUp,
                                [] { return std::make_shared<DDZGameLauncher>(); });

} // namespace

std::string DDZGameLauncher::invoke(const std::string& argument) {
    const std::vector<std::string> words = splitString(argument, " ");
    if (words.size() < 3) return "";
    const int roomId = qel::StringUtil::stringToInt(words[1]);
    const UserManager* session = UserManager::getInstance();
    Zone* zone = session->getZone(qel::StringUtil::stringToInt(words[0]));
    // A friend room may be played in a zone that the list does not have.
    if (const auto room = session->rooms.find(roomId); room != session->rooms.end() && room->second->zone)
        zone = room->second->zone;
    if (!zone) {
        MessageController::tipRes("main", "msg83");
        return "";
    }
    const int matchId = words.size() > 3 ? qel::StringUtil::stringToInt(words[3]) : NoMatch;
    engine::director().replaceScene(GameScene::scene(zone, roomId, words[2], matchId));
    return "";
}
