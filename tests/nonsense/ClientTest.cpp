// A player in a hall that talks nonsense: what it answers, what the tables tell, what others write, pictures and
// sounds. He touches whatever there is. Nothing of it ends the program or takes it long.
#include "Garbler.h"
#include "Memory.h"

#include "desktop/DemoPayment.h"
#include "desktop/Phone.h"
#include "engine/draw/Photo.h"
#include "engine/draw/SpriteFrame.h"
#include "engine/draw/Texture.h"
#include "engine/net/HttpClient.h"
#include "engine/ui/Button.h"
#include "engine/ui/CheckBox.h"
#include "engine/ui/MenuItem.h"
#include "engine/ui/TextInput.h"
#include "hall/Routes.h"
#include "hall/landlord/Service.h"
#include "hall/poker/Service.h"
#include "landlord/table/GameScene.h"
#include "support/LongPlay.h"
#include "support/ScreenTest.h"
#include "support/Wav.h"
#include "wire/message2.h"

#include <malloc.h>
#include <mutex>

namespace {

using Clock = std::chrono::steady_clock;

// Two sources of chance start from the same seed but stay apart: fancy_ serves the player,
// garbler_ the function that distorts the hall's words. That function shares garbler_, nonsense_
// and both counts with the test body, so mutex_ is held around them.
class AmongNonsense : public ScreenTest, public LongPlay {
protected:
    static constexpr int Friend = 1'900'000'001;              // of the house
    static constexpr auto Patience = std::chrono::seconds(5); // of whoever looks at a window that stands still

    AmongNonsense()
        : fancy_(seed_)
        , garbler_(seed_) {
        // A threshold set by hand also stops glibc from adjusting it, so blocks of 1 MiB and more
        // keep coming from mmap and go back to the system when freed.
        mallopt(M_MMAP_THRESHOLD, 1 << 20); // as the program does
        useOwnPictures();
        // From here on the tables get their time from tick(), by the length of each frame.
        server.landlord().holdClock();
        server.poker().holdClock();
    }

    void SetUp() override {
        openWindow();
        Phone::connect();
        DemoPayment::connect();
        startUp({.game = server.url(), .upload = server.url(), .download = server.url()});
        ASSERT_TRUE(engine::Application::instance()->onLaunch());
        // Set after the launch, which thus passes undistorted. Every word counts as heard, and
        // about nonsense_ in a hundred are garbled. At 0 none is, since chance() compares a draw
        // of 0 to 99 with it.
        server.distort([this](const std::string& words) {
            const std::lock_guard lock(mutex_);
            ++heard_;
            if (!garbler_.chance(nonsense_)) return words;
            ++garbled_;
            return garbler_.garble(words);
        });
    }

    void tick() {
        // The long step is worth fifteen short ones, so the screens also meet a stutter.
        const float time = chance(40) ? 0.25f : 1 / 60.f;
        const Clock::time_point before = Clock::now();
        frame(time, chance(5));
        const auto taken = Clock::now() - before;
        // Only frame() is measured, not the tables. A miss is noted without breaking off; the loop
        // of the test ends after that evening.
        EXPECT_LT(taken, Patience);
        server.landlord().advance(time);
        server.poker().advance(time);
    }

    // Whatever looks as if it could be touched, on the popup that lies over the others.
    static std::vector<engine::Node*> things() {
        std::vector<engine::Node*> things;
        // A std::function, because the lambda has to call itself.
        const std::function<void(engine::Node*)> look = [&](engine::Node* node) {
            // What is hidden hides its children too, so the whole branch is left out.
            if (!node->isVisible()) return;
            // Drops what was found so far, so the last visible popup in the order of the walk
            // wins. With three buttons on the scene and then a popup with two, two are left.
            if (node->name() == "popup") things.clear();
            if (engine::as<engine::Button>(node) || engine::as<engine::CheckBox>(node) ||
                engine::as<engine::MenuItem>(node) || engine::as<engine::TextInputWidget>(node))
                things.push_back(node);
            for (const auto& child : node->children())
                look(child.get());
        };
        if (engine::Node* scene = engine::director().runningScene()) look(scene);
        return things;
    }

