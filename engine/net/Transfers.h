// The network thread of HTTP: it runs every request and every download side by side. It is no concern of the client,
// which has HttpClient and Downloader for that.
#pragma once

#include "engine/net/HttpClient.h"

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>

namespace engine {

// The cookies of one session. Requests on their way keep those they began with, so an answer that comes late brings
// nothing back that was forgotten meanwhile. It belongs to the network thread.
class CookieJar {
public:
    // The cookies are text in the form of a cookie file, a line each.
    explicit CookieJar(const std::string& lines = {});
    ~CookieJar();
    CookieJar(const CookieJar&) = delete;
    CookieJar& operator=(const CookieJar&) = delete;
    std::string lines() const;

private:
    friend class Transfers;
    void* share_;
    void* reader_; // sends nothing; it reads and writes the shared cookies
};

// One exchange. What is virtual runs on the network thread.
struct Transfer {
    virtual ~Transfer() = default;

    HttpRequest request;
    double connectTimeout = 20;
    double readTimeout = 20;            // without a byte
    double timeLimit = 60;              // for all of it, however steadily it trickles
    std::size_t byteLimit = 0;          // of the body, unpacked
    std::shared_ptr<CookieJar> cookies; // null: none are sent or kept
    bool compressed = false;

    // Takes a piece of the body; false breaks the exchange off.
    virtual bool write(std::string_view bytes) = 0;
    virtual void progress(std::int64_t received, std::int64_t total) {}
    // Comes once, unless the exchange is aborted or the program ends before.
    virtual void done() = 0;

    // What came of it, for `done`. The status is -1 when there was no whole answer, and `error` says why.
    int status = -1;
    std::string error;
    std::map<std::string, std::string> headers;
    std::size_t received = 0;
    bool hasNewCookies = false;
};

class Transfers {
public:
    // Runs `task` on the network thread, in the order of the calls. Any thread may call this.
    void run(std::function<void()> task);
    // How many exchanges have begun and not ended. The answers of those that have ended are posted to the engine thread
    // by then. Any thread may call this.
    std::size_t underWay() const;

    // The rest is for the network thread.
    void start(std::shared_ptr<Transfer> transfer);
    void abort(const std::shared_ptr<Transfer>& transfer);

private:
    friend Transfers& transfers();
    Transfers();
    ~Transfers() = delete;
    struct State;
    State* state_;
};

Transfers& transfers();

} // namespace engine
