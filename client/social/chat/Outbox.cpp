#include "social/chat/Outbox.h"

#include "framework/JsonUtil.h"

#include <algorithm>
#include <limits>

namespace {

// The texts of a letter, by the names under which they are kept.
struct Text {
    const char* name;
    std::string ChatMessage::*text;
};
constexpr Text Texts[] = {
    {"type", &ChatMessage::contentType},      {"text", &ChatMessage::content},
    {"sent", &ChatMessage::sendText},         {"action", &ChatMessage::action},
    {"attachment", &ChatMessage::attachment}, {"sessionType", &ChatMessage::sessionType},
};

// The history shows what was sent, not what the sender's own bubble says.
bool isSame(const ChatMessage& sent, const ChatMessage& read) {
    return read.variant == 1 && read.content == sent.sendText && read.contentType == sent.contentType &&
           read.action == sent.action && read.attachment == sent.attachment;
}

} // namespace

std::optional<Outbox::Letter> Outbox::confirm(int number, int id) {
    const auto letter = std::ranges::find_if(
        letters_, [number](const Letter& each) { return !each.mayHaveArrived && each.message->id == number; });
    if (number < 1 || letter == letters_.end()) return {};
    Letter taken = std::move(*letter);
    for (auto later = letters_.erase(letter); later != letters_.end(); ++later)
        later->after = std::max(later->after, id);
    return taken;
}

void Outbox::loseLine() {
    for (Letter& letter : letters_)
        if (letter.message->id > 0) letter.mayHaveArrived = true;
}

std::vector<Outbox::Doubt> Outbox::doubts() const {
    std::vector<Doubt> doubts;
    for (const Letter& letter : letters_) {
        if (!letter.mayHaveArrived && letter.isPlaced) continue;
        const int after = letter.mayHaveArrived ? letter.after : std::numeric_limits<int>::max(); // the newest page
        const auto known = std::ranges::find(doubts, letter.sessionKey, &Doubt::sessionKey);
        if (known == doubts.end())
            doubts.push_back({letter.sessionKey, after});
        else
            known->after = std::min(known->after, after);
    }
    return doubts;
}

void Outbox::settle(const std::string& sessionKey, const Conversation::Messages& history) {
    auto next = history.begin();
    std::erase_if(letters_, [&](Letter& letter) {
        if (letter.sessionKey != sessionKey) return false;
        letter.isPlaced = true;
        if (!std::exchange(letter.mayHaveArrived, false)) return false;
        const auto found = std::find_if(next, history.end(), [&](const std::shared_ptr<ChatMessage>& read) {
            return read->id > letter.after && isSame(*letter.message, *read);
        });
        if (found == history.end()) {
            letter.message->id = 0;
            return false;
        }
        next = found + 1;
        return true;
    });
}

std::string Outbox::write() const {
    if (letters_.empty()) return "";
    rapidjson::Document list(rapidjson::kArrayType);
    auto& memory = list.GetAllocator();
    const auto text = [&](const std::string& value) { return rapidjson::Value(value.c_str(), memory); };
    for (const Letter& letter : letters_) {
        rapidjson::Value record(rapidjson::kObjectType);
        record.AddMember("to", text(letter.sessionKey), memory);
        record.AddMember("after", letter.after, memory);
        record.AddMember("session", letter.message->sessionId, memory);
        record.AddMember("mayHaveArrived", letter.message->id > 0, memory);
        for (const Text& each : Texts)
            record.AddMember(rapidjson::StringRef(each.name), text((*letter.message).*each.text), memory);
        list.PushBack(record, memory);
    }
    return JsonUtil::docToString(list);
}

void Outbox::read(const std::string& text) {
    const rapidjson::Document list = JsonUtil::getDocument(text);
    for (const rapidjson::Value& record : JsonUtil::getArray(list)) {
        Letter letter{std::make_shared<ChatMessage>(), JsonUtil::getString(record, "to"),
                      JsonUtil::getInt(record, "after"), JsonUtil::getBool(record, "mayHaveArrived"), false};
        letter.message->id = letter.mayHaveArrived ? 1 : 0; // its old number means nothing any more
        letter.message->sessionId = JsonUtil::getInt(record, "session");
        for (const Text& each : Texts)
            (*letter.message).*each.text = JsonUtil::getString(record, each.name);
        letters_.push_back(std::move(letter));
    }
}
