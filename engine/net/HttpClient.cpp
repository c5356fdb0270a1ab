#include "engine/net/HttpClient.h"

#include "engine/core/Log.h"
#include "engine/core/Loop.h"
#include "engine/net/Transfers.h"
#include "engine/store/Files.h"
#include "engine/store/PartFile.h"

#include <cstdint>
#include <deque>

namespace engine {

// Its own parts are the map of callbacks, of the engine thread, and the queue, of the network thread.
struct HttpClient::State {
    // A request on its way, or an order to forget the cookies.
    struct Exchange : Transfer {
        State* state = nullptr;
        std::uint64_t id = 0;
        std::string body;
        bool clearsCookies = false;
        bool started = false;
        bool finished = false;

        bool onlyReads() const { return !clearsCookies && request.method == HttpRequest::Method::Get; }
        bool write(std::string_view bytes) override {
            body += bytes;
            return true;
        }
        void done() override {
            if (hasNewCookies && withCookies) state->saveCookies();
            finished = true;
            state->advance();
        }
    };

    std::uint64_t lastId = 0;
    std::map<std::uint64_t, Callback> callbacks;
    double connectTimeout = 20;
    double readTimeout = 20;

    std::deque<std::shared_ptr<Exchange>> queue;
    bool withCookies = false;
    std::string cookieFile;
    std::string savedCookies;

    void enqueue(std::shared_ptr<Exchange> exchange) {
        transfers().run([this, exchange = std::move(exchange)] {
            queue.push_back(exchange);
            advance();
        });
    }

    // Hands over the answers whose turn it is, and starts what may start: requests that only read run side by side,
    // while one that changes something runs alone, so the server sees the changes in the order of the calls.
    void advance() {
        while (!queue.empty()) {
            if (!queue.front()->started) start(queue.front());
            if (!queue.front()->finished) break;
            if (!queue.front()->clearsCookies) answer(*queue.front());
            queue.pop_front();
        }
        for (const std::shared_ptr<Exchange>& exchange : queue) {
            if (!exchange->onlyReads()) break;
            if (!exchange->started) start(exchange);
        }
    }

    void start(const std::shared_ptr<Exchange>& exchange) {
        exchange->started = true;
        exchange->withCookies = withCookies;
        if (exchange->clearsCookies) {
            transfers().setCookies({});
            saveCookies();
            exchange->finished = true;
        } else {
            transfers().start(exchange);
        }
    }

    void answer(Exchange& exchange) {
        HttpResponse response{exchange.status, {}, exchange.error, std::move(exchange.headers)};
        if (response.status >= 0) response.body = std::move(exchange.body);
        post([this, id = exchange.id, response = std::move(response)] {
            if (const Callback done = std::move(callbacks.extract(id).mapped())) done(response);
        });
    }

    void saveCookies() {
        std::string cookies = transfers().cookies(), error;
        if (cookieFile.empty() || cookies == savedCookies) return;
        if (!PartFile::write(cookieFile, cookies, 0600, error))
            log("Cannot write the cookies to %s: %s", cookieFile.c_str(), error.c_str());
        savedCookies = std::move(cookies);
    }
};

HttpClient::HttpClient()
    : state_(std::make_unique<State>()) {}

void HttpClient::send(HttpRequest request, Callback done) {
    auto exchange = std::make_shared<State::Exchange>();
    exchange->state = state_.get();
    exchange->id = ++state_->lastId;
    exchange->request = std::move(request);
    exchange->connectTimeout = state_->connectTimeout;
    exchange->readTimeout = state_->readTimeout;
    exchange->compressed = true;
    state_->callbacks[exchange->id] = std::move(done);
    state_->enqueue(std::move(exchange));
}

void HttpClient::enableCookies(const std::string& file) {
    std::string path = file.empty() ? files().writablePath() + "cookies" : file;
    transfers().run([state = state_.get(), path = std::move(path)] {
        state->withCookies = true;
        state->cookieFile = path;
        state->savedCookies = files().readText(path);
        transfers().setCookies(state->savedCookies);
    });
}

void HttpClient::clearCookies() {
    auto exchange = std::make_shared<State::Exchange>();
    exchange->clearsCookies = true;
    state_->enqueue(std::move(exchange));
}

void HttpClient::setConnectTimeout(double seconds) { state_->connectTimeout = seconds; }
void HttpClient::setReadTimeout(double seconds) { state_->readTimeout = seconds; }

HttpClient& http() {
    // Stays until the network thread has ended, which may still use it.
    static HttpClient& client = *new HttpClient;
    return client;
}

} // namespace engine
