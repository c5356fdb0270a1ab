#include "Stranger.h"

#include "hall/Routes.h"
#include "room/protocol/RoomFrames.h"
#include "support/Wav.h"
#include "wire/chatline.h"
#include "wire/pokertable.h"
#include "wire/user2.h"

#include "engine/draw/Photo.h"

#include <boost/asio/experimental/awaitable_operators.hpp>
#include <boost/asio/redirect_error.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/this_coro.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/beast/core/buffers_to_string.hpp>
#include <boost/beast/http.hpp>
#include <boost/beast/websocket.hpp>
#include <boost/json/parse.hpp>
#include <boost/json/serialize.hpp>

#include <algorithm>
#include <chrono>
#include <sstream>

namespace asio = boost::asio;
namespace http = boost::beast::http;
namespace json = boost::json;
namespace websocket = boost::beast::websocket;
using protocol::RMessageWrapper;

namespace {

// Whoever waits longer is right to think that the hall has gone.
constexpr auto Patience = std::chrono::seconds(5);
constexpr std::size_t LongestHead = 7000; // the hall reads no more than 8 KB
constexpr int WordsOfAVisit = 200;

// What players of sense ask for, as one of them seldom comes about by chance. "#" is a player, "$" anything that was
// seen.
constexpr std::pair<std::string_view, const char*> Sense[] = {
    {"/rest/user2/action", "a=give_score&x=score%3D20&v=#"},
    {"/rest/user2/action", "a=give_score&x=score%3D20&v=#&y=u%3A#"},
    {"/rest/user2/action", "a=give_score&x=score%3D300%26random%3Dtrue&w=7&y=g%3A1"},
    {"/rest/user2/action", "a=give_score&x=score%3D30&w=3"},
    {"/rest/user2/action", "a=give_property&x=type%3D3&w=1&y=g%3A1"},
    {"/rest/game2/room", "48=1&rounds=4&stake=10&payer=all&house=yes"},
    {"/rest/game2/room", "48=1&rounds=16&stake=100&payer=owner"},
    {"/rest/game2/pay", "44=demopay&45=product&46=1"},
    {"/rest/game2/pay_result", "43=$&47=demo"},
    {"/rest/message2/chat/message", "l=#&m=u&y=$"},
    {"/rest/message2/chat/message", "l=1&m=g&y=$&t=joinRoom%3A$"},
    {"/rest/friend2/requestFriend", "p=#&q=$"},
    {"/rest/friend2/acceptFriend", "p=#"},
    {"/rest/sns2/share", "v=$&z=1"},
    {"/rest/sns2/share", "v=$&y=$"},
};

std::string encoded(const std::string& text) {
    std::string safe;
    for (const char character : text) {
        char code[4];
        std::snprintf(code, sizeof code, "%%%02x", static_cast<unsigned char>(character));
        safe += std::isalnum(static_cast<unsigned char>(character)) ? std::string(1, character) : code;
    }
    return safe;
}

asio::awaitable<void> pause(int milliseconds) {
    asio::steady_timer timer(co_await asio::this_coro::executor, std::chrono::milliseconds(milliseconds));
    co_await timer.async_wait(asio::use_awaitable);
}

} // namespace

Stranger::Stranger(asio::io_context& context, unsigned short port, unsigned seed, Crowd& crowd)
    : stream_(context)
    , port_(port)
    , garbler_(seed)
    , crowd_(crowd) {}

asio::awaitable<void> Stranger::live() {
    const Place places[] = {{"/room/landlord", &Stranger::landlordWord, &Stranger::hearLandlord, true},
                            {"/room/poker/", &Stranger::pokerWord, &Stranger::hearPoker},
                            {"/socket/json/im/0", &Stranger::chatWord, &Stranger::hearChat}};
    while (!crowd_.isOver) {
        if (session_.empty() || garbler_.below(1000) == 0) co_await signIn();
        if (garbler_.below(300) == 0)
            co_await talkAt(garbler_.oneOf(places));
        else
            co_await ask();
    }
    stream_.close();
}

