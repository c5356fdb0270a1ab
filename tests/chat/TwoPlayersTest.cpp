// Two players write to each other, each in a program of his own, while their lines are cut, the hall's answers get lost
// and the programs are killed. Each wish arrives once, texts in their order, and every coin is where it belongs.
//
// The test itself is the hall. It waits for what the players do and for nothing else. A longer run:
//
//     WISHES=1000 build/fast/bin/chat_tests --gtest_filter='TwoPlayersTest.*'
#include "ChatTest.h"

#include "desktop/Upload.h"
#include "engine/store/Settings.h"
#include "engine/ui/Widget.h"
#include "framework/JsonUtil.h"
#include "hall/people/ChatLines.h"
#include "social/posts/VoiceRecordController.h"
#include "support/Wav.h"

#include <array>
#include <atomic>
#include <condition_variable>
#include <csignal>
#include <cstdlib>
#include <random>
#include <spawn.h>
#include <sys/prctl.h>
#include <sys/wait.h>

namespace {

// A string must not be made from the null that getenv returns for an unset name.
std::string variable(const char* name) { return std::getenv(name) ? std::getenv(name) : ""; }

// Of each player. The last one is a text that says that he is done.
const int Wishes = std::max(40, std::atoi(variable("WISHES").c_str()));
// A long run has more mishaps and keeps the hall's own mostInARow.
const bool IsLong = Wishes > 100;

// The remainders never meet. Of each twenty, voices take 3, emotes 7 and pictures 13, while gifts
// fall on 9 or 19 and invitations on 1 or 11. So each wish is of one kind, and what is left is
// plain text.
bool isEmote(int wish) { return wish % 20 == 7; } // each costs an item that nobody has yet
// The items take turns by twenties: wish 7 asks for item 2, 27 for 4, 47 for 5, 67 for 6, and 87
// for 2 again.
int itemOf(int wish) { return std::array{2, 4, 5, 6}[std::size_t(wish / 20 % 4)]; }
// Must agree with the hall's prices, as the final count of coins is built on it.
int priceOf(int wish) { return itemOf(wish) < 5 ? 200 : 500; }
bool isPicture(int wish) { return wish % 20 == 13; }
bool isVoice(int wish) { return wish % 20 == 3; }
bool isFile(int wish) { return isPicture(wish) || isVoice(wish); }
bool isGift(int wish) { return wish % 50 == 9; } // as many coins
bool isInvitation(int wish) { return wish % 50 == 21; }

// The wish from which a message has come; a file does not tell.
int wishOf(const std::string& text, const std::string& attachment) {
    // The number starts at the first digit of the text and ends where the digits end: "score=9"
    // gives 9. An emote has no digit in its text, so its attachment tells. Without any number the
    // result is 0.
    const std::size_t digit = text.find_first_of("0123456789");
    return std::atoi(digit == text.npos ? attachment.c_str() : text.c_str() + digit);
}

bool isFileOf(const std::string& type) { return type == "image" || type == "audio"; }

// The attachment of a file may hold digits that are no wish, so files give 0 and are counted
// apart.
int wishOf(const hall::ChatMessage& message) {
    return isFileOf(message.type) ? 0 : wishOf(message.text, message.attachment);
}

// A line of the hall that loses its answer to what comes next, and ends.
class LossyLine : public hall::Socket {
public:
    explicit LossyLine(std::shared_ptr<hall::Socket> line)
        : line_(std::move(line)) {}
    // Drops the text without a word to the hall, which goes on as if it had been sent.
    void send(const std::string& text) override {
        if (!isLost) line_->send(text);
    }
    void sendBinary(const std::string& bytes) override { line_->sendBinary(bytes); }
    void close() override { line_->close(); }
    void cut() override { line_->cut(); }
    void rest(std::chrono::seconds time) override { line_->rest(time); }

