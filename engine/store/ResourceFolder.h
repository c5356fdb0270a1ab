// Where a program finds what comes with it.
#pragma once

#include <filesystem>

namespace engine {

// The folder "resources" beside the one of the program, in the build as well as where it is installed.
inline std::filesystem::path resourceFolder() {
    return std::filesystem::read_symlink("/proc/self/exe").parent_path().parent_path() / "resources";
}

} // namespace engine
