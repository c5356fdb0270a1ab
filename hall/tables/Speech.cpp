#include "hall/tables/Speech.h"

#include "hall/Message.h"

#include <algorithm>
#include <optional>

namespace hall::tables {

namespace {

constexpr double Seen = 2;         // seconds that one thing has for itself
constexpr double LongestWait = 40; // nobody's fingers say so much

enum class Kind { Phrase, Voice, Thing, RedPacket, Nothing };

Kind kindOf(int code) {
    if (code >= 1) return Kind::Phrase;
    if (code == TableMessage::Voice) return Kind::Voice;
    if (code <= -400 || code % 100 == 0) return Kind::Nothing;
    return code > -300 ? Kind::Thing : Kind::RedPacket;
}

// What the hall has sold: an animation by its number, a red packet by the command that opens it.
std::optional<std::string> thingOf(const TableMessage& message) {
    const Kind kind = kindOf(message.code);
    if (kind == Kind::RedPacket) return message.text;
    return kind == Kind::Thing ? std::optional(std::to_string(message.code)) : std::nullopt;
}

} // namespace

Refusal Speech::check(const TableMessage& message) const {
    const Kind kind = kindOf(message.code);
    if (kind == Kind::Nothing) return "says what means nothing";
    if (kind != Kind::Voice) return nullptr;
    // Under another address, the phones of the others would fetch and keep the same voice again.
    const std::size_t blank = std::min(message.text.find(' '), message.text.size());
    const bool isRecording = readNumber<int>(message.text.substr(0, blank)) > 0 && blank < message.text.size() &&
                             host_.players().hasVoice(message.text.substr(blank + 1));
    return isRecording ? nullptr : "speaks with a voice that the hall does not have";
}

void Speech::hear(std::int64_t speaker, TableMessage message) {
    const Kind kind = kindOf(message.code);
    if (kind == Kind::Phrase || kind == Kind::Thing) message.text.clear(); // nobody reads it
    if (const Refusal refusal = check(message)) return host_.complain(speaker, refusal);

    double& nextTurn = nextTurns_[speaker];
    const double wait = std::max(0.0, nextTurn - agenda_.now());
    if (wait > LongestWait) return host_.complain(speaker, "says too much at once");
    const std::optional<std::string> thing = thingOf(message);
    if (thing && !host_.players().takeThing(speaker, *thing)) return; // his client may have said it twice
    nextTurn = agenda_.now() + wait + Seen;
    if (wait == 0) return say(speaker, message);
    agenda_.after(wait, Agenda::Kind::Talk, [this, speaker, message] { say(speaker, message); });
}

void Speech::say(std::int64_t speaker, const TableMessage& message) {
    if (tell_(speaker, message)) return;
    if (const std::optional<std::string> thing = thingOf(message)) host_.players().returnThing(speaker, *thing);
}

} // namespace hall::tables
