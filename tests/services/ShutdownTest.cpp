// The program may end while everything is still at work.
#include "services/Peers.h"
#include "support/EngineTest.h"

#include "engine/net/Downloader.h"
#include "engine/net/HttpClient.h"
#include "engine/net/WebSocket.h"
#include "engine/sound/Audio.h"
#include "engine/store/Settings.h"
#include "hall/Rehearsal.h"

#include <cstdlib>

class ShutdownTest : public EngineTest {};

// Runs in a process of its own, with the addresses that the test below gives it.
TEST_F(ShutdownTest, DISABLED_Program) {
    // Both variables must be set, since a string cannot be made from a null pointer.
    const std::string server = std::getenv("TEST_SERVER"), silent = std::getenv("TEST_SILENT");
    // Static, so they outlive the test's body and are destroyed only while the process ends, with
    // one connected and the other still connecting.
    static engine::WebSocket open, connecting;
    bool isOpen = false;
    open.open("ws" + server.substr(4) + "/talk", {[&](engine::WebSocket*) { isOpen = true; }, {}, {}, {}});
    ASSERT_TRUE(frameUntil([&] { return isOpen; }));

    // From here on no frame runs: all of this is merely begun when the test returns.
    engine::http().send({engine::HttpRequest::Method::Post, server + "/save", "last=1", {}}, {});
    connecting.open("ws" + silent.substr(4), {});
    engine::http().send({engine::HttpRequest::Method::Get, silent, {}, {}}, [](const engine::HttpResponse&) {});
    engine::downloader().toFile(silent, (folder() / "part").string(), {});
    engine::audio().play("/no/such/file");
    engine::settings().setInt("last", 1);
    open.send("last word");
}

TEST_F(ShutdownTest, EndsAtOnceAndLosesNothing) {
    // Declared before the server, whose handler writes to it.
    std::string heard;
    hall::Rehearsal server;
    server.answerSockets("/talk", {{}, [&](hall::Socket&, const std::string& text, bool) { heard = text; }, {}});
    server.answer("/save", [](const hall::Request&) { return hall::Reply(); });
    ASSERT_TRUE(server.start());
    RawPeer silent("", RawPeer::Then::StaySilent);
    ::setenv("TEST_SERVER", server.url().c_str(), 1);
    ::setenv("TEST_SILENT", silent.address("http").c_str(), 1);

    // The link is resolved here, because in the shell that system() starts it would lead to the
    // shell. The quotes keep a path with blanks in one piece.
    const std::string program = "'" + std::filesystem::read_symlink("/proc/self/exe").string() + "'";
    const auto start = std::chrono::steady_clock::now();
    EXPECT_EQ(std::system((program + " --gtest_also_run_disabled_tests --gtest_filter=*DISABLED_Program").c_str()), 0);
    // The silent peer never answers, so a program that waited for it would take longer.
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(5));
    server.stop();
    EXPECT_EQ(heard, "last word");
    // Exactly one: the request was neither lost nor sent twice.
    EXPECT_EQ(server.requests("/save").size(), 1u);
}
