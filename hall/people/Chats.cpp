/*
 * Keeps what players write to each other in the store and works out what each of them may read,
 * hide or be told of. A player's key is split into a ChatName, checked by isIn(), and turned by
 * storeKey() into the name under which the chat's rows lie. What a player says himself goes
 * through say(), which adds its own checks and hands on to write(); write() and remove() change
 * the tables and queue News in news_. Nothing reaches a player until deliver() empties that queue,
 * so a caller finishes its work first and then delivers, or drops the queue with forget(). Lists
 * are built from chatsOf(), newestIn() and unseen(), which match chats and results by their
 * position.
 */
#include "hall/people/Chats.h"

#include "hall/Hall.h"
#include "hall/Message.h"
#include "wire/message2.h"

#include <boost/json/serialize.hpp>

#include <algorithm>
#include <charconv>
#include <cstdio>
#include <set>

namespace hall {

namespace chat = message2::chat;

namespace {

constexpr std::size_t LongestExtra = 600; // bytes of a type, an action or an attachment
constexpr int MostUnanswered = 50;        // messages to somebody who is no friend
constexpr int MostStrangers = 50;         // in a player's list, of those whom he does not know
constexpr int MostPartners = 500;         // and of those whom he has written to, beside his friends

// How the store names a chat: that of two players is the same for both.
std::string storeKey(int player, const ChatName& chat) {
    // Player 7 writing to "u:5" and player 5 writing to "u:7" both come to "u:5:7", so one set of
    // rows serves both. Other kinds have the same key for everybody.
    if (chat.kind != chat::OfPlayer) return chat.key();
    const auto [low, high] = std::minmax(player, chat.number);
    return std::string(chat::OfPlayer) + ':' + std::to_string(low) + ':' + std::to_string(high);
}

// The key by which `player` knows a chat of the store; "" for a private one of others.
std::string keyFor(int player, const std::string& stored) {
    // For "u:5:7" the number ends at the second colon, so this reads 5. The substr(2) below skips
    // the kind and its colon and leaves "5:7", of which read() takes 7 as the number; that holds
    // as long as the kind of private chats is one character.
    const ChatName first = ChatName::read(stored);
    if (first.kind != chat::OfPlayer) return stored;
    const int second = ChatName::read(std::string_view(stored).substr(2)).number;
    // Of "u:5:7", player 7 gets "u:5" and player 5 gets "u:7". Player 9 gets "", which isIn()
    // turns down because its number is 0.
    if (first.number != player && second != player) return "";
    return ChatName{chat::OfPlayer, first.number == player ? second : first.number}.key();
}

// Takes the columns by position, in the order of LINE_COLUMNS. Whoever changes one changes the
// other, and also the column 7 that newestIn() reads after them.
ChatMessage readLine(const Row& row) {
    return {int(row.number(0)), int(row.number(1)), std::time_t(row.number(2)), row.text(3), row.text(4),
            row.text(5),        row.text(6)};
}

#define LINE_COLUMNS "line.id, line.sender, line.time, line.type, line.text, line.action, line.attachment"

// ?1 is the player, the others follow.
constexpr char Page[] = R"(
    SELECT )" LINE_COLUMNS R"( FROM chat_messages AS line
    WHERE chat = ?2 AND NOT EXISTS(SELECT 1 FROM chat_hidden WHERE player = ?1 AND message = line.id)
    ORDER BY id DESC LIMIT ?3 OFFSET ?4)";

// The inner ORDER BY clauses decide who survives each limit, not the order of the result. A friend
// with whom there is a chat is in it whatever the limits, and UNION drops whoever turns up twice.
constexpr char Partners[] = R"(
    SELECT * FROM (SELECT partner FROM chat_partners WHERE player = ?1 AND known = 1 ORDER BY last DESC LIMIT ?3)
    UNION SELECT partner FROM friends CROSS JOIN chat_partners USING(player) WHERE player = ?1 AND friend = partner
    UNION SELECT * FROM
        (SELECT partner FROM chat_partners WHERE player = ?1 AND known = 0 ORDER BY last DESC LIMIT ?2))";