    // Atomic, so that send may look at it from another thread than the one that sets it.
    std::atomic<bool> isLost = false;

private:
    // Shared, so the real line lives as long as the hall holds on to this one.
    std::shared_ptr<hall::Socket> line_;
};

// One fixture for two roles. The test process is the hall and uses the upper half. Each player is
// this same program started again, running just DISABLED_Player with the lower half. What passes
// between them is the hall's address, the CHAT_ variables, a folder for each player and the file
// "told" at the end.
class TwoPlayersTest : public ChatTest {
protected:
    // A failed assertion may leave players running. They are killed first; then the server stops,
    // while the members that its callbacks use still exist.
    ~TwoPlayersTest() override {
        for (const Player& player : players)
            if (player.process > 0) end(player.process);
        server.stop();
    }

    // --- The hall

    struct Player {
        int id = 0;
        std::string session;
        // Outlives a kill, so the next program of this player finds the settings and unsent
        // letters of the last one.
        std::filesystem::path folder;
        // 0 while no program runs. It goes back to 0 once the program has been waited for, so that
        // the destructor does not signal a number that may belong to another process.
        pid_t process = 0;
    };
    Player players[2];

    void openHall() {
        server.visit([&](hall::Hall& hall) {
            for (Player& player : players) {
                hall::Account& account = hall.accounts.create(&player == players ? "an" : "bo", "牌友");
                account.score = Coins;
                account.played = 100;
                player.id = account.id;
                player.session = hall.accounts.signIn(account);
                player.folder = folder() / std::to_string(account.id);
                std::filesystem::create_directories(player.folder);
            }
            hall.friends.request(players[0].id, players[1].id, "");
            hall.friends.accept(players[1].id, players[0].id); // with a word of his
            // The newest message at this point is the one that came with the friendship. What the
            // players write has higher ids.
            before = hall.chats.read(players[0].id, "u:" + std::to_string(players[1].id), 0, 1).front().id;
            room = *hall.rooms.open({.owner = players[0].id, .zone = 109, .rounds = 2});
            // With 40 wishes this is 120, more than one player can say in a short run.
            if (!IsLong) hall.chats.mostInARow = 3 * Wishes;
            // Set after the friendship is made, so that its message is not counted. Messages of
            // anybody else are passed over.
            hall.chats.onWritten = [this](const std::string&, const hall::ChatMessage& message) {
                if (message.sender != players[0].id && message.sender != players[1].id) return;
                const std::lock_guard lock(mutex);
                ++taken;
                changed.notify_all();
            };
        });
        // The real handlers stay in lines, and lossy is a copy whose three callbacks pass on to
        // them. They hand over the wrapper instead of the real socket, so that the hall's answers
        // go through LossyLine.
        hall::SocketService lines = server.chatLines().sockets();
        hall::SocketService lossy = lines;
        lossy.opened = [=, this](std::shared_ptr<hall::Socket> line, const hall::Request& request) {
            // Taken before the move below, after which line is empty.
            hall::Socket* key = line.get();
            lossyLines[key] = std::make_shared<LossyLine>(std::move(line));
            lines.opened(lossyLines[key], request);
        };
        lossy.received = [=, this](hall::Socket& line, const std::string& data, bool isBinary) {
            const auto own = lossyLines[&line];
            // Other data does not reach the exchange, so the order to lose an answer waits for
            // data with this mark. The exchange reads and clears in one step, so two lines cannot
            // both use up one order.
            const bool isLost = data.find(R"("b":1,)") != data.npos && answersToLose.exchange(0) > 0;
            // The order matters: first the line falls silent, then the hall takes the message,
            // then the line is cut. The hall has the message, but the player cannot know it and
            // has to find out after coming back.
            if (isLost) own->isLost = true;
            lines.received(*own, data, isBinary);
            if (isLost) line.cut();
        };
        lossy.closed = [=, this](hall::Socket& line) {
            // The hall still uses the wrapper in closed, so it may be erased only afterwards.
            lines.closed(*lossyLines[&line]);
            lossyLines.erase(&line);
        };
        server.answerSockets("/socket/json/im/0", lossy);
    }

