/*
 * Runs one action of a layout through runAction, at once or after its delay. The sender is only
 * watched while the action waits, so a delayed action may run with a null sender.
 */
#include "framework/QELEventAction.h"

#include "engine/core/Log.h"
#include "engine/scene/Scheduler.h"
#include "framework/ActionTable.h"

namespace qel {

namespace {

constexpr const char* DelayKey = "doDelayAction";

}

QELEventAction* QELEventAction::create(std::string name, std::string target, std::string params, float delay) {
    return engine::make<QELEventAction>(std::move(name), std::move(target), std::move(params), delay);
}

QELEventAction::QELEventAction(std::string name, std::string target, std::string params, float delay)
    : name(std::move(name))
    , target(std::move(target))
    , params(std::move(params))
    , delay(delay) {}

// A pending timer's function holds a plain `this`, so it must not outlive the action.
QELEventAction::~QELEventAction() { engine::scheduler().unscheduleAll(this); }

void QELEventAction::doDelayAction(engine::Object* sender) {
    if (!sender) return;
    // Kept in a member and not in the timer's function: scheduling a pending key again keeps the
    // old function, which must still find the newest sender.
    sender_ = sender;
    if (delay > 0)
        engine::scheduler().schedule(
            this, DelayKey, [this](float) { doAction(sender_.get()); }, 0, 0, delay);
    else
        doAction(sender);
}

void QELEventAction::doAction(engine::Object* sender) {
    if (name.empty()) return;
    engine::log("doAction %s %s %s", name.c_str(), target.c_str(), params.c_str());
    runAction(*this, sender);
}

} // namespace qel
