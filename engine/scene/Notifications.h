// In-process events by name. post() calls every observer at once, on the engine thread; observers may come and go
// meanwhile. An owner is compared, never followed.
#pragma once

#include <any>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

namespace engine {

class Notifications {
public:
    using Observer = std::function<void(const std::any& payload)>;
    using Handle = std::uint64_t;

    Handle observe(std::string name, Observer observer, const void* owner = nullptr);
    void remove(Handle handle);
    void removeAll(const void* owner);
    void remove(std::string_view name, const void* owner);
    void post(std::string_view name, const std::any& payload = {});

private:
    friend Notifications& notifications();
    Notifications();
    ~Notifications();
    struct State;
    std::unique_ptr<State> state_;
};

Notifications& notifications();

} // namespace engine