    // What the hall keeps of their chat.
    std::vector<hall::ChatMessage> said() {
        std::vector<hall::ChatMessage> all;
        // Reads from the newest backwards and puts each older page in front, so the result runs
        // from old to new. The number held so far is the next offset: 230 messages are read at 0,
        // 100 and 200, and the empty page at 230 ends it. One visit covers all pages, as a new
        // message in between would shift the offsets.
        server.visit([&](hall::Hall& hall) {
            const std::string key = "u:" + std::to_string(players[1].id);
            for (auto page = hall.chats.read(players[0].id, key, 0, 100); !page.empty();
                 page = hall.chats.read(players[0].id, key, int(all.size()), 100))
                all.insert(all.begin(), page.begin(), page.end());
        });
        return all;
    }

    void start(Player& player) {
        // The highest wish that the hall has from this player. The new program must not make it
        // again, though the old one may have died before it heard of the arrival.
        int last = 0;
        for (const hall::ChatMessage& message : said())
            if (message.sender == player.id) last = std::max(last, wishOf(message));
        const std::string variables[] = {
            "CHAT_HALL=" + server.url(),
            "CHAT_SESSION=" + player.session,
            "CHAT_OTHER=" + std::to_string(players[0].id + players[1].id - player.id),
            "CHAT_FOLDER=" + player.folder.string(),
            "CHAT_LAST=" + std::to_string(last),
            "CHAT_ROOM=" + std::to_string(room),
            "SDL_VIDEODRIVER=dummy",
            "SDL_AUDIODRIVER=dummy",
        };
        // Holds pointers into variables, which has to live until the program is started. The
        // player's values come before the inherited ones, so that a lookup finds them first.
        std::vector<char*> environment;
        for (const std::string& each : variables)
            environment.push_back(const_cast<char*>(each.c_str()));
        for (char** each = environ; *each; ++each)
            environment.push_back(*each);
        environment.push_back(nullptr);
        const char* words[] = {"a player", "--gtest_also_run_disabled_tests",
                               "--gtest_filter=TwoPlayersTest.DISABLED_*", nullptr};
        // Starts the running binary itself. The filter leaves one test, and the flag is needed
        // because that test is disabled in normal runs.
        ASSERT_EQ(::posix_spawn(&player.process, "/proc/self/exe", nullptr, nullptr, const_cast<char**>(words),
                                environment.data()),
                  0);
    }
    // SIGKILL gives the program no chance to save anything. Waiting for it makes sure that it is
    // gone before another one opens the same folder.
    static int end(pid_t process) {
        int status = 0;
        ::kill(process, SIGKILL);
        ::waitpid(process, &status, 0);
        return status;
    }

    // False when nothing more comes.
    bool waitForMessages(int count) {
        std::unique_lock lock(mutex);
        // The sixty seconds are for the next message, not for the whole count: each arrival starts
        // them anew. A round in which nothing came leaves taken equal to last and ends the loop.
        for (int last = -1; taken < count && taken != last;) {
            last = taken;
            changed.wait_for(lock, std::chrono::seconds(60), [&] { return taken != last; });
        }
        return taken >= count;
    }

    static constexpr std::int64_t Coins = 1'000'000;
    int room = 0;
    int before = 0; // the last message that is none of their wishes
    std::mutex mutex;
    std::condition_variable changed;
    // Guarded by the mutex, as the hall counts while the test waits.
    int taken = 0;
    std::atomic<int> answersToLose = 0;
    // The key is the hall's own socket, since that is what its callbacks bring.
    std::map<const hall::Socket*, std::shared_ptr<LossyLine>> lossyLines;

    // --- A player

    // His last wish: he has made all up to that one, and none behind it.
    int lastWish() {
        // Three places know of a wish: the hall, the setting for files, which carry no number, and
        // the letters still unsent. The highest of them counts, since wishes are made in rising
        // order.
        int last = std::max(std::atoi(variable("CHAT_LAST").c_str()), session()->getIntegerForKey("last file"));
        const rapidjson::Document kept = JsonUtil::getDocument(session()->getStringForKey("chat_unsent"));
        for (const rapidjson::Value& letter : JsonUtil::getArray(kept)) {
            if (isFileOf(JsonUtil::getString(letter, "type"))) continue;
            // The gift's "score=9" goes in front of the text, so that its digits are the first
            // ones found.
            const std::string gift = JsonUtil::getString(JsonUtil::getValue(letter, "gift"), "x");
            last = std::max(
                last, wishOf(gift + JsonUtil::getString(letter, "text"), JsonUtil::getString(letter, "attachment")));
        }
        return last;
    }

