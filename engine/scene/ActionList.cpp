#include "engine/scene/ActionList.h"

#include "engine/core/Log.h"
#include "engine/scene/Node.h"

#include <algorithm>

namespace engine {

namespace {

unsigned frame = 0;

// A list that goes while all are stepped leaves a null behind.
std::vector<ActionList*>& busyLists() {
    static auto& instance = *new std::vector<ActionList*>;
    return instance;
}

} // namespace

ActionList::~ActionList() {
    stopAll();
    if (listed_) std::replace(busyLists().begin(), busyLists().end(), this, static_cast<ActionList*>(nullptr));
}

void ActionList::run(Action* action) {
    if (action->target()) {
        if (!action->isDone()) {
            log("An action that still runs on '%s' cannot run again", action->target()->name().c_str());
            return;
        }
        // Called from inside the action's own last callback.
        action->target()->stopAction(action);
    }
    entries_.push_back({action, frame});
    if (!listed_) {
        listed_ = true;
        busyLists().push_back(this);
    }
    action->start(node_);
}

void ActionList::stop(Action* action) {
    for (std::size_t i = 0; i < entries_.size(); ++i)
        if (entries_[i].action == action && !entries_[i].ended) {
            end(i);
            break;
        }
    dropEnded();
}

void ActionList::stopByTag(int tag) {
    for (std::size_t i = 0; i < entries_.size(); ++i)
        if (entries_[i].action->tag() == tag && !entries_[i].ended) {
            end(i);
            break;
        }
    dropEnded();
}

void ActionList::stopAll() {
    for (std::size_t i = 0; i < entries_.size(); ++i)
        if (!entries_[i].ended) end(i);
    dropEnded();
}

bool ActionList::isAnyRunning() const {
    return std::any_of(entries_.begin(), entries_.end(),
                       [](const Entry& entry) { return !entry.ended && !entry.action->isDone(); });
}

void ActionList::beginFrame() { ++frame; }

// The actions of thousands of nodes lie all over the memory. Those whose turn is near are fetched meanwhile: the list
// of a node first, and what stands in it a little later.
void ActionList::fetchAhead(const std::vector<ActionList*>& lists, std::size_t index) {
    const auto at = [&](std::size_t ahead) { return index + ahead < lists.size() ? lists[index + ahead] : nullptr; };
    if (const ActionList* list = at(8)) __builtin_prefetch(list->entries_.data());
    if (const ActionList* list = at(4))
        for (const Entry& entry : list->entries_)
            __builtin_prefetch(entry.action.get());
}

void ActionList::stepAll(float seconds) {
    auto& lists = busyLists();
    for (std::size_t i = 0, count = lists.size(); i < count; ++i) {
        fetchAhead(lists, i);
        if (lists[i] && lists[i]->node_->isRunning()) lists[i]->step(seconds);
    }
    std::erase_if(lists, [](ActionList* list) {
        if (list && list->entries_.empty()) list->listed_ = false;
        return !list || !list->listed_;
    });
}

void ActionList::holdAll(bool held) {
    for (ActionList* list : busyLists())
        for (std::size_t i = 0; list && i < list->entries_.size(); ++i)
            list->entries_[i].held = held;
}

void ActionList::step(float seconds) {
    stepping_ = true;
    // Any callback may stop, run or end actions here, or take the node off the screen.
    for (std::size_t i = 0; i < entries_.size() && node_->isRunning(); ++i) {
        if (entries_[i].ended || entries_[i].held || entries_[i].frame == frame) continue;
        Action* action = entries_[i].action;
        action->step(seconds);
        if (!entries_[i].ended && action->isDone()) end(i);
    }
    stepping_ = false;
    dropEnded();
}

void ActionList::end(std::size_t index) {
    entries_[index].ended = true;
    entries_[index].action->stop();
}

void ActionList::dropEnded() {
    if (!stepping_) std::erase_if(entries_, [](const Entry& entry) { return entry.ended; });
}

} // namespace engine
