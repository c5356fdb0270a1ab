/*
 * Finds the module that draws pages, and tells which addresses lie below given places. pages()
 * looks for the module on its first call and keeps the answer, even a null one, until the program
 * ends. isBelow() brings both sides into the form of Address before it compares them.
 */
#include "engine/web/Pages.h"

#include "engine/core/Log.h"

#include <dlfcn.h>

#include <algorithm>
#include <charconv>
#include <filesystem>
#include <string_view>

namespace engine::web {

namespace {

// The module lies beside this library. It is never unloaded: its threads go on until the program ends.
Engine* load() {
    Dl_info here{};
    // Asks for the file that contains this very function, which gives the folder to look in.
    if (!dladdr(reinterpret_cast<const void*>(&load), &here) || !here.dli_fname) return nullptr;
    const std::string module = std::filesystem::path(here.dli_fname).replace_filename("libpages.so");
    // RTLD_NOW makes a module with unresolved functions fail here and not in the middle of a page.
    void* library = std::filesystem::exists(module) ? dlopen(module.c_str(), RTLD_NOW | RTLD_LOCAL) : nullptr;
    void* make = library ? dlsym(library, "makePageEngine") : nullptr;
    if (!make) {
        log("Web pages open in the system's browser");
        return nullptr;
    }
    // Nothing checks the type behind the name: the module's function must take no arguments and
    // return an Engine built from the same header.
    return reinterpret_cast<Engine* (*)()>(make)();
}

std::string lower(std::string_view text) {
    std::string result(text);
    std::ranges::transform(result, result.begin(), [](unsigned char letter) { return char(std::tolower(letter)); });
    return result;
}

std::string decoded(std::string_view text) {
    std::string result;
    for (std::size_t i = 0; i < text.size(); ++i) {
        int code = 0;
        // Both digits must be there and be hexadecimal, otherwise the percent sign stays as text.
        // A result is not decoded again: "%2541" becomes "%41".
        const bool isCode = text[i] == '%' && i + 2 < text.size() &&
                            std::from_chars(&text[i + 1], &text[i + 1] + 2, code, 16).ptr == &text[i + 1] + 2;
        result += isCode ? char(code) : text[i];
        if (isCode) i += 2;
    }
    return result;
}

// An address in the one way of writing that can be compared.
struct Address {
    explicit Address(std::string_view text) {
        const std::size_t colon = text.find("://");
        if (colon == text.npos) return;
        const std::string scheme = lower(text.substr(0, colon));
        text.remove_prefix(colon + 3);
        const std::size_t end = std::min(text.find_first_of("/\\?#"), text.size());
        std::string host = lower(text.substr(0, end));
        // Drops a user name before the host. Without an "@" rfind() gives npos, which plus one is
        // 0, and nothing is erased.
        host.erase(0, host.rfind('@') + 1);
        const std::string usualPort = scheme == "https" ? ":443" : ":80";
        if (host.ends_with(usualPort)) host.resize(host.size() - usualPort.size());
        origin = scheme + "://" + host;
        text.remove_prefix(end);
        // The query is cut off before decoding, so an encoded question mark stays in the path.
        // Steps upwards are resolved after it: "/a/%2e%2e/b" becomes "/b".
        path = std::filesystem::path("/" + decoded(text.substr(0, text.find_first_of("?#")))).lexically_normal();
        if (!path.has_filename()) path = path.parent_path();
    }

    std::string origin; // "http://host:port", without the usual port; "" for what is no address
    std::filesystem::path path;
};

} // namespace

Engine* pages() {
    static Engine* const engine = load();
    return engine;
}

bool isBelow(const std::vector<std::string>& places, const std::string& address) {
    const Address asked(address);
    return std::ranges::any_of(places, [&](const std::string& text) {
        const Address place(text);
        // Paths are compared folder by folder, not letter by letter: "/docs" covers "/docs/a.html"
        // but not "/docs2/a.html". A place that is no address has an empty origin and covers
        // nothing.
        return !place.origin.empty() && place.origin == asked.origin &&
               std::mismatch(place.path.begin(), place.path.end(), asked.path.begin(), asked.path.end()).first ==
                   place.path.end();
    });
}

} // namespace engine::web
