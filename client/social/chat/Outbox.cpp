/*
 * Keeps the letters of one chat in their order and works out, after a line has ended, which of
 * them have arrived. loseLine() marks what was on its way, doubt() tells how far back the history
 * must be read, and settle() compares that history with the letters. write() and read() carry the
 * letters, with their doubt, over a restart. A pointer from one of the find methods holds until a
 * letter is taken out; add() leaves it valid.
 */
#include "social/chat/Outbox.h"

#include "framework/JsonUtil.h"
#include "session/services/ServiceCall.h"

#include <algorithm>

namespace {

// The texts of a letter, by the names under which they are kept.
struct Text {
    const char* name;
    std::string ChatMessage::*text;
};
// write() and read() both walk this table, so a text added here is kept and restored. Renaming a
// key makes read() miss what was kept under the old one.
constexpr Text Texts[] = {
    {"type", &ChatMessage::contentType},      {"text", &ChatMessage::content},
    {"sent", &ChatMessage::sendText},         {"action", &ChatMessage::action},
    {"attachment", &ChatMessage::attachment}, {"sessionType", &ChatMessage::sessionType},
};

// The comparison goes by contents, not by the wish. What was sent stands in sendText and comes
// back as the content of a message of the player's own, variant 1.
bool isSame(const ChatMessage& sent, const ChatMessage& read) {
    return read.variant == 1 && read.content == sent.sendText && read.contentType == sent.contentType &&
           read.action == sent.action && read.attachment == sent.attachment;
}

} // namespace

template <class Matches>
Letter* Outbox::findFirst(Matches matches) {
    const auto letter = std::ranges::find_if(letters_, matches);
    return letter == letters_.end() ? nullptr : &*letter;
}

Letter* Outbox::find(const ChatMessage* message) {
    return findFirst([message](const Letter& letter) { return letter.message.get() == message; });
}

Letter* Outbox::findOnItsWay(int number) {
    return findFirst([number](const Letter& letter) { return letter.isOnItsWay() && letter.number == number; });
}

// The letter is looked up by its address and must be one of letters_: the result of the search is
// used unchecked.
Letter Outbox::take(const Letter* letter, int id) {
    const auto place = std::ranges::find_if(letters_, [letter](const Letter& each) { return &each == letter; });
    Letter taken = std::move(*place);
    // What was written later stands behind the taken message in the history. If 50 is taken, a
    // later letter with after 40 gets 50; a refusal, with id 0, moves nothing.
    for (auto later = letters_.erase(place); later != letters_.end(); ++later)
        later->after = std::max(later->after, id);
    return taken;
}

void Outbox::loseLine(bool hallKnowsWishes) {
    for (Letter& letter : letters_) {
        if (!letter.isOnItsWay()) continue;
        // Makes the letter wait again; findOnItsWay() no longer finds it under the old number.
        letter.number = 0;
        (hallKnowsWishes ? letter.wasSent : letter.mayHaveArrived) = true;
    }
}

// The smallest mark wins, so that one reading covers every letter in doubt: with 40 and 55 it is
// 40. Empty when nothing is in doubt.
std::optional<int> Outbox::doubt() const {
    std::optional<int> after;
    for (const Letter& letter : letters_)
        if (letter.mayHaveArrived) after = std::min(letter.after, after.value_or(letter.after));
    return after;
}

std::vector<int> Outbox::settle(const Conversation::Messages& history) {
    std::vector<int> withdrawn;
    // Letters and history are walked in the same order, and a message that has been matched is not
    // used again. If "hi" was sent twice and the history shows it once, the first letter is
    // settled and the second stays to be sent again.
    auto next = history.begin();
    std::erase_if(letters_, [&](Letter& letter) {
        // The doubt ends here whatever the search brings, so the history must reach back to
        // doubt().
        const bool isInDoubt = std::exchange(letter.mayHaveArrived, false);
        if (!isInDoubt && !letter.wasSent) return false;
        const auto found = std::find_if(next, history.end(), [&](const std::shared_ptr<ChatMessage>& read) {
            return read->id > letter.after && isSame(*letter.message, *read);
        });
        // A withdrawn letter that did not arrive leaves nothing to delete, so it can go at once.
        if (found == history.end()) return isInDoubt && letter.isWithdrawn;
        next = found + 1;
        if (!isInDoubt) return false; // the hall knows it by its wish; what looks the same is another one
        if (!letter.isWithdrawn) return true;
        // forgetWithdrawn() finds the letter by this id.
        letter.message->id = (*found)->id;
        withdrawn.push_back((*found)->id);
        return false; // until the hall has deleted it
    });
    return withdrawn;
}

