// HTTP requests. Answers come on the engine thread, in the order of the requests; an exchange that brought no answer
// at all (refused, timed out, cut off) has status -1. Certificates are verified.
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

    // Keeps cookies in a file that only this user can read. "" is the default file in the writable folder.
    void enableCookies(const std::string& file = {});
    void clearCookies();
    void setConnectTimeout(double seconds);
    void setReadTimeout(double seconds);

private:
    friend HttpClient& http();
    HttpClient();
    ~HttpClient();
    struct State;
    std::unique_ptr<State> state_;
};

HttpClient& http();

} // namespace engine
