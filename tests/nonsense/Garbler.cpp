/*
 * Spoils messages a little at a time. A text is tried as JSON, then as a frame of a room, and is
 * treated as plain bytes if it is neither; the first two are taken apart, changed in a few places
 * and put together again. New values come from fixed lists of awkward ones or from what learn()
 * has gathered by key. All choices draw on one generator, so the order of calls decides the
 * outcome, and calls from several threads need a lock around them.
 */
#include "Garbler.h"

#include "room/protocol/RoomFrames.h"

#include <boost/json/parse.hpp>
#include <boost/json/serialize.hpp>

#include <algorithm>
#include <cstdint>
#include <limits>
#include <vector>

namespace json = boost::json;
using google::protobuf::FieldDescriptor;

namespace {

// Counted for each key on its own, and for the common store under the empty key.
constexpr std::size_t MostKnown = 50; // values of a key

// Lists of lists of lists.
std::string wrapped(const std::string& message, std::size_t depth) {
    // A depth of 3 makes [[[{}]]] out of {}. The brackets match, so only the depth is unusual.
    return std::string(depth, '[') + message + std::string(depth, ']');
}

// What others may be asked for by.
bool isId(const json::value& value) {
    // Expects a string or a signed integer, which learn() makes sure of; get_int64() must not be
    // called on anything else.
    return value.is_string() ? value.get_string().size() <= 32 : value.get_int64() > 0;
}

// Gathers pointers to the value itself and all below it, so the list is never empty: {"a":[1,2]}
// gives four. They hold only until the tree is changed.
void collect(json::value& value, std::vector<json::value*>& all) {
    all.push_back(&value);
    if (json::array* list = value.if_array())
        for (json::value& entry : *list)
            collect(entry, all);
    if (json::object* object = value.if_object())
        for (auto& [key, entry] : *object)
            collect(entry, all);
}

} // namespace

std::int64_t Garbler::anyNumber() {
    static constexpr std::int64_t Odd[] = {-1,
                                           0,
                                           1,
                                           2,
                                           3,
                                           7,
                                           54,
                                           55,
                                           1000,
                                           -1000,
                                           100'000,
                                           1'900'000'000,
                                           std::numeric_limits<int>::max(),
                                           std::numeric_limits<int>::min(),
                                           std::numeric_limits<std::int64_t>::max(),
                                           std::numeric_limits<std::int64_t>::min()};
    // The plain numbers run from -100 to 1899; the odd ones include the limits of both integer
    // widths, where sums and conversions overflow.
    return chance(70) ? oneOf(Odd) : below(2000) - 100;
}

std::string Garbler::anyText() {
    // Looks like numbers, lists, commands, paths and markup. 1e400 is too large for a double and
    // the row of twenty nines for 64 bits. The text with a zero byte gives its length, since it
    // would otherwise end after the a.
    static const std::string texts[] = {"",
                                        " ",
                                        "NaN",
                                        "1e400",
                                        "-0.5",
                                        "99999999999999999999",
                                        "null",
                                        "true",
                                        "{}",
                                        "[[]]",
                                        "%s%n%d",
                                        "1,2,,3;4:5|6",
                                        ",;:|",
                                        "u:1",
                                        "g:1",
                                        "r:100200",
                                        "mm:1",
                                        "u:-1:2:3",
                                        "joinRoom:100200",
                                        "showZones:x",
                                        "../../../etc/passwd",
                                        "/upload/../hall.db",
                                        "http://127.0.0.1:1/x",
                                        "ws://127.0.0.1:1/x",
                                        "' OR 1=1; --",
                                        "<Node><Node></Node>",
                                        std::string("a\0b", 3),
                                        "\xff\xfe",
                                        "\xf0\x9f\x82",
                                        "\u202e\u200b",
                                        "王炸🂡🃏👨‍👩‍👧",
                                        std::string(2000, '9'),
                                        std::string(1000, '\n')};
    return chance(40) ? std::to_string(anyNumber()) : oneOf(texts);
}

