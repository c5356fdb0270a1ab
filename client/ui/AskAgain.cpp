/*
 * Sorts a reply's status into success, refusal and silence, and repeats the question after
 * silence.
 */
#include "ui/AskAgain.h"

#include "engine/scene/Node.h"
#include "ui/MessageController.h"

#include <utility>

namespace ui {

namespace {
constexpr const char* Timer = "ask again";
constexpr float Seconds = 5;
} // namespace

bool AskAgain::isAnswer(int status, engine::Node* node, std::function<void()> ask) {
    const bool isRefused = status >= 400 && status < 500;
    // After two replies of 500 the second finds the flag set and shows no tip; a 200 or any 4xx
    // clears it.
    const bool wasSilent = std::exchange(isSilent_, status != 200 && !isRefused);
    if (!isSilent_) return status == 200;
    if (!wasSilent) MessageController::tipRes("main", "msg3");
    node->scheduleOnce(
        Timer, [ask = std::move(ask)](float) { ask(); }, Seconds);
    return false;
}

void AskAgain::forget(engine::Node* node) { node->unschedule(Timer); }

} // namespace ui
