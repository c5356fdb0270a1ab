// A graphics context that needs no display, for pictures and tests.
#pragma once

#include <memory>

namespace engine {

class Headless {
public:
    // Null, with a log line, when the machine has no graphics driver, not even one in software.
    static std::unique_ptr<Headless> open();
    ~Headless();
    Headless(const Headless&) = delete;

private:
    Headless() = default;
    void* display_ = nullptr;
    void* context_ = nullptr;
};

} // namespace engine