// ?2 is a list of chats in JSON.
constexpr char NewestOfEach[] = R"(
    WITH asked AS (SELECT key AS place, value AS name, coalesce(
        (SELECT max(message) FROM chat_read WHERE player = ?1 AND chat IN ('', value)), 0) AS seen FROM json_each(?2))
    SELECT )" LINE_COLUMNS R"(,
        (SELECT id FROM chat_messages AS other WHERE chat = name AND id > seen AND sender <> ?1
            AND NOT EXISTS(SELECT 1 FROM chat_hidden WHERE player = ?1 AND message = other.id)
         ORDER BY id DESC LIMIT 1)
    FROM asked LEFT JOIN chat_messages AS line ON line.id =
        (SELECT id FROM chat_messages AS last WHERE chat = name
            AND NOT EXISTS(SELECT 1 FROM chat_hidden WHERE player = ?1 AND message = last.id)
         ORDER BY id DESC LIMIT 1)
    ORDER BY place)";

} // namespace

// "g:12" gives kind "g" and number 12. Without a colon the whole key is the kind; without readable
// digits, or with too many for an int, the number stays 0, which isIn() refuses. What follows the
// digits is ignored, so "g:12x" reads as "g:12", and callers use key() of the result where the
// exact text matters.
ChatName ChatName::read(std::string_view key) {
    ChatName name;
    const std::size_t colon = std::min(key.find(':'), key.size());
    const std::string_view digits = key.substr(std::min(colon + 1, key.size()));
    std::from_chars(digits.data(), digits.data() + digits.size(), name.number);
    name.kind = key.substr(0, colon);
    return name;
}

// An action "joinRoom:100200" yields 100200; any that does not begin with the command is no
// invitation.
std::optional<int> ChatMessage::invitation() const {
    constexpr std::string_view Command = "joinRoom:";
    if (!action.starts_with(Command)) return {};
    return readNumber<int>(action.substr(Command.size()));
}

bool Chats::isIn(int player, const std::string& key) const {
    const auto [kind, number] = ChatName::read(key);
    // Turns away unreadable keys and the "" that keyFor() returns to outsiders, before a lookup is
    // made.
    if (number < 1) return false;
    if (kind == chat::OfPlayer) return number != player && hall_.findPlayer(number);
    // Membership alone does not do: the group itself must still be found.
    if (kind == chat::OfGroup) return hall_.groups.find(number) && hall_.groups.isIn(player, number);
    if (kind == chat::OfRoom) return hall_.rooms.isIn(player, number);
    return kind == chat::OfMatch && hall_.matches.isMember(number, player);
}

// A room, match or group that is no longer found counts as over, like one that has closed. A
// private chat is never over.
bool Chats::isOver(const std::string& key) const {
    const auto [kind, number] = ChatName::read(key);
    if (kind == chat::OfRoom) {
        const std::optional<FriendRoom> room = hall_.rooms.find(number);
        return !room || !room->isOpen;
    }
    if (kind == chat::OfMatch) {
        const std::optional<Matches::Match> match = hall_.matches.find(number);
        return !match || match->stateAt(hall_.now()) == Matches::State::Ended;
    }
    return kind == chat::OfGroup && !hall_.groups.find(number);
}

