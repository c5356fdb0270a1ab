/*
 * Routes a call by its name to whoever answers to it. call() looks the name up under the mutex,
 * copies shared pointers out and runs them once the lock is gone, or posts the call to the engine
 * thread and looks the name up again there. Names without an entry go to the Java side. Arguments
 * can wait in an entry until addDelayFunction() fetches them. Handlers that are taken out are
 * carried past the lock before they end, as the mutex is not recursive and they may call the bus.
 */
#include "framework/FunctionFactory.h"

#include "engine/core/Log.h"
#include "engine/core/Loop.h"
#include "framework/ConfigFunction.h"
#include "framework/Jni.h"
#include "framework/LogMask.h"
#include "framework/StringUtil.h"

#include <algorithm>
#include <utility>

namespace fn {

namespace {

constexpr const char* JavaSide = "org/fun/FunctionFactory";

// Where a message of another player may lead, and what it runs: somebody who might pay for it, or does not see where it
// goes, is asked first.
constexpr struct {
    std::string_view name;
    const char* runs;
} PlayerCommands[] = {
    {"joinRoom", "offerRoom"}, {"joinMatch", "offerMatch"}, {"browser", "offerPage"},     {"doAction", "doAction"},
    {"showChat", "showChat"},  {"showShare", "showShare"},  {"showResult", "showResult"}, {"showZones", "showZones"},
};

// Null when it is not for another player to call.
const char* commandOfPlayer(std::string_view name) {
    // Compares whole names, so a command that is missing from the table is refused.
    const auto* command = std::ranges::find(PlayerCommands, name, [](const auto& each) { return each.name; });
    return command == std::end(PlayerCommands) ? nullptr : command->runs;
}

} // namespace

std::vector<std::string> Function::splitString(std::string_view text, std::string_view separator) {
    return qel::StringUtil::splitString(text, separator);
}

// Never deleted, so the bus still works while other static objects are being destroyed.
FunctionFactory* FunctionFactory::getInstance() {
    static FunctionFactory* const bus = new FunctionFactory;
    return bus;
}

FunctionFactory::FunctionFactory() { addFunction("config", std::make_shared<ConfigFunction>(), Runs::Anywhere); }

// The copied pointers keep function and handler alive during the call, even if somebody removes
// them meanwhile.
FunctionFactory::Callee FunctionFactory::Entry::callee() const {
    return {function, answerers.empty() ? nullptr : answerers.back().handler};
}

// Has to follow the same precedence as answer(): the rule of the object counts whenever there is
// one, whatever the handlers ask for.
Runs FunctionFactory::Entry::runs() const {
    return function || answerers.empty() ? functionRuns : answerers.back().runs;
}

// Finds at most one, since replace() takes the owner's earlier handler out before it adds another.
// An empty owner matches the handlers that were added without one.
std::shared_ptr<const Handler> FunctionFactory::Entry::take(qel::Owner owner) {
    const auto answerer =
        std::find_if(answerers.begin(), answerers.end(), [owner](const Answerer& each) { return each.owner == owner; });
    if (answerer == answerers.end()) return nullptr;
    std::shared_ptr<const Handler> handler = std::move(answerer->handler);
    answerers.erase(answerer);
    return handler;
}

FunctionFactory::Callee FunctionFactory::find(const std::string& name) const {
    const std::lock_guard lock(mutex_);
    const auto entry = entries_.find(name);
    return entry == entries_.end() ? Callee() : entry->second.callee();
}

std::optional<FunctionFactory::Callee> FunctionFactory::findForCaller(const std::string& name,
                                                                      bool isJavaThread) const {
    const std::lock_guard lock(mutex_);
    const auto entry = entries_.find(name);
    // An empty Callee is not the same as no value: it means that nobody here answers, and answer()
    // then asks the Java side on the calling thread. No value means that the call must be queued.
    if (entry == entries_.end() || !entry->second.callee()) return Callee();
    const Runs runs = entry->second.runs();
    // Not even the pointer is copied then: whoever lets go of a handler last ends what it holds.
    if (runs == Runs::NextFrame || (runs == Runs::AtOnce && isJavaThread)) return {};
    return entry->second.callee();
}

std::string FunctionFactory::answer(const Callee& callee, const std::string& name, const std::string& argument) {
    if (callee.function) return callee.function->invoke(argument);
    if (callee.handler) return (*callee.handler)(argument);
    return jni::callString(JavaSide, "callLocalString", {name, argument});
}

// A queued call returns "" at once, and what its handler answers later is dropped. Name and
// argument are copied into the task, as the caller's strings may be gone by then.
std::string FunctionFactory::call(const std::string& name, const std::string& argument, bool isJavaThread) {
    engine::log("invoke %s", qel::maskCall(name + ' ' + argument).c_str());
    if (const std::optional<Callee> callee = findForCaller(name, isJavaThread)) return answer(*callee, name, argument);
    engine::post([this, name, argument] {
        // The screen that answers to the name may have left meanwhile.
        if (const Callee callee = find(name)) answer(callee, name, argument);
    });
    return {};
}

std::string FunctionFactory::invoke(const std::string& name, const std::string& argument) {
    return call(name, argument, false);
}

// Only the first colon divides: "showChat:a:b" calls showChat with "a:b". A line that begins with
// a colon is a name as a whole. From a player, "joinRoom:7" runs offerRoom with "7".
std::string FunctionFactory::invoke(const std::string& commandLine, Source source) {
    if (commandLine.empty()) return {};
    engine::log("invoke %s", qel::maskCall(commandLine).c_str());
    const std::size_t colon = commandLine.find(':');
    const bool hasArgument = colon != commandLine.npos && colon > 0;
    const std::string name = hasArgument ? commandLine.substr(0, colon) : commandLine;
    // May point into name, which therefore has to live until the call below.
    const char* command = source == Source::Player ? commandOfPlayer(name) : name.c_str();
    if (!command) {
        engine::log("not for another player to call: %s", name.c_str());
        return {};
    }
    return invoke(command, hasArgument ? commandLine.substr(colon + 1) : std::string());
}

std::string FunctionFactory::invokeDelay(const std::string& name, const std::string& argument) {
    return park(name, argument) ? std::string() : invoke(name, argument);
}

bool FunctionFactory::containsFunction(const std::string& name) {
    return find(name) || jni::callBool(JavaSide, "containsFunction", {name});
}

// Looks and stores under one lock, so a handler that is added at the same moment either receives
// the argument or is found by the caller. The Java side is not asked: a name that only it knows is
// parked too. A newer argument overwrites the older one.
bool FunctionFactory::park(const std::string& name, const std::string& argument) {
    const std::lock_guard lock(mutex_);
    Entry& entry = entries_[name];
    if (entry.callee()) return false;
    entry.parked = argument;
    return true;
}

// The new handler goes to the end, so an owner who registers again becomes the one who answers. An
// empty handler only removes the old one.
std::shared_ptr<const Handler> FunctionFactory::replace(Entry& entry, Handler handler, qel::Owner owner, Runs runs) {
    std::shared_ptr<const Handler> before = entry.take(owner);
    if (handler) entry.answerers.push_back({std::make_shared<const Handler>(std::move(handler)), owner, runs});
    return before;
}

void FunctionFactory::addHandler(const std::string& name, Handler handler, qel::Owner owner, Runs runs) {
    // Declared before the lock and so destroyed after it is released. The same order matters in
    // removeFunction() and removeFunctions().
    std::shared_ptr<const Handler> before;
    const std::lock_guard lock(mutex_);
    before = replace(entries_[name], std::move(handler), owner, runs);
}

void FunctionFactory::addDelayFunction(const std::string& name, Handler handler, qel::Owner owner, Runs runs) {
    std::shared_ptr<const Handler> before;
    std::string parked;
    {
        const std::lock_guard lock(mutex_);
        Entry& entry = entries_[name];
        before = replace(entry, std::move(handler), owner, runs);
        // Emptied as it is read, so that it is delivered only once.
        parked = std::exchange(entry.parked, {});
    }
    // Outside the block, because invoke() locks the mutex again.
    if (!parked.empty()) invoke(name, parked);
}

// Leaves the handlers of that name in place; they answer again once the object is removed.
void FunctionFactory::addFunction(const std::string& name, std::shared_ptr<Function> function, Runs runs) {
    const std::lock_guard lock(mutex_);
    Entry& entry = entries_[name];
    entry.function.swap(function); // the old one ends with the argument, after the lock
    entry.functionRuns = runs;
}

void FunctionFactory::removeFunction(const std::string& name, qel::Owner owner) {
    Callee removed;
    const std::lock_guard lock(mutex_);
    const auto entry = entries_.find(name);
    if (entry == entries_.end()) return;
    removed.handler = entry->second.take(owner);
    // Objects have no owner, so only a call without one removes them.
    if (!owner) removed.function.swap(entry->second.function);
}

// Takes handlers only; function objects such as "config" stay.
void FunctionFactory::removeFunctions(qel::Owner owner) {
    std::vector<std::shared_ptr<const Handler>> removed;
    const std::lock_guard lock(mutex_);
    for (auto& [name, entry] : entries_)
        removed.push_back(entry.take(owner));
}

// Java code that already runs on the engine thread is no Java thread here, so it gets the real
// answer of an AtOnce handler.
std::string FunctionFactory::callNative(const std::string& name, const std::string& argument) {
    return call(name, argument, !engine::isEngineThread());
}

std::string FunctionFactory::callDelayNative(const std::string& name, const std::string& argument) {
    return park(name, argument) ? std::string() : callNative(name, argument);
}

} // namespace fn
