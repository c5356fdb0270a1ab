#include "Screens.h"

#include "engine/core/Log.h"
#include "engine/sound/Audio.h"
#include "framework/StringUtil.h"

#include <cstdlib>

namespace {

class Sounds : public Screens {
protected:
    Sounds() {
        ::setenv("SDL_AUDIODRIVER", "dummy", 0); // plays without a sound device
        useResources();
        engine::files().setSearchPaths({"main_resources"});
        director()->audioType = 1;
        director()->setMusicVolume(50);
    }

    // The sound that now plays as music, as the log tells.
    int playMusic() {
        return startedBy([] { director()->playMusic("sound/MusicEx_Exciting.mp3"); });
    }
    static int startedBy(const std::function<void()>& act) {
        int id = engine::Audio::None;
        engine::setLogSink([&](const std::string& line) {
            if (const auto at = line.find("musicId= "); at != line.npos)
                id = qel::StringUtil::stringToInt(line.substr(at + 9));
        });
        act();
        engine::setLogSink({});
        return id;
    }
};

} // namespace

TEST_F(Sounds, OneMusicPlaysAtATime) {
    const int first = playMusic();
    ASSERT_TRUE(engine::audio().isPlaying(first));
    director()->setMusicVolume(0);
    EXPECT_EQ(playMusic(), engine::Audio::None); // nothing new starts, and the old one goes on
    EXPECT_TRUE(engine::audio().isPlaying(first));
    director()->setMusicVolume(150);
    EXPECT_EQ(director()->getMusicVolume(), 150);
    const int second = playMusic();
    EXPECT_FALSE(engine::audio().isPlaying(first));
    EXPECT_TRUE(engine::audio().isPlaying(second));

    director()->audioType = 2; // a user has signed in for whom the other way is set
    playMusic();
    EXPECT_FALSE(engine::audio().isPlaying(second));
}

TEST_F(Sounds, ATuneOfTheScreenBeginsWhenTheMusicIsTurnedUp) {
    const auto turnUp = [] { return startedBy([] { director()->setMusicVolume(30); }); };
    director()->setMusicVolume(0); // since the last time
    playMusic();
    EXPECT_TRUE(engine::audio().isPlaying(turnUp()));
    EXPECT_EQ(turnUp(), engine::Audio::None) << "it plays already";

    director()->stopMusic();
    director()->setMusicVolume(0);
    playMusic();
    director()->stopMusic();
    EXPECT_EQ(turnUp(), engine::Audio::None) << "its screen has gone";
}
