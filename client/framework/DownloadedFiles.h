// What the director has downloaded. It lies in the writable folder, each file under its address, beside files that are
// none of its business.
//
// Strangers have a say in how much there is, so it has a budget on the disk. Beyond it those files go that nobody has
// used for the longest time; they can be fetched again. None goes that this run has used: somebody may hold its path.
#pragma once

#include <cstdint>
#include <mutex>
#include <set>
#include <string>

namespace qel {

class DownloadedFiles {
public:
    static constexpr std::uintmax_t Budget = 200 << 20; // bytes

    // Where the file of an address is kept. `url` is the address as somebody has asked for it.
    static std::string pathOf(const std::string& url, const std::string& address);

    // Whether the file is there. It stays from now on, also when it comes later.
    bool use(const std::string& path);
    // It has come. Now and then others have to go for it.
    void arrive(const std::string& path);

private:
    void makeRoom(const std::string& folder);
    bool remove(const std::string& path);

    static constexpr std::uintmax_t Often = 16 << 20; // bytes that come between two looks at the folder

    std::uintmax_t arrived_ = Often; // since the last one; the first one comes at once
    std::mutex mutex_;               // the files go on another thread
    std::set<std::string> used_;     // in this run, by their paths
};

} // namespace qel
