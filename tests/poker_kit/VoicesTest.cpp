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

TEST_F(VoicesTest, TheSameWordsWaitForEachOther) {
    voices.say(table, "sound/Man_bujiabei.mp3");
    EXPECT_FALSE(table->hasRunningActions());
    voices.say(table, "sound/Woman_bujiabei.mp3");
    EXPECT_FALSE(table->hasRunningActions());
    frame(0.3f);
    voices.say(table, "sound/Woman_bujiabei.mp3");
    EXPECT_TRUE(isWaitingAfter(0.3f));
    EXPECT_FALSE(isWaitingAfter(0.4f));
}

TEST_F(VoicesTest, APlayerNamesHisPlayBeforeHeWarns) {
    tables::Voices::sayNext(table, "sound/Man_baojing1.mp3");
    EXPECT_TRUE(isWaitingAfter(0.6f));
    EXPECT_FALSE(isWaitingAfter(0.4f));
}