// --- The services

asio::awaitable<void> Stranger::signIn() {
    session_.clear();
    Request request(http::verb::post, "/rest/user2/login/guest", 11, "f=&j=&k=0&d=&e=&h=&i=&l=&m=&c=");
    const Response answer = co_await answerTo(request);
    boost::system::error_code error;
    const json::value user = json::parse(answer.body(), error);
    if (error || !user.is_object() || !user.as_object().contains(user2::Session)) co_return;
    session_ = user.at(user2::Session).as_string();
    player_ = int(user.at(user2::Number).as_int64());
}

asio::awaitable<Stranger::Response> Stranger::answerTo(const Request& request) {
    Response answer;
    boost::system::error_code error;
    for (int attempt = 0; attempt < 2; ++attempt) { // the hall may have ended the old connection
        stream_.expires_after(Patience);
        if (!stream_.socket().is_open()) {
            unread_.clear();
            const asio::ip::tcp::endpoint hall(asio::ip::address_v4::loopback(), port_);
            co_await stream_.async_connect(hall, asio::redirect_error(asio::use_awaitable, error));
        }
        Request sent = request;
        sent.prepare_payload();
        if (!error) co_await http::async_write(stream_, sent, asio::redirect_error(asio::use_awaitable, error));
        http::response_parser<http::string_body> parser;
        parser.body_limit(boost::none);
        if (!error)
            co_await http::async_read(stream_, unread_, parser, asio::redirect_error(asio::use_awaitable, error));
        if (!error) answer = parser.release();
        if (error || !answer.keep_alive()) stream_.close();
        if (!error || error == boost::beast::error::timeout) break;
        if (attempt == 0) error = {};
    }
    if (error) answer.result(0u);
    ++crowd_.answers[int(answer.result_int())];
    const bool isAnswered = answer.result_int() != 0 || request.target().size() > LongestHead;
    if (!isAnswered || answer.result_int() == 500)
        crowd_.faults.insert(std::string(request.method_string()) + ' ' + std::string(request.target()).substr(0, 200) +
                             ' ' + request.body().substr(0, 300) + ": " + (error ? error.message() : "500"));
    co_return answer;
}

asio::awaitable<void> Stranger::ask() {
    const hall::Route& route = garbler_.oneOf(hall::allRoutes());
    const Request request = requestFor(route);
    if (garbler_.chance(2)) co_return co_await blurt(request);
    const int times = garbler_.chance(5) ? 2 : 1;
    for (int i = 0; i < times; ++i) {
        const Response answer = co_await answerTo(request);
        const bool isSignedOut = answer.result_int() == 403 && route.needsUser;
        if (isSignedOut) session_.clear();
        boost::system::error_code error;
        const json::value value = json::parse(answer.body(), error);
        if (!error) garbler_.learn(value);
    }
}

Stranger::Request Stranger::requestFor(const hall::Route& route) {
    std::string path = route.path, form;
    if (const std::size_t id = path.find("{id}"); id != path.npos) path.replace(id, 4, encoded(garbler_.value("")));
    for (const hall::RequestKey& key : route.keys)
        if (!garbler_.chance(key.isOptional ? 30 : 3))
            form += (form.empty() ? "" : "&") + std::string(key.name) + '=' +
                    encoded(garbler_.value(std::string(key.name)));
    if (const std::string sense = sensibleForm(route.path); !sense.empty()) form = sense;
    const http::verb method = http::string_to_verb(route.method);
    const bool isFile = route.longestBody > hall::LongestForm;
    const bool isInPath = method == http::verb::get || isFile || garbler_.chance(5);
    Request request(method, isInPath && !form.empty() ? path + '?' + form : path, 11);
    request.set(http::field::host, "127.0.0.1");
    if (!session_.empty()) request.set(http::field::cookie, "JSESSIONID=" + session_);
    if (garbler_.chance(20)) request.set(user2::WishHeader, std::to_string(garbler_.below(30)));
    if (isFile) request.set(http::field::content_type, "application/octet-stream");
    if (!isInPath) request.body() = form;
    if (isFile) request.body() = file();
    return request;
}

