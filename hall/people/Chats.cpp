#include "hall/people/Chats.h"

#include "hall/Routes.h"

#include <algorithm>
#include <charconv>
#include <cstdio>

namespace hall {

namespace {

constexpr std::size_t LongestExtra = 600; // bytes of a type, an action or an attachment
constexpr std::time_t SecondsOfARow = 10;

// How the store names a chat: that of two players is the same for both.
std::string storeKey(int player, const ChatName& chat) {
    if (chat.kind != "u") return chat.key();
    const auto [low, high] = std::minmax(player, chat.number);
    return "u:" + std::to_string(low) + ':' + std::to_string(high);
}

// The key by which `player` knows a chat of the store; "" for a private one of others.
std::string keyFor(int player, const std::string& stored) {
    const ChatName first = ChatName::read(stored);
    if (first.kind != "u") return stored;
    const int second = ChatName::read(std::string_view(stored).substr(2)).number;
    if (first.number != player && second != player) return "";
    return ChatName{"u", first.number == player ? second : first.number}.key();
}

ChatMessage readLine(const Row& row) {
    return {int(row.number(0)), int(row.number(1)), std::time_t(row.number(2)), row.text(3), row.text(4),
            row.text(5),        row.text(6)};
}

} // namespace

ChatName ChatName::read(std::string_view key) {
    ChatName name;
    const std::size_t colon = std::min(key.find(':'), key.size());
    const std::string_view digits = key.substr(std::min(colon + 1, key.size()));
    std::from_chars(digits.data(), digits.data() + digits.size(), name.number);
    name.kind = key.substr(0, colon);
    return name;
}

bool Chats::isIn(int player, const std::string& key) const {
    const auto [kind, number] = ChatName::read(key);
    if (number < 1) return false;
    if (kind == "u") return number != player && hall_.findPlayer(number);
    if (kind == "g") return hall_.groups.find(number) && hall_.groups.isIn(player, number);
    if (kind == "r") return hall_.rooms.isIn(player, number);
    return kind == "mm" && hall_.matches.isMember(number, player);
}

std::vector<int> Chats::listeners(int sender, const ChatName& chat) const {
    std::vector<int> players;
    if (chat.kind == "u")
        players = {chat.number};
    else if (chat.kind == "r")
        players = hall_.rooms.membersOf(chat.number);
    else if (chat.kind == "mm")
        players = hall_.matches.members(chat.number);
    else if (chat.number > Group::LastOfTheHall)
        players = hall_.groups.members(chat.number);
    else if (playersThere)
        players = playersThere();
    std::erase(players, sender);
    return players;
}

std::string Chats::obstacle(int sender, const ChatName& chat, const ChatMessage& line) const {
    const bool isShort = line.text.size() <= LongestText && line.type.size() <= LongestExtra &&
                         line.action.size() <= LongestExtra && line.attachment.size() <= LongestExtra;
    if (line.text.empty()) return "里面没有内容";
    if (!isShort) return "内容太长了";
    return isIn(sender, chat.key()) ? "" : "您不在这个聊天里";
}

// An invitation lasts as long as its room.
std::string Chats::invitationObstacle(const ChatMessage& line) const {
    constexpr std::string_view Invitation = "joinRoom:";
    if (!line.action.starts_with(Invitation)) return "";
    const std::optional<FriendRoom> room = hall_.rooms.find(readNumber<int>(line.action.substr(Invitation.size())));
    return room && room->isOpen ? "" : "这个房间已经散了";
}

std::time_t Chats::secondsToPause(int player) const {
    const auto pace = paces_.find(player);
    if (pace == paces_.end() || pace->second.messages < mostInARow) return 0;
    return std::max<std::time_t>(0, pace->second.since + SecondsOfARow - hall_.now());
}

Chats::Said Chats::say(int player, const std::string& key, ChatMessage message, const Socket* line) {
    std::string refusal = obstacle(player, ChatName::read(key), message);
    if (refusal.empty()) refusal = invitationObstacle(message);
    if (!refusal.empty()) return {0, std::move(refusal)};
    Pace& pace = paces_[player];
    if (hall_.now() >= pace.since + SecondsOfARow) pace = {hall_.now()};
    ++pace.messages;
    return {write(player, key, std::move(message), line).value_or(0), ""};
}

std::optional<int> Chats::write(int sender, const std::string& key, ChatMessage line) {
    return write(sender, key, std::move(line), nullptr);
}

std::optional<int> Chats::write(int sender, const std::string& key, ChatMessage line, const Socket* speaker) {
    const ChatName chat = ChatName::read(key);
    if (!obstacle(sender, chat, line).empty()) return {};

    line.sender = sender;
    line.time = hall_.now();
    const std::string stored = storeKey(sender, chat);
    hall_.store.run("INSERT INTO chat_messages(chat, sender, time, type, text, action, attachment) "
                    "VALUES(?, ?, ?, ?, ?, ?, ?)",
                    stored, sender, line.time, line.type, line.text, line.action, line.attachment);
    line.id = int(hall_.store.lastId());
    if (chat.kind == "u")
        for (const auto& [one, other] : {std::pair{sender, chat.number}, {chat.number, sender}})
            hall_.store.run("INSERT OR IGNORE INTO chat_partners(player, partner) VALUES(?, ?)", one, other);

    news_.push_back({sender, chat.key(), line, false, speaker});
    for (const int player : listeners(sender, chat)) {
        const std::string theirKey = keyFor(player, stored);
        const Account* account = hall_.findPlayer(player);
        if (!account || !account->blocked.contains(theirKey))
            news_.push_back({player, theirKey, line});
        else if (chat.kind == "u")
            hall_.store.run("INSERT INTO chat_hidden(message, player) VALUES(?, ?)", line.id, player);
    }
    if (onWritten) onWritten(chat.key(), line);
    return line.id;
}

bool Chats::remove(int player, int id) {
    const std::vector<Row> found = hall_.store.run("SELECT chat, sender FROM chat_messages WHERE id = ?", id);
    if (found.empty()) return false;
    const std::string stored = found.front().text(0);
    const std::string key = keyFor(player, stored);
    if (!isIn(player, key)) return false;
    if (found.front().number(1) != player) {
        hall_.store.run("INSERT OR IGNORE INTO chat_hidden(message, player) VALUES(?, ?)", id, player);
        news_.push_back({player, key, {.id = id}, true});
        return true;
    }
    hall_.store.run("DELETE FROM chat_messages WHERE id = ?", id);
    hall_.store.run("DELETE FROM chat_hidden WHERE message = ?", id);
    news_.push_back({player, key, {.id = id}, true});
    for (const int other : listeners(player, ChatName::read(key)))
        news_.push_back({other, keyFor(other, stored), {.id = id}, true});
    return true;
}

std::vector<ChatMessage> Chats::read(int player, const std::string& key, int offset, int count) const {
    const ChatName chat = ChatName::read(key);
    if (!isIn(player, chat.key())) return {};
    std::vector<ChatMessage> lines;
    for (const Row& row : hall_.store.run(
             "SELECT id, sender, time, type, text, action, attachment FROM chat_messages WHERE chat = ? AND id NOT IN "
             "(SELECT message FROM chat_hidden WHERE player = ?) ORDER BY id DESC LIMIT ? OFFSET ?",
             storeKey(player, chat), player, std::clamp(count, 0, MostOfAPage), std::max(offset, 0)))
        lines.push_back(readLine(row));
    std::ranges::reverse(lines);
    return lines;
}

std::vector<int> Chats::partnersOf(int player) const {
    std::vector<int> partners;
    for (const Row& row : hall_.store.run("SELECT partner FROM chat_partners WHERE player = ?", player))
        partners.push_back(int(row.number(0)));
    return partners;
}

std::vector<ChatName> Chats::chatsOf(int player) const {
    std::vector<ChatName> chats;
    for (const int partner : partnersOf(player))
        chats.push_back({"u", partner});
    for (const Group& group : hall_.groups.of(player))
        chats.push_back({"g", group.id});
    for (const FriendRoom& room : hall_.rooms.roomsOf(player))
        chats.push_back({"r", room.number});
    for (const Matches::Match& match : hall_.matches.visibleTo(player, hall_.now()))
        if (hall_.matches.isMember(match.id, player)) chats.push_back({"mm", match.id});
    return chats;
}

void Chats::see(int player, const std::string& key, int message) {
    const ChatName chat = ChatName::read(key);
    if (!isIn(player, chat.key())) return;
    hall_.store.run("INSERT INTO chat_read VALUES(?, ?, ?) "
                    "ON CONFLICT DO UPDATE SET message = max(message, excluded.message)",
                    player, storeKey(player, chat), message);
}

void Chats::seeAll(int player, const std::string& key) {
    const std::string stored = storeKey(player, ChatName::read(key));
    see(player, key,
        int(hall_.store.run("SELECT ifnull(max(id), 0) FROM chat_messages WHERE chat = ?", stored).front().number(0)));
}

std::optional<ChatMessage> Chats::unseenIn(int player, const ChatName& chat, int since) const {
    const bool isForEverybody = chat.kind == "g" && chat.number <= Group::LastOfTheHall;
    if (isForEverybody || hall_.findPlayer(player)->blocked.contains(chat.key())) return {};
    const std::string stored = storeKey(player, chat);
    const std::vector<Row> newest = hall_.store.run(
        "SELECT id, sender, time, type, text, action, attachment FROM chat_messages WHERE chat = ? AND id > "
        "max(?, coalesce((SELECT max(message) FROM chat_read WHERE player = ? AND chat IN ('', ?)), 0)) AND "
        "sender <> ? AND id NOT IN (SELECT message FROM chat_hidden WHERE player = ?) ORDER BY id DESC LIMIT 1",
        stored, since, player, stored, player, player);
    return newest.empty() ? std::nullopt : std::optional(readLine(newest.front()));
}

std::optional<Chats::Unseen> Chats::unseen(int player, int since) const {
    std::optional<Unseen> newest;
    for (const ChatName& chat : chatsOf(player))
        if (auto line = unseenIn(player, chat, newest ? newest->line.id : since))
            newest = Unseen{chat.key(), std::move(*line)};
    return newest;
}

void Chats::deliver() {
    const std::vector<News> news = std::move(news_);
    news_.clear();
    if (tell) std::ranges::for_each(news, tell);
}

std::string shortTime(std::time_t time, std::time_t now) {
    constexpr std::time_t Beijing = 8 * 60 * 60;
    constexpr std::time_t Day = 24 * 60 * 60;
    const std::time_t there = time + Beijing;
    const std::time_t daysAgo = (now + Beijing) / Day - there / Day;
    if (daysAgo == 1) return "昨天";
    std::tm parts{};
    gmtime_r(&there, &parts);
    char text[16];
    std::strftime(text, sizeof text, daysAgo == 0 ? "%H:%M" : "%m-%d", &parts);
    return text;
}

} // namespace hall
