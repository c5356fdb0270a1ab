// A file on its way to its place. It is written beside its place under a name of its own and moved there when it is
// whole; one that is given up leaves nothing behind, and an old file in that place stays until then. What a killed
// program left behind is found by its name, and by nobody holding it any more.
#pragma once

#include <string>
#include <string_view>
#include <sys/types.h>

namespace engine {

class PartFile {
public:
    // Creates missing folders on the way. `mode` holds from the first byte.
    PartFile(std::string path, mode_t mode);
    ~PartFile();
    PartFile(const PartFile&) = delete;
    PartFile& operator=(const PartFile&) = delete;

    bool write(std::string_view bytes);
    // Moves the file to its place. False when that or anything before it failed.
    bool finish();
    // Why it failed.
    const std::string& error() const { return error_; }
    const std::string& path() const { return path_; }

    // The whole way at once.
    static bool write(const std::string& path, std::string_view bytes, mode_t mode, std::string& error);

    // Removes what killed programs have left in the folder and below it.
    static void removeAbandoned(const std::string& folder);

private:
    bool open();
    bool check(bool done);

    std::string path_;
    std::string part_;
    std::string error_;
    int file_ = -1;
};

} // namespace engine