    // He is curious: of a few things he takes what he knows least.
    void touchSomething() {
        std::vector<engine::Node*> all = things();
        if (all.empty()) return;
        // A name not met before gets a count of 0 here and so comes before all that was touched.
        const auto known = [this](const engine::Node* node) { return touches_[node->name()]; };
        engine::Node* thing = all.front();
        // The first draw replaces the front one, which would otherwise be favoured; later ones
        // must be strictly less known. Counts drawn as 3, 0, 5, 0 give the second.
        for (int i = 0; i < 4; ++i) {
            engine::Node* other = all[std::size_t(random(int(all.size())))];
            if (i == 0 || known(other) < known(thing)) thing = other;
        }
        // Name and point are taken before the touch, because the touch or the frame may remove the
        // node. After that only the point is used.
        ++touches_[thing->name()];
        const engine::Vec2 point = middleOf(thing);
        engine::input().touchBegan(0, point);
        tick();
        engine::input().touchEnded(0, point);
    }

    // Where messages, notices and links lead.
    void goSomewhere() {
        static const std::pair<const char*, const char*> ways[] = {
            {"showZones", "1"},   {"showZones", "2"},     {"showZones", "21"},          {"showZones", "22"},
            {"showFriend", ""},   {"showShare", ""},      {"showChat", "u:1900000001"}, {"showChat", "g:1"},
            {"createShare", "x"}, {"showMarket", ""},     {"showDetail", "1"},          {"showResult", "1"},
            {"share", "x"},       {"joinMatch", "1"},     {"doActivity", "1"},          {"doActivity", "4"},
            {"show", "rank"},     {"show", "roomcreate"}, {"joinRoom", "100200"},       {"showNotification", "x u:1"},
        };
        const auto& [command, argument] = ways[random(std::size(ways))];
        // The command goes straight to the bus, so it can arrive on a screen that offers no button
        // for it.
        bus()->invoke(command, chance(20) ? fancy_.anyText() : argument);
    }

    // Needs a running scene. A landlord table is known by the kind of the scene's first child, any
    // other by the name of a node.
    static bool isAtTable() {
        const engine::Scene* scene = engine::director().runningScene();
        const bool isLandlord = !scene->children().empty() && engine::as<GameScene>(scene->children()[0]);
        return isLandlord || find("nodeActionTab");
    }
    void goToTable() {
        static constexpr std::pair<const char*, int> tables[] = {{"game_ddz", 101},   {"game_ddz", 201},
                                                                 {"game_poker", 321}, {"game_poker", 331},
                                                                 {"game_poker", 341}, {"game_poker", 351}};
        const auto& [game, zone] = tables[random(std::size(tables))];
        // The account is changed inside visit(), where the hall is at hand. The player may be
        // unknown there, and then nothing is earned.
        server.visit([](hall::Hall& hall) {
            hall::Account* player = hall.accounts.byId(session()->user.id);
            if (player && player->free() < 10000) player->earn(20000, "");
        });
        // Without the zone in the session there is no address to go to, and he stays where he is.
        // For zone 101 the argument begins with "101 -1 ".
        const Zone* known = session()->getZone(zone);
        if (known) bus()->invoke(game, std::to_string(zone) + " -1 " + known->address);
    }

    void act() {
        // At a table on a card evening he mostly stays: the draw below then ends at 80, which
        // leaves only touches, 70 on things and 10 anywhere. Otherwise it runs to 100 and adds the
        // back key, typing, messages, links and a trip to the background.
        const bool staysHere = isCardEvening_ && isAtTable() && chance(97);
        if (isCardEvening_ && !staysHere && chance(20)) goToTable();
        // With nonsense_ between 0 and 50 this is 0 to 10. It is read without the lock, since only
        // this thread writes it.
        if (chance(nonsense_ / 5)) upsetHall();
        const int what = random(staysHere ? 80 : 100);
        if (what < 70)
            touchSomething();
        else if (what < 80)
            touchAnywhere([this] { tick(); });
        else if (what < 85)
            pressBack();
        else if (what < 95)
            engine::input().textEntered(chance(50) ? "1" : fancy_.anyText());
        else if (what < 97)
            hearOfOthers();
        else if (what < 99)
            goSomewhere();
        else
            (engine::Application::instance()->onBackground(), engine::Application::instance()->onForeground());
    }

