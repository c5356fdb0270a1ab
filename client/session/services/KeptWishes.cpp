/*
 * Keeps unanswered wishes as lines of text in one setting of the user manager. Each operation
 * reads the whole text anew through all(), which leaves out broken and outdated lines, and nothing
 * is held in memory between calls. The text is written back when keep adds an entry or forget
 * removes one, and the outdated lines vanish from it then too.
 */
#include "session/services/KeptWishes.h"

#include "framework/StringUtil.h"
#include "session/UserManager.h"

#include <algorithm>
#include <sstream>

namespace service::kept_wishes {

namespace {

// A line each: "<wish> <number> <time>", and for words that may come back " <setting> <words>".
constexpr const char* Setting = "unanswered_wishes";
constexpr std::time_t SecondsToKeep = 24 * 60 * 60;

void write(const std::vector<Entry>& entries) {
    std::string text;
    for (const auto& [wish, number, time, draft] : entries) {
        text += wish + ' ' + number + ' ' + std::to_string(time);
        if (!draft.setting.empty()) text += ' ' + draft.setting + ' ' + draft.words;
        text += '\n';
    }
    UserManager::getInstance()->setStringForKey(Setting, text);
}

} // namespace

std::vector<Entry> all() {
    std::vector<Entry> entries;
    const std::string text = UserManager::getInstance()->getStringForKey(Setting);
    for (const std::string& line : qel::StringUtil::splitString(text, "\n")) {
        Entry entry;
        std::istringstream words(line);
        if (!(words >> entry.wish >> entry.number >> entry.time)) continue;
        // The words take the rest of the line, since they may hold blanks; the fields before them
        // may not.
        if (words >> entry.draft.setting) std::getline(words >> std::ws, entry.draft.words);
        const bool isWhole = entry.wish.starts_with('/'); // earlier versions kept no more than a digest
        // A wish made at second 1000 counts up to 87399 and is left out from 87400 on.
        if (isWhole && std::time(nullptr) < entry.time + SecondsToKeep) entries.push_back(std::move(entry));
    }
    return entries;
}

Entry keep(Entry wish) {
    std::vector<Entry> entries = all();
    // A known wish keeps its old number and time, so asking again does not prolong its day.
    if (const auto known = std::ranges::find(entries, wish.wish, &Entry::wish); known != entries.end()) return *known;
    // A line break would cut the entry in two when the text is read again.
    std::ranges::replace(wish.draft.words, '\n', ' ');
    entries.push_back(wish);
    write(entries);
    return wish;
}

void forget(const std::string& wish) {
    std::vector<Entry> entries = all();
    if (std::erase_if(entries, [&](const Entry& entry) { return entry.wish == wish; })) write(entries);
}

} // namespace service::kept_wishes