// Lists and objects made here hold only numbers and texts, so a new value is at most one level
// deep.
json::value Garbler::anyValue() {
    switch (below(8)) {
    case 0:
        return nullptr;
    case 1:
        return chance(50);
    case 2:
        // The first is a valid double that fits no integer type, the second is neither whole nor
        // positive.
        return chance(50) ? 1e300 : -0.5;
    case 3:
        return json::array{anyNumber(), value("")};
    case 4:
        return json::object{{"a", anyNumber()}, {"b", anyText()}};
    case 5:
        return json::string(value(""));
    case 6:
        return json::string(anyText());
    default:
        return anyNumber();
    }
}

// Entries of a list keep the key of the list, entries of an object go by their own names.
// {"ids":[5,-1]} puts 5 under "ids" and under the empty key, but -1 only under "ids". Fractions,
// booleans and null are passed over.
void Garbler::learn(const json::value& message, const std::string& key) {
    if (const json::array* list = message.if_array())
        for (const json::value& entry : *list)
            learn(entry, key);
    else if (const json::object* object = message.if_object())
        for (const auto& [name, entry] : *object)
            learn(entry, name);
    else if (message.is_string() || message.is_int64())
        for (const std::string& place : {key, std::string()}) {
            if (place.empty() && !isId(message)) continue;
            std::deque<std::string>& known = known_[place];
            known.push_back(message.is_string() ? std::string(message.as_string()) : json::serialize(message));
            // The 51st value pushes out one of the 50 before it, by chance and not by age, so old
            // and new stay mixed. The newest is never the one to go.
            if (known.size() > MostKnown) known.erase(known.begin() + below(int(MostKnown)));
        }
}

std::string Garbler::value(const std::string& key) {
    // Three times in ten the key is ignored and the common store of ids is asked. find() adds no
    // entry, so a key that is present has at least one value, as oneOf() requires.
    const auto known = known_.find(chance(70) ? key : "");
    return known == known_.end() || chance(25) ? anyText() : oneOf(known->second);
}

// Makes one change at one place, drawn from the whole tree. The pointers in all are stale
// afterwards and must not be used again.
void Garbler::garble(json::value& message) {
    std::vector<json::value*> all;
    collect(message, all);
    json::value& one = *oneOf(all);
    json::array* list = one.if_array();
    json::object* object = one.if_object();
    // Stays -1 for plain values and for empty lists and objects, which can only be replaced. It
    // also keeps below() from dividing by zero.
    const int place = list && !list->empty()       ? below(int(list->size()))
                      : object && !object->empty() ? below(int(object->size()))
                                                   : -1;
    switch (place < 0 ? 0 : below(5)) {
    case 0:
        // The copy is finished before the old value goes, as the one copied may lie inside it or
        // around it.
        one = chance(50) ? anyValue() : json::value(*oneOf(all));
        break;
    case 1:
        if (list) list->erase(list->begin() + place);
        if (object) object->erase(object->begin() + place);
        break;
    case 2:
        // An entry of a list is doubled, and the copy is made before insert() moves the others.
        // Keys of an object are unique, so there a value is replaced instead.
        if (list) list->insert(list->begin() + below(int(list->size())), json::value((*list)[std::size_t(place)]));
        if (object) (object->begin() + place)->value() = anyValue();
        break;
    case 3:
        // Both places may be the same, and then nothing changes.
        if (list) std::swap((*list)[std::size_t(place)], oneOf(*list));
        if (object)
            std::swap((object->begin() + place)->value(), (object->begin() + below(int(object->size())))->value());
        break;
    default:
        if (list) list->clear();
        // Adds a key from "0" to "59", or overwrites the one that is there.
        if (object) object->insert_or_assign(std::to_string(below(60)), anyValue());
    }
}