    // The next answer of a service comes late, broken off, or not at all.
    void upsetHall() {
        const hall::Fault faults[] = {hall::Fault::refuse(500), hall::Fault::refuse(403), hall::Fault::refuse(404),
                                      hall::Fault::cut(), hall::Fault::late(0.5)};
        const std::string path = hall::allRoutes()[std::size_t(random(int(hall::allRoutes().size())))].path;
        // These two are spared because a fault waits for the next request, which could be the one
        // beginAnew() makes to start an evening.
        const bool opensEvening = path == "/rest/user2/login/guest" || path == "/rest/game2/data";
        if (!opensEvening) server.misbehave(path, faults[random(std::size(faults))]);
    }

    // Somebody writes to him, or shows him something.
    void hearOfOthers() {
        using namespace message2::content;
        static constexpr const char* types[] = {PlainText, Markup, Emote, Picture, Voice, "x"};
        server.visit([this](hall::Hall& hall) {
            // Kept once, by the first call, and used for all later messages. 40 by 30 pixels of
            // four bytes are the 4800 bytes.
            static const std::string picture =
                hall.files.keep(engine::toJpeg({40, 30, std::vector<std::uint8_t>(4800)}));
            static const std::string voice = hall.files.keep(wav(2000));
            const std::string type = types[random(std::size(types))];
            // The attachment need not suit the type: plain text and the unknown "x" carry the
            // picture too, and now and then any text stands in its place.
            hall.chats.write(Friend, "u:" + std::to_string(session()->user.id),
                             {.type = type,
                              .text = type == Voice ? "1" : fancy_.anyText(),
                              .action = chance(30) ? fancy_.anyText() : "",
                              .attachment = chance(20)      ? fancy_.anyText()
                                            : type == Voice ? voice
                                            : type == Emote ? std::to_string(random(20))
                                                            : picture});
        });
    }

    // A new evening, in a hall that is more or less out of its mind.
    void beginAnew() {
        {
            // Signing in and loading must succeed, so the nonsense stops first. The lock ends with
            // this block: the distorting function needs it for every word that arrives during the
            // steps below.
            const std::lock_guard lock(mutex_);
            nonsense_ = 0;
        }
        ClientTest::settle(); // he may just be signing out
        signIn();
        loadGameData();
        director()->replaceAllScenes("layout/main.qel");
        tick();
        isCardEvening_ = chance(50);
        const std::lock_guard lock(mutex_);
        // One of 0, 10, 20, 30, 40 or 50, set only when the main screen stands.
        nonsense_ = random(6) * 10;
    }

    void tell() {
        engine::forgetUnused(); // what is left can be compared
        const std::lock_guard lock(mutex_);
        std::printf("%zu things touched, %d of %d words garbled; %d pictures, %.1f MB\n", touches_.size(), garbled_,
                    heard_, engine::Texture::count(), megabytesInUse());
        // Brings the line out at once, so it is not lost if the program ends abruptly later.
        std::fflush(stdout);
    }

    bool isCardEvening_ = false;
    // Kept over all evenings of a run, so his curiosity moves on to what is still new.
    std::map<std::string, int> touches_; // by the names of things
    Garbler fancy_;                      // what the player types and asks for
    std::mutex mutex_;                   // of all that follows
    // Nothing here calls its learn(), so its value() falls back on anyText() each time.
    Garbler garbler_;
    int nonsense_ = 0; // in a hundred words
    int heard_ = 0;
    int garbled_ = 0;
};

} // namespace

// Each evening starts afresh and has 300 deeds. The first evening with a failure is the last.
TEST_F(AmongNonsense, ThePlayerKeepsPlaying) {
    // Puts the seed into every failure message, as it is needed to play the run again.
    SCOPED_TRACE("SEED=" + std::to_string(seed_));
    for (int evening = 0; evening < longer(2) && !HasFailure(); ++evening) {
        beginAnew();
        if (evening % 10 == 0) tell();
        for (int i = 0; i < 300; ++i) {
            act();
            // Draws 0 to 9 and counts down through 0, so 1 to 10 frames follow each deed.
            for (int frames = random(10); frames >= 0; --frames)
                tick();
        }
    }
    tell();
    // A run in which no word was garbled would have shown nothing.
    EXPECT_GT(garbled_, 0);
}
