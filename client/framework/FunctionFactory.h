// The bus: everything that can be called by a name, with one text and one answer. Screens, the app's Java side and the
// messages of servers meet here without knowing each other.
//
// A call is answered by the function object of that name, else by the handler, else by the Java side, else by "".
// Commands come as one line too, "name:argument". What is logged of an argument is free of secrets.
//
//     auto* bus = fn::FunctionFactory::getInstance();
//     bus->invoke("config", "get HOST");
//     bus->addHandler("buy_callback", [this](const std::string& result) { ...; return ""; }, this);
//
// The bus may be called from any thread. A handler runs where it is called, with one exception: what the Java side
// calls on its own threads is handed to the engine thread (see callNative).
#pragma once

#include "framework/Owner.h"

#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <vector>

namespace fn {

// Who wrote a command line. A line of another player runs only the commands that lead somewhere, such as joinRoom: it
// may come from a changed client, and one tap on a message must not give the user's coins away.
enum class Source { Own, Server, Java, Player };

// Where a handler runs when Java calls it on a thread of its own.
enum class CalledOn { EngineThread, AnyThread };

using Handler = std::function<std::string(const std::string& argument)>;

// A named object on the bus, for what is more than one function.
class Function {
public:
    virtual ~Function() = default;
    virtual std::string invoke(const std::string& argument) { return {}; }
    // The words of an argument: splitString(argument, " ").
    static std::vector<std::string> splitString(std::string_view text, std::string_view separator);
};

class FunctionFactory {
public:
    static FunctionFactory* getInstance();
    // An empty bus that knows "config" only.
    FunctionFactory();

    std::string invoke(const std::string& name, const std::string& argument);
    // A line is a name, or a name, a colon and an argument, which may hold further colons.
    std::string invoke(const std::string& commandLine, Source source = Source::Own);
    // Parks the argument when the name has neither object nor handler yet: addDelayFunction delivers the last one.
    std::string invokeDelay(const std::string& name, const std::string& argument);
    // Whether anybody answers to the name, the Java side included.
    bool containsFunction(const std::string& name);

    // --- Who answers. A later one replaces the earlier one of that name.

    void addHandler(const std::string& name, Handler handler, qel::Owner owner = {},
                    CalledOn calledOn = CalledOn::EngineThread);
    // The same, then calls it with what was parked for the name.
    void addDelayFunction(const std::string& name, Handler handler, qel::Owner owner = {},
                          CalledOn calledOn = CalledOn::EngineThread);
    void addFunction(const std::string& name, std::shared_ptr<Function> function,
                     CalledOn calledOn = CalledOn::EngineThread);
    // Takes object and handler away, unless they are another owner's by now.
    void removeFunction(const std::string& name, qel::Owner owner = {});
    // All that this owner has registered.
    void removeFunctions(qel::Owner owner);

    // --- What the Java side calls. On the engine thread it gets the answer at once. On any other thread a call to a
    // name of ours is queued for the engine thread and answered by ""; only what may be called on any thread answers.

    std::string callNative(const std::string& name, const std::string& argument);
    std::string callDelayNative(const std::string& name, const std::string& argument);

private:
    // What stands under a name. The object answers before the handler.
    struct Entry {
        std::shared_ptr<Function> function;
        std::shared_ptr<const Handler> handler;
        qel::Owner owner; // of the handler
        CalledOn functionCalledOn = CalledOn::EngineThread;
        CalledOn handlerCalledOn = CalledOn::EngineThread;
        std::string parked;

        bool isNative() const { return function || handler; }
        CalledOn calledOn() const { return function ? functionCalledOn : handlerCalledOn; }
    };
    // Something to call without holding the lock.
    struct Callee {
        std::shared_ptr<Function> function;
        std::shared_ptr<const Handler> handler;

        explicit operator bool() const { return function || handler; }
        std::string operator()(const std::string& argument) const;
    };
    Callee find(const std::string& name) const;
    bool mustMoveToEngineThread(const std::string& name) const;

    mutable std::mutex mutex_; // never held while anything is called
    std::map<std::string, Entry, std::less<>> entries_;
};

} // namespace fn
