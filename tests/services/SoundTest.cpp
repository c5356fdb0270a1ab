// Listens to what the sound device would play: it is a file here, which takes the samples as fast as they come.
#include "support/EngineTest.h"

#include "engine/sound/Audio.h"

#include <cmath>
#include <cstdlib>
#include <fstream>
#include <thread>
#include <vector>

using engine::audio;

namespace {

class SoundTest : public EngineTest {
protected:
    // The driver is chosen through the environment, which has to be set before a test first uses
    // the sound device.
    SoundTest() {
        ::setenv("SDL_AUDIODRIVER", "disk", 1);
        ::setenv("SDL_DISKAUDIOFILE", device().c_str(), 1);
        ::setenv("SDL_DISKAUDIODELAY", "1", 1);
        engine::files().setRoot(folder().string());
        engine::files().setSearchPaths({""});
    }

    std::string device() const { return (folder() / "device.raw").string(); }

    // A tone of full loudness, as a sound file. Later on it may be half as loud.
    void record(const std::string& name, double seconds, double loudSeconds = 1e9) const {
        constexpr std::uint32_t Rate = 44100;
        std::vector<std::int16_t> samples(std::size_t(seconds * Rate));
        // A step of 0.06 per sample is about 421 Hz at this rate, so any tenth of a second has
        // some 42 waves and surely meets a peak.
        for (std::size_t i = 0; i < samples.size(); ++i)
            samples[i] = std::int16_t((double(i) < loudSeconds * Rate ? 30000 : 15000) * std::sin(double(i) * 0.06));
        const std::uint32_t size = std::uint32_t(samples.size() * 2);
        std::ofstream file(folder() / name, std::ios::binary);
        // Writes the lowest bytes of the value, which takes a little-endian machine, as the format
        // itself is little-endian.
        const auto number = [&file](std::uint32_t value, int bytes) {
            file.write(reinterpret_cast<const char*>(&value), bytes);
        };
        file << "RIFF";
        // The size counts what follows this field: 36 bytes of headers and the samples.
        number(36 + size, 4);
        file << "WAVEfmt ";
        // Sixteen bytes of format follow: plain samples, one channel, the rate, bytes per second,
        // bytes per sample and bits per sample.
        number(16, 4);
        number(1, 2);
        number(1, 2);
        number(Rate, 4);
        number(Rate * 2, 4);
        number(2, 2);
        number(16, 2);
        file << "data";
        number(size, 4);
        file.write(reinterpret_cast<const char*>(samples.data()), size);
    }

    // The loudest of the next tenth of a second, from 0 to 1.
    double loudness() const { return loudnessFrom(std::streamoff(std::filesystem::file_size(device()))); }
    // Of the tenth that begins there in what the device has played.
    double loudnessFrom(std::streamoff start) const {
        std::ifstream played(device(), std::ios::binary);
        // A tenth of a second in stereo: 4410 pairs are 8820 samples or 17640 bytes.
        std::vector<std::int16_t> samples(8820);
        // Rounds down to a whole pair of samples, four bytes: 17642 becomes 17640. An odd start
        // would mix the halves of two samples.
        start = start / 4 * 4;
        const auto bytes = std::streamsize(samples.size() * 2);
        // Waits until the device has written that much; it returns only if the device keeps
        // running, even with silence.
        while (std::streamoff(std::filesystem::file_size(device())) < start + bytes)
            std::this_thread::yield();
        played.seekg(start);
        played.read(reinterpret_cast<char*>(samples.data()), bytes);
        int loudest = 0;
        for (const std::int16_t sample : samples)
            loudest = std::max(loudest, std::abs(int(sample)));
        // Measured against the peak of a recorded tone, so the result equals the volume it is
        // played at.
        return loudest / 30000.;
    }

    // Each try listens to a new tenth at the end of the file, so a change of volume shows once the
    // older samples are through. The file is looked for first, because asking the size of a
    // missing one throws.
    bool becomes(double wanted) {
        return frameUntil([&] { return std::filesystem::exists(device()) && std::abs(loudness() - wanted) < 0.05; });
    }
};

} // namespace

TEST_F(SoundTest, SoundsAndMusicHaveVolumesAndEnd) {
    record("tone.wav", 2);
    const int id = audio().play("tone.wav", true, 0.5f);
    ASSERT_GE(id, 0);
    EXPECT_TRUE(audio().isPlaying(id));
    EXPECT_TRUE(becomes(0.5));
    audio().setVolume(id, 0.25f);
    EXPECT_TRUE(becomes(0.25));
    audio().pauseAll();
    EXPECT_TRUE(becomes(0));
    // A paused sound still counts as playing although the device gets silence; only stop or its
    // own end changes that.
    EXPECT_TRUE(audio().isPlaying(id));
    audio().resumeAll();
    EXPECT_TRUE(becomes(0.25));
    audio().stop(id);
    EXPECT_FALSE(audio().isPlaying(id));
    EXPECT_TRUE(becomes(0));

    const int once = audio().play("tone.wav");
    EXPECT_NE(once, id);
    // Without repetition the two seconds run out, and the id stops playing by itself.
    EXPECT_TRUE(frameUntil([&] { return !audio().isPlaying(once); }));
    EXPECT_EQ(audio().play("missing.wav"), engine::Audio::None);

    record("music.wav", 3);
    audio().playMusic("music.wav", true, 0.5f);
    EXPECT_TRUE(becomes(0.5));
    // The music must go on through this, which the next change of its volume shows.
    audio().stopAll(); // the sounds
    audio().setMusicVolume(0.25f);
    EXPECT_TRUE(becomes(0.25));
    audio().stopMusic();
    EXPECT_TRUE(becomes(0));

    // Who records a voice hears the table again afterwards, not what it has said meanwhile.
    engine::files().setWritablePath((folder() / "voices/").string()); // what lies elsewhere is the game's
    audio().pauseAll();
    const int missed = audio().play("tone.wav");
    // It comes to its end while the pause lasts, so resuming has nothing left to play.
    EXPECT_TRUE(frameUntil([&] { return !audio().isPlaying(missed); }));
    audio().resumeAll();
    EXPECT_TRUE(becomes(0));
}

TEST_F(SoundTest, RepeatedMusicGoesOnWhereItWasStopped) {
    // Loud for the first 2 of 120 seconds and half as loud for the rest. Loudness 1 therefore
    // marks the beginning, and the long quiet part keeps the repetition far away.
    record("tune.wav", 120, 2);
    audio().playMusic("tune.wav", true, 1);
    ASSERT_TRUE(becomes(1));
    ASSERT_TRUE(becomes(0.5));
    audio().stopMusic();
    ASSERT_TRUE(becomes(0));
    // Everything the device writes from this place on belongs to the time after the first stop.
    const auto again = std::streamoff(std::filesystem::file_size(device()));
    audio().playMusic("tune.wav", true, 1);
    ASSERT_TRUE(becomes(0.5));
    const auto end = std::streamoff(std::filesystem::file_size(device()));
    audio().stopMusic();
    // Goes through the second playing in steps of a tenth, 17640 bytes. Quiet music gives 0.5 and
    // its beginning would give 1, so 0.6 tells them apart.
    for (std::streamoff place = again; place < end; place += 17640)
        ASSERT_LT(loudnessFrom(place), 0.6) << "it began anew";
}
