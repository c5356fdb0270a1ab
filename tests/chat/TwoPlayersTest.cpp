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

#include <atomic>
#include <condition_variable>
#include <csignal>
#include <cstdlib>
#include <random>
#include <spawn.h>
#include <sys/prctl.h>
#include <sys/wait.h>

namespace {

std::string variable(const char* name) { return std::getenv(name) ? std::getenv(name) : ""; }

// Of each player. The last one is a text that says that he is done.
const int Wishes = std::max(40, std::atoi(variable("WISHES").c_str()));
const bool IsLong = Wishes > 100;

bool isEmote(int wish) { return wish % 20 == 7; }
bool isPicture(int wish) { return wish % 20 == 13; }
bool isGift(int wish) { return wish % 50 == 9; } // as many coins
bool isInvitation(int wish) { return wish % 50 == 21; }

// The wish from which a message has come; a picture does not tell.
int wishOf(const std::string& text, const std::string& attachment) {
    const std::size_t digit = text.find_first_of("0123456789");
    return std::atoi(digit == text.npos ? attachment.c_str() : text.c_str() + digit);
}

// A line of the hall that loses its answer to what comes next, and ends.
class LossyLine : public hall::Socket {
public:
    explicit LossyLine(std::shared_ptr<hall::Socket> line)
        : line_(std::move(line)) {}
    void send(const std::string& text) override {
        if (!isLost) line_->send(text);
    }
    void sendBinary(const std::string& bytes) override { line_->sendBinary(bytes); }
    void close() override { line_->close(); }
    void cut() override { line_->cut(); }
    void rest(std::chrono::seconds time) override { line_->rest(time); }

    std::atomic<bool> isLost = false;

private:
    std::shared_ptr<hall::Socket> line_;
};

class TwoPlayersTest : public ChatTest {
protected:
    ~TwoPlayersTest() override {
        for (const Player& player : players)
            if (player.process > 0) end(player.process);
        server.stop();
    }

    // --- The hall

