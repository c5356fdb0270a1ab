// Somebody who is signed in to a hall as a guest and has no sense: he asks every service for anything, and talks at the
// tables and in the chats. What he says is often nearly right, so that rounds go on around him.
#pragma once

#include "Garbler.h"

#include <boost/asio/awaitable.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/core/tcp_stream.hpp>
#include <boost/beast/http/message.hpp>
#include <boost/beast/http/string_body.hpp>

#include <atomic>
#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace hall {
struct Route;
}

// What all of them share, and have seen.
struct Crowd {
    std::atomic<bool> isOver = false; // they leave
    std::map<int, int> answers;       // by their status
    int said = 0;                     // on the lines
    int heard = 0;
    std::set<std::string> faults;
};

class Stranger {
public:
    Stranger(boost::asio::io_context& context, unsigned short port, unsigned seed, Crowd& crowd);

    // Until it is over. Every now and then he is another guest.
    boost::asio::awaitable<void> live();

private:
    using Request = boost::beast::http::request<boost::beast::http::string_body>;
    using Response = boost::beast::http::response<boost::beast::http::string_body>;
    template <class Result = void>
    using Task = boost::asio::awaitable<Result>;

    Task<> signIn();

    // --- The services
    Task<> ask();
    Task<> blurt(Request request); // what is no request, or ends in the middle
    Request requestFor(const hall::Route& route);
    std::string sensibleForm(std::string_view path);
    std::string file();
    Task<Response> answerTo(const Request& request);

    // --- The lines
    struct Place {
        std::string address;
        std::string (Stranger::*word)(); // what he says next
        void (Stranger::*hear)(const std::string& word);
        bool isBinary = false;
    };
    Task<> talkAt(Place place);
    std::string landlordWord();
    void hearLandlord(const std::string& word);
    std::string pokerWord();
    void hearPoker(const std::string& word);
    std::string chatWord();
    void hearChat(const std::string& word);

    boost::beast::tcp_stream stream_;
    boost::beast::flat_buffer unread_;
    const unsigned short port_;
    Garbler garbler_;
    Crowd& crowd_;
    std::string session_;
    int player_ = 0;

    // What he knows of his table.
    int table_ = 0;
    int seat_ = 0;
    std::vector<int> hand_;
    std::vector<std::string> hints_;
};
