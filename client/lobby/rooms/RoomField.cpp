/*
 * Turns one record from the hall into a question with its options, and keeps what the player has
 * chosen. The constructor reads the record once; after that choose changes only the chosen list,
 * and isChosen, joinChosen and describeChosen read it.
 */
#include "lobby/rooms/RoomField.h"

#include "framework/JsonUtil.h"
#include "framework/StringUtil.h"
#include "wire/game2/rooms.h"

#include <algorithm>

using qel::StringUtil;

namespace {

RoomField::Kind readKind(const std::string& word) {
    if (word == "checkbox") return RoomField::Kind::Checkbox;
    if (word == "radio") return RoomField::Kind::Radio;
    // An unknown word gives Fixed, so choose refuses every tap.
    return word == "label" ? RoomField::Kind::Label : RoomField::Kind::Fixed;
}

RoomField::Layout readLayout(int number) {
    if (number == 1) return RoomField::Layout::Flow;
    return number == 0 ? RoomField::Layout::Grid : RoomField::Layout::None;
}

// "value=text", or one word for both.
RoomField::Option readOption(std::string line) {
    const std::vector<std::string> parts = StringUtil::splitString(StringUtil::trim(line), "=");
    if (parts.size() == 1) return {parts[0], parts[0]};
    // "8=x" gives the value 8 and the text x; "a=b=c" gives an option with an empty value, which
    // choose refuses.
    return parts.size() == 2 ? RoomField::Option{parts[0], parts[1]} : RoomField::Option{};
}

} // namespace

RoomField::RoomField(const rapidjson::Value& record)
    : kind(readKind(JsonUtil::getString(record, game2::field::Kind)))
    , key(JsonUtil::getString(record, game2::field::Key))
    , name(JsonUtil::getString(record, game2::field::Name))
    , isRequired(JsonUtil::getInt(record, game2::field::IsRequired) != 0)
    , layout(readLayout(JsonUtil::getInt(record, game2::field::Layout, 1))) {
    const std::string values = JsonUtil::getString(record, game2::field::Chosen);
    for (const std::string& line : StringUtil::splitString(JsonUtil::getString(record, game2::field::Options), "\n"))
        options.push_back(kind == Kind::Label ? Option{"0", values} : readOption(line));
    if (kind == Kind::Label) {
        options.push_back({"0", values});
        return;
    }
    chosen = StringUtil::splitString(values, "\n");
    // The options must be read by now. A single match keeps the whole list.
    if (std::ranges::none_of(options, [this](const Option& option) { return isChosen(option.value); })) chosen.clear();
}

bool RoomField::isChosen(const std::string& value) const { return StringUtil::contains(chosen, value); }

bool RoomField::choose(const std::string& value) {
    if (value.empty() || (kind != Kind::Checkbox && kind != Kind::Radio)) return false;
    // With a and b chosen in a checkbox, a tap on a leaves b, and another puts a last: joinChosen
    // then gives "b;a".
    if (kind == Kind::Radio)
        chosen = {value};
    else if (std::erase(chosen, value) == 0)
        chosen.push_back(value);
    return true;
}

std::string RoomField::joinChosen() const {
    std::string text;
    // Addresses are compared, not values, so the separator is left out before the first entry
    // alone.
    for (const std::string& value : chosen)
        text += (&value == &chosen.front() ? "" : ";") + value;
    return text;
}

std::string RoomField::describeChosen() const {
    std::string texts;
    // Walks the options, so the texts come in their order and not in that of choosing.
    for (const Option& option : options)
        if (kind != Kind::Label && isChosen(option.value)) texts += (texts.empty() ? "" : " ") + option.text;
    return texts;
}
