/*
 * Keeps a list of observers for each name and calls them in the order they were added. The entries
 * are shared, so post() can walk a copy of the list while observers change the real one. Every
 * removal takes the entry out of its list and marks it as gone, which the running post() checks
 * before each call.
 */
#include "engine/scene/Notifications.h"

#include <algorithm>
#include <map>
#include <vector>

namespace engine {

struct Notifications::State {
    struct Entry {
        Handle handle;
        const void* owner;
        Observer observer;
        bool gone = false; // also tells a dispatch that still has the entry ahead of it
    };
    using Entries = std::vector<std::shared_ptr<Entry>>;

    // The transparent comparison lets find() take a string_view without building a string.
    std::map<std::string, Entries, std::less<>> names;
    Handle lastHandle = 0;

    template <class Test>
    static void removeIf(Entries& entries, Test test) {
        // The assignment is meant: its result marks the entry and also decides whether it is
        // erased.
        std::erase_if(entries, [&](const std::shared_ptr<Entry>& entry) { return entry->gone = test(*entry); });
    }
};

Notifications::Notifications()
    : state_(std::make_unique<State>()) {}
Notifications::~Notifications() = default;

Notifications::Handle Notifications::observe(std::string name, Observer observer, const void* owner) {
    const Handle handle = ++state_->lastHandle;
    state_->names[std::move(name)].push_back(
        std::make_shared<State::Entry>(State::Entry{handle, owner, std::move(observer)}));
    return handle;
}

void Notifications::remove(Handle handle) {
    for (auto& [name, entries] : state_->names)
        State::removeIf(entries, [&](const State::Entry& entry) { return entry.handle == handle; });
}

void Notifications::removeAll(const void* owner) {
    // Null is compared like any other owner, so it removes all observers that were added without
    // one.
    for (auto& [name, entries] : state_->names)
        State::removeIf(entries, [&](const State::Entry& entry) { return entry.owner == owner; });
}

void Notifications::remove(std::string_view name, const void* owner) {
    if (const auto found = state_->names.find(name); found != state_->names.end())
        State::removeIf(found->second, [&](const State::Entry& entry) { return entry.owner == owner; });
}

void Notifications::post(std::string_view name, const std::any& payload) {
    const auto found = state_->names.find(name);
    if (found == state_->names.end()) return;
    // An observer added during the dispatch is first called by the next post(). The copy also
    // keeps an observer alive that removes itself while it runs.
    const State::Entries now = found->second;
    for (const auto& entry : now)
        if (!entry->gone) entry->observer(payload);
}

Notifications& notifications() {
    // Never destroyed, so destructors of other statics can still use it at exit.
    static Notifications& instance = *new Notifications;
    return instance;
}

} // namespace engine