    void wish(int number, const std::string& other) {
        const std::string text = std::to_string(number);
        auto message = std::make_shared<ChatMessage>();
        message->content = text;
        if (isInvitation(number)) message->action = "joinRoom:" + variable("CHAT_ROOM");
        if (isGift(number)) {
            const qel::QELDirector::Params gift{
                {"a", "give_score"}, {"v", other}, {"x", "score=" + text}, {"y", "u:" + other}};
            mail().give(*chat()->currentSession, gift,
                        ClientTest::director()->getResource("main", "social_givescore_content"), [](bool) {});
        } else if (isEmote(number)) {
            mail().spend(*chat()->currentSession, itemOf(number),
                         ChatMessage::make(ChatMessage::Kind::Emote, "表情", text), [](bool) {});
        } else if (isFile(number)) {
            // Noted before the file is chosen. A kill in between loses that file, while the other
            // order could send it twice.
            session()->setIntegerForKey("last file", number);
            isVoice(number) ? speak() : find<engine::Widget>("photoBtn")->click();
        } else if (message->isTyped()) {
            // Goes through the edit box and the button, as a player's typing would, so the
            // screen's own path is tested too.
            find<engine::EditBox>("editBox")->setText(text);
            find<engine::Widget>("sendBtn")->click();
        } else {
            chat()->sendMessage(std::move(message));
        }
    }
    void speak() {
        find<engine::Widget>("voiceChatBtn")->click();
        auto* recorder = qel::findController<VoiceRecordController>(find("voiceListenerNode")->parent());
        recorder->voiceStart();
        // A recording of one and a half seconds, in fifteen frames.
        for (int i = 0; i < 15; ++i)
            frame(0.1f);
        recorder->voiceDone();
        find<engine::Widget>("voiceChatBtn")->click();
    }
    // The phone's side, with a voice at hand. It keeps the file.
    void bringVoices(const std::filesystem::path& voice) {
        std::ofstream(voice, std::ios::binary) << wav(800);
        const auto tell = [](const char* callback) {
            return UploadTurns([callback](const std::string& path) { bus()->invoke(callback, path); });
        };
        // Mutable, because each upload takes its turn from the captured UploadTurns. The recorder
        // and the plain uploads have one each, as they report to different callbacks.
        const auto bring = [=, recordings = tell("audioRecorder_callback"),
                            files = tell("upload_callback")](const std::string& order) mutable -> std::string {
            const std::vector<std::string> words = fn::Function::splitString(order, " ");
            if (order.ends_with("check")) return "yes";
            // The order reads "upload", then the two arguments for uploadFile. A recorder's stop
            // has its target in the third word as well, but sends the voice kept here.
            if (words[0] == "upload") uploadFile(words[1], words[2], false, files.next());
            if (!order.starts_with("audioRecorder stop")) return "";
            uploadFile(words[2], voice.string(), false, recordings.next());
            return voice.string();
        };
        bus()->addHandler("platform", bring);
    }
    // The same with a picture.
    void bringPictures(const std::filesystem::path& picture) {
        bus()->addHandler("imagePicker", [picture](const std::string& order) -> std::string {
            if (order.starts_with("check")) return "yes";
            // The picture is reported as chosen before its upload begins. The upload reports by
            // itself later, and an empty path there means that it failed.
            bus()->invoke("imagePicker_callback", "imagePickerFinish " + picture.string());
            uploadFile(order.substr(order.find(' ') + 1), picture.string(), false, [](auto& path) {
                bus()->invoke("imagePicker_callback", path.empty() ? "imageUploadFail" : "imageUploadFinish " + path);
            });
            return "";
        });
        const std::vector<std::uint8_t> pixels(40 * 40 * 4, 200);
        ASSERT_TRUE(engine::Image(40, 40, pixels).save(picture.string()));
    }
    // Until then, however long it takes: who waits in vain is ended by the hall.
    void waitFor(const std::function<bool()>& condition) {
        // Frames go on while it waits, since the condition depends on what they work off.
        for (; !condition(); frame(0.1f))
            engine::waitForPosted(0.005);
    }
};

} // namespace

