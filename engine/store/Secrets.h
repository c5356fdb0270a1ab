// Passwords and credentials: encrypted at rest, in a file that only this user can read, and never in a log line. A
// phone's key store fits behind the same calls.
#pragma once

#include <memory>
#include <string>

namespace engine {

class Secrets {
public:
    std::string get(const std::string& key) const; // "" when there is none
    void set(const std::string& key, const std::string& value);
    void remove(const std::string& key);

private:
    friend Secrets& secrets();
    Secrets();
    ~Secrets();
    struct State;
    std::unique_ptr<State> state_;
};

Secrets& secrets();

} // namespace engine