void Outbox::forgetWithdrawn(int id) {
    std::erase_if(letters_, [id](const Letter& letter) { return letter.isWithdrawn && letter.message->id == id; });
}

void Outbox::write(const std::string& chat, bool hallKnowsWishes, rapidjson::Document& list) const {
    auto& memory = list.GetAllocator();
    const auto text = [&](const std::string& value) { return rapidjson::Value(value.c_str(), memory); };
    for (const Letter& letter : letters_) {
        const ChatMessage& message = *letter.message;
        rapidjson::Value record(rapidjson::kObjectType);
        record.AddMember("to", text(chat), memory);
        record.AddMember("wish", text(letter.wish), memory);
        record.AddMember("time", std::int64_t(letter.time), memory);
        record.AddMember("after", letter.after, memory);
        record.AddMember("session", message.sessionId, memory);
        // Number and wasSent are not written, so what they mean has to go into this flag. A
        // withdrawn letter is put in doubt with any hall, or settle() would pass it over after the
        // restart.
        record.AddMember("mayHaveArrived",
                         letter.mayHaveArrived || letter.isWithdrawn || (letter.isOnItsWay() && !hallKnowsWishes),
                         memory);
        record.AddMember("withdrawn", letter.isWithdrawn, memory);
        record.AddMember("failed", message.state == ChatMessage::Failed, memory);
        // The names are literals and can be referred to; the values are copied into the list's
        // allocator, as they must outlast the letters.
        for (const Text& each : Texts)
            record.AddMember(rapidjson::StringRef(each.name), text(message.*each.text), memory);
        if (letter.awaitsFile) record.AddMember("file", text(letter.file), memory);
        if (letter.item > 0) record.AddMember("item", letter.item, memory);
        if (!letter.gift.empty()) {
            rapidjson::Value gift(rapidjson::kObjectType);
            for (const auto& [name, value] : letter.gift)
                gift.AddMember(text(name), text(value), memory);
            record.AddMember("gift", gift, memory);
        }
        list.PushBack(record, memory);
    }
}

Letter Outbox::read(const rapidjson::Value& record) {
    Letter letter{std::make_shared<ChatMessage>(), JsonUtil::getString(record, "wish"),
                  std::time_t(JsonUtil::getLong(record, "time"))};
    letter.after = JsonUtil::getInt(record, "after");
    letter.mayHaveArrived = JsonUtil::getBool(record, "mayHaveArrived");
    letter.isWithdrawn = JsonUtil::getBool(record, "withdrawn");
    // Whether the member exists decides, not what it holds: the phone may have told no path.
    letter.awaitsFile = JsonUtil::getValue(record, "file").IsString();
    letter.file = JsonUtil::getString(record, "file");
    letter.item = JsonUtil::getInt(record, "item");
    ChatMessage& message = *letter.message;
    message.sessionId = JsonUtil::getInt(record, "session");
    if (JsonUtil::getBool(record, "failed")) message.state = ChatMessage::Failed;
    for (const Text& each : Texts)
        message.*each.text = JsonUtil::getString(record, each.name);
    const rapidjson::Value& gift = JsonUtil::getValue(record, "gift");
    if (gift.IsObject())
        for (const auto& member : gift.GetObject())
            if (member.value.IsString()) letter.gift[member.name.GetString()] = member.value.GetString();
    return letter;
}
