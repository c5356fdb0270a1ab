// A hall among strangers without sense. It answers all of them, and the books stay right.
#include "Memory.h"
#include "Stranger.h"

#include "hall/Hall.h"
#include "hall/Server.h"
#include "hall/landlord/Service.h"
#include "hall/poker/Service.h"
#include "support/EngineTest.h"
#include "support/LongPlay.h"

#include <boost/asio/co_spawn.hpp>
#include <boost/asio/detached.hpp>
#include <gmock/gmock.h>

#include <mutex>
#include <thread>

namespace {

// Knows which of its tables have come to no good end.
class WatchedHall : public hall::Server {
public:
    // The lock is there because complaints may come while the test reads the list. Only this
    // wording is kept, so it must match what the hall says when it gives up a table; other
    // complaints are ignored.
    WatchedHall() {
        hearComplaints([this](const std::string& what) {
            const std::lock_guard lock(mutex_);
            if (what.find("is given up") != what.npos) faults_.push_back(what);
        });
    }
    std::vector<std::string> faults() {
        const std::lock_guard lock(mutex_);
        return faults_;
    }

private:
    std::mutex mutex_;
    std::vector<std::string> faults_;
};

class AmongStrangers : public EngineTest, public LongPlay {
protected:
    static constexpr int Strangers = 24;
    static constexpr int Seconds = 4;

    // What no player should find, and no history tell.
    static std::vector<std::string> faultsIn(hall::Hall& hall) {
        std::vector<std::string> faults;
        // The first column of each statement has to be a number, which is put behind the words, as
        // in "coins of 17".
        const auto look = [&](const char* what, const char* statement) {
            for (const hall::Row& row : hall.store.run(statement))
                faults.push_back(what + std::string(" ") + std::to_string(row.number(0)));
        };
        look("coins of", "SELECT id FROM accounts WHERE score < 0 OR atStake < 0 OR atStake > score");
        look("an unexplained change of", "SELECT account FROM score_changes WHERE reason = '其他'");
        // For an account without changes the sum is NULL, the comparison is not true, and nothing
        // is reported.
        look("the sum of all changes of", "SELECT id FROM accounts WHERE score != (SELECT sum(amount) FROM "
                                          "score_changes WHERE account = accounts.id)");
        // Coins on their way lie in gifts, so both sums together must be zero: 100 sent count as
        // -100 until 100 wait there or have been received. The number reported is the difference,
        // not an account.
        look("more or less was given than taken, by",
             "SELECT (SELECT coalesce(sum(amount), 0) FROM score_changes WHERE reason IN ('送出金币', '收到金币', "
             "'红包退回', '领取红包')) + "
             "(SELECT coalesce(sum(score), 0) FROM gifts WHERE item = 0) AS rest WHERE rest != 0");
        look("items of", "SELECT account FROM items WHERE quantity < 0");
        return faults;
    }
};

} // namespace

TEST_F(AmongStrangers, TheHallKeepsItsHead) {
    SCOPED_TRACE("SEED=" + std::to_string(seed_));
    WatchedHall server;
    server.keepIn((folder() / "hall.db").string());
    ASSERT_TRUE(server.start());
    // A day passes in a few minutes, so that whatever is due comes, and whoever is held up may go on.
    const std::time_t begin = std::time(nullptr);
    // 300 times as fast, a day takes 288 seconds. The clock counts whole seconds, so the hall's
    // time jumps by five minutes.
    server.visit([&](hall::Hall& hall) { hall.now = [=] { return begin + (std::time(nullptr) - begin) * 300; }; });

    boost::asio::io_context context;
    Crowd everybody;
    std::vector<std::unique_ptr<Stranger>> strangers;
    for (int i = 0; i < Strangers; ++i) {
        // Seed 7 gives the strangers 7000 to 7023, so neighbouring seeds share none.
        strangers.push_back(std::make_unique<Stranger>(context, server.port(), seed_ * 1000 + unsigned(i), everybody));
        boost::asio::co_spawn(context, strangers.back()->live(), boost::asio::detached);
    }
    // Started after the strangers, since run() returns at once when there is nothing to do.
    // Context, crowd and strangers are declared before the thread and so outlive it.
    std::jthread crowd([&context] { context.run(); });
    for (int second = 0; second < longer(Seconds); ++second) {
        // Twenty pauses of 50 ms make a second, in which the tables are moved on by 10 s.
        for (int i = 0; i < 20; ++i) { // and many rounds
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
            server.landlord().advance(0.5);
            server.poker().advance(0.5);
        }
        if (second % 10 != 0) continue;
        std::vector<std::string> faults;
        // The faults are copied out, so the hall is not held up while they are judged.
        server.visit([&](hall::Hall& hall) { faults = faultsIn(hall); });
        EXPECT_THAT(faults, testing::IsEmpty());
        if (second % 60 == 0) std::printf("%d s: %.1f MB\n", second, megabytesInUse()), std::fflush(stdout);
    }
    // Has to come before join(), which waits until the strangers have finished and run() has no
    // work left.
    everybody.isOver = true;
    server.visit([](hall::Hall& hall) {
        for (const hall::Row& row :
             hall.store.run("SELECT reason, count(*), sum(amount) FROM score_changes GROUP BY reason"))
            std::printf("%s: %d times, %d\n", row.text(0).c_str(), int(row.number(1)), int(row.number(2)));
    });
    // From here on no other thread touches the counts of the crowd, and they are read without a
    // lock.
    crowd.join();
    for (const auto& [status, count] : everybody.answers)
        std::printf("%d: %d times\n", status, count);
    std::printf("%d words said, %d heard; %.1f MB\n", everybody.said, everybody.heard, megabytesInUse());
    EXPECT_THAT(everybody.faults, testing::IsEmpty());
    EXPECT_THAT(server.faults(), testing::IsEmpty());
    // Without one good answer the strangers would never have got into the hall, and clean books
    // would mean little.
    EXPECT_GT(everybody.answers[200], 0);
}
