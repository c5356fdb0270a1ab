/*
 * Narrows PATH to a folder of its own and asks the engine to open addresses, first with no opener
 * there, then with a script that notes its arguments in a file. The last address must reach the
 * script unchanged, and the old PATH is put back at the end.
 */
#include "support/EngineTest.h"

#include "engine/device/Device.h"

#include <cstdlib>
#include <fstream>

// The system's opener is a script here, which writes down what it was called with.
TEST(DeviceTest, OpensWebAddressesOnlyAndWithoutAShell) {
    namespace fs = std::filesystem;
    const fs::path folder = fs::temp_directory_path() / ("cardhall-device-" + std::to_string(::getpid()));
    const fs::path opener = folder / "xdg-open", called = folder / "called";
    fs::create_directories(folder);
    const std::string path = std::getenv("PATH");
    ::setenv("PATH", folder.c_str(), 1);
    EXPECT_FALSE(engine::device::openAddress("http://127.0.0.1/"));

    // The line is written under another name and then moved, so the loop below never finds a
    // half-written file. PATH holds no mv, hence /bin/mv.
    std::ofstream(opener) << "#!/bin/sh\necho \"$# $1\" > " << called.string() << ".part\n/bin/mv " << called.string()
                          << ".part " << called.string() << "\n";
    fs::permissions(opener, fs::perms::owner_all);
    for (const char* refused : {"file:///etc/passwd", "javascript:alert(1)", "/etc/passwd", "--help", "HTTP", ""})
        EXPECT_FALSE(engine::device::openAddress(refused)) << refused;
    // A shell would split this at the blank and run id; a leading "1 " in the noted line proves a
    // single argument.
    const std::string address = "https://127.0.0.1/a b?c=$(id)&d=`id`;id";
    EXPECT_TRUE(engine::device::openAddress(address));

    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(10);
    while (!fs::exists(called) && std::chrono::steady_clock::now() < end)
        engine::waitForPosted(0.01);
    std::string line;
    std::getline(std::ifstream(called), line);
    EXPECT_EQ(line, "1 " + address);
    ::setenv("PATH", path.c_str(), 1);
    fs::remove_all(folder);
}
