// HTTP requests. Every request is answered, once and on the engine thread; an exchange that brought no whole answer
// (refused, timed out, cut off, too large) has status -1. Certificates are verified.
//
// Requests that only read run side by side and are answered as their answers come: who needs two in order asks for the
// second after the first. One rule helps those who ask again and again: a good answer also serves the same questions
// that were asked before it, so that nobody hears the old after the new. Requests that change something go out one by
// one, in the order of the calls. Uploads do so among themselves, as nothing else waits for a large file.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

namespace engine {

struct HttpRequest {
    enum class Method { Get, Post, Put, Delete };
    Method method = Method::Get;
    std::string url;
    std::string body;                 // sent as given
    std::vector<std::string> headers; // "Name: value"
    bool isUpload = false;            // of a file. It may take its time, as long as it moves on
    bool isOutOfTurn = false;         // it waits for no other, and none waits for it
};

struct HttpResponse {
    int status = -1;
    std::string body;
    std::string error;                          // what went wrong when there was no answer
    std::map<std::string, std::string> headers; // names in lower case
};

class HttpClient {
public:
    using Callback = std::function<void(const HttpResponse& response)>;
    void send(HttpRequest request, Callback done);
    // Whether an answer is still to come.
    bool isWaiting() const;

    // Keeps cookies in a file that only this user can read. "" is the default file in the writable folder.
    void enableCookies(const std::string& file = {});
    // Requests that were sent before still carry theirs.
    void clearCookies();
    void setConnectTimeout(double seconds);
    void setReadTimeout(double seconds); // without a byte
    void setTimeLimit(double seconds);   // for the whole exchange; 60 unless set

private:
    friend HttpClient& http();
    HttpClient();
    ~HttpClient();
    struct State;
    std::unique_ptr<State> state_;
};

HttpClient& http();

} // namespace engine
