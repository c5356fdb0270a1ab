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

// One exchange. What is virtual runs on the network thread.
struct Transfer {
    virtual ~Transfer() = default;

    HttpRequest request;
    double connectTimeout = 20;
    double readTimeout = 20; // without a byte
    bool withCookies = false;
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
    bool hasNewCookies = false;
};

class Transfers {
public:
    // Runs `task` on the network thread, in the order of the calls. Any thread may call this.
    void run(std::function<void()> task);

    // The rest is for the network thread.
    void start(std::shared_ptr<Transfer> transfer);
    void abort(const std::shared_ptr<Transfer>& transfer);
    // All cookies, a line each, in the form of a cookie file. Setting replaces them.
    std::string cookies() const;
    void setCookies(const std::string& lines);

private:
    friend Transfers& transfers();
    Transfers();
    ~Transfers() = delete;
    struct State;
    State* state_;
};

Transfers& transfers();

} // namespace engine
