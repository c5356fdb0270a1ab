/*
 * Turns a launch argument into a fresh PokerTable record and hands tables::open a step that brings
 * up the table's screen. An argument that cannot be read ends the launch silently, while a missing
 * address or layout shows a tip. The step stores the record in PokerTableManager before it pushes
 * the scene, because the table's controller fetches it from there on entering.
 */
#include "poker/table/PokerGameLauncher.h"

#include "engine/store/Files.h"
#include "framework/QELDirector.h"
#include "framework/StringUtil.h"
#include "poker/kit/PokerGameUtil.h"
#include "poker/kit/PokerTalk.h"
#include "poker/table/PokerTable.h"
#include "room/NetworkManager.h"
#include "session/SuppliedFunction.h"
#include "tables/Opening.h"
#include "tables/Place.h"
#include "ui/MessageController.h"

namespace {

const SuppliedFunction launcher("game_poker", SuppliedFunction::When::StartUp,
                                [] { return std::make_shared<PokerGameLauncher>(); });

} // namespace

std::string PokerGameLauncher::invoke(const std::string& argument) {
    const auto place = tables::Place::read(argument);
    if (!place) return "";
    auto table = std::make_shared<PokerTable>();
    table->tableId = place->roomId;
    table->socketAddress = place->address;
    table->zone = place->zone;
    table->matchId = place->matchId;

    const std::string layout =
        qel::StringUtil::formatString("layout/poker_table_%s.qel", PokerGameUtil::getGameName(table->zone->gameType));
    if (table->socketAddress.empty() ||
        !engine::files().exists(layout)) { // a game of the family that has no tables yet
        MessageController::tipRes("main", "no_tables");
        return "";
    }
    // The record moves into the step, so `table` is empty from here on and whatever reads it must
    // stand above.
    const auto open = [table = std::move(table), layout] {
        NetworkManager::sharedNetworkManager()->dropRoom(); // else a landlord table would go on dealing to him
        PokerTableManager::getInstance()->setTable(table);
        qel::QELDirector::getInstance()->pushScene(layout);
    };
    tables::open(pokerTable, open, layout);
    return "";
}