// "" when he has no such idea.
std::string Stranger::sensibleForm(std::string_view path) {
    std::vector<const char*> forms;
    for (const auto& [place, form] : Sense)
        if (place == path) forms.push_back(form);
    if (forms.empty() || garbler_.chance(40)) return "";
    std::string form;
    for (const char character : std::string_view(garbler_.oneOf(forms)))
        form += character == '#'   ? std::to_string(player_ - garbler_.below(30))
                : character == '$' ? encoded(garbler_.value(""))
                                   : std::string(1, character);
    return form;
}

// A picture or a recording that was fine once.
std::string Stranger::file() {
    static const std::vector<std::string> files = [] {
        const engine::Image picture{40, 30, std::vector<std::uint8_t>(40 * 30 * 4, 200)};
        return std::vector<std::string>{engine::toJpeg(picture), wav(2000)};
    }();
    return garbler_.garble(garbler_.oneOf(files));
}

asio::awaitable<void> Stranger::blurt(Request request) {
    request.prepare_payload();
    std::stringstream text;
    text << request;
    const std::string bytes = garbler_.garble(text.str());
    boost::beast::tcp_stream stream(stream_.get_executor());
    stream.expires_after(std::chrono::milliseconds(50));
    boost::system::error_code error;
    const asio::ip::tcp::endpoint hall(asio::ip::address_v4::loopback(), port_);
    co_await stream.async_connect(hall, asio::redirect_error(asio::use_awaitable, error));
    if (!error)
        co_await asio::async_write(stream, asio::buffer(bytes), asio::redirect_error(asio::use_awaitable, error));
    char answer[1000];
    if (!error) co_await stream.async_read_some(asio::buffer(answer), asio::redirect_error(asio::use_awaitable, error));
}

// --- The lines

asio::awaitable<void> Stranger::talkAt(Place place) {
    using namespace asio::experimental::awaitable_operators;
    static constexpr int Zones[] = {1, 1, 2, 9, 301, 301, 302, 309, 311, 311, 312, 319, 101};
    table_ = 0;
    if (place.address.ends_with('/'))
        place.address +=
            std::to_string(garbler_.oneOf(Zones)) + '/' + (garbler_.chance(80) ? "*" : encoded(garbler_.value("")));
    websocket::stream<boost::beast::tcp_stream> line(stream_.get_executor());
    boost::system::error_code error;
    const asio::ip::tcp::endpoint hall(asio::ip::address_v4::loopback(), port_);
    boost::beast::get_lowest_layer(line).expires_after(Patience);
    co_await boost::beast::get_lowest_layer(line).async_connect(hall, asio::redirect_error(asio::use_awaitable, error));
    if (!error)
        co_await line.async_handshake("127.0.0.1", place.address + ";jsessionid=" + session_,
                                      asio::redirect_error(asio::use_awaitable, error));
    if (error == boost::beast::error::timeout) crowd_.faults.insert(place.address + ": no line");
    if (error) co_return;
    boost::beast::get_lowest_layer(line).expires_never();
    line.binary(place.isBinary);

    const auto listen = [&]() -> asio::awaitable<void> {
        boost::system::error_code end;
        for (boost::beast::flat_buffer words; !end; words.clear()) {
            co_await line.async_read(words, asio::redirect_error(asio::use_awaitable, end));
            if (end) continue;
            ++crowd_.heard;
            (this->*place.hear)(boost::beast::buffers_to_string(words.data()));
        }
    };
    const int nonsense = garbler_.below(3) * 15; // in a hundred words
    const auto talk = [&]() -> asio::awaitable<void> {
        boost::system::error_code end;
        for (int i = 0; i < WordsOfAVisit && !end && !crowd_.isOver; ++i) {
            std::string word = (this->*place.word)();
            if (garbler_.chance(nonsense)) word = garbler_.garble(word);
            const std::size_t half = garbler_.chance(5) ? std::size_t(garbler_.below(int(word.size()) + 1)) : 0;
            if (half)
                co_await line.async_write_some(false, asio::buffer(word, half),
                                               asio::redirect_error(asio::use_awaitable, end));
            if (!end)
                co_await line.async_write_some(true, asio::buffer(word) + half,
                                               asio::redirect_error(asio::use_awaitable, end));
            ++crowd_.said;
            co_await pause(garbler_.chance(3) ? 2000 : garbler_.below(150));
        }
    };
    co_await (listen() || talk());
}

