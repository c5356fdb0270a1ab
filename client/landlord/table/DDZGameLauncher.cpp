/*
 * Registers "game_ddz" with a function that reads a place from its argument and hands tables::open
 * the step that replaces the running scene with that place's table.
 */
#include "landlord/table/DDZGameLauncher.h"

#include "engine/scene/Director.h"
#include "landlord/hud/LandlordTalk.h"
#include "landlord/table/GameScene.h"
#include "session/SuppliedFunction.h"
#include "tables/Opening.h"
#include "tables/Place.h"

namespace {

const SuppliedFunction launcher("game_ddz", SuppliedFunction::When::StartUp,
                                [] { return std::make_shared<DDZGameLauncher>(); });

} // namespace

std::string DDZGameLauncher::invoke(const std::string& argument) {
    // An argument that does not read as a place opens nothing; the result is empty either way.
    if (const auto place = tables::Place::read(argument))
        tables::open(landlordTable, [place = *place] {
            engine::director().replaceScene(GameScene::scene(place.zone, place.roomId, place.address, place.matchId));
        });
    return "";
}
