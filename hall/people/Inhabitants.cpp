/*
 * Lets the house players and the customer service answer messages, and the house players accept
 * friends, after a short delay. hear() gets what is written in the chats and only notes an answer
 * with the time at which it is due; live() has to be called again and again to give it. Both maps
 * stand in memory and end with the object, while promises to come to a room go into the store. The
 * words come from findWords(), which looks for a fitting topic in the world's records.
 */
#include "hall/people/Inhabitants.h"

#include "hall/Hall.h"
#include "hall/HousePlayers.h"

#include "wire/message2.h"

#include <algorithm>

namespace hall {

namespace chat = message2::chat;

namespace json = boost::json;

namespace {

constexpr std::time_t SecondsToAccept = 3;
constexpr std::time_t SecondsToAnswer = 2;
// Counted from the first line that waits for an answer, while the delay in private chats starts
// again with each message.
constexpr std::time_t SecondsInGroups = 6; // one lets others speak first

bool isInhabitant(int player) { return player == customerService().id || isOfHouse(player); }

} // namespace

Inhabitants::Inhabitants(Hall& hall)
    : hall_(hall) {
    // The handler holds this object's address, so the object must stay in its place as long as the
    // chats may call it.
    hall.chats.onWritten = [this](const std::string& key, const ChatMessage& line) { hear(key, line); };
}

void Inhabitants::welcome(int player) {
    if (hall_.chats.haveWritten(player, customerService().id)) return;
    inform(player, "欢迎来到牌厅，祝您好运！信箱里有送您的金币，点这里去拿。", "show:inbox");
}

void Inhabitants::inform(int player, const std::string& text, const std::string& action) {
    hall_.chats.write(customerService().id, ChatName{chat::OfPlayer, player}.key(), {.text = text, .action = action});
}

void Inhabitants::hear(const std::string& key, const ChatMessage& line) {
    // Without this the inhabitants could go on answering each other without end.
    if (isInhabitant(line.sender)) return;
    const int room = line.invitation().value_or(0);
    const auto [kind, number] = ChatName::read(key);
    const std::time_t now = hall_.now();
    if (kind == chat::OfPlayer && isInhabitant(number)) {
        const std::string theirKey = ChatName{chat::OfPlayer, line.sender}.key();
        Answer& answer = answers_[{number, theirKey}];
        // A newer message replaces the text and moves the time, but keeps an earlier invitation:
        // one at second 0 and a plain line at second 1 give a single answer at second 3, still
        // about the room.
        answer = {now + SecondsToAnswer, theirKey, line.text, room != 0 ? room : answer.room};
    } else if (kind == chat::OfGroup && number <= Group::LastOfTheHall) {
        // One of them feels addressed.
        const auto house = housePlayers();
        const int speaker = house[std::size_t(line.id) % house.size()].id;
        // While an answer to this group is pending, whoever gives it, further lines get none of
        // their own.
        const bool isAnswered = std::ranges::any_of(answers_, [&](const auto& each) { return each.second.key == key; });
        if (!isAnswered) answers_[{speaker, key}] = {now + SecondsInGroups, key, line.text, room};
    }
}

void Inhabitants::live() {
    // Accepting drops the pending answer in that chat, so it comes before answer() could give it.
    acceptFriends();
    answer();
}

void Inhabitants::acceptFriends() {
    const std::time_t now = hall_.now();
    for (const HousePlayer& player : housePlayers()) {
        for (const Friends::Request& request : hall_.friends.requestsTo(player.id)) {
            // Keeps the time of the first sight: a request noticed at 100 is accepted from 103 on.
            const auto noticed = friendRequests_.try_emplace({player.id, request.from}, now).first;
            if (now < noticed->second + SecondsToAccept) continue;
            friendRequests_.erase(noticed);
            hall_.friends.accept(player.id, request.from, findWords("加好友", player.id));
            answers_.erase(
                {player.id, ChatName{chat::OfPlayer, request.from}.key()}); // that was the answer to the greeting
        }
    }
}

void Inhabitants::answer() {
    const std::time_t now = hall_.now();
    for (auto next = answers_.begin(); next != answers_.end();) {
        // Moves on first, because erase() makes the iterator of the removed entry invalid.
        const auto current = next++;
        if (now < current->second.due) continue;
        const int speaker = current->first.first;
        Answer answer = std::move(current->second);
        answers_.erase(current);
        if (answer.room != 0) {
            const bool comes = canCome(speaker, answer.room);
            if (comes) hall_.store.run("INSERT OR IGNORE INTO room_guests VALUES(?, ?)", answer.room, speaker);
            // The outcome takes the place of the message, so findWords() speaks to the invitation
            // and not to the text sent with it.
            answer.heard = comes ? "应邀" : "谢绝";
        }
        hall_.chats.write(speaker, answer.key, {.text = findWords(answer.heard, speaker)});
    }
}

std::vector<int> Inhabitants::guestsOf(int room) const {
    std::vector<int> guests;
    for (const Row& row : hall_.store.run("SELECT player FROM room_guests WHERE room = ?", room))
        guests.push_back(int(row.number(0)));
    return guests;
}

bool Inhabitants::canCome(int inhabitant, int room) const {
    const std::optional<FriendRoom> found = hall_.rooms.find(room);
    return inhabitant != customerService().id && found && found->isOpen && found->hasHousePlayers;
}

// The first topic that the text touches; the last one, without words of its own, fits everything. Who speaks and how
// much was said choose among its answers.
std::string Inhabitants::findWords(const std::string& heard, int inhabitant) const {
    const char* file = inhabitant == customerService().id ? "service" : "talk";
    for (const json::value& topic : hall_.world.records(file)) {
        const json::array& words = topic.at("words").as_array();
        const auto isSaid = [&](const json::value& word) {
            return heard.find(std::string_view(word.as_string())) != heard.npos;
        };
        // A topic without words ends the search, so any topic after it is out of reach.
        if (!words.empty() && std::ranges::none_of(words, isSaid)) continue;
        const json::array& answers = topic.at("answers").as_array();
        // Inhabitant 1003 and a text of 5 bytes give 1008 % 4 = 0, the first of four answers. A
        // topic needs at least one.
        return std::string(answers[(std::size_t(inhabitant) + heard.size()) % answers.size()].as_string());
    }
    return "……";
}

} // namespace hall