std::string Stranger::landlordWord() {
    using Type = RMessageWrapper;
    static constexpr int Zones[] = {101, 101, 201, 201, 102, 202, 108, 109, 209};
    RMessageWrapper word;
    const auto at = [&](auto& request) -> auto& {
        request.set_positionid(seat_);
        request.set_tableid(table_);
        return request;
    };
    const int what = table_ == 0 ? 0 : garbler_.below(40) - 2;
    if (what <= 0) {
        word.set_messagetype(Type::REnterRequest);
        protocol::REnterRequest& request = *word.mutable_enterrequest();
        request.set_userid(player_);
        request.set_dubo(1 + garbler_.below(3));
        request.set_peerid(garbler_.oneOf(Zones));
        request.set_roomid(garbler_.chance(90) ? -1 : int(garbler_.anyNumber()));
        request.set_matchid(garbler_.chance(95) ? -1 : garbler_.below(10));
        request.set_version(1);
    } else if (what < 8) {
        word.set_messagetype(Type::RRobRequest);
        at(*word.mutable_robrequest()).set_rob(garbler_.chance(50));
    } else if (what < 10) {
        word.set_messagetype(Type::RDouble);
        at(*word.mutable_doublerequest()).set_doubled(garbler_.chance(50));
    } else if (what < 12) {
        word.set_messagetype(Type::RDubo);
        at(*word.mutable_duborequest()).set_dubo(1 + garbler_.below(4));
    } else if (what == 12) {
        word.set_messagetype(Type::RRobotRequest);
        word.mutable_robotrequest()->set_enter(garbler_.chance(50));
    } else if (what == 13) {
        word.set_messagetype(Type::RChangeTable);
        word.mutable_changetable()->set_userid(player_);
        word.mutable_changetable()->set_dubo(1);
    } else if (what < 16) {
        word.set_messagetype(Type::RGameMessage);
        protocol::RGameMessage& message = *word.mutable_gamemessage();
        message.set_userid(player_);
        message.set_content(garbler_.value(""));
        message.set_contentidx(garbler_.chance(50) ? garbler_.below(20) : int(garbler_.anyNumber()));
        message.set_gender(garbler_.below(2));
        message.set_sender(garbler_.value(""));
    } else { // cards of a rank, or none
        word.set_messagetype(Type::RCardRequest);
        protocol::RCardRequest& request = at(*word.mutable_cardrequest());
        request.set_cardrequesttype(protocol::RCardRequest::CARD_PASS);
        if (!hand_.empty() && garbler_.chance(80)) {
            request.set_cardrequesttype(protocol::RCardRequest::CARD_CHU);
            const int chosen = garbler_.oneOf(hand_);
            const int rank = (chosen - 1) % 13;
            for (const int card : hand_)
                if (card == chosen || ((card - 1) % 13 == rank && garbler_.chance(40)))
                    request.mutable_cardchu()->add_card(card);
        }
    }
    return RoomFrames::frame(word);
}

