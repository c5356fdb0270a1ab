// Fetches files. Redirects are followed, and any status outside 2xx is a failure, so an error page never passes for a
// picture. A file is written under a temporary name of its own and moved to its place when it is whole.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace engine {

struct DownloadError {
    int code = 0; // the HTTP status, or a negative number when there was no answer or no place for the file
    std::string message;
};

class Downloader {
public:
    using Id = std::uint64_t;
    using Progress = std::function<void(std::int64_t received, std::int64_t total)>;
    using Failure = std::function<void(const DownloadError& error)>;

    Id toFile(const std::string& url, const std::string& path, std::function<void(const std::string& path)> done,
              Failure failed = {}, Progress progress = {});
    Id toMemory(const std::string& url, std::function<void(std::vector<std::uint8_t> bytes)> done, Failure failed = {},
                Progress progress = {});
    // Neither callback comes any more.
    void cancel(Id id);

private:
    friend Downloader& downloader();
    Downloader();
    ~Downloader();
    struct State;
    std::unique_ptr<State> state_;
};

Downloader& downloader();

} // namespace engine
