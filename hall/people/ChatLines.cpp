/*
 * Carries chat frames between the players' sockets and the chats of the hall. An opened socket is
 * matched to an account by its session and entered in two tables, one by socket and one by player,
 * which change together under one mutex. Frames that come in are looked up there, run as a visit
 * to the hall and answered over the same socket; news from the chats goes out to all lines of the
 * player concerned but the one that spoke. The mutex is not held while the hall is visited: what a
 * frame needs of its line is copied first.
 */
#include "hall/people/ChatLines.h"

#include "hall/Calendar.h"
#include "hall/Hall.h"
#include "hall/HousePlayers.h"
#include "wire/chatline.h"

#include <boost/json/parse.hpp>
#include <boost/json/serialize.hpp>

#include <exception>

namespace hall {

namespace json = boost::json;

namespace {

// Gives 0 for a key that is missing, for a value that is no number, and for one that an int cannot
// hold exactly, such as 2.5 or 3000000000. Callers therefore take 0 as nothing given.
int numberIn(const json::object& frame, const char* key) {
    const json::value* value = frame.if_contains(key);
    boost::system::error_code isOther;
    const int number = value && value->is_number() ? value->to_number<int>(isOther) : 0;
    return isOther ? 0 : number;
}

std::string textIn(const json::object& frame, const char* key) {
    const json::value* value = frame.if_contains(key);
    return value && value->is_string() ? std::string(value->get_string()) : "";
}

std::string message(const std::string& key, const ChatMessage& line) {
    return json::serialize(json::object{{chatline::Type, int(ChatFrameType::Message)},
                                        {chatline::Number, line.id},
                                        {chatline::Id, line.id},
                                        {chatline::Chat, key},
                                        {chatline::Sender, line.sender},
                                        {chatline::Time, shortTime(line.time, line.time)},
                                        {chatline::ContentType, line.type},
                                        {chatline::Text, line.text},
                                        {chatline::Command, line.action},
                                        {chatline::OnArrival, ""},
                                        {chatline::Attachment, line.attachment}});
}

// Whoever has heard no answer says the same again, and is answered the same.
Chats::Said say(Hall& hall, int player, const std::string& key, const ChatMessage& line, const std::string& wish,
                const Socket& socket) {
    constexpr const char* Place = "chat";
    // A wish is the client's own name for one attempt to send. If it was granted before, the id
    // from then is returned and nothing is written again. Without a wish each frame counts as a
    // new message.
    if (!wish.empty())
        if (const std::optional<std::string> before = hall.wishes.answerTo(player, Place, wish))
            return {readNumber<int>(*before), ""};
    Chats::Said said = hall.chats.say(player, key, line, &socket);
    // Only a message that was taken is remembered. After a refusal the same wish may be tried
    // again and is judged anew.
    if (!wish.empty() && said.id > 0) hall.wishes.keep(player, Place, wish, std::to_string(said.id));
    return said;
}

// A message that was not taken has no id, and the hall says in its place why.
void refuse(Socket& socket, const std::string& key, std::time_t now, const std::string& why) {
    // Goes to this one socket only, under the key of the chat it was meant for, so it appears
    // where the player was writing.
    const ChatMessage reason{.sender = customerService().id, .time = now, .text = "这条消息没有发出去：" + why};
    socket.send(message(key, reason));
}

} // namespace

// The callbacks hold this object by its address, so it has to outlive the service they are given
// to.
SocketService ChatLines::sockets() {
    SocketService service;
    service.opened = [this](std::shared_ptr<Socket> socket, const Request& request) {
        open(std::move(socket), request.session());
    };
    service.received = [this](Socket& socket, const std::string& data, bool) {
        try {
            receive(socket, data);
        } catch (const std::exception& error) { // its client sends again over the next line what was not kept
            complain_(error.what());
            socket.close();
        }
    };
    service.closed = [this](Socket& socket) {
        const std::lock_guard lock(mutex_);
        const auto line = lines_.find(&socket);
        // Nothing is found when end() has already removed the line, or when open() turned the
        // socket away.
        if (line == lines_.end()) return;
        players_.erase({line->second.player, &socket});
        lines_.erase(line);
    };
    return service;
}

void ChatLines::open(std::shared_ptr<Socket> socket, const std::string& session) {
    // Stays 0 when the session belongs to no account, and the socket is then closed without being
    // entered.
    int player = 0;
    visit_([&](Hall& hall) {
        if (const Account* account = hall.accounts.bySession(session)) player = account->id;
    });
    if (player == 0) return socket->close();
    const std::lock_guard lock(mutex_);
    // Taken before the pointer is moved into the table, after which socket is empty.
    const Socket* key = socket.get();
    lines_[key] = {std::move(socket), player, session, ""};
    players_.insert({player, key});
}

// Returns a copy, so the caller can go on without the lock. The copy also shares the socket, which
// stays alive meanwhile.
ChatLines::Line ChatLines::lineOf(const Socket& socket) const {
    const std::lock_guard lock(mutex_);
    const auto line = lines_.find(&socket);
    return line == lines_.end() ? Line() : line->second;
}

void ChatLines::openChat(const Socket& socket, const std::string& key) {
    const std::lock_guard lock(mutex_);
    if (const auto line = lines_.find(&socket); line != lines_.end()) line->second.chat = key;
}

void ChatLines::end(const std::string& session) {
    const std::lock_guard lock(mutex_);
    // One session may have several lines, one for each chat screen. Each leaves both tables here,
    // so closed() finds nothing more to do for it.
    std::erase_if(lines_, [this, &session](const auto& each) {
        if (each.second.session != session) return false;
        each.second.socket->close();
        players_.erase({each.second.player, each.first});
        return true;
    });
}

void ChatLines::receive(Socket& socket, const std::string& text) {
    // What is copied here holds for the whole frame, even if the line ends meanwhile. A player of
    // 0 means that it had already ended, and the frame is dropped.
    const auto [self, player, session, open] = lineOf(socket);
    if (player == 0) return;
    // With an error code, parse does not throw. A broken frame is complained of and skipped, while
    // an exception would close the line.
    boost::system::error_code broken;
    const json::value parsed = json::parse(text, broken);
    if (broken || !parsed.is_object()) return complain_("somebody sends what is no frame");
    const json::object& frame = parsed.get_object();

    switch (ChatFrameType(numberIn(frame, chatline::Type))) {
    case ChatFrameType::Send: {
        const std::string key = ChatName{textIn(frame, chatline::ToKind), numberIn(frame, chatline::ToId)}.key();
        const ChatMessage line{.type = textIn(frame, chatline::ContentType),
                               .text = textIn(frame, chatline::Text),
                               .action = textIn(frame, chatline::Command),
                               .attachment = textIn(frame, chatline::Attachment)};
        const std::string wish = textIn(frame, chatline::Wish);
        if (wish.size() > Wishes::LongestNumber) return complain_("somebody names a wish at length");
        Chats::Said said;
        std::time_t now = 0;
        std::time_t pause = 0;
        // One visit for all three, so the pause already counts the message just said.
        visit_([&](Hall& hall) {
            said = say(hall, player, key, line, wish, socket);
            now = hall.now();
            pause = hall.chats.secondsToPause(player);
        });
        socket.rest(std::chrono::seconds(pause)); // the next ones wait in the line
        // Repeats the number the client gave its frame, so that it can tell which one is answered.
        // An id of 0 says that the message was not taken, and the reason follows as a message.
        socket.send(json::serialize(json::object{{chatline::Type, int(ChatFrameType::Ack)},
                                                 {chatline::Number, numberIn(frame, chatline::Number)},
                                                 {chatline::Id, said.id}}));
        if (said.id == 0) refuse(socket, key, now, said.refusal);
        break;
    }
    case ChatFrameType::Ack:
        // The frame names no chat, so it counts for the one that Enter opened. With none open it
        // is ignored.
        if (const int seen = numberIn(frame, chatline::Number); seen > 0 && !open.empty())
            visit_([&](Hall& hall) { hall.chats.see(player, open, seen); });
        break;
    case ChatFrameType::Enter:
        visit_([&](Hall& hall) { hall.chats.seeAll(player, textIn(frame, chatline::Chat)); });
        return openChat(socket, textIn(frame, chatline::Chat));
    case ChatFrameType::Leave:
        return openChat(socket, "");
    case ChatFrameType::Ping: // whether a line still stands, the connection finds out by itself
        break;
    default:
        complain_("somebody sends a frame of no kind");
    }
}

// The frame is written once, before the lock is taken, and then goes to each of the player's
// lines.
void ChatLines::tell(const Chats::News& news) {
    const std::string frame = news.isRemoved
                                  ? json::serialize(json::object{{chatline::Type, int(ChatFrameType::Delete)},
                                                                 {chatline::Id, news.line.id},
                                                                 {chatline::Chat, news.key}})
                                  : message(news.key, news.line);
    const std::lock_guard lock(mutex_);
    // The pairs are ordered by player first, so his lines stand together. The search starts where
    // they begin and stops at the next player.
    for (auto line = players_.lower_bound({news.player, nullptr}); line != players_.end(); ++line) {
        const auto& [player, socket] = *line;
        if (player != news.player) break;
        // The line that spoke has its Ack instead; the same player's other screens do hear it.
        // at() relies on both tables holding the same sockets.
        if (socket != news.speaker) lines_.at(socket).socket->send(frame);
    }
}

// The entries stay in both tables until closed() or end() takes them out.
void ChatLines::cut() {
    const std::lock_guard lock(mutex_);
    for (const auto& [socket, line] : lines_)
        line.socket->cut();
}

std::vector<int> ChatLines::playersThere() const {
    const std::lock_guard lock(mutex_);
    // Somebody with several screens open counts once, and the result is in ascending order.
    std::set<int> players;
    for (const auto& [player, socket] : players_)
        players.insert(player);
    return {players.begin(), players.end()};
}

} // namespace hall
