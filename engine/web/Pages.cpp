#include "engine/web/Pages.h"

#include "engine/core/Log.h"

#include <dlfcn.h>

#include <filesystem>

namespace engine::web {

namespace {

// The module lies beside this library. It is never unloaded: its threads go on until the program ends.
Engine* load() {
    Dl_info here{};
    if (!dladdr(reinterpret_cast<const void*>(&load), &here) || !here.dli_fname) return nullptr;
    const std::string module = std::filesystem::path(here.dli_fname).replace_filename("libpages.so");
    void* library = std::filesystem::exists(module) ? dlopen(module.c_str(), RTLD_NOW | RTLD_LOCAL) : nullptr;
    void* make = library ? dlsym(library, "makePageEngine") : nullptr;
    if (!make) {
        log("Web pages open in the system's browser");
        return nullptr;
    }
    return reinterpret_cast<Engine* (*)()>(make)();
}

} // namespace

Engine* pages() {
    static Engine* const engine = load();
    return engine;
}

bool isBelow(const std::vector<std::string>& places, const std::string& address) {
    for (const std::string& place : places)
        if (!place.empty() && address.starts_with(place) &&
            (address.size() == place.size() ||
             std::string_view("/?#").find(address[place.size()]) != std::string_view::npos))
            return true;
    return false;
}

} // namespace engine::web
