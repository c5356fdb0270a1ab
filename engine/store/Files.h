// Files by name: looked for in the search paths, in their order, and written to one folder.
//
// Relative search paths count from the resource root. The writable folder's path holds no blank. Reading may happen on
// any thread; the search paths are set on the engine thread.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace engine {

class Files {
public:
    // Where the program's resources lie.
    void setRoot(const std::string& folder);
    std::string root() const;
    void setSearchPaths(std::vector<std::string> paths);
    std::vector<std::string> searchPaths() const;
    // The file's path in the file system, or "" when it is nowhere. An absolute path stands for itself.
    std::string find(const std::string& file) const;
    bool exists(const std::string& file) const { return !find(file).empty(); }
    std::string readText(const std::string& file) const; // "" when it is missing
    std::vector<std::uint8_t> readBytes(const std::string& file) const;
    // Whether the file lies in a search path or the writable folder, links and ".." resolved.
    bool isOwn(const std::string& file) const;

    std::string writablePath() const; // ends in "/"
    // False with a log line when there can be no such folder; then the one before stays.
    bool setWritablePath(const std::string& folder);
    // Whole or not at all; false with a log line when it cannot be written.
    bool write(const std::string& path, const std::string& bytes);

private:
    friend Files& files();
    Files();
    ~Files();
    struct State;
    std::unique_ptr<State> state_;
};

Files& files();

} // namespace engine