TEST_F(TwoPlayersTest, DISABLED_Player) {
    if (variable("CHAT_HALL").empty()) GTEST_SKIP() << "runs in the programs that the test below starts";
    ::prctl(PR_SET_PDEATHSIG, SIGKILL); // they end with the test
    // The fixture has opened a hall of its own, but this program talks to that of the test which
    // started it.
    server.stop();
    const std::filesystem::path own = variable("CHAT_FOLDER"); // which a kill leaves as it is
    std::filesystem::remove_all(folder());
    // Has to come before he comes in, so that the unsent letters and the last file of a killed
    // program are found.
    engine::files().setWritablePath(own.string() + "/");
    director()->httpBaseUrl = variable("CHAT_HALL");
    bus()->invoke("config", "set HOST_UPLOAD " + director()->httpBaseUrl);
    bringPictures(own / "picture.png");
    bringVoices(own / "voice.wav");
    comeInAt(director()->httpBaseUrl, {1334, 750}, variable("CHAT_SESSION"));
    bus()->invoke("config", "set HOST_UPLOAD " + director()->httpBaseUrl);
    // After a kill this goes on where the last program stopped: with 17 found, the next wish is
    // 18.
    int made = lastWish();
    const std::string other = variable("CHAT_OTHER");
    openChat("u:" + other);
    const Conversation& conversation = chat()->messages.conversation;

    constexpr int MostAhead = 20; // of the hall
    while (made < Wishes) {
        // Keeps wishes from piling up while the line is down, so that there is still something to
        // disturb when the next mishap comes.
        waitFor([] { return mail().countLetters() < MostAhead; });
        // The last text says that he is done, so it waits until everything before it has been
        // delivered.
        if (made == Wishes - 1) waitFor([] { return mail().isEmpty(); });
        wish(++made, other);
        frame();
    }
    // The oldest ones are there when one scrolls up. The last one of the other player may be among them.
    const auto isLast = [&](const auto& message) {
        // The other player's last text, not his own, which has the same words.
        return message->senderId != self() && message->content == std::to_string(Wishes);
    };
    waitFor([&] {
        if (!mail().isEmpty()) return false;
        // Asks for older pages, with the number of known messages as offset, until a page brings
        // nothing new.
        for (std::size_t known = 0; known != conversation.size();) {
            known = conversation.size();
            chat()->loadMessageList(false, false, int(known), 100);
            settle();
        }
        return std::ranges::any_of(conversation.messages(), isLast);
    });
    // One id on each line, for the comparison with the hall's list at the end.
    std::ofstream told(own / "told");
    for (const auto& message : conversation.messages())
        told << message->id << '\n';
}

