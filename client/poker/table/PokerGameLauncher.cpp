#include "poker/table/PokerGameLauncher.h"

#include "engine/store/Files.h"
#include "framework/QELDirector.h"
#include "framework/StringUtil.h"
#include "poker/kit/PokerGameUtil.h"
#include "poker/table/PokerTable.h"
#include "session/SuppliedFunction.h"
#include "session/UserManager.h"
#include "ui/MessageController.h"

namespace {

const SuppliedFunction launcher("game_poker", SuppliedFunction::When::StartUp,
                                [] { return std::make_shared<PokerGameLauncher>(); });

} // namespace

std::string PokerGameLauncher::invoke(const std::string& argument) {
    const std::vector<std::string> words = splitString(argument, " ");
    if (words.size() < 2) return "";
    auto table = std::make_shared<PokerTable>();
    table->tableId = qel::StringUtil::stringToInt(words[1]);
    const UserManager* session = UserManager::getInstance();
    table->zone = session->getZone(qel::StringUtil::stringToInt(words[0]));
    // A friend room may be played in a zone that the list does not have.
    if (const auto room = session->rooms.find(table->tableId);
        table->tableId >= 1 && room != session->rooms.end() && room->second->zone)
        table->zone = room->second->zone;
    if (!table->zone) {
        MessageController::tipRes("main", "msg83");
        return "";
    }
    table->socketAddress = words.size() < 3 || words[2].empty() ? table->zone->address : words[2];
    if (words.size() > 3) table->matchId = qel::StringUtil::stringToInt(words[3]);

    const std::string layout =
        qel::StringUtil::formatString("layout/poker_table_%s.qel", PokerGameUtil::getGameName(table->zone->gameType));
    if (table->socketAddress.empty() ||
        !engine::files().exists(layout)) { // a game of the family that has no tables yet
        MessageController::tipRes("main", "no_tables");
        return "";
    }
    PokerTableManager::getInstance()->setTable(std::move(table));
    qel::QELDirector::getInstance()->pushScene(layout);
    return "";
}
