/*
 * Checks and unpacks the JSON messages of a table's server. faultOf walks the card lists, the
 * counts and the nested player entries and returns the first fault it meets, while cardsOf and
 * joined turn lists into vectors and text. cardsOf checks no card itself, so faultOf has to pass a
 * message first.
 */
#include "poker/table/PokerMessage.h"

#include "framework/JsonUtil.h"
#include "poker/kit/PokerCard.h"

using namespace pokertable;

namespace {

constexpr std::size_t MostCards = 108; // two decks
constexpr std::size_t MostHints = 2000;

// Card lists, and lists of such lists.
bool areCards(const rapidjson::Value& list, bool isNested = false) {
    if (!list.IsArray()) return true; // counts as none
    // Whether an outer list holds cards or lists is not known yet, so it gets the wider limit here
    // and the narrower one at the end: 200 lists pass, 109 cards do not.
    if (list.Size() > (isNested ? MostCards : MostHints)) return false;
    bool holdsCards = false;
    for (const rapidjson::Value& item : list.GetArray()) {
        if (item.IsArray() && isNested) return false;
        if (item.IsArray() && !areCards(item, true)) return false;
        if (item.IsInt() && !PokerCard::isValid(item.GetInt())) return false;
        holdsCards |= item.IsInt();
    }
    return !holdsCards || list.Size() <= MostCards;
}

bool isCount(const rapidjson::Value& count) {
    // A value that is no number counts as absent and passes; 1.5 is a number but no int, so it
    // fails.
    return !count.IsNumber() || (count.IsInt() && count.GetInt() >= 0 && count.GetInt() <= int(MostCards));
}

} // namespace

PokerMessageCode codeOf(const rapidjson::Value& message) {
    return PokerMessageCode(JsonUtil::getInt(message, pokertable::MessageCode));
}

const char* faultOf(const rapidjson::Value& message) {
    for (const char* key : {Dealt, Hand, Played, Shown, Bottom, Plays, Wildcards})
        if (!areCards(JsonUtil::getValue(message, key))) return "a card that does not exist, or too many";
    for (const char* key : {Count, Left})
        if (!isCount(JsonUtil::getValue(message, key))) return "a count of cards that cannot be";
    // Each player entry goes through the same checks as a whole message, so a bad card inside it
    // rejects the message.
    for (const char* key : {Others, Results})
        for (const rapidjson::Value& player : JsonUtil::getArray(message, key))
            if (const char* fault = player.IsObject() ? faultOf(player) : "a player who is none") return fault;
    return nullptr;
}

std::vector<int> cardsOf(const rapidjson::Value& message, const char* key) {
    return cardsOf(JsonUtil::getValue(message, key));
}

std::vector<int> cardsOf(const rapidjson::Value& list) {
    std::vector<int> cards;
    // Anything but an integer is skipped, so the result can be shorter than the list, and a list
    // of lists gives no cards.
    for (const rapidjson::Value& card : JsonUtil::getArray(list))
        if (card.IsInt()) cards.push_back(card.GetInt());
    return cards;
}

std::string joined(const std::vector<int>& numbers) {
    std::string text;
    for (int number : numbers)
        text += (text.empty() ? "" : ",") + std::to_string(number);
    return text;
}
