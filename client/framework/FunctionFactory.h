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
// The bus may be called from any thread. Where a handler runs is said when it is added.
#pragma once

#include "framework/Owner.h"

#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace fn {

// Who wrote a command line. A line of another player runs only the commands that lead somewhere, such as showChat: it
// may come from a changed client, and one tap on a message must not give the user's coins away. Where it leads to a
// table or out of the program, the user is asked first.
enum class Source { Own, Server, Java, Player };

enum class Runs {
    AtOnce,    // on the engine thread. The Java side's own threads do not wait for it and are answered by "".
    NextFrame, // on the engine thread, and everybody is answered by "" at once
    Anywhere,  // on the calling thread, whichever it is
};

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

    // --- Who answers. A later one replaces the earlier one of that name and owner. Of several owners the last one
    // answers, and when he leaves, the one before him does again: a popup borrows a name from the screen beneath it.

    void addHandler(const std::string& name, Handler handler, qel::Owner owner = {}, Runs runs = Runs::AtOnce);
    // The same, then calls it with what was parked for the name.
    void addDelayFunction(const std::string& name, Handler handler, qel::Owner owner = {}, Runs runs = Runs::AtOnce);
    void addFunction(const std::string& name, std::shared_ptr<Function> function, Runs runs = Runs::AtOnce);
    // Takes away what is the owner's; without one, what is nobody's.
    void removeFunction(const std::string& name, qel::Owner owner = {});
    // All that this owner has registered.
    void removeFunctions(qel::Owner owner);

    // --- What the Java side calls, on any thread: invoke and invokeDelay behind the gate that Runs describes.

    std::string callNative(const std::string& name, const std::string& argument);
    std::string callDelayNative(const std::string& name, const std::string& argument);

private:
    // What answers to a name. The object goes before the handler.
    struct Callee {
        std::shared_ptr<Function> function;
        std::shared_ptr<const Handler> handler;

        explicit operator bool() const { return function || handler; }
    };
    struct Answerer {
        std::shared_ptr<const Handler> handler;
        qel::Owner owner;
        Runs runs;
    };
    struct Entry {
        std::shared_ptr<Function> function;
        Runs functionRuns = Runs::AtOnce;
        std::vector<Answerer> answerers; // the last one answers
        std::string parked;

        Callee callee() const;
        Runs runs() const;
        // Takes away the handler of this owner and returns it: it must end after the lock, as what it holds may call
        // the bus.
        std::shared_ptr<const Handler> take(qel::Owner owner);
    };
    using Entries = std::map<std::string, Entry, std::less<>>;

    std::string call(const std::string& name, const std::string& argument, bool isJavaThread);
    Callee find(const std::string& name) const;
    // Nothing when the call has to be queued for the engine thread.
    std::optional<Callee> findForCaller(const std::string& name, bool isJavaThread) const;
    static std::string answer(const Callee& callee, const std::string& name, const std::string& argument);
    // False when somebody answers to the name already.
    bool park(const std::string& name, const std::string& argument);
    // Under the lock. Returns the handler that was there before, as Entry::take() does.
    static std::shared_ptr<const Handler> replace(Entry& entry, Handler handler, qel::Owner owner, Runs runs);

    mutable std::mutex mutex_; // never held while anything is called
    Entries entries_;
};

} // namespace fn
