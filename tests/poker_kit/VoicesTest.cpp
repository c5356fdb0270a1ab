// Who is heard when, at any card table.
#include "tables/Voices.h"
#include "support/ClientTest.h"

namespace {

class VoicesTest : public ClientTest {
protected:
    // Whether something is still to be said after that time.
    bool isWaitingAfter(float seconds) {
        for (; seconds > 0; seconds -= 0.1f)
            frame(0.1f);
        return table->hasRunningActions();
    }

    engine::Node* table = runScene();
    tables::Voices voices;
};

} // namespace

TEST_F(VoicesTest, PlayersSpeakOneAfterTheOther) {
    voices.say(table, "sound/Man_bujiabei.mp3");
    EXPECT_FALSE(table->hasRunningActions()) << "the first one has no reason to wait";
    frame(0.3f);
    voices.say(table, "sound/Woman_jiabei.mp3");
    voices.say(table, "sound/Man_bujiabei.mp3");
    EXPECT_TRUE(isWaitingAfter(1.1f)); // for both of them, 0.8 seconds each
    EXPECT_FALSE(isWaitingAfter(0.4f));
    voices.say(table, "sound/Man_3.mp3");
    EXPECT_TRUE(table->hasRunningActions()) << "the last one still speaks";
}

// As when a line comes back after a minute, with all that was played meanwhile.
TEST_F(VoicesTest, NobodySaysWhatIsLongOver) {
    for (int play = 0; play < 20; ++play)
        voices.say(table, "sound/Man_3.mp3");
    EXPECT_TRUE(isWaitingAfter(2));
    EXPECT_FALSE(isWaitingAfter(0.6f));
}