// Whom to tell besides the sender. Private chats, rooms and ordinary groups name their people
// themselves; the hall's own groups and matches begin with those who are there now. Both callers
// have checked with isIn() that the sender belongs to the chat.
std::vector<int> Chats::listeners(int sender, const ChatName& chat) const {
    std::vector<int> players;
    if (chat.kind == chat::OfPlayer)
        players = {chat.number};
    else if (chat.kind == chat::OfRoom)
        players = hall_.rooms.membersOf(chat.number);
    else if (chat.kind == chat::OfGroup && chat.number > Group::LastOfTheHall)
        players = hall_.groups.members(chat.number);
    else if (playersThere) // thousands may belong there
        players = playersThere();
    if (chat.kind == chat::OfMatch) {
        // playersThere() knows nothing of the match, so whoever is not a member is taken out
        // again. The set spares a search through the members for each player who is there.
        const std::vector<int> members = hall_.matches.members(chat.number);
        const std::set<int> mayHear(members.begin(), members.end());
        std::erase_if(players, [&](int player) { return !mayHear.contains(player); });
    }
    // write() and remove() queue the sender's own news themselves; he would hear it twice
    // otherwise.
    std::erase(players, sender);
    return players;
}

// The sizes are in bytes, so a Chinese character in UTF-8 mostly counts as three. A message needs
// text even when it carries an attachment.
std::string Chats::obstacle(int sender, const ChatName& chat, const ChatMessage& line) const {
    const bool isShort = line.text.size() <= LongestText && line.type.size() <= LongestExtra &&
                         line.action.size() <= LongestExtra && line.attachment.size() <= LongestExtra;
    if (line.text.empty()) return "里面没有内容";
    if (!isShort) return "内容太长了";
    if (isIn(sender, chat.key())) return "";
    // Reached only when the sender is not in the chat; isOver() merely picks the more helpful of
    // two reasons.
    return isOver(chat.key()) ? "这里已经散了" : "您不在这个聊天里";
}

// An invitation lasts as long as its room.
std::string Chats::invitationObstacle(const ChatMessage& line) const {
    const std::optional<int> number = line.invitation();
    if (!number) return "";
    const std::optional<FriendRoom> room = hall_.rooms.find(*number);
    return room && room->isOpen ? "" : "这个房间已经散了";
}

// say() counts a message against this limit but does not ask whether it is used up. A caller that
// wants the pause kept asks here first.
std::time_t Chats::secondsToPause(int player) const { return hall_.limits.secondsToWait(player, inARow()); }

// Players of the house answer everybody.
bool Chats::isUnanswered(int sender, const ChatName& chat) const {
    if (chat.kind != chat::OfPlayer || !hall_.accounts.byId(chat.number) ||
        hall_.friends.areFriends(sender, chat.number))
        return false;
    // Counts the sender's own among the last 50 messages of the chat. Only 50 of 50 makes him
    // wait: a chat with 49 messages cannot reach it, and one answer among the last 50 brings the
    // sum to 49 and lets him go on.
    const std::vector<Row> own = hall_.store.run(
        "SELECT sum(sender = ?) FROM (SELECT sender FROM chat_messages WHERE chat = ? ORDER BY id DESC LIMIT ?)",
        sender, storeKey(sender, chat), MostUnanswered);
    return own.front().number(0) == MostUnanswered;
}

// The first refusal found is the one the player reads, and each later check runs only while there
// is none.
Chats::Said Chats::say(int player, const std::string& key, ChatMessage message, const Socket* line) {
    std::string refusal = obstacle(player, ChatName::read(key), message);
    if (refusal.empty()) refusal = invitationObstacle(message);
    if (refusal.empty() && message.type == message2::content::Picture && !hall_.files.hasPicture(message.attachment))
        refusal = "图片已经不在了，请重新发送"; // everybody in the chat would fetch it
    if (refusal.empty() && isUnanswered(player, ChatName::read(key))) refusal = "对方还没有回复，先等一等吧";
    if (!refusal.empty()) return {0, std::move(refusal)};
    // Counted only once nothing refuses the message, so a refused one does not bring the pause
    // nearer.
    hall_.limits.count(player, inARow());
    if (const std::optional<int> room = message.invitation()) hall_.rooms.invite(player, *room, key);
    // write() checks obstacle() once more, as it has other callers too. Should it refuse, the id
    // becomes 0, which stands for "not taken".
    return {write(player, key, std::move(message), line).value_or(0), ""};
}