void Stranger::hearLandlord(const std::string& word) {
    RoomFrames frames;
    frames.add(word.data(), word.size());
    const auto body = frames.next();
    const auto message = body ? RoomFrames::read(*body) : nullptr;
    if (!message) {
        crowd_.faults.insert("the landlord room says what cannot be read");
    } else if (message->has_enterresult() && message->enterresult().has_tableid()) {
        table_ = message->enterresult().tableid();
        seat_ = message->enterresult().positionid();
    } else if (message->has_begincardresult()) {
        hand_.assign(message->begincardresult().cards().begin(), message->begincardresult().cards().end());
    } else if (message->has_robendresult()) {
        hand_.insert(hand_.end(), message->robendresult().dipai().card().begin(),
                     message->robendresult().dipai().card().end());
    }
}

std::string Stranger::pokerWord() {
    using namespace pokertable;
    using Code = PokerMessageCode;
    json::object word;
    const auto say = [&](Code code, const json::object& rest = {}) {
        word = rest;
        word[MessageCode] = int(code);
    };
    switch (garbler_.below(20)) {
    case 0:
        say(Code::JoinRequest);
        break;
    case 1:
        say(Code::ReadyRequest);
        break;
    case 2:
    case 3:
    case 4:
        say(Code::ActionChoice, {{Choice, 1 + garbler_.below(7)}});
        break;
    case 5:
        say(Code::Auto, {{IsAutomatic, garbler_.below(2)}});
        break;
    case 6:
        say(Code::InRoom, {{MessageKind, garbler_.below(8)},
                           {Target, garbler_.anyNumber()},
                           {Item, garbler_.below(40)},
                           {Text, garbler_.value("")}});
        break;
    case 7:
        say(Code::Sync, {{Position, garbler_.below(5)}});
        break;
    case 8:
        say(garbler_.chance(50) ? Code::Tips : Code::Ping);
        break;
    case 9:
    case 10:
        say(Code::Pass);
        break;
    default:
        say(Code::Play, {{Played, hints_.empty() ? std::to_string(garbler_.below(60)) : garbler_.oneOf(hints_)}});
    }
    return json::serialize(word);
}

void Stranger::hearPoker(const std::string& word) {
    boost::system::error_code error;
    const json::value message = json::parse(word, error);
    if (error || !message.is_object()) return void(crowd_.faults.insert("the poker room says what cannot be read"));
    const json::value* hints = message.as_object().if_contains(pokertable::Hints);
    if (!hints || !hints->is_array()) return;
    hints_.clear();
    for (const json::value& hint : hints->as_array()) {
        std::string cards = json::serialize(hint);
        std::erase_if(cards, [](char character) { return character == '[' || character == ']' || character == '"'; });
        hints_.push_back(cards);
    }
}

std::string Stranger::chatWord() {
    using namespace chatline;
    static constexpr const char* kinds[] = {"u", "g", "r", "mm"};
    const std::string kind = garbler_.oneOf(kinds);
    const int to = garbler_.chance(50) ? player_ - garbler_.below(30) : hall::readNumber<int>(garbler_.value(""));
    json::object frame{{Type, garbler_.chance(60) ? 1 : 1 + garbler_.below(8)},
                       {Number, garbler_.below(1000)},
                       {Chat, garbler_.chance(50) ? garbler_.value(Chat) : kind + ':' + std::to_string(to)},
                       {ToKind, kind},
                       {ToId, to},
                       {Text, garbler_.value(Text)},
                       {ContentType, garbler_.value(ContentType)},
                       {Command, garbler_.value(Command)},
                       {Attachment, garbler_.value(Attachment)}};
    if (garbler_.chance(20)) frame[Wish] = std::to_string(garbler_.below(20));
    return json::serialize(frame);
}

void Stranger::hearChat(const std::string& word) {
    boost::system::error_code error;
    const json::value message = json::parse(word, error);
    if (error) return void(crowd_.faults.insert("the chat says what cannot be read"));
    garbler_.learn(message);
}
