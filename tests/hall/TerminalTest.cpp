// The terminal of whoever runs the hall, as a pipe that he reads or does not.
#include "hall/Terminal.h"

#include <gmock/gmock.h>

#include <array>
#include <fcntl.h>
#include <optional>
#include <poll.h>
#include <sstream>
#include <unistd.h>
#include <utility>

using testing::Contains;

namespace {

// The terminal gets the same write end twice, so what it says and what it complains about arrive
// in one stream.
class TerminalTest : public testing::Test {
protected:
    TerminalTest() {
        EXPECT_EQ(::pipe2(pipe_.data(), O_CLOEXEC), 0);
        // F_SETPIPE_SZ returns the capacity that was really set. The tests count on one line of
        // Room characters filling the pipe.
        EXPECT_EQ(::fcntl(pipe_[1], F_SETPIPE_SZ, Room), Room);
        terminal.emplace(pipe_[1], pipe_[1]);
    }
    ~TerminalTest() override {
        terminal.reset();
        leave();
        ::close(pipe_[1]);
    }

    void leave() {
        // The exchange leaves -1 behind, so the destructor closes nothing twice when a test has
        // called leave() already.
        if (pipe_[0] >= 0) ::close(std::exchange(pipe_[0], -1));
    }

    bool hasWords() {
        pollfd next{pipe_[0], POLLIN, 0};
        return ::poll(&next, 1, 10'000) == 1;
    }

    // What stands there when the program has ended, up to this line.
    std::vector<std::string> readUntil(const std::string& last) {
        // The fixture keeps a write end open, so read() would never report the end. The loop
        // therefore stops at the last line, or when ten seconds bring nothing.
        terminal.reset();
        std::string text;
        while (!text.ends_with(last + '\n') && hasWords()) {
            char bytes[Room];
            text.append(bytes, std::size_t(::read(pipe_[0], bytes, sizeof bytes)));
        }
        std::vector<std::string> lines;
        std::istringstream stream(text);
        for (std::string line; std::getline(stream, line);)
            lines.push_back(line);
        return lines;
    }

    static constexpr int Room = 4096;
    std::optional<hall::Terminal> terminal;

private:
    std::array<int, 2> pipe_{};
};

} // namespace

TEST_F(TerminalTest, ShowsCodesWhateverStrangersDo) {
    for (int i = 0; i < 1000; ++i)
        terminal->complain("\x1b[2J");
    terminal->say("a code");
    const std::vector<std::string> lines = readUntil("hall: 980 more complaints");
    // 20 complaints that are shown, the code and the count of the other 980 make 22.
    EXPECT_EQ(lines.size(), 22);
    EXPECT_THAT(lines, Contains("a code"));
    EXPECT_THAT(lines, Contains("\\x1b[2J").Times(20)) << "in signs that change no terminal";
}

// Ctrl-S: it takes no more, and the hall goes on.
TEST_F(TerminalTest, KeepsTheNewestLinesWhileNobodyReads) {
    terminal->say(std::string(Room, '1'));
    // With its line break the row has 4097 bytes, one more than the pipe holds, so the pipe is
    // full before the flood begins.
    EXPECT_TRUE(hasWords());
    for (int i = 0; i < 1000; ++i) {
        terminal->say("code " + std::to_string(i));
        terminal->complain("complaint " + std::to_string(i));
    }
    const std::vector<std::string> lines = readUntil("hall: 1000 more complaints");
    // The row of ones, the newest hundred codes and the closing count.
    EXPECT_LE(lines.size(), 102);
    for (int i = 900; i < 1000; ++i)
        EXPECT_THAT(lines, Contains("code " + std::to_string(i)));
}

// "| less", then q.
TEST_F(TerminalTest, OutlivesItsReader) {
    // A write to a pipe without a reader raises SIGPIPE, which by default ends the process. The
    // test passes if the process is still there.
    leave();
    terminal->say("a code");
    terminal.reset();
}