// Does one to four changes and stops early when nothing is left. Empty input comes back empty.
std::string Garbler::garbleBytes(std::string bytes) {
    for (int i = 1 + below(4); i > 0 && !bytes.empty(); --i) {
        const std::size_t begin = std::size_t(below(int(bytes.size())));
        // Takes 1 to 16 bytes but never beyond the end: at 7 of 10 bytes at most 3.
        const std::size_t size = std::min(bytes.size() - begin, std::size_t(1 + below(16)));
        switch (below(5)) {
        case 0:
            bytes.resize(begin);
            break;
        case 1:
            bytes.erase(begin, size);
            break;
        case 2:
            // substr() makes a copy, so the text is not inserted from itself while it moves.
            bytes.insert(begin, bytes.substr(begin, size));
            break;
        case 3:
            std::fill_n(bytes.begin() + std::ptrdiff_t(begin), size, chance(50) ? '\xff' : '\0');
            break;
        default:
            bytes[begin] = char(below(256));
        }
    }
    return bytes;
}

void Garbler::garble(google::protobuf::Message& message) {
    const google::protobuf::Reflection& fields = *message.GetReflection();
    std::vector<const FieldDescriptor*> known;
    fields.ListFields(message, &known);
    // Also ends the descent: a message just added has no fields set and stays empty.
    if (known.empty()) return;
    // Mostly a field that is set; otherwise any of the type, so absent ones appear too.
    const FieldDescriptor* field =
        chance(80) ? oneOf(known) : message.GetDescriptor()->field(below(message.GetDescriptor()->field_count()));
    const bool isList = field->is_repeated();
    if (isList && fields.FieldSize(message, field) > 0 && chance(50)) {
        const int last = fields.FieldSize(message, field) - 1;
        // Reflection can only remove the last entry. Swapping first lets any entry be the one that
        // goes; without the removal, the order changes.
        fields.SwapElements(&message, field, below(last + 1), last);
        if (chance(50)) fields.RemoveLast(&message, field);
        return;
    }
    // A required field is not cleared, because the message could then not be sent.
    if (!isList && !field->is_required() && chance(20)) return fields.ClearField(&message, field);
    // Only numbers of 32 bits and messages are added to lists. The other kinds are set as single
    // fields, which protobuf does not allow on a repeated one, so the protocol must not repeat
    // them.
    switch (field->cpp_type()) {
    case FieldDescriptor::CPPTYPE_INT32: {
        const int number = chance(50) ? below(55) : int(anyNumber());
        return isList ? fields.AddInt32(&message, field, number) : fields.SetInt32(&message, field, number);
    }
    case FieldDescriptor::CPPTYPE_INT64:
        return fields.SetInt64(&message, field, anyNumber());
    case FieldDescriptor::CPPTYPE_BOOL:
        return fields.SetBool(&message, field, chance(50));
    case FieldDescriptor::CPPTYPE_STRING:
        return fields.SetString(&message, field, value(""));
    case FieldDescriptor::CPPTYPE_ENUM:
        // Draws by position and then takes the number, since the numbers of an enum may have gaps.
        // The result is always a declared value.
        return fields.SetEnumValue(&message, field,
                                   field->enum_type()->value(below(field->enum_type()->value_count()))->number());
    default:
        // Goes one level down and makes its change there.
        garble(*(isList ? fields.AddMessage(&message, field) : fields.MutableMessage(&message, field)));
    }
}

// The order matters: JSON is recognised by its first character, and what fails to parse goes on to
// the frames and from there to the bytes.
std::string Garbler::garble(const std::string& message) {
    if (chance(2)) return garbleBytes(message);
    if (message.starts_with('{') || message.starts_with('[')) {
        boost::system::error_code error;
        json::value value = json::parse(message, error);
        // Up to 99,999 brackets on each side, to see what a reader does with great depth.
        if (!error && chance(1)) return wrapped(message, std::size_t(below(100'000)));
        // One to three changes, each on the result of the one before.
        for (int i = below(3); i >= 0 && !error; --i)
            garble(value);
        if (!error) return json::serialize(value);
    }
    RoomFrames frames;
    frames.add(message.data(), message.size());
    const auto body = frames.next();
    const auto word = body ? RoomFrames::read(*body) : nullptr;
    if (!word) return garbleBytes(message);
    garble(*word);
    // A message that was added may lack required fields. Such a word cannot be written, and the
    // original goes out unchanged.
    return word->IsInitialized() ? RoomFrames::frame(*word) : message;
}