    struct Player {
        int id = 0;
        std::string session;
        std::filesystem::path folder;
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
            before = hall.chats.read(players[0].id, "u:" + std::to_string(players[1].id), 0, 1).front().id;
            room = *hall.rooms.open({.owner = players[0].id, .zone = 109, .rounds = 2});
            if (!IsLong) hall.chats.mostInARow = 3 * Wishes;
            hall.chats.onWritten = [this](const std::string&, const hall::ChatMessage& message) {
                if (message.sender != players[0].id && message.sender != players[1].id) return;
                const std::lock_guard lock(mutex);
                ++taken;
                changed.notify_all();
            };
        });
        hall::SocketService lines = server.chatLines().sockets();
        hall::SocketService lossy = lines;
        lossy.opened = [=, this](std::shared_ptr<hall::Socket> line, const hall::Request& request) {
            hall::Socket* key = line.get();
            lossyLines[key] = std::make_shared<LossyLine>(std::move(line));
            lines.opened(lossyLines[key], request);
        };
        lossy.received = [=, this](hall::Socket& line, const std::string& data, bool isBinary) {
            const auto own = lossyLines[&line];
            const bool isLost = data.find(R"("b":1,)") != data.npos && answersToLose.exchange(0) > 0;
            if (isLost) own->isLost = true;
            lines.received(*own, data, isBinary);
            if (isLost) line.cut();
        };
        lossy.closed = [=, this](hall::Socket& line) {
            lines.closed(*lossyLines[&line]);
            lossyLines.erase(&line);
        };
        server.answerSockets("/socket/json/im/0", lossy);
    }

    // What the hall keeps of their chat.
    std::vector<hall::ChatMessage> said() {
        std::vector<hall::ChatMessage> all;
        server.visit([&](hall::Hall& hall) {
            const std::string key = "u:" + std::to_string(players[1].id);
            for (auto page = hall.chats.read(players[0].id, key, 0, 100); !page.empty();
                 page = hall.chats.read(players[0].id, key, int(all.size()), 100))
                all.insert(all.begin(), page.begin(), page.end());
        });
        return all;
    }

    void start(Player& player) {
        int last = 0;
        for (const hall::ChatMessage& message : said())
            if (message.sender == player.id) last = std::max(last, wishOf(message.text, message.attachment));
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
        std::vector<char*> environment;
        for (const std::string& each : variables)
            environment.push_back(const_cast<char*>(each.c_str()));
        for (char** each = environ; *each; ++each)
            environment.push_back(*each);
        environment.push_back(nullptr);
        const char* words[] = {"a player", "--gtest_also_run_disabled_tests",
                               "--gtest_filter=TwoPlayersTest.DISABLED_*", nullptr};
        ASSERT_EQ(::posix_spawn(&player.process, "/proc/self/exe", nullptr, nullptr, const_cast<char**>(words),
                                environment.data()),
                  0);
    }
    static int end(pid_t process) {
        int status = 0;
        ::kill(process, SIGKILL);
        ::waitpid(process, &status, 0);
        return status;
    }

    // False when nothing more comes.
    bool waitForMessages(int count) {
        std::unique_lock lock(mutex);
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
    int taken = 0;
    std::atomic<int> answersToLose = 0;
    std::map<const hall::Socket*, std::shared_ptr<LossyLine>> lossyLines;

    // --- A player

    // His last wish: he has made all up to that one, and none behind it.
    int lastWish() {
        int last = std::max(std::atoi(variable("CHAT_LAST").c_str()), session()->getIntegerForKey("last picture"));
        const rapidjson::Document kept = JsonUtil::getDocument(session()->getStringForKey("chat_unsent"));
        for (const rapidjson::Value& letter : JsonUtil::getArray(kept)) {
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
        if (isEmote(number)) {
            message->contentType = "exp";
            message->content = "表情";
            message->attachment = text;
        }
        if (isInvitation(number)) message->action = "joinRoom:" + variable("CHAT_ROOM");
        if (isGift(number)) {
            const qel::QELDirector::Params gift{
                {"a", "give_score"}, {"v", other}, {"x", "score=" + text}, {"y", "u:" + other}};
            mail().give(*chat()->currentSession, gift,
                        ClientTest::director()->getResource("main", "social_givescore_content"), [](bool) {});
        } else if (isPicture(number)) {
            session()->setIntegerForKey("last picture", number);
            find<engine::Widget>("photoBtn")->click();
        } else if (message->isTyped()) {
            find<engine::EditBox>("editBox")->setText(text);
            find<engine::Widget>("sendBtn")->click();
        } else {
            chat()->sendMessage(std::move(message));
        }
    }
    // The phone's side, with a picture at hand.
    void bringPictures(const std::filesystem::path& picture) {
        bus()->addHandler("imagePicker", [picture](const std::string& order) -> std::string {
            if (order.starts_with("check")) return "yes";
            bus()->invoke("imagePicker_callback", "imagePickerFinish");
            uploadPicture(order.substr(order.find(' ') + 1), picture.string(), false, [](auto& path) {
                bus()->invoke("imagePicker_callback", path.empty() ? "imageUploadFail" : "imageUploadFinish " + path);
            });
            return "";
        });
        const std::vector<std::uint8_t> pixels(40 * 40 * 4, 200);
        ASSERT_TRUE(engine::Image(40, 40, pixels).save(picture.string()));
    }
    // Until then, however long it takes: who waits in vain is ended by the hall.
    void waitFor(const std::function<bool()>& condition) {
        for (; !condition(); frame(0.1f))
            engine::waitForPosted(0.005);
    }
};

} // namespace

TEST_F(TwoPlayersTest, DISABLED_Player) {
    if (variable("CHAT_HALL").empty()) GTEST_SKIP() << "runs in the programs that the test below starts";
    ::prctl(PR_SET_PDEATHSIG, SIGKILL); // they end with the test
    server.stop();
    const std::filesystem::path own = variable("CHAT_FOLDER"); // which a kill leaves as it is
    std::filesystem::remove_all(folder());
    engine::files().setWritablePath(own.string() + "/");
    director()->httpBaseUrl = variable("CHAT_HALL");
    bus()->invoke("config", "set HOST_UPLOAD " + director()->httpBaseUrl);
    bringPictures(own / "picture.png");
    comeInAt(director()->httpBaseUrl, {1334, 750}, variable("CHAT_SESSION"));
    bus()->invoke("config", "set HOST_UPLOAD " + director()->httpBaseUrl);
    int made = lastWish();
    const std::string other = variable("CHAT_OTHER");
    openChat("u:" + other);
    const Conversation& conversation = chat()->conversation;

    constexpr int MostAhead = 20; // of the hall
    while (made < Wishes) {
        waitFor([] { return mail().countLetters() < MostAhead; });
        if (made == Wishes - 1) waitFor([] { return mail().isEmpty(); });
        wish(++made, other);
        frame();
    }
    waitFor([&] {
        const auto isLast = [&](const auto& message) {
            return message->senderId != self() && message->content == std::to_string(Wishes);
        };
        return mail().isEmpty() && std::ranges::any_of(conversation.messages(), isLast);
    });
    // The oldest ones are there when one scrolls up.
    for (std::size_t known = 0; known != conversation.size();) {
        known = conversation.size();
        chat()->loadMessageList(false, false, int(known), 100);
        settle();
    }
    std::ofstream told(own / "told");
    for (const auto& message : conversation.messages())
        told << message->id << '\n';
}

