// Two players write to each other, each in a program of his own, while their lines are cut again and again.
#include "ChatTest.h"

#include "engine/ui/Widget.h"
#include "hall/people/ChatLines.h"

#include <fstream>
#include <spawn.h>
#include <sstream>
#include <sys/wait.h>

namespace {

constexpr int Messages = 1000; // of each
constexpr int Cuts = 50;
constexpr int MostAhead = 30; // of the other one

std::string environment(const char* name) { return std::getenv(name) ? std::getenv(name) : ""; }

class TwoPlayersTest : public ChatTest {
protected:
    // Writes all his messages, and goes on until the other one's are there as well. `between` runs with every message.
    std::vector<std::string> talk(const std::string& key, const std::function<void(int written)>& between) {
        openChat(key);
        auto* box = find<engine::EditBox>("editBox");
        auto* send = find<engine::Widget>("sendBtn");
        const Conversation& said = chat()->conversation;
        // The number of the last one that was heard from the other.
        const auto heard = [&] {
            for (auto message = said.messages().rbegin(); message != said.messages().rend(); ++message)
                if ((*message)->senderId != self()) return std::stoi((*message)->content);
            return 0;
        };
        for (int written = 0; written < Messages;) {
            EXPECT_TRUE(passQuickly([&] { return written < heard() + MostAhead; }));
            box->setText(std::to_string(++written));
            send->click();
            between(written);
            frame();
        }
        EXPECT_TRUE(passQuickly([&] { return chat()->outbox.isEmpty() && heard() == Messages; }));
        // The oldest ones are there when one scrolls up.
        for (std::size_t known = 0; known != said.size();) {
            known = said.size();
            chat()->loadMessageList(false, false, int(known), 100);
            settle();
        }
        std::vector<std::string> texts;
        for (const auto& message : said.messages())
            texts.push_back(std::to_string(message->senderId) + ": " + message->content);
        return texts;
    }
};

} // namespace

TEST_F(TwoPlayersTest, DISABLED_OtherPlayer) {
    const std::string hall = environment("CHAT_HALL");
    if (hall.empty()) GTEST_SKIP() << "runs in the program that the test below starts";
    server.stop();
    director()->httpBaseUrl = hall;
    comeInAt(hall);
    std::ofstream(environment("CHAT_TOLD")) << [&] {
        std::string all;
        for (const std::string& text : talk(environment("CHAT_OTHER"), [](int) {}))
            all += text + "\n";
        return all;
    }();
}

TEST_F(TwoPlayersTest, HearEachOtherOnceAndInOrderThroughFiftyCuts) {
    comeIn();
    server.visit([](hall::Hall& hall) { hall.chats.mostInARow = Messages; });
    const std::string told = (folder() / "told").string();
    const std::string variables[] = {"CHAT_HALL=" + server.url(), "CHAT_OTHER=u:" + std::to_string(self()),
                                     "CHAT_TOLD=" + told, "SDL_VIDEODRIVER=dummy", "SDL_AUDIODRIVER=dummy"};
    std::vector<char*> environment;
    for (char** variable = environ; *variable; ++variable)
        environment.push_back(*variable);
    for (const std::string& variable : variables)
        environment.push_back(const_cast<char*>(variable.c_str()));
    environment.push_back(nullptr);
    const char* words[] = {"other player", "--gtest_also_run_disabled_tests",
                           "--gtest_filter=TwoPlayersTest.DISABLED_Other*", nullptr};
    pid_t other = 0;
    ASSERT_EQ(::posix_spawn(&other, "/proc/self/exe", nullptr, nullptr, const_cast<char**>(words), environment.data()),
              0);

    const int otherId = self() + 1;
    ASSERT_TRUE(passHere([&] {
        bool isThere = false;
        server.visit([&](hall::Hall& hall) { isThere = hall.accounts.byId(otherId); });
        return isThere;
    }));
    int cuts = 0;
    const std::vector<std::string> heard = talk("u:" + std::to_string(otherId), [&](int written) {
        if (written % (Messages / Cuts) != 0) return;
        EXPECT_TRUE(passQuickly([&] { return server.chatLines().playersThere().size() == 2; }));
        frames(written / (Messages / Cuts) % 4); // the last messages are on their way, here or there
        server.chatLines().cut();
        ++cuts;
    });
    EXPECT_EQ(cuts, Cuts);

    std::map<std::string, int> counts; // of what each has said so far
    for (const std::string& text : heard) {
        const std::string who = text.substr(0, text.find(':'));
        EXPECT_EQ(text, who + ": " + std::to_string(++counts[who]));
    }
    EXPECT_THAT(counts, testing::ElementsAre(testing::Pair(testing::_, Messages), testing::Pair(testing::_, Messages)));

    int status = 0;
    ::waitpid(other, &status, 0);
    EXPECT_EQ(status, 0);
    std::ifstream file(told);
    std::vector<std::string> heardThere;
    for (std::string line; std::getline(file, line);)
        heardThere.push_back(line);
    EXPECT_EQ(heardThere, heard);
}
