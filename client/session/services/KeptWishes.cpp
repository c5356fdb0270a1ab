#include "session/services/KeptWishes.h"

#include "framework/Digest.h"
#include "framework/StringUtil.h"
#include "session/UserManager.h"

#include <algorithm>
#include <cstdlib>
#include <ctime>
#include <vector>

namespace service::kept_wishes {

namespace {

constexpr const char* Setting = "unanswered_wishes"; // a line each: "<digest> <number> <time>"
constexpr std::time_t SecondsToKeep = 24 * 60 * 60;

struct Entry {
    std::string wish;
    std::string number;
    std::time_t time = 0;
};

std::vector<Entry> read() {
    std::vector<Entry> entries;
    const std::string text = UserManager::getInstance()->getStringForKey(Setting);
    for (const std::string& line : qel::StringUtil::splitString(text, "\n")) {
        const std::vector<std::string> words = qel::StringUtil::splitString(line, " ");
        if (words.size() != 3) continue;
        const std::time_t time = std::atoll(words[2].c_str());
        if (std::time(nullptr) < time + SecondsToKeep) entries.push_back({words[0], words[1], time});
    }
    return entries;
}

void write(const std::vector<Entry>& entries) {
    std::string text;
    for (const auto& [wish, number, time] : entries)
        text += wish + ' ' + number + ' ' + std::to_string(time) + '\n';
    UserManager::getInstance()->setStringForKey(Setting, text);
}

} // namespace

std::string numberOf(const std::string& wish, const std::string& fresh) {
    std::vector<Entry> entries = read();
    const std::string digest = qel::digest(wish);
    if (const auto known = std::ranges::find(entries, digest, &Entry::wish); known != entries.end())
        return known->number;
    entries.push_back({digest, fresh, std::time(nullptr)});
    write(entries);
    return fresh;
}

void forget(const std::string& wish) {
    std::vector<Entry> entries = read();
    if (std::erase_if(entries, [digest = qel::digest(wish)](const Entry& entry) { return entry.wish == digest; }))
        write(entries);
}

} // namespace service::kept_wishes
