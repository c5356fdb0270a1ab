// Passwords and credentials, never in a log line. They lie encrypted in the writable folder, but so does the key: what
// protects them is that only this user can read the folder and its files. Whoever can read as this user, or has a copy
// of the whole folder, can read them too. A phone's key store fits behind the same calls.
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