TEST_F(TwoPlayersTest, EachWishArrivesOnceWhateverHappensToTheLine) {
    openHall();
    enum Mishap { Cut, LostAnswer, LostGift, LostUpload, Kill };
    std::vector<Mishap> mishaps;
    for (const auto& [mishap, few, many] :
         {std::tuple{Cut, 4, 50}, {LostAnswer, 3, 40}, {LostGift, 1, 5}, {LostUpload, 1, 5}, {Kill, 2, 20}})
        mishaps.insert(mishaps.end(), std::size_t(IsLong ? many : few), mishap);
    std::ranges::shuffle(mishaps, std::minstd_rand(7));
    for (Player& player : players)
        start(player);

    int kills = 0;
    for (std::size_t i = 0; i < mishaps.size(); ++i) {
        // The last ones of the wishes are left in peace: somebody has to be there to be disturbed.
        ASSERT_TRUE(waitForMessages(int((i + 1) * std::size_t(Wishes) / (mishaps.size() + 1)))) << "nobody speaks";
        if (mishaps[i] == Cut) server.chatLines().cut();
        if (mishaps[i] == LostAnswer) answersToLose = 1;
        if (mishaps[i] == LostGift) server.misbehave("/rest/user2/action", hall::Fault::cut());
        if (mishaps[i] == LostUpload) server.misbehave("/FileUpload", hall::Fault::cut());
        if (mishaps[i] != Kill) continue;
        Player& player = players[++kills % 2];
        end(player.process);
        start(player);
    }
    for (Player& player : players) {
        int status = 0;
        ASSERT_EQ(::waitpid(player.process, &status, 0), player.process);
        EXPECT_EQ(status, 0);
        player.process = 0;
    }

    const std::vector<hall::ChatMessage> all = said();
    std::vector<std::string> ids;
    for (const hall::ChatMessage& message : all)
        ids.push_back(std::to_string(message.id));
    std::int64_t given[2] = {};
    for (const Player& player : players) {
        std::map<int, int> counts;
        int lastText = 0;
        int pictures = 0;
        for (const hall::ChatMessage& message : all) {
            if (message.sender != player.id || message.id <= before) continue;
            const int wish = message.type == "image" ? 0 : wishOf(message.text, message.attachment);
            pictures += message.type == "image";
            if (wish > 0) ++counts[wish];
            const bool isText = message.type.empty() && message.action.empty();
            if (!isText) continue;
            EXPECT_GT(wish, lastText) << "texts keep their order";
            lastText = wish;
        }
        int picked = 0;
        for (int wish = 1; wish <= Wishes; ++wish) {
            if (isPicture(wish))
                ++picked;
            else
                EXPECT_EQ(counts[wish], 1) << wish << " of " << player.id;
            if (isGift(wish)) given[&player - players] += wish;
        }
        EXPECT_LE(pictures, picked);
        EXPECT_GE(pictures, picked - kills) << "only an upload under way at a kill may be lost";

        std::ifstream file(player.folder / "told");
        std::vector<std::string> told;
        for (std::string line; std::getline(file, line);)
            told.push_back(line);
        EXPECT_EQ(told, ids) << "what his screen shows";
    }
    server.visit([&](hall::Hall& hall) {
        for (int i = 0; i < 2; ++i)
            EXPECT_EQ(hall.accounts.byId(players[i].id)->score, Coins - given[i] + given[1 - i]);
    });
}
