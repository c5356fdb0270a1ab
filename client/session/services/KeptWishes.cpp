#include "session/services/KeptWishes.h"

#include "framework/Digest.h"
#include "framework/StringUtil.h"
#include "session/UserManager.h"

#include <algorithm>
#include <sstream>

namespace service::kept_wishes {

namespace {

// A line each: "<wish> <number> <time>", and for words that may come back " <setting> <words>".
constexpr const char* Setting = "unanswered_wishes";
constexpr std::time_t SecondsToKeep = 24 * 60 * 60;

std::vector<Entry> read() {
    std::vector<Entry> entries;
    const std::string text = UserManager::getInstance()->getStringForKey(Setting);
    for (const std::string& line : qel::StringUtil::splitString(text, "\n")) {
        Entry entry;
        std::istringstream words(line);
        if (!(words >> entry.wish >> entry.number >> entry.time)) continue;
        if (words >> entry.draft.setting) std::getline(words >> std::ws, entry.draft.words);
        if (std::time(nullptr) < entry.time + SecondsToKeep) entries.push_back(std::move(entry));
    }
    return entries;
}

void write(const std::vector<Entry>& entries) {
    std::string text;
    for (const auto& [wish, number, time, draft] : entries) {
        text += wish + ' ' + number + ' ' + std::to_string(time);
        if (!draft.setting.empty()) text += ' ' + draft.setting + ' ' + draft.words;
        text += '\n';
    }
    UserManager::getInstance()->setStringForKey(Setting, text);
}

auto isFor(const std::string& wish) {
    return
        [wish, digest = qel::digest(wish)](const Entry& entry) { return entry.wish == wish || entry.wish == digest; };
}

} // namespace

Entry keep(Entry wish, bool isWhole) {
    std::vector<Entry> entries = read();
    if (const auto known = std::ranges::find_if(entries, isFor(wish.wish)); known != entries.end()) return *known;
    if (!isWhole || wish.wish.find_first_of(" \n") != wish.wish.npos) wish.wish = qel::digest(wish.wish);
    std::ranges::replace(wish.draft.words, '\n', ' ');
    entries.push_back(wish);
    write(entries);
    return wish;
}

std::vector<Entry> whole() {
    std::vector<Entry> entries = read();
    std::erase_if(entries, [](const Entry& entry) { return !entry.wish.starts_with('/'); });
    return entries;
}

void forget(const std::string& wish) {
    std::vector<Entry> entries = read();
    if (std::erase_if(entries, isFor(wish))) write(entries);
}

} // namespace service::kept_wishes