// For messages that the hall writes in somebody's name, such as those of Friends::accept(). They
// pass obstacle() but none of the further checks of say(), and are not counted against the limit.
std::optional<int> Chats::write(int sender, const std::string& key, ChatMessage line) {
    return write(sender, key, std::move(line), nullptr);
}

std::optional<int> Chats::write(int sender, const std::string& key, ChatMessage line, const Socket* speaker) {
    const ChatName chat = ChatName::read(key);
    if (!obstacle(sender, chat, line).empty()) return {};

    // Sender and time are set here, whatever the caller had put into them.
    line.sender = sender;
    line.time = hall_.now();
    const std::string stored = storeKey(sender, chat);
    hall_.store.run("INSERT INTO chat_messages(chat, sender, time, type, text, action, attachment) "
                    "VALUES(?, ?, ?, ?, ?, ?, ?)",
                    stored, sender, line.time, line.type, line.text, line.action, line.attachment);
    // Has to be read before the next INSERT, as the one into chat_partners below would change what
    // lastId() returns.
    line.id = int(hall_.store.lastId());
    // Each private message updates a row for either side. When 5 writes to 7, the row of 5 is
    // known = 1 and that of 7 is known = 0, a stranger, unless 5 has no account, as players of the
    // house do not. Once 7 answers, his row becomes 1 too, and max() keeps it there.
    if (chat.kind == chat::OfPlayer)
        for (const auto& [one, other] : {std::pair{sender, chat.number}, {chat.number, sender}})
            hall_.store.run("INSERT INTO chat_partners(player, partner, last, known) VALUES(?, ?, ?, ?) "
                            "ON CONFLICT DO UPDATE SET last = excluded.last, known = max(known, excluded.known)",
                            one, other, line.id, one == sender || !hall_.accounts.byId(other));

    // Only the sender's own entry carries the speaker, and it knows the chat by his key; the
    // others get theirKey.
    news_.push_back({sender, chat.key(), line, false, speaker});
    const std::vector<int> others = listeners(sender, chat);
    // By which all of them know the chat.
    const std::string theirKey = chat.kind == chat::OfPlayer ? ChatName{chat::OfPlayer, sender}.key() : stored;
    const std::set<int> blockers = hall_.accounts.whoBlocks(theirKey, others);
    for (const int player : others) {
        // A block in a shared chat only withholds the news. In a private one the message is also
        // hidden for good, so it does not turn up when the block is lifted later.
        if (!blockers.contains(player))
            news_.push_back({player, theirKey, line});
        else if (chat.kind == chat::OfPlayer)
            hall_.store.run("INSERT INTO chat_hidden(message, player) VALUES(?, ?)", line.id, player);
    }
    // Comes last, when the message has its id and its news is queued; anything the callback writes
    // is therefore told after it.
    if (onWritten) onWritten(chat.key(), line);
    return line.id;
}

// The author's removal deletes the row for everybody, while anybody else only gets a row in
// chat_hidden. Either way the news carries just the id.
bool Chats::remove(int player, int id) {
    const std::vector<Row> found = hall_.store.run("SELECT chat, sender FROM chat_messages WHERE id = ?", id);
    if (found.empty()) return true; // who has missed the answer asks again
    const std::string stored = found.front().text(0);
    const std::string key = keyFor(player, stored);
    if (!isIn(player, key)) return false;
    // OR IGNORE lets a player hide the same message twice without an error, and he is told again.
    if (found.front().number(1) != player) {
        hall_.store.run("INSERT OR IGNORE INTO chat_hidden(message, player) VALUES(?, ?)", id, player);
        news_.push_back({player, key, {.id = id}, true});
        return true;
    }
    hall_.store.run("DELETE FROM chat_messages WHERE id = ?", id);
    hall_.store.run("DELETE FROM chat_hidden WHERE message = ?", id);
    news_.push_back({player, key, {.id = id}, true});
    // The chat is the same, but in a private one the other side knows it by another key, hence
    // keyFor() for each listener.
    for (const int other : listeners(player, ChatName::read(key)))
        news_.push_back({other, keyFor(other, stored), {.id = id}, true});
    return true;
}

