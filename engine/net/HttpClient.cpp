/*
 * Sends HTTP requests through the network thread and brings each answer back to the engine thread.
 * send() files the callback under a new id and hands the exchange over; start() lets it go at once
 * or puts it in line behind another change or upload. finish() comes when the exchange has ended:
 * it starts the next in line and posts the answer, which takes the callback out of the map. To
 * forget cookies the jar is replaced, not emptied, so exchanges under way keep theirs.
 */
#include "engine/net/HttpClient.h"

#include "engine/core/Limits.h"
#include "engine/core/Log.h"
#include "engine/core/Loop.h"
#include "engine/net/Transfers.h"
#include "engine/store/Files.h"
#include "engine/store/PartFile.h"

#include <algorithm>
#include <cstdint>
#include <deque>

namespace engine {

// The map of callbacks belongs to the engine thread, what stands below the time-outs to the network thread.
struct HttpClient::State {
    struct Exchange : Transfer {
        State* state = nullptr;
        std::uint64_t id = 0;
        std::string body;

        bool onlyReads() const { return request.method == HttpRequest::Method::Get; }
        // What waits for the one before it; null for what waits for nothing.
        std::deque<std::shared_ptr<Exchange>>* queue() const {
            if (onlyReads() || request.isOutOfTurn) return nullptr;
            return request.isUpload ? &state->uploads : &state->changes;
        }
        // Cookies are compared as jars, by pointer: the same address asked before and after
        // clearCookies() is two questions. The headers must match in order too.
        bool asksTheSameAs(const Exchange& other) const {
            return request.url == other.request.url && request.headers == other.request.headers &&
                   cookies == other.cookies;
        }
        bool write(std::string_view bytes) override {
            body += bytes;
            return true;
        }
        void done() override { state->finish(*this); }
    };

    // Rises with each send(), so a smaller id means asked earlier; finishReading() relies on it.
    std::uint64_t lastId = 0;
    std::map<std::uint64_t, Callback> callbacks;
    double connectTimeout = 20;
    double readTimeout = 20;
    double timeLimit = 60;

    std::deque<std::shared_ptr<Exchange>> readings; // all under way
    std::deque<std::shared_ptr<Exchange>> changes;  // the first is under way
    std::deque<std::shared_ptr<Exchange>> uploads;  // and here
    std::shared_ptr<CookieJar> cookies;
    std::string cookieFile;
    std::string savedCookies;

    void start(const std::shared_ptr<Exchange>& exchange) {
        // Taken on the network thread, in the order of the calls, so a request sent after
        // clearCookies() gets the new jar.
        exchange->cookies = cookies;
        if (exchange->onlyReads()) readings.push_back(exchange);
        std::deque<std::shared_ptr<Exchange>>* queue = exchange->queue();
        if (queue) queue->push_back(exchange);
        // A size of 1 means that nobody was before it. Otherwise finish() of the one before starts
        // it.
        if (!queue || queue->size() == 1) transfers().start(exchange);
    }

    void finish(Exchange& exchange) {
        // An answer to a forgotten jar must not write old cookies over the file.
        if (exchange.hasNewCookies && exchange.cookies && exchange.cookies == cookies) saveCookies();
        HttpResponse response{exchange.status, {}, exchange.error, std::move(exchange.headers)};
        // With status -1 a body that came in part is left out.
        if (response.status >= 0) response.body = std::move(exchange.body);
        if (exchange.onlyReads()) {
            finishReading(exchange, response);
        } else if (std::deque<std::shared_ptr<Exchange>>* queue = exchange.queue()) {
            // The caller still holds the exchange, so taking it out of the queue doesn't destroy
            // it before answer().
            queue->pop_front();
            if (!queue->empty()) transfers().start(queue->front());
        }
        answer(exchange.id, std::move(response));
    }

    // Takes the reading out of the list, and with it those before it that a good answer serves as well.
    void finishReading(const Exchange& exchange, const HttpResponse& response) {
        const bool isGood = response.status / 100 == 2;
        // With requests 1, 2 and 3 for the same thing, a good answer to 2 ends 1 and 2 and leaves
        // 3, which may bring something newer.
        std::erase_if(readings, [&](const std::shared_ptr<Exchange>& other) {
            if (other->id == exchange.id) return true;
            if (!isGood || other->id > exchange.id || !other->asksTheSameAs(exchange)) return false;
            // Aborted, it never reaches finish(), so its answer must be given here.
            transfers().abort(other);
            answer(other->id, response);
            return true;
        });
    }

    void answer(std::uint64_t id, HttpResponse response) {
        post([this, id, response = std::move(response)] {
            // The callback leaves the map before it is called, so inside it isWaiting() speaks of
            // the other requests only.
            if (const Callback done = std::move(callbacks.extract(id).mapped())) done(response);
        });
    }

    void saveCookies() {
        std::string lines = cookies->lines(), error;
        if (lines == savedCookies) return;
        if (!PartFile::write(cookieFile, lines, 0600, error))
            log("Cannot write the cookies to %s: %s", cookieFile.c_str(), error.c_str());
        savedCookies = std::move(lines);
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
    exchange->timeLimit = state_->timeLimit;
    exchange->byteLimit = limits::ReplyBytes;
    exchange->compressed = true;
    // Stored before the exchange is handed over, as answer() takes it for granted that the id is
    // there.
    state_->callbacks[exchange->id] = std::move(done);
    transfers().run([state = state_.get(), exchange = std::move(exchange)] { state->start(exchange); });
}

bool HttpClient::isWaiting() const { return !state_->callbacks.empty(); }

void HttpClient::enableCookies(const std::string& file) {
    std::string path = file.empty() ? files().writablePath() + "cookies" : file;
    transfers().run([state = state_.get(), path = std::move(path)] {
        state->cookieFile = path;
        state->savedCookies = files().readText(path);
        state->cookies = std::make_shared<CookieJar>(state->savedCookies);
    });
}

void HttpClient::clearCookies() {
    transfers().run([state = state_.get()] {
        if (!state->cookies) return;
        state->cookies = std::make_shared<CookieJar>();
        state->saveCookies();
    });
}

void HttpClient::setConnectTimeout(double seconds) { state_->connectTimeout = seconds; }
void HttpClient::setReadTimeout(double seconds) { state_->readTimeout = seconds; }
void HttpClient::setTimeLimit(double seconds) { state_->timeLimit = seconds; }

HttpClient& http() {
    // Stays until the network thread has ended, which may still use it.
    static HttpClient& client = *new HttpClient;
    return client;
}

} // namespace engine