TEST_F(TwoPlayersTest, EachWishArrivesOnceWhateverHappensToTheLine) {
    openHall();
    enum Mishap { Cut, LostAnswer, LostGift, LostEmote, LostUpload, Kill };
    // Twelve mishaps in a short run, 125 in a long one.
    std::vector<Mishap> mishaps;
    for (const auto& [mishap, few, many] : {std::tuple{Cut, 4, 50},
                                            {LostAnswer, 3, 40},
                                            {LostGift, 1, 5},
                                            {LostEmote, 1, 5},
                                            {LostUpload, 1, 5},
                                            {Kill, 2, 20}})
        mishaps.insert(mishaps.end(), std::size_t(IsLong ? many : few), mishap);
    // The fixed seed repeats the same order from run to run.
    std::ranges::shuffle(mishaps, std::minstd_rand(7));
    for (Player& player : players)
        start(player);

    int kills = 0;
    for (std::size_t i = 0; i < mishaps.size(); ++i) {
        // The last ones of the wishes are left in peace: somebody has to be there to be disturbed.
        ASSERT_TRUE(waitForMessages(int((i + 1) * std::size_t(Wishes) / (mishaps.size() + 1)))) << "nobody speaks";
        // These four kinds and the lost answer above all but the kill just prepare or cause
        // trouble on the hall's side; the players are not told and have to cope.
        if (mishaps[i] == Cut) server.chatLines().cut();
        if (mishaps[i] == LostAnswer) answersToLose = 1;
        if (mishaps[i] == LostGift) server.misbehave("/rest/user2/action", hall::Fault::cut());
        // Item 4 is that of wish 27, so this answer concerns the emotes alone.
        if (mishaps[i] == LostEmote) server.misbehave("/rest/game2/property/consume/4", hall::Fault::cut());
        if (mishaps[i] == LostUpload) server.misbehave("/FileUpload", hall::Fault::cut());
        if (mishaps[i] != Kill) continue;
        // The kills take turns: the first one hits players[1], the second players[0].
        Player& player = players[++kills % 2];
        // He is ended before start asks the hall for his last wish; otherwise one more could
        // arrive after the asking and be made twice.
        end(player.process);
        start(player);
    }
    for (Player& player : players) {
        int status = 0;
        // Now the players end by themselves. A status of 0 means that the test inside the player's
        // program has passed.
        ASSERT_EQ(::waitpid(player.process, &status, 0), player.process);
        EXPECT_EQ(status, 0);
        player.process = 0;
    }

    const std::vector<hall::ChatMessage> all = said();
    std::vector<std::string> ids;
    for (const hall::ChatMessage& message : all)
        ids.push_back(std::to_string(message.id));
    std::int64_t given[2] = {};
    std::int64_t spent[2] = {};
    for (const Player& player : players) {
        std::map<int, int> counts;
        int lastText = 0;
        int files = 0;
        for (const hall::ChatMessage& message : all) {
            if (message.sender != player.id || message.id <= before) continue;
            const int wish = wishOf(message);
            files += isFileOf(message.type);
            if (wish > 0) ++counts[wish];
            // Just plain texts are held to their order; gifts, emotes and files may be overtaken
            // while they wait for something else.
            const bool isText = message.type.empty() && message.action.empty();
            if (!isText) continue;
            EXPECT_GT(wish, lastText) << "texts keep their order";
            lastText = wish;
        }
        int made = 0;
        for (int wish = 1; wish <= Wishes; ++wish) {
            // A file does not tell its wish, so files are compared by their number. Among 40
            // wishes there are four, 3, 13, 23 and 33, and after two kills at least two must be
            // there.
            if (isFile(wish))
                ++made;
            else
                EXPECT_EQ(counts[wish], 1) << wish << " of " << player.id;
            if (isGift(wish)) given[&player - players] += wish;
            if (isEmote(wish)) spent[&player - players] += priceOf(wish);
        }
        // More files than wishes for them would mean that one was sent twice.
        EXPECT_LE(files, made);
        EXPECT_GE(files, made - kills) << "only a file that was chosen in the moment of a kill may be lost";

        std::ifstream file(player.folder / "told");
        std::vector<std::string> told;
        for (std::string line; std::getline(file, line);)
            told.push_back(line);
        // Compares the ids in order, the first greeting included, so a missing, doubled or
        // misplaced line on his screen fails here.
        EXPECT_EQ(told, ids) << "what his screen shows";
    }
    server.visit([&](hall::Hall& hall) {
        // Each pays his gifts and emotes and receives the other's gifts. With 40 wishes both give
        // 9 coins and spend 200 on each of the wishes 7 and 27, so 1,000,000 becomes 999,600.
        for (int i = 0; i < 2; ++i)
            EXPECT_EQ(hall.accounts.byId(players[i].id)->score, Coins - given[i] + given[1 - i] - spent[i]);
    });
}
