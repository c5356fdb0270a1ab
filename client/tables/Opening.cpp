/*
 * Loads the pictures that a table's first frame needs, ahead of time or on the way in. open() asks
 * for them with one callback, which counts down and goes on to leaveRound() at the last. A running
 * number for the choices lets a later one silence those before it.
 */
#include "tables/Opening.h"

#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "framework/QELDirector.h"
#include "tables/TableTopController.h"
#include "ui/Background.h"
#include "ui/MainUtil.h"
#include "ui/WaitingController.h"

#include <memory>
#include <vector>

namespace {

constexpr float SecondsToSign = 0.3f; // pictures that are there already need no sign

// What a player sees first of any table.
std::vector<std::string> roomBehind() {
    std::vector<std::string> pictures{"image/game_bg.jpg", "ui/waiting.plist"};
    if (const std::string chosen = ui::tableBackground(); !chosen.empty() && !MainUtil::isPictureAddress(chosen))
        pictures.push_back(chosen);
    return pictures;
}

} // namespace

void tables::prepare() {
    for (const std::string& picture : roomBehind())
        qel::QELDirector::getInstance()->prepare(picture);
    qel::QELDirector::getInstance()->prepare("layout/table_sheets.qel");
}

void tables::open(const TableGame& game, std::function<void()> open, const std::string& layout) {
    static int choices = 0;
    std::vector<std::string> files = roomBehind();
    if (!layout.empty()) files.push_back(layout);
    // `game` is held by reference and must outlive the loading. The copies of this callback share
    // one counter: two room pictures and a layout start it at 3, and the third answer brings it to
    // 0.
    const auto onReady = [&game, open = std::move(open), choice = ++choices,
                          missing = std::make_shared<std::size_t>(files.size())](const std::string&) {
        if (--*missing > 0 || choice != choices) return;
        WaitingController::hideGlobalWaitting();
        TableTopController::leaveRound(game, open);
    };
    // Comes before the requests, so that files that are ready at once cannot hide the sign before
    // it is asked for.
    WaitingController::dialog(nullptr, "waiting_global", SecondsToSign, true, "");
    for (const std::string& file : files)
        qel::QELDirector::getInstance()->prepare(file, onReady, engine::director().runningScene());
}
