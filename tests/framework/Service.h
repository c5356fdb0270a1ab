// A web service on the loopback address. It answers each path as it was told to, 404 otherwise, and remembers what it
// was asked.
#pragma once

#include <boost/asio/ip/tcp.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/http/read.hpp>
#include <boost/beast/http/string_body.hpp>
#include <boost/beast/http/write.hpp>

#include <atomic>
#include <map>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

// Serves one connection after another on a thread of its own: run() accepts and reads a request,
// reply() has remember() note it and find its answer, and the connection closes. The test's thread
// and the serving thread share answers_ and requests_, which are touched only under mutex_. The
// system picks a free port, which address() reports.
class Service {
public:
    Service()
        : thread_([this] { run(); }) {}
    ~Service() {
        // The flag must be up before the connection is made. run() looks at it only after accept()
        // has returned, and would otherwise serve this connection, wait for another and never be
        // joined.
        ends_ = true;
        Tcp::socket(context_).connect(acceptor_.local_endpoint()); // wakes the thread
        thread_.join();
    }

    std::string address() const { return "http://127.0.0.1:" + std::to_string(acceptor_.local_endpoint().port()); }

    // Whatever the query is. Status 0 closes the connection without an answer.
    void answer(const std::string& path, int status, const std::string& body) {
        const std::lock_guard lock(mutex_);
        answers_[path] = {status, body};
    }

    // "GET /path?query " or "POST /path form", in the order in which they came.
    std::vector<std::string> requests() const {
        const std::lock_guard lock(mutex_);
        return requests_;
    }

private:
    using Tcp = boost::asio::ip::tcp;
    using Message = boost::beast::http::string_body;
    struct Answer {
        int status = 404;
        std::string body;
    };

    void run() {
        while (true) {
            Tcp::socket client = acceptor_.accept();
            if (ends_) return;
            boost::system::error_code error;
            boost::beast::flat_buffer buffer;
            boost::beast::http::request<Message> request;
            // The error is taken as a value, since an exception leaving this thread would end the
            // process. A request that cannot be read is neither remembered nor answered.
            boost::beast::http::read(client, buffer, request, error);
            if (!error) reply(client, request);
        }
    }

    void reply(Tcp::socket& client, const boost::beast::http::request<Message>& request) {
        const std::string target(request.target());
        // The request is noted with its query but looked up without it: "/rest/x?a=1" is found
        // under "/rest/x". Without a '?' find() gives npos, and substr() takes the whole target.
        const Answer answer = remember(std::string(request.method_string()) + ' ' + target + ' ' + request.body(),
                                       target.substr(0, target.find('?')));
        // The request has been noted by now. The socket closes when it goes out of scope in run().
        if (answer.status == 0) return;
        boost::beast::http::response<Message> response(boost::beast::http::status(answer.status), 11, answer.body);
        response.keep_alive(false);
        response.prepare_payload();
        boost::system::error_code ignored;
        boost::beast::http::write(client, response, ignored);
    }

    Answer remember(const std::string& request, const std::string& path) {
        const std::lock_guard lock(mutex_);
        requests_.push_back(request);
        const auto answer = answers_.find(path);
        // Returns a copy, because answer() may replace the entry while the reply is still being
        // written.
        return answer == answers_.end() ? Answer() : answer->second;
    }

    boost::asio::io_context context_;
    Tcp::acceptor acceptor_{context_, {boost::asio::ip::address_v4::loopback(), 0}};
    mutable std::mutex mutex_;
    std::map<std::string, Answer> answers_;
    std::vector<std::string> requests_;
    std::atomic<bool> ends_ = false;
    // Must stay the last member: the thread starts as soon as this is constructed and uses the
    // members above, which have to exist by then.
    std::thread thread_;
};
