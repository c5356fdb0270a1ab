#include "desktop/Phone.h"

#include "engine/device/Device.h"
#include "engine/store/Settings.h"

#include <sys/utsname.h>

namespace {

// Tells the installations apart, and nothing about the machine or its owner.
std::string installation() {
    constexpr char key[] = "installation";
    if (!engine::settings().has(key))
        engine::settings().setString(key, "desktop-" + std::to_string(engine::device::milliseconds()) + "-" +
                                              std::to_string(engine::randomInt(0, 999999)));
    return engine::settings().getString(key);
}

std::string system() {
    utsname name{};
    uname(&name);
    return name.sysname;
}

struct Answer {
    const char* question;
    std::string (*answer)();
};

const Answer answers[] = {
    {"channel", [] { return std::string("desktop"); }}, {"uid", installation},
    {"dm", [] { return std::string("PC"); }},           {"os", system},
    {"ip", [] { return std::string("127.0.0.1"); }},
};

} // namespace

void Phone::connect() {
    fn::FunctionFactory* bus = fn::FunctionFactory::getInstance();
    bus->addFunction("platform", std::make_shared<Phone>());
    for (const auto& [name, order] : {std::pair{"addBlock", "add "}, {"deleteBlock", "delete "}})
        bus->addHandler(name,
                        [bus, order](const std::string& session) { return bus->invoke("block", order + session); });
}

std::string Phone::invoke(const std::string& question) {
    for (const Answer& answer : answers)
        if (question == answer.question) return answer.answer();
    return "";
}