void Chats::takeBackUnseen(int sender, int player, const std::string& action) {
    // Unread means newer than the player's mark for this chat and newer than his mark under '',
    // which counts for all chats. The rows are fetched in full before the loop, so remove() may
    // delete from the table meanwhile, and it also tells both sides.
    for (const Row& row :
         hall_.store.run("SELECT id FROM chat_messages WHERE chat = ?1 AND sender = ?2 AND action = ?3 "
                         "AND id > (SELECT ifnull(max(message), 0) FROM chat_read "
                         "WHERE player = ?4 AND chat IN ('', ?1))",
                         storeKey(sender, {chat::OfPlayer, player}), sender, action, player))
        remove(sender, int(row.number(0)));
}

std::vector<ChatMessage> Chats::read(int player, const std::string& key, int offset, int count) const {
    const ChatName chat = ChatName::read(key);
    if (!isIn(player, chat.key())) return {};
    std::vector<ChatMessage> lines;
    // Hidden messages are left out before the offset counts, so pages stay full. With offset 20
    // and count 20 come the 21st to 40th newest. The clamp matters because SQLite takes a negative
    // LIMIT as none at all.
    for (const Row& row :
         hall_.store.run(Page, player, storeKey(player, chat), std::clamp(count, 0, MostOfAPage), std::max(offset, 0)))
        lines.push_back(readLine(row));
    // The query goes from the newest back, and readers want the oldest first.
    std::ranges::reverse(lines);
    return lines;
}

std::vector<int> Chats::partnersOf(int player) const {
    std::vector<int> partners;
    for (const Row& row : hall_.store.run(Partners, player, MostStrangers, MostPartners))
        partners.push_back(int(row.number(0)));
    return partners;
}

// write() keeps a row for either side, so the order of the two does not matter. remove() leaves
// these rows, so it stays true after the messages are gone.
bool Chats::haveWritten(int one, int other) const {
    return !hall_.store.run("SELECT 1 FROM chat_partners WHERE player = ? AND partner = ?", one, other).empty();
}

std::vector<ChatName> Chats::chatsOf(int player) const {
    std::vector<ChatName> chats;
    for (const int partner : partnersOf(player))
        chats.push_back({chat::OfPlayer, partner});
    for (const std::vector<Group>& groups : {hall_.groups.of(player), hall_.groups.ofTheHall()})
        for (const Group& group : groups)
            chats.push_back({chat::OfGroup, group.id});
    // roomsOf() and, below, visibleTo() may name more than the player belongs to; the chats of
    // others must not enter his list.
    for (const FriendRoom& room : hall_.rooms.roomsOf(player))
        if (hall_.rooms.isIn(player, room.number)) chats.push_back({chat::OfRoom, room.number});
    for (const Matches::Match& match : hall_.matches.visibleTo(player, hall_.now()))
        if (hall_.matches.isMember(match.id, player)) chats.push_back({chat::OfMatch, match.id});
    return chats;
}

// A room gets its card from the number alone, without a look whether it still exists. A kind that
// is neither player, group nor room is looked up as a match.
std::optional<Chats::Card> Chats::cardOf(const ChatName& chat) const {
    if (chat.kind == chat::OfPlayer) {
        const Account* player = hall_.findPlayer(chat.number);
        return player ? std::optional(Card{player->name, player->avatar, player->gender, player->level}) : std::nullopt;
    }
    if (chat.kind == chat::OfGroup) {
        const std::optional<Group> group = hall_.groups.find(chat.number);
        return group ? std::optional(Card{group->name, Group::Picture}) : std::nullopt;
    }
    if (chat.kind == chat::OfRoom) return Card{"房间 " + std::to_string(chat.number), "contact_room.png"};
    const std::optional<Matches::Match> match = hall_.matches.find(chat.number);
    return match ? std::optional(Card{std::string(match->offer->at("name").as_string()), "contact_match.png"})
                 : std::nullopt;
}

void Chats::see(int player, const std::string& key, int message) {
    const ChatName chat = ChatName::read(key);
    if (!isIn(player, chat.key())) return;
    // The mark only moves forward: after 70, a late 50 leaves it at 70. Both sides of a private
    // chat share the stored name, and each has his own row by player.
    hall_.store.run("INSERT INTO chat_read VALUES(?, ?, ?) "
                    "ON CONFLICT DO UPDATE SET message = max(message, excluded.message)",
                    player, storeKey(player, chat), message);
}

void Chats::seeAll(int player, const std::string& key) {
    const std::string stored = storeKey(player, ChatName::read(key));
    // The largest id counts even when it is the player's own or hidden from him, which does no
    // harm to a mark. An empty chat gives 0, and see() checks the membership.
    see(player, key,
        int(hall_.store.run("SELECT ifnull(max(id), 0) FROM chat_messages WHERE chat = ?", stored).front().number(0)));
}

// The chats go to the query as a JSON array, whose index becomes `place`. The LEFT JOIN keeps a
// row for a chat without messages and ORDER BY place restores the order, so newest[i] belongs to
// chats[i]; the loop below and unseen() rely on that. The player must be one whom findPlayer()
// knows.
std::vector<Chats::Newest> Chats::newestIn(int player, const std::vector<ChatName>& chats) const {
    boost::json::array keys;
    for (const ChatName& chat : chats)
        keys.emplace_back(storeKey(player, chat));
    std::vector<Newest> newest;
    for (const Row& row : hall_.store.run(NewestOfEach, player, boost::json::serialize(keys)))
        newest.push_back({readLine(row), int(row.number(7))});
    const Account* account = hall_.findPlayer(player);
    for (std::size_t i = 0; i < chats.size(); ++i) {
        const bool isForEverybody = chats[i].kind == chat::OfGroup && chats[i].number <= Group::LastOfTheHall;
        // Only the mark of something unseen goes; the newest line still shows in the list.
        if (isForEverybody || account->blocked.contains(chats[i].key())) newest[i].unseen = 0;
    }
    return newest;
}

// SQLite keeps the largest id ever given out in sqlite_sequence, so this holds even when that
// message has since been deleted.
bool Chats::isGivenOut(int message) const {
    return !hall_.store.run("SELECT 1 FROM sqlite_sequence WHERE name = 'chat_messages' AND seq >= ?", message).empty();
}

std::optional<Chats::Unseen> Chats::unseen(int player, int since) const {
    const std::vector<ChatName> chats = chatsOf(player);
    const std::vector<Newest> newest = newestIn(player, chats);
    const auto last = std::ranges::max_element(newest, {}, &Newest::unseen);
    // An empty list has no largest element, so that is tested first. With `since` 40 an unseen
    // message 38 is old news. A `since` of 900 where only 40 ids were given out is foreign to this
    // hall and counts as 0.
    if (last == newest.end() || last->unseen <= (isGivenOut(since) ? std::max(since, 0) : 0)) return {};
    // Asked for by id, since Newest::line may be a later message of the player's own.
    const std::vector<Row> line =
        hall_.store.run("SELECT " LINE_COLUMNS " FROM chat_messages AS line WHERE id = ?", last->unseen);
    return Unseen{chats[std::size_t(last - newest.begin())].key(), readLine(line.front())};
}

// The queue is emptied before anybody is told, so whatever tell() causes to be written waits for
// the next call instead of growing the list being walked. Without a tell the news is dropped.
void Chats::deliver() {
    const std::vector<News> news = std::move(news_);
    news_.clear();
    if (tell) std::ranges::for_each(news, tell);
}

} // namespace hall
