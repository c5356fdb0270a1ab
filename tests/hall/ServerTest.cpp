// The hall as a client meets it over the wire.
#include "support/EngineTest.h"

#include "engine/net/HttpClient.h"
#include "hall/HallLock.h"
#include "hall/Rehearsal.h"
#include "hall/Routes.h"
#include "hall/tables/HallPlayers.h"
#include "support/Games.h"
#include "support/Wav.h"
#include "wire/message2.h"

#include <atomic>
#include <boost/json/parse.hpp>
#include <gmock/gmock.h>

#include <arpa/inet.h>
#include <array>
#include <csignal>
#include <fcntl.h>
#include <fstream>
#include <optional>
#include <spawn.h>
#include <sstream>
#include <sys/resource.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::StartsWith;

namespace {

constexpr int FirstPlayer = 100201;
// Begins with an ampersand and so ends the value before it: "f=&j=" + device sends an empty j.
// Text appended behind it becomes part of the last value, c.
const std::string device = "&11=desktop&k=2&d=1&1=zh&e=u&h=a&i=PC&l=Linux&m=o&c=1";

// A connection that does what no client of ours does.
class RawConnection {
public:
    // The socket exists from here on, before connect, which matters to the tests that use up all
    // descriptors afterwards. A read gives up after ten seconds, so a hall that says nothing fails
    // a test instead of stopping it.
    RawConnection()
        : socket_(::socket(AF_INET, SOCK_STREAM, 0)) {
        const timeval patience{10, 0};
        ::setsockopt(socket_, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
    }
    ~RawConnection() { ::close(socket_); }

    void connect(unsigned short port) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_port = htons(port);
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        EXPECT_EQ(::connect(socket_, reinterpret_cast<const sockaddr*>(&address), sizeof address), 0);
    }
    void send(const std::string& text) {
        // The hall may have closed its end already; without MSG_NOSIGNAL the signal for a broken
        // pipe would then end the whole test program. The socket blocks, so a long text is sent in
        // full before this returns.
        EXPECT_EQ(::send(socket_, text.data(), text.size(), MSG_NOSIGNAL), ssize_t(text.size()));
    }
    bool hasAnswer() {
        char byte;
        // Peeks without taking the byte, so a later read still gets the whole answer, and does not
        // wait. A connection that was ended yields 0 and counts as no answer.
        return ::recv(socket_, &byte, 1, MSG_PEEK | MSG_DONTWAIT) > 0;
    }
    // Reads on until the hall has ended the connection; false when it does not.
    bool ends() {
        char bytes[4096];
        ssize_t count = 0;
        while ((count = ::recv(socket_, bytes, sizeof bytes, 0)) > 0) {
        }
        // 0 is an orderly end, and a reset is one too. When the ten seconds run out recv fails
        // with another error, and the line counts as still open.
        return count == 0 || errno == ECONNRESET;
    }
    // What comes next; "" at the end of the connection.
    std::string read() {
        char bytes[4096];
        // One recv and no more: a long answer may come in several pieces of up to 4096 bytes. An
        // error or the end of the patience gives "" as well, since -1 is raised to 0.
        return std::string(bytes, std::size_t(std::max<ssize_t>(::recv(socket_, bytes, sizeof bytes, 0), 0)));
    }

private:
    int socket_;
};

// As long as it lives the process has no file and no connection to open.
class NoFilesLeft {
public:
    NoFilesLeft() {
        getrlimit(RLIMIT_NOFILE, &before_);
        // Only the soft limit is lowered. The hard one stays, because a process without privileges
        // could not raise it again in the destructor.
        const rlimit few{100, before_.rlim_max};
        setrlimit(RLIMIT_NOFILE, &few);
        // Takes each descriptor below the limit of 100 until open fails. Those that are open
        // already go on working, so what a test still needs must be created before this object.
        for (int file; (file = ::open("/dev/null", O_RDONLY)) >= 0;)
            taken_.push_back(file);
    }
    ~NoFilesLeft() {
        // Gives back the descriptors that were taken here and then the old limit, so that the hall
        // in this same process can accept connections again.
        for (const int file : taken_)
            ::close(file);
        setrlimit(RLIMIT_NOFILE, &before_);
    }

private:
    rlimit before_{};
    std::vector<int> taken_;
};

class ServerTest : public EngineTest {
protected:
    // The cookies carry the session from one ask to the next; without them each request would come
    // from a stranger. The hall starts without a file, and tests that need one call restartIn
    // first.
    ServerTest() {
        engine::http().enableCookies();
        server.start();
    }

    // "GET /path?query" or "POST /path form"; the status and the body of the answer.
    std::string ask(const std::string& request, const std::string& wish = {}) {
        // Splits at the first two spaces. In "POST /x a=1" the path begins at 5 and the form's
        // space is at 7, which gives "/x" and "a=1"; further spaces belong to the form. Without a
        // second space form is the length of the text, and an empty form is sent.
        const std::size_t path = request.find(' ') + 1, form = std::min(request.find(' ', path), request.size());
        using Method = engine::HttpRequest::Method;
        std::string answer;
        // A method other than GET and POST is sent as DELETE. The header for the wish goes along
        // even when the wish is empty.
        engine::http().send({request.starts_with("GET")    ? Method::Get
                             : request.starts_with("POST") ? Method::Post
                                                           : Method::Delete,
                             server.url() + request.substr(path, form - path),
                             form < request.size() ? request.substr(form + 1) : "",
                             {hall::Wishes::Header + (": " + wish)}},
                            [&](const engine::HttpResponse& response) {
                                answer = std::to_string(response.status) + ' ' + response.body;
                            });
        // The answer holds at least the status and a space, so empty means that none has come yet.
        // If none comes in time this check fails and the caller gets "".
        EXPECT_TRUE(frameUntil([&] { return !answer.empty(); })) << request;
        return answer;
    }

    // Ends the hall and opens the one that is kept in this file.
    void restartIn(const std::string& file) {
        // The hall has to be stopped before it is told its file. The cookies are kept by the
        // client and not by the hall, so a player can still be known after the restart. A failed
        // ASSERT leaves only this function, and the test goes on.
        server.stop();
        server.keepIn((folder() / file).string());
        ASSERT_TRUE(server.start());
    }

    // A file that does not exist reads as "", the same as an empty one.
    static std::string read(const std::filesystem::path& path) {
        std::stringstream text;
        text << std::ifstream(path).rdbuf();
        return text.str();
    }

    // Sends no name and no password: whom the hall finds depends on the session cookie alone.
    std::string signInAgain() { return ask("POST /rest/user2/login/auto 11=desktop&k=2&d=1&e=u"); }

    hall::Rehearsal server;
};

} // namespace

TEST_F(ServerTest, SaysWhatIsWrongWithAClient) {
    // Three proper requests come first and must leave no complaint, so the four complaints below
    // belong to the four requests that follow, in their order.
    ask("POST /rest/user2/login/guest f=&j=" + device);
    ask("GET /rest/game2/zones?40=1");
    ask("POST /rest/friend2/requestFriend p=1&m=0");
    EXPECT_THAT(server.complaints(), IsEmpty());

    ask("GET /rest/game2/zones?40=1&41=2");
    ask("GET /rest/game2/zones");
    // The path is known, but not with this method, and that is reported like a path that does not
    // exist.
    ask("POST /rest/game2/zones 40=1");
    ask("GET /rest/no/such/thing");
    EXPECT_THAT(server.complaints(),
                ElementsAre("GET /rest/game2/zones: unexpected 41", "GET /rest/game2/zones: no 40",
                            "POST /rest/game2/zones: no such service", "GET /rest/no/such/thing: no such service"));
}

// A page in the player's browser would speak for him. Phones and emulators call by number, and some programs say
// nothing.
TEST_F(ServerTest, AnswersNoForeignPage) {
    // The port is part of what is compared: the same address with port 1 as Origin is refused
    // below. In Host a missing or different port does no harm.
    const std::string own = "127.0.0.1:" + std::to_string(server.port());
    const struct {
        std::string heads;
        bool isAnswered;
    } cases[] = {
        {"Host: " + own, true},
        {"Host: LocalHost:80", true},
        {"Host: [::1]:80", true},
        {"Host: 10.0.2.2", true},
        {"Host: " + own + "\r\nOrigin: http://" + own, true},
        {"Host: evil.example", false},
        {"Host: 127.0.0.1.evil.example:80", false},
        {"Host: localhost.evil.example", false},
        {"Host: " + own + "\r\nOrigin: http://evil.example", false},
        {"Host: " + own + "\r\nOrigin: http://127.0.0.1:1", false},
        {"Host: " + own + "\r\nOrigin: null", false},
    };
    const std::string handshake = "Connection: Upgrade\r\nUpgrade: websocket\r\nSec-WebSocket-Version: 13\r\n"
                                  "Sec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==\r\n";
    for (const auto& c : cases) {
        RawConnection request, line;
        request.connect(server.port());
        request.send("GET /nowhere HTTP/1.1\r\n" + c.heads + "\r\n\r\n");
        // The path leads nowhere, so 404 shows that the request got past the check of its heads,
        // and 403 that it did not. The same heads are then tried with a websocket, where 101 is
        // the answer to a line that was opened.
        EXPECT_THAT(request.read(), HasSubstr(c.isAnswered ? " 404 " : " 403 ")) << c.heads;
        line.connect(server.port());
        line.send("GET /room/landlord HTTP/1.1\r\n" + c.heads + "\r\n" + handshake + "\r\n");
        EXPECT_THAT(line.read(), HasSubstr(c.isAnswered ? " 101 " : " 403 ")) << c.heads;
    }
    RawConnection program;
    program.connect(server.port());
    // HTTP/1.0 does not demand a Host, so a request without one is still answered.
    program.send("GET /nowhere HTTP/1.0\r\n\r\n");
    EXPECT_THAT(program.read(), HasSubstr(" 404 "));
}

// A browser that the game has opened, say: it must not keep the line that the hall ends.
TEST_F(ServerTest, EndsItsLinesThoughAnotherProgramWasStartedMeanwhile) {
    RawConnection line;
    line.connect(server.port());
    line.send("GET /nowhere HTTP/1.1\r\nHost: localhost\r\n\r\n");
    // The answer shows that the hall has accepted the connection. Only then can a program started
    // afterwards inherit the hall's end of it.
    EXPECT_THAT(line.read(), HasSubstr("404"));
    pid_t program = 0;
    char name[] = "sleep", seconds[] = "60";
    char* words[] = {name, seconds, nullptr};
    // A child gets each descriptor that is not closed on exec. If it had the hall's end of the
    // line, closing it in the hall would not end the connection, because the child's copy would
    // keep it open for 60 seconds.
    ASSERT_EQ(::posix_spawnp(&program, name, nullptr, nullptr, words, environ), 0);
    const auto before = std::chrono::steady_clock::now();
    line.send("GET /nowhere HTTP/1.1\r\nHost: localhost\r\nConnection: close\r\n\r\n");
    while (!line.read().empty()) {
    }
    // read gives "" at the end of the connection, but also after ten seconds of silence. Eight
    // seconds lie below that, and so tell an end from a wait.
    EXPECT_LT(std::chrono::steady_clock::now() - before, std::chrono::seconds(8)) << "he waits in vain";
    ::kill(program, SIGKILL);
    ::waitpid(program, nullptr, 0);
}

TEST_F(ServerTest, RemembersPlayersButNotTheirPasswords) {
    restartIn("hall.db");
    // Nobody has signed in yet, so the session is not one of a player, and what needs one is
    // refused with 403.
    EXPECT_THAT(signInAgain(), HasSubstr(R"("E":false)"));
    EXPECT_THAT(ask("GET /rest/game2/data"), HasSubstr("403"));
    EXPECT_THAT(ask("POST /rest/user2/user f=wang&g=MSYyIDM=&j=" + device), HasSubstr(R"("a":"wang")")); // 1&2 3
    // The name is taken, and another password does not open it. The same request with the right
    // password is answered like the first one.
    EXPECT_THAT(ask("POST /rest/user2/user f=wang&g=MQ==&j=" + device), HasSubstr("409"));
    EXPECT_THAT(ask("POST /rest/user2/user f=wang&g=MSYyIDM=&j=" + device), HasSubstr(R"("a":"wang")"))
        << "he has missed the answer";
    // A new account has 20000 coins, and the activity adds 2000.
    EXPECT_THAT(ask("POST /rest/game2/activity/1"), HasSubstr(R"("25":22000)"));
    // Looks at whatever lies in the folder, so files that the store keeps beside its own are
    // covered too. Those whose names begin with hall.db must be readable and writable by their
    // owner and by nobody else.
    for (const auto& file : std::filesystem::directory_iterator(folder())) {
        using std::filesystem::perms;
        EXPECT_THAT(read(file), Not(HasSubstr("1&2 3"))) << file;
        const bool isTheHalls = file.path().filename().string().starts_with("hall.db");
        EXPECT_TRUE(!isTheHalls || file.status().permissions() == (perms::owner_read | perms::owner_write)) << file;
    }

    restartIn("hall.db");
    // The session, the coins and the gift of the day must all come from the file, as this hall has
    // just been started.
    EXPECT_THAT(signInAgain(), AllOf(HasSubstr(R"("a":"wang")"), HasSubstr(R"("U":22000)")));
    EXPECT_THAT(ask("POST /rest/game2/activity/1"), HasSubstr(R"("N":1)")) << "once a day";
    EXPECT_THAT(ask("POST /rest/user2/logout"), HasSubstr("200"));
    EXPECT_THAT(signInAgain(), HasSubstr(R"("E":false)"));
    // A wrong password gives 422 and an unknown name 431. Here the password is written as form
    // text: 1%262+3 stands for 1&2 3.
    EXPECT_THAT(ask("POST /rest/user2/login/name f=wang&g=1" + device), HasSubstr("422"));
    EXPECT_THAT(ask("POST /rest/user2/login/name f=wan&g=1%262+3" + device), HasSubstr("431"));
    EXPECT_THAT(ask("POST /rest/user2/login/name f=wang&g=1%262+3" + device), HasSubstr(R"("a":"wang")"));
}

// Whose program begins anew has no line there, though the hall may not have noticed that yet.
TEST_F(ServerTest, ASessionThatBeginsAnewOrEndsLeavesTheTable) {
    ask("POST /rest/user2/login/guest f=&j=" + device);
    std::string session;
    // Signs in through the hall itself, because the test needs the text of the session to write it
    // into the path of a raw connection. The cookies of ask hold another one.
    server.visit([&](hall::Hall& hall) { session = hall.accounts.signIn(*hall.accounts.byId(FirstPlayer)); });
    for (const std::string word : {"POST /rest/user2/login/auto;jsessionid=", "POST /rest/user2/logout;jsessionid="}) {
        RawConnection line;
        line.connect(server.port());
        line.send("GET /room/landlord;jsessionid=" + session +
                  " HTTP/1.1\r\nHost: localhost\r\nUpgrade: websocket\r\nConnection: Upgrade\r\n"
                  "Sec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==\r\nSec-WebSocket-Version: 13\r\n\r\n");
        EXPECT_THAT(line.read(), HasSubstr("101"));
        ask("GET /rest/game2/data");
        // The session in the path makes the request come from the owner of the line. Signing in
        // again needs the form about the device, logging out needs none.
        ask(word + session + (word.find("auto") == word.npos ? "" : " 11=desktop&k=2&d=1&e=u"));
        EXPECT_TRUE(line.ends()) << word;
    }
}

TEST_F(ServerTest, ASessionEndsWhenNobodyUsesItForAMonth) {
    const auto pass = [&](int days) {
        // Instead of moving the clock it moves the last use of the sessions back, by 86400 seconds
        // for each day.
        server.visit([&](hall::Hall& hall) { hall.store.run("UPDATE sessions SET used = used - ?", days * 86400); });
    };
    ask("POST /rest/user2/login/guest f=&j=" + device);
    // Altogether 87 days pass, and the session lives on, because each sign-in counts as a use and
    // the 29 days begin anew. The 30 days after the loop are without any use, and end it.
    for (int i = 0; i < 3; ++i) {
        pass(29);
        EXPECT_THAT(signInAgain(), HasSubstr(R"("E":true)"));
    }
    pass(30);
    EXPECT_THAT(signInAgain(), HasSubstr(R"("E":false)"));
}

TEST_F(ServerTest, LosesNothingThatItCannotRead) {
    // Neither file can be read: one is no database, the other breaks off in the middle. The hall
    // must open all the same, put the first aside under another name and leave the second as it
    // is.
    const std::string damaged(5000, 'x');
    std::ofstream(folder() / "hall.db") << damaged;
    std::ofstream(folder() / "hall.json") << R"({"accounts":[{"id":1)";
    restartIn("hall.db");
    EXPECT_THAT(ask("POST /rest/user2/login/guest f=&j=" + device), HasSubstr("200"));
    EXPECT_EQ(read(folder() / "hall.db.broken"), damaged) << "somebody may mend it";
    EXPECT_EQ(read(folder() / "hall.json"), R"({"accounts":[{"id":1)");

    // user_version is a number that SQLite keeps in the file for the program that uses it. With 99
    // in it the hall must refuse to start, instead of putting the file aside like the damaged one.
    server.visit([](hall::Hall& hall) { hall.store.run("PRAGMA user_version = 99"); });
    server.stop();
    EXPECT_FALSE(server.start()) << "a newer hall has more in it";
}

TEST_F(ServerTest, TakesOverTheAccountsFromBeforeTheStore) {
    // The first account has a byte that is no UTF-8, and must not keep the second from being taken
    // over. The byte stands outside the raw strings because no escape works within them.
    std::ofstream(folder() / "hall.json") << R"({"sessions":{"abc":100207},"accounts":[
        {"id":100206,"account":")" << '\xff'
                                          << R"("},
        {"id":100207,"account":"wang","name":"老王","score":70,"binders":[9],"rewards":{"1":20000},"frozen":false}]})";
    restartIn("hall.db");
    server.visit([](hall::Hall& hall) {
        const hall::Account* wang = hall.accounts.bySession("abc");
        ASSERT_TRUE(wang);
        EXPECT_EQ(wang->name, "老王");
        EXPECT_THAT(wang->binders, ElementsAre(9));
        EXPECT_THAT(wang->rewards, ElementsAre(testing::Pair("1", 20000)));
        hall.accounts.byId(100207)->score = 60;
        // New numbers go on behind the highest one taken over, 100207, so that nobody gets the
        // number of an old account.
        EXPECT_EQ(hall.accounts.create("li", "li").id, 100208);
    });
    // The score was 70 in the old file and was changed to 60. Reading the accounts in a second
    // time would bring back the 70.
    restartIn("hall.db");
    server.visit([](hall::Hall& hall) { EXPECT_EQ(hall.accounts.byId(100207)->score, 60) << "only once"; });
}

TEST_F(ServerTest, KeepsAChangeAsAWholeOrNotAtAll) {
    int id = 0;
    server.visit([&](hall::Hall& hall) { id = hall.accounts.create("wang", "wang").id; });
    // Takes 500 coins twice, once before and once after an explicit write, and then fails on a
    // table that does not exist. All 20000 must be there afterwards, so even what was written in
    // the middle is taken back.
    const auto book = [&](hall::Hall& hall) {
        hall.accounts.byId(id)->score -= 500;
        hall.accounts.write();
        hall.accounts.byId(id)->score -= 500;
        // Throws out of visit. Whatever a task does before it fails must be undone, in the store
        // as well as in the accounts held in memory.
        hall.store.run("INSERT INTO nowhere VALUES(1)");
    };
    EXPECT_THROW(server.visit(book), hall::StoreError);
    server.visit([&](hall::Hall& hall) { EXPECT_EQ(hall.accounts.byId(id)->score, 20000); });
}

TEST_F(ServerTest, GoesOnOnceTheDiskHasRoomAgain) {
    const auto limitPages = [this](const char* limit) {
        server.visit([&](hall::Hall& hall) { hall.store.run(limit); });
    };
    const std::string guest = "POST /rest/user2/login/guest f=&j=" + device;
    restartIn("hall.db");
    // SQLite does not set this limit below the present size of the file. Some free space may
    // therefore be left in it, and guests have to be added until one fails.
    limitPages("PRAGMA max_page_count = 1"); // or as many as it has
    std::string answer;
    for (int i = 0; i < 100 && !answer.starts_with("500"); ++i)
        answer = ask(guest + std::to_string(i));
    EXPECT_THAT(answer, StartsWith("500"));
    EXPECT_THAT(server.complaints(), IsEmpty()) << "it is told once, and is nobody's fault";
    limitPages("PRAGMA max_page_count = 1000000");
    // The same hall serves again as soon as the limit is raised, without a restart.
    EXPECT_THAT(ask(guest), StartsWith("200"));
}

TEST_F(ServerTest, ASecondProgramJoinsTheHallAndGoesOnWithIt) {
    restartIn("hall.db");
    hall::Rehearsal second, third;
    for (hall::Rehearsal* other : {&second, &third}) {
        other->keepIn((folder() / "hall.db").string());
        ASSERT_TRUE(other->start());
        // They start well but open no hall of their own: their address is that of the first one.
        // Both stand by at the lock until it stops.
        EXPECT_EQ(other->url(), server.url());
    }
    const std::string lock = (folder() / "hall.db.lock").string();
    EXPECT_TRUE(hall::HallLock::isAwaited(lock));
    EXPECT_THAT(ask("POST /rest/user2/user f=wang&g=MQ==&j=" + device), HasSubstr(R"("a":"wang")"));
    for (hall::Rehearsal* first : {&server, &second}) {
        first->stop();
        // Requests may fail while the next program takes over, so it is asked until the player is
        // known again, at the same address and with the same cookie.
        EXPECT_TRUE(frameUntil([&] { return signInAgain().find(R"("a":"wang")") != std::string::npos; }));
        // After the first stop one of the two others runs the hall and one still waits. After the
        // second only the third is left, whichever of them had taken over, and nobody waits any
        // more.
        EXPECT_EQ(hall::HallLock::isAwaited(lock), first == &server);
    }
}

TEST_F(ServerTest, OpensOnceThereIsAPlaceForItsFiles) {
    const auto file = [this](const char* ending) { return folder() / (std::string("hall") + ending); };
    // A plain file stands where the hall wants a folder for its files, so it cannot start. Once
    // that is removed the same object starts.
    std::ofstream(file(".files")) << "no folder";
    server.stop();
    server.keepIn(file(".db"));
    EXPECT_FALSE(server.start());
    std::filesystem::remove(file(".files"));
    ASSERT_TRUE(server.start());

    // The next program cannot go on with it either, and lets others try.
    hall::Rehearsal second;
    second.keepIn(file(".db"));
    ASSERT_TRUE(second.start());
    std::filesystem::remove_all(file(".files"));
    // The place is blocked again before the first hall stops, so the second program gets its turn
    // but cannot open.
    std::ofstream(file(".files")) << "no folder";
    server.stop();
    hall::HallLock other;
    // The lock must be free and its file empty, which shows that the second program has given it
    // up again. take is tried only once the file reads empty.
    EXPECT_TRUE(frameUntil([&] { return read(file(".db.lock")).empty() && other.take(file(".db.lock")); }));
    other.leave();
    std::filesystem::remove(file(".files"));
    // Nobody restarts the second program: it must try again by itself after the place and the lock
    // are free.
    EXPECT_TRUE(frameUntil([&] { return signInAgain().starts_with("200"); }));
}

TEST_F(ServerTest, GrantsAWishOnce) {
    std::atomic<std::time_t> time = 1000000;
    server.visit([&](hall::Hall& hall) { hall.now = [&] { return time.load(); }; });
    const std::string guest = "POST /rest/user2/login/guest f=&j=" + device, buy = "POST /rest/game2/property/buy/1";
    EXPECT_THAT(ask(guest), HasSubstr(R"("once":"Idempotency-Key")"));
    // Each purchase costs 100 of 20000 coins. Under "a" it is made once, and later requests get
    // the old answer, 19900, even after others have been made. An empty wish is none, so it buys
    // anew each time.
    for (const auto& [wish, coins] :
         {std::pair{"a", "19900"}, {"a", "19900"}, {"b", "19800"}, {"", "19700"}, {"", "19600"}, {"a", "19900"}})
        EXPECT_THAT(ask(buy, wish), HasSubstr(coins));
    // The same wish on another path is another wish: 19600 - 200 is 19400.
    EXPECT_THAT(ask("POST /rest/game2/property/buy/2", "a"), HasSubstr("19400")) << "something else";
    EXPECT_THAT(ask(buy, std::string(64, 'c')), HasSubstr("19300"));
    // 64 characters are the longest wish that is taken. The one that is too long buys nothing, as
    // the 19300 below shows.
    EXPECT_THAT(ask(buy, std::string(65, 'c')), StartsWith("400"));
    // A GET is answered with the present state whatever wish comes with it, and not with the
    // answer kept for "a".
    EXPECT_THAT(ask("GET /rest/user2/user/wealth", "a"), HasSubstr("19300"));
    // The same wish "d" is refused with 50 coins and granted with 19300. If the refusal were kept
    // like an answer, the second request would get it again.
    for (const auto& [coins, answer] : {std::pair{50, "missingCoins:100"}, {19300, "19200"}}) {
        server.visit([coins](hall::Hall& hall) { hall.accounts.byId(FirstPlayer)->score = coins; });
        EXPECT_THAT(ask(buy, "d"), HasSubstr(answer)) << "a refusal has changed nothing";
    }

    // After seven days the wish is forgotten and buys again: 19200 - 100 is 19100.
    time += 7 * 24 * 60 * 60;
    EXPECT_THAT(ask(buy, "a"), HasSubstr("19100"));
    // Wishes belong to an account: the new guest has 20000 coins, and his own "a" costs him 100 of
    // them.
    ask(guest);
    EXPECT_THAT(ask(buy, "a"), HasSubstr("19900")) << "somebody else";
}

// A program that has heard no answer may keep its number until the next day, when another gift is there.
TEST_F(ServerTest, GrantsEachDayWhatIsGivenOnceADay) {
    // Begins at noon and goes on by 23 hours: noon, then 11, 10 and 9 o'clock on the days after.
    // Each step is shorter than a day and still crosses one midnight.
    std::atomic<std::time_t> time = hall::midnight(hall::dayNumber(1'800'000'000)) + 12 * 60 * 60;
    server.visit([&](hall::Hall& hall) { hall.now = [&] { return time.load(); }; });
    ask("POST /rest/user2/login/guest f=&j=" + device);
    const auto coins = [&] {
        std::int64_t coins = 0;
        server.visit([&](hall::Hall& hall) { coins = hall.accounts.byId(FirstPlayer)->score; });
        return coins;
    };
    for (const char* gift : {"POST /rest/game2/daygift", "POST /rest/game2/activity/1"})
        for (int day = 0; day < 2; ++day, time += 23 * 60 * 60) {
            const std::int64_t before = coins();
            // The wish is "a" on each day. Within a day the second request gets the first answer
            // and no coins, and on the next day the same wish must bring the new gift.
            EXPECT_THAT(ask(gift, "a"), HasSubstr(R"("N":0)"));
            const std::int64_t after = coins();
            EXPECT_GT(after, before) << gift;
            EXPECT_THAT(ask(gift, "a"), HasSubstr(R"("N":0)")) << "as he was answered before";
            EXPECT_EQ(coins(), after) << gift;
        }
}

TEST_F(ServerTest, AProgramThatHasMissedItsGuestGetsHimWhenItAsksAgain) {
    const std::string guest = "POST /rest/user2/login/guest f=&j=" + device;
    const auto countGuests = [&] {
        std::int64_t guests = 0;
        server.visit([&](hall::Hall& hall) { guests = hall.store.run("SELECT COUNT(*) FROM accounts")[0].number(0); });
        return guests;
    };
    // Gives the client a session before it asks for a guest. By this the hall can tell that the
    // later requests come from the same program.
    signInAgain(); // as every program does first
    for (int i = 0; i < 2; ++i) {
        // Set again before each of the two requests, whose answers are lost. The third gets
        // through, and must bring the guest made by the first one, so there is one account and not
        // three.
        server.misbehave("/rest/user2/login/guest", hall::Fault::cut());
        ask(guest);
    }
    EXPECT_THAT(ask(guest), HasSubstr("游客"));
    EXPECT_EQ(countGuests(), 1);

    // The third answer has arrived, so after a logout the same program gets a new guest. Without
    // its cookies it is a program that the hall does not know, and gets one too.
    ask("POST /rest/user2/logout");
    ask(guest);
    EXPECT_EQ(countGuests(), 2) << "he had heard of the first one, and wants another";
    engine::http().clearCookies();
    signInAgain();
    ask(guest);
    EXPECT_EQ(countGuests(), 3) << "another program";
}

// A payment may be on its way when the next purchase begins.
TEST_F(ServerTest, DeliversWhateverIsPaid) {
    ask("POST /rest/user2/login/guest f=&j=" + device);
    const auto order = [&](const std::string& product) {
        // The number of the order stands between "order ", which has six characters, and the next
        // space.
        const std::string answer = ask("POST /rest/game2/pay 46=" + product + "&45=product&44=demopay");
        const std::size_t begin = answer.find("order ") + 6;
        return answer.substr(begin, answer.find(' ', begin) - begin);
    };
    const auto pay = [&](const std::string& order) { ask("POST /rest/game2/pay_result 43=" + order + "&47=x"); };
    // Both are open at once, and must be two different orders. Three payments are reported for
    // them, one of them twice.
    const std::string first = order("1"), second = order("1");
    for (const std::string& each : {first, second, first})
        pay(each);
    // 20000 + 2 * 60000: each order brings 60000 coins, and the repeated payment brings none.
    EXPECT_THAT(ask("GET /rest/user2/user/wealth"), HasSubstr(R"("U":140000)"));
    ASSERT_FALSE(first.empty());
    // Product 6 can be had once, so a second request must not open a second order but name the
    // first one again.
    EXPECT_EQ(order("6"), order("6")) << "it is sold once";
}

TEST_F(ServerTest, TakesNothingForWhatCannotBeSaid) {
    ask("POST /rest/user2/login/guest f=&j=" + device);
    // There is no such chat for him, so he gets a tip and keeps his coins. In the chat below the
    // same thing costs 500.
    EXPECT_THAT(ask("POST /rest/game2/property/consume/5 y=g:99"), HasSubstr("tip:"));
    EXPECT_THAT(ask("GET /rest/user2/user/wealth"), HasSubstr(R"("U":20000)"));
    EXPECT_THAT(ask("POST /rest/game2/property/consume/5 y=g:1"), HasSubstr("19500"));
}

TEST_F(ServerTest, TakesTextOnly) {
    // Three ways to be no UTF-8: a byte that does not occur in it, a first byte whose second one
    // is missing, and one half of a surrogate pair.
    for (const char* name : {"%FF", "wang%C3", "%ED%A0%80"})
        EXPECT_THAT(ask("POST /rest/user2/user f=" + std::string(name) + "&g=MQ==&j=" + device), StartsWith("400"));
    EXPECT_THAT(ask("POST /rest/user2/user f=%E7%8E%8B&g=MQ==&j=" + device), HasSubstr("王"));
    // The text of a path is held to the same rule as that of a form.
    EXPECT_THAT(ask("POST /rest/message2/chat/session/%FF/block"), StartsWith("400"));
}

TEST_F(ServerTest, ServesAgainOnceThereAreConnectionsToHave) {
#ifdef __SANITIZE_ADDRESS__
    GTEST_SKIP() << "the sanitizer needs a descriptor itself, to look at an object";
#endif
    const std::string request = "GET /none HTTP/1.1\r\nHost: localhost\r\n\r\n";
    RawConnection known, next;
    // This connection is accepted while there are still descriptors. It stays usable afterwards,
    // as only new ones cannot be had.
    known.connect(server.port());
    known.send(request);
    EXPECT_THAT(known.read(), HasSubstr("404"));

    std::optional<NoFilesLeft> full(std::in_place);
    // This succeeds although the hall cannot accept it: the system completes the connection and
    // keeps it in the queue of the listening socket.
    next.connect(server.port());
    for (int i = 0; i < 2; ++i) { // by the second answer the hall has tried to accept the other one
        known.send(request);
        EXPECT_THAT(known.read(), HasSubstr("404"));
    }
    // Frees the descriptors. The hall must then take the waiting connection by itself, as no other
    // one comes to wake it.
    full.reset();
    next.send(request);
    EXPECT_THAT(next.read(), HasSubstr("404"));
}

// What a program asks to open a line there.
std::string lineTo(const std::string& path) {
    return "GET " + path +
           " HTTP/1.1\r\nHost: localhost\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n"
           "Sec-WebSocket-Version: 13\r\nSec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==\r\n\r\n";
}

TEST_F(ServerTest, WhoHasManyLinesMakesRoomForANewcomer) {
#ifdef __SANITIZE_ADDRESS__
    GTEST_SKIP() << "the sanitizer needs a descriptor itself, to look at an object";
#endif
    const std::string request = "GET /none HTTP/1.1\r\nHost: localhost\r\n\r\n";
    std::vector<std::string> ended;
    const auto note = [&](const char* what) {
        // Only the third handler is given, the one for the end of a line. It notes in ended which
        // service the line belonged to, and so the order in which lines go.
        return hall::SocketService{{}, {}, [&ended, what](hall::Socket&) { ended.push_back(what); }};
    };
    server.answerSockets("/room/x", note("table"));
    server.answerSockets("/chat", note("chat"));
    std::array<RawConnection, 4> lines;
    // Session a has one line and session b has three: a table and two chats.
    const char* paths[] = {"/room/x;jsessionid=a", "/room/x;jsessionid=b", "/chat;jsessionid=b", "/chat;jsessionid=b"};
    // Each line is answered before the next is opened, so they stand in this order.
    for (std::size_t i = 0; i < lines.size(); ++i) {
        lines[i].connect(server.port());
        lines[i].send(lineTo(paths[i]));
        EXPECT_THAT(lines[i].read(), HasSubstr("101"));
    }
    RawConnection newcomer;
    std::optional<NoFilesLeft> full(std::in_place);
    newcomer.connect(server.port());
    newcomer.send(request);
    // No descriptor is free, so the newcomer can be answered only after the hall has ended one of
    // the four lines.
    EXPECT_THAT(newcomer.read(), HasSubstr("404"));
    full.reset();
    // Stopping ends the other lines and notes them too, so only the first entry tells which line
    // made room: a chat, and not the table of the same session.
    server.stop();
    ASSERT_FALSE(ended.empty());
    EXPECT_EQ(ended.front(), "chat");
}

// Else one guest could cut everybody who has come after him from his table.
TEST_F(ServerTest, WhoHasMostLinesMakesRoomForAll) {
#ifdef __SANITIZE_ADDRESS__
    GTEST_SKIP() << "the sanitizer needs a descriptor itself, to look at an object";
#endif
    std::vector<std::string> sessions; // two of the first player, one of the second
    server.visit([&](hall::Hall& hall) {
        const int greedy = hall.accounts.create("an", "").id, newer = hall.accounts.create("bo", "").id;
        // One player has two sessions with a table each, the other has one session with a chat.
        for (const int player : {greedy, greedy, newer})
            sessions.push_back(hall.accounts.signIn(*hall.accounts.byId(player)));
    });
    std::vector<std::string> ended;
    server.answerSockets("/room/x", {{}, {}, [&](hall::Socket&) { ended.push_back("table"); }});
    server.answerSockets("/chat", {{}, {}, [&](hall::Socket&) { ended.push_back("chat"); }});
    std::array<RawConnection, 3> lines;
    for (std::size_t i = 0; i < lines.size(); ++i) {
        lines[i].connect(server.port());
        lines[i].send(lineTo((i < 2 ? "/room/x;jsessionid=" : "/chat;jsessionid=") + sessions[i]));
        EXPECT_THAT(lines[i].read(), HasSubstr("101"));
    }
    RawConnection newcomer;
    std::optional<NoFilesLeft> full(std::in_place);
    newcomer.connect(server.port());
    newcomer.send("GET /none HTTP/1.1\r\nHost: localhost\r\n\r\n");
    EXPECT_THAT(newcomer.read(), HasSubstr("404"));
    full.reset();
    server.stop();
    ASSERT_FALSE(ended.empty());
    // Counted by session each has one line, and by the rule of the test before a chat would go
    // first. A table went, so the lines are counted by player, and the one with two gives one up.
    EXPECT_EQ(ended.front(), "table");
}

TEST_F(ServerTest, ALongVoiceTakesNoMemoryForEachWhoReadsItSlowly) {
    std::string path;
    server.visit([&](hall::Hall& hall) { path = hall.files.keep(wav(40 * 48000, 48000, 2)); });
    ASSERT_FALSE(path.empty());
    const auto memory = [] { // megabytes
        // The second number in statm counts the pages held in memory, so the first is skipped up
        // to the space. The hall runs in this process, and what it keeps for its readers is
        // counted.
        long pages = 0;
        std::ifstream("/proc/self/statm").ignore(100, ' ') >> pages;
        return pages * ::sysconf(_SC_PAGESIZE) >> 20;
    };
    const long before = memory();
    std::array<RawConnection, 40> readers;
    for (RawConnection& reader : readers) {
        reader.connect(server.port());
        reader.send("GET /audio" + path + "?volume=1 HTTP/1.1\r\nHost: localhost\r\n\r\n");
        // Reads the first piece of the answer and then no more, while the connection stays open.
        // The hall has the rest of 40 long answers still to send.
        EXPECT_THAT(reader.read(), HasSubstr("200 OK"));
    }
    // 100 megabytes for 40 readers are 2.5 for each.
    EXPECT_LT(memory() - before, 100);
}

TEST_F(ServerTest, WaitsForRequestsButNotForever) {
    // The patience and the service are set while the hall is stopped, and hold from the next start
    // on.
    server.stop();
    server.setPatience(0.05);
    server.answerSockets("/table",
                         {{}, [](hall::Socket& socket, const std::string& text, bool) { socket.send(text); }, {}});
    ASSERT_TRUE(server.start());
    RawConnection table, half;
    table.connect(server.port());
    table.send("GET /table HTTP/1.1\r\nHost: localhost\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n"
               "Sec-WebSocket-Version: 13\r\nSec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==\r\n\r\n");
    EXPECT_THAT(table.read(), HasSubstr("101"));
    half.connect(server.port());
    // The empty line that ends the heads is missing, so the hall waits for the rest, and ends the
    // connection when its patience of 0.05 seconds is over.
    half.send("GET /none HTTP/1.1\r\n");
    EXPECT_EQ(half.read(), "");
    // One websocket frame by hand: 0x81 is a complete text, 0x82 means masked and two bytes long.
    // The mask is four zeros and leaves "hi" as it is. The list keeps the zeros, at which a C
    // string would end.
    table.send({'\x81', '\x82', 0, 0, 0, 0, 'h', 'i'}); // a player may think for as long as he likes
    // The line has been silent for longer than the patience and still answers. What a server sends
    // is not masked, so the length byte is 2.
    EXPECT_EQ(table.read(), "\x81\x02hi");
}

// The names of guests, phones and outside accounts lead into their accounts without a password.
TEST_F(ServerTest, NobodyRegistersANameOfAnotherKind) {
    // The last two are empty and nothing but a space and a tab. The name stands at the end of the
    // form here because device, which follows it, begins with an ampersand.
    for (const char* name : {"guest-wang", "third-li", "phone-13800138000", "", "+%09"})
        EXPECT_THAT(ask("POST /rest/user2/user g=MQ==&j=&f=" + std::string(name) + device), HasSubstr("409")) << name;
    ask("POST /rest/user2/login/third H=li&G=proof&j=" + device);
    ask("POST /rest/user2/user f=wang&g=MQ==&j=" + device);
    // Both accounts exist by now, and the guest's way in asks for no password. Their names must
    // lead to a new guest and not to them.
    for (const char* name : {"wang", "third-li"})
        EXPECT_THAT(ask("POST /rest/user2/login/guest j=&f=" + std::string(name) + device), HasSubstr("游客")) << name;
}

TEST_F(ServerTest, WelcomesANewcomerOnceAndMarksWhatHeHasNotRead) {
    const std::string guest = "POST /rest/user2/login/guest f=&j=" + device;
    EXPECT_THAT(ask(guest), HasSubstr(R"("push_msg_session":"u:)"));
    // The letter stays unread although the list was fetched, as the mark in the next sign-in
    // shows. Signing in again must not send a second one, so the list stays exactly the same.
    const std::string mail = ask("GET /rest/message2/messages");
    EXPECT_THAT(mail, HasSubstr("3000"));
    EXPECT_THAT(ask("GET /rest/message2/chat/sessions"), HasSubstr("信箱"));
    EXPECT_THAT(signInAgain(), HasSubstr(R"("push_msg_session":"u:)"));
    EXPECT_EQ(ask("GET /rest/message2/messages"), mail);
    EXPECT_THAT(ask("GET /rest/game2/property/history/1"), HasSubstr(R"("W":"新人礼物","35":2}]})"));
}

TEST_F(ServerTest, APhoneCodeOpensItsOwnNumberOnly) {
    const auto enter = [&](const std::string& number, const std::string& code) {
        return ask("POST /rest/user2/login/mobile I=" + number + "&j=&J=" + code + device);
    };
    ask("POST /rest/user2/login/mobile/verify I=13800138000");
    const std::string here = enter("13800138000", server.phoneCode("13800138000"));
    // None of these is a number that a message can go to: a country that is no number, an empty
    // one, one of zeros only, a line feed at the end, and a number that is too short.
    for (const char* nowhere : {"x1-13800138000", "-13800138000", "00000-13800138000", "13800138000%0A", "1"})
        EXPECT_THAT(ask("POST /rest/user2/login/mobile/verify I=" + std::string(nowhere)), HasSubstr(R"("D":1)"));

    // The zero before the country is dropped, so the code is kept under 852-13800138000.
    ask("POST /rest/user2/login/mobile/verify I=0852-13800138000");
    const std::string code = server.phoneCode("852-13800138000");
    // The code fits none of these: ends of the number, a longer or different one, another country,
    // nothing. They do not use it up either, as it still opens its phone below.
    for (const char* number : {"0", "38000", "23800138000", "853-13800138000", ""})
        EXPECT_THAT(enter(number, code), HasSubstr("422"));
    // The number is entered without its country. The code decides which phone is meant, and leads
    // to an account apart from the one that the same digits have opened at the beginning.
    const std::string there = enter("13800138000", code);
    EXPECT_THAT(there, AllOf(HasSubstr("牌友8000"), HasSubstr("phone-852-13800138000"))) << "it is another phone";
    EXPECT_THAT(here, HasSubstr(R"("phone-13800138000")"));
    EXPECT_THAT(enter("13800138000", code), HasSubstr("422")); // it is used up
}

TEST_F(ServerTest, AStrangerNeitherGuessesAPhoneCodeNorEndsIt) {
    std::atomic<std::time_t> time = 1000;
    server.visit([&](hall::Hall& hall) { hall.now = [&] { return time.load(); }; });
    const std::string phone = "13800138000";
    const auto send = [&](const std::string& program, const std::string& number) {
        // The program is named by the session in the path, so one client can play the owner and
        // all the strangers.
        EXPECT_THAT(ask("POST /rest/user2/login/mobile/verify;jsessionid=" + program + " I=" + number),
                    HasSubstr(R"("D":0)"));
        return server.phoneCode(number);
    };
    const auto enter = [&](const std::string& program, const std::string& code) {
        return ask("POST /rest/user2/login/mobile;jsessionid=" + program + " I=" + phone + "&j=&J=" + code + device)
            .substr(0, 3);
    };
    const std::string code = send("owner", phone);
    for (int i = 0; i < 8; ++i) { // from as many programs, and whatever country comes to mind
        const std::string stranger = "stranger" + std::to_string(i);
        const std::string his = send(stranger, i % 2 == 0 ? phone : "399-" + phone);
        // The stranger has a code of his own, and the owner's code does not work for him. This
        // counts as his first wrong try.
        EXPECT_EQ(enter(stranger, code), "422") << "it is somebody else's";
        // Four more make five wrong tries, and after them even his own code is refused.
        for (int tries = 1; tries < 5; ++tries)
            enter(stranger, "0");
        EXPECT_EQ(enter(stranger, his), "422");
    }
    EXPECT_GT(send("friend", phone).size(), code.size()) << "what is asked for so often is harder to guess";
    int sent = 0;
    server.visit([&](hall::Hall& hall) {
        // Asks for codes for ever new numbers until none is given. The 20000 only end the loop if
        // that does not happen, and the check below then fails.
        while (sent < 20000 && !hall.phoneCodes.create(std::to_string(10'000'000 + sent), "flood", time).empty())
            ++sent;
    });
    EXPECT_LT(sent, 2000) << "the codes of others would be forgotten";
    // After all these tries by others the owner's code is still there, unchanged, and opens his
    // account.
    EXPECT_EQ(send("owner", phone), code) << "who asks again is sent the same";
    EXPECT_EQ(enter("owner", code), "200");
    EXPECT_EQ(enter("owner", code), "200") << "the answer may have been lost";
    // The repetition just before was answered as a lost answer would be. Two minutes later the
    // same code counts as used.
    time += 120;
    EXPECT_EQ(enter("owner", code), "422") << "it is used up";
    const std::string next = send("owner", phone);
    // This one was not used, but after ten minutes it no longer opens anything.
    time += 600;
    EXPECT_EQ(enter("owner", next), "422") << "it is too old";
}

TEST_F(ServerTest, SendsCodesToSoManyPhonesOfAProgram) {
    ask("POST /rest/user2/login/guest f=&j=" + device);
    const auto send = [&](int phone) {
        return ask("POST /rest/user2/login/mobile/verify I=" + std::to_string(13'800'138'000 + phone));
    };
    // Five different phones are allowed. The sixth is refused, while one of the five may be asked
    // for again, because what counts is the number of phones.
    for (int i = 0; i < 5; ++i)
        EXPECT_THAT(send(i), HasSubstr(R"("D":0)"));
    EXPECT_THAT(send(5), HasSubstr(R"("D":1)"));
    EXPECT_THAT(send(4), HasSubstr(R"("D":0)")) << "it is the same once more";
}

// Each of them could do as much as a player may.
TEST_F(ServerTest, TakesSoManyNewGuestsAtATime) {
    std::atomic<std::time_t> time = 1'800'000'000;
    server.visit([&](hall::Hall& hall) { hall.now = [&] { return time.load(); }; });
    const auto come = [&](const std::string& name) {
        return ask("POST /rest/user2/login/guest f=" + name + "&j=" + device);
    };
    const auto leave = [&] { ask("POST /rest/user2/logout"); };
    // Each guest leaves before the next one comes, and still the 101st is refused: it is arrivals
    // that are counted, not those who are present.
    for (int i = 0; i < 100; ++i) {
        EXPECT_THAT(come(""), HasSubstr(R"("a":)"));
        leave();
    }
    EXPECT_THAT(come(""), HasSubstr("新来的人太多"));
    std::string known;
    server.visit([&](hall::Hall& hall) { known = hall.accounts.byId(100201)->account; });
    // With the name of an existing guest account nobody new arrives, so the full count does not
    // matter.
    EXPECT_THAT(come(known), HasSubstr(R"("a":)")) << "he has been here before";
    leave();
    // One place comes back after 20 seconds, and not all hundred at a time.
    time += 20;
    EXPECT_THAT(come(""), HasSubstr(R"("a":)"));
}

// They cost as little as guests do.
TEST_F(ServerTest, RegisteredAccountsCountAmongTheNewcomers) {
    const auto registerAs = [&](const std::string& name) {
        return ask("POST /rest/user2/user g=MQ==&j=&f=" + name + device);
    };
    std::string longest;
    // 32 characters are the longest name that can be registered, and one more is refused.
    for (int i = 0; i < 32; ++i)
        longest += "灯";
    EXPECT_THAT(registerAs(longest + "灯"), StartsWith("409")) << "nobody can type so much";
    EXPECT_THAT(registerAs(longest), StartsWith("200"));
    EXPECT_THAT(ask("POST /rest/user2/login/third G=proof&j=&H=" + std::string(5000, 'k') + device), HasSubstr("失败"));
    server.visit([](hall::Hall& hall) {
        // Puts a name in that could not be registered now. Its owner must still get in, as the
        // limit is for new names.
        hall.accounts.create(std::string(5000, 'x'), "").password = hall::Accounts::keepPassword("1");
        // Fills the count of newcomers at once, instead of registering a hundred accounts.
        hall.limits.count(0, {"newcomers", 100, 20}, 100);
    });
    EXPECT_THAT(registerAs("li"), HasSubstr("新来的人太多"));
    EXPECT_THAT(ask("POST /rest/user2/login/name g=1&f=" + std::string(5000, 'x') + device), StartsWith("200"))
        << "he has it since before";
}

TEST_F(ServerTest, AccountsOfTodayShareWhatOneMayUpload) {
    std::atomic<std::time_t> time = 1'800'000'000;
    server.visit([&](hall::Hall& hall) { hall.now = [&] { return time.load(); }; });
    const auto come = [&] {
        // Ends the session first, so each call brings an account that was made today.
        ask("POST /rest/user2/logout");
        ask("POST /rest/user2/login/guest f=&j=" + device);
    };
    const auto upload = [&] { return ask("POST /FileUpload?dataType=1&app=2 " + wav(40000)); };
    come();
    EXPECT_THAT(upload(), StartsWith("200"));
    // Books 400 megabytes on the common count. The next account of today has uploaded nothing
    // itself, and is refused all the same.
    server.visit([](hall::Hall& hall) { hall.limits.count(0, {"uploads", 1, hall::OneDay}, std::int64_t(400) << 20); });
    come();
    EXPECT_THAT(upload(), StartsWith("429"));
    time += hall::OneDay;
    // The count has begun anew with the day and is filled again. The account from yesterday no
    // longer shares it, while one made today still does.
    server.visit([](hall::Hall& hall) { hall.limits.count(0, {"uploads", 1, hall::OneDay}, std::int64_t(400) << 20); });
    EXPECT_THAT(upload(), StartsWith("200")) << "he has his own from now on";
    come();
    EXPECT_THAT(upload(), StartsWith("429"));
}

TEST_F(ServerTest, NobodyFindsARoomByTryingNumbers) {
    ask("POST /rest/user2/login/guest f=&j=" + device);
    int number = 0;
    server.visit([&](hall::Hall& hall) { number = *hall.rooms.open({.owner = 1, .zone = 109, .rounds = 8}); });
    // Ten guesses by GET and ten by POST. They must count together: by POST alone the request
    // after the loop would be only the eleventh.
    for (int i = 0; i < 20; ++i)
        EXPECT_THAT(ask((i % 2 ? "GET" : "POST") + std::string(" /rest/game2/room/") + std::to_string(i)),
                    Not(HasSubstr("太多次")));
    // The number is right this time, and is refused like a wrong one; otherwise the answer would
    // still tell him which rooms exist.
    EXPECT_THAT(ask("POST /rest/game2/room/" + std::to_string(number)), HasSubstr("太多次"));
    EXPECT_THAT(ask("GET /rest/game2/room/" + std::to_string(number)), StartsWith("404"));
}

TEST_F(ServerTest, AGuestKeepsNoCodeFromAPlayer) {
    server.visit([](hall::Hall& hall) {
        // The clock stands still, so that no code grows old while the supply is used up.
        hall.now = [] { return std::time_t(1000); };
        hall.accounts.create("li", "老李").phone = "13800138000";
        hall.accounts.create("hao", "阿豪").phone = "13700137000";
        // Uses up the codes for numbers that belong to no player, until create gives none.
        for (int i = 0; !hall.phoneCodes.create(std::to_string(10'000'000 + i), "flood", 1000).empty();)
            ++i;
        // Uses up the codes for one player's phone, each time asked for by another program. The
        // phone of the other player is not touched.
        for (int i = 0;
             !hall.phoneCodes.create("13700137000", std::to_string(i), 1000, hall::PhoneCodes::Asker::ForPlayer)
                  .empty();)
            ++i;
    });
    ask("POST /rest/user2/login/guest f=&j=" + device);
    // This number belongs to nobody, and the supply for such numbers is gone. The refusal must not
    // be counted among the guest's phones either.
    EXPECT_THAT(ask("POST /rest/user2/login/mobile/verify I=13900139000"), HasSubstr(R"("D":1)"));
    server.visit([](hall::Hall& hall) {
        EXPECT_THAT(hall.store.run("SELECT 1 FROM limits WHERE what = 'phones'"), IsEmpty())
            << "who gets none leaves nothing";
    });
    // This one is a player's, and still gets its code although both floods are over their limits.
    EXPECT_THAT(ask("POST /rest/user2/login/mobile/verify I=13800138000"), HasSubstr(R"("D":0)"));
}

TEST_F(ServerTest, MovesGiftsFromOneAccountToOthers) {
    restartIn("hall.db");
    const std::vector<std::string> players = {"wang", "li", "zhao"};
    std::map<std::string, int> ids;
    server.visit([&](hall::Hall& hall) {
        for (const std::string& name : players) {
            ids[name] = hall.accounts.create(name, name).id;
            hall.accounts.byId(ids[name])->password = hall::Accounts::keepPassword("1");
            // With ten rounds played they are no newcomers any more, who could not give this much.
            hall.accounts.byId(ids[name])->played = 10;
        }
    });
    const auto enter = [&](const std::string& name) { ask("POST /rest/user2/login/name f=" + name + "&g=1" + device); };
    const auto scores = [&] {
        std::vector<std::int64_t> all;
        server.visit([&](hall::Hall& hall) {
            for (const std::string& name : players)
                all.push_back(hall.accounts.byId(ids[name])->score);
        });
        return all;
    };
    const auto give = [&](const std::string& gift) {
        const std::string answer = ask("POST /rest/user2/action a=give_score&" + gift);
        EXPECT_THAT(answer, HasSubstr(R"("D":0,"b":)"));
        // Finds the number of the gift behind "b":, which has four characters; atoi stops at the
        // first character that is no digit.
        return std::to_string(std::atoi(answer.c_str() + answer.find(R"("b":)") + 4));
    };
    const auto open = [&](const std::string& name, const std::string& gift) {
        enter(name);
        return ask("POST /rest/user2/action/" + gift);
    };

    enter("wang");
    const std::string toLi = "&v=" + std::to_string(ids["li"]);
    const std::string first = give("w=1&x=score=5000" + toLi);
    // He has 15000 left. Refused are one coin more than that, a negative amount, a number with a
    // letter behind it, a receiver who does not exist, and a w of 6; none of them may move a coin.
    for (const std::string& refused : {"&x=score=15001" + toLi, "&x=score=-5" + toLi, "&x=score=5x" + toLi,
                                       std::string("&x=score=5&v=7"), std::string("&w=6&x=score=5")})
        EXPECT_THAT(ask("POST /rest/user2/action a=give_score" + refused), Not(HasSubstr(R"("D":0)"))) << refused;
    EXPECT_THAT(scores(), ElementsAre(15000, 25000, 20000));
    // A gift to one player is credited when it is given, so opening it only says so, and the
    // scores stay the same. Another player cannot open it.
    EXPECT_THAT(open("li", first), HasSubstr("已经收到 5000 金币"));
    EXPECT_THAT(open("zhao", first), HasSubstr("tip:"));
    EXPECT_THAT(scores(), ElementsAre(15000, 25000, 20000));

    enter("wang");
    // The ampersand and the equal signs within x are escaped, or the form would be split there. No
    // receiver is named, so whoever opens it first gets a share, and w asks for two.
    const std::string second = give("w=2&x=score%3D1001%26random%3Dtrue");
    restartIn("hall.db"); // a gift waits
    // The coins have left the giver but reached nobody when the hall restarts, so the gift itself
    // must be in the file. Each may take one share, and the giver gets none.
    EXPECT_THAT(open("li", second), HasSubstr("领到"));
    EXPECT_THAT(open("li", second), HasSubstr("tip:"));
    EXPECT_THAT(open("zhao", second), HasSubstr("领到"));
    EXPECT_THAT(open("wang", second), HasSubstr("tip:"));
    const std::vector<std::int64_t> end = scores();
    EXPECT_EQ(end[0], 13999);
    EXPECT_GT(end[1], 25000);
    EXPECT_GT(end[2], 20000);
    // The shares are random, but together they are 1001: 25000 + 20000 + 1001 is 46001. Each of
    // the two has more than before, so no share is empty.
    EXPECT_EQ(end[1] + end[2], 46001);
}

TEST_F(ServerTest, GivesBackAtOnceWhatNobodyIsLeftToTake) {
    std::string chat;
    server.visit([&](hall::Hall& hall) {
        const auto open = [&](const std::string& name) {
            hall::Account& account = hall.accounts.create(name, name);
            account.password = hall::Accounts::keepPassword("1");
            return account.id;
        };
        const int wang = open("wang");
        // The group has only the giver and one other member, so after that one has opened the gift
        // nobody in it can take the remaining shares.
        const int group = hall.groups.create(wang, "老同学", {open("li")});
        chat = hall::ChatName{message2::chat::OfGroup, group}.key();
    });
    ask("POST /rest/user2/login/name f=wang&g=1" + device);
    const std::string gift = ask("POST /rest/user2/action a=give_score&x=score=1000&w=5&y=" + chat);
    ask("POST /rest/user2/login/name f=li&g=1" + device);
    EXPECT_THAT(ask("POST /rest/user2/action/" + std::to_string(std::atoi(gift.c_str() + gift.find("b\":") + 3))),
                HasSubstr("领到 200 金币"));
    server.visit([](hall::Hall& hall) {
        returnGifts(hall);
        // 1000 coins in five shares are 200 each. One share is taken and four come back: 20000 -
        // 1000 + 800 is 19800.
        EXPECT_EQ(hall.accounts.byAccount("wang")->score, 19'800);
    });
}

TEST_F(ServerTest, ANewcomerKeepsWhatHeWasGiven) {
    int friendly = 0;
    server.visit([&](hall::Hall& hall) { friendly = hall.accounts.create("li", "li").id; });
    const auto give = [&](int coins) {
        return ask("POST /rest/user2/action a=give_score&x=score=" + std::to_string(coins) +
                   "&v=" + std::to_string(friendly));
    };
    EXPECT_THAT(ask("POST /rest/user2/login/guest f=&j=" + device), HasSubstr(R"("r":1000,"s":20,"t":1000,"l":1)"));
    // A newcomer may give 1000 coins in all. 1001 is refused and counts for nothing; 600 fit, 401
    // more would make 1001, and 400 bring him exactly to the limit.
    EXPECT_THAT(give(1001), HasSubstr("打满 10 局"));
    EXPECT_THAT(give(600), HasSubstr(R"("D":0)"));
    EXPECT_THAT(give(401), HasSubstr("打满 10 局"));
    EXPECT_THAT(give(400), HasSubstr(R"("D":0)"));
    server.visit([&](hall::Hall& hall) {
        for (int round = 0; round < 10; ++round)
            bookRound(hall, friendly + 1, 0, false, false);
    });
    EXPECT_THAT(ask("GET /rest/user2/user/wealth"), HasSubstr(R"("r":50000,"s":20,"t":1000000)"));
}

TEST_F(ServerTest, HoldsUpWhoGuessesAPassword) {
    std::atomic<std::time_t> time = 1'800'000'000;
    server.visit([&](hall::Hall& hall) { hall.now = [&] { return time.load(); }; });
    ask("POST /rest/user2/user f=wang&g=MQ==&j=" + device);
    const auto enter = [&](const std::string& password) {
        return ask("POST /rest/user2/login/name f=wang&g=" + password + device);
    };
    // Five wrong passwords are answered at once. After that even the right one has to wait, or the
    // answer would tell that it was right.
    for (int i = 0; i < 5; ++i)
        EXPECT_THAT(enter("0"), StartsWith("422"));
    EXPECT_THAT(enter("1"), HasSubstr("请 1 秒后再试"));
    // Nine more wrong tries, 30 seconds apart, and 30 seconds after the last one the right
    // password is taken. The wait therefore does not grow beyond that.
    for (int i = 0; i < 9; ++i, time += 30)
        enter("0");
    EXPECT_THAT(enter("1"), HasSubstr(R"("a":"wang")")) << "nobody waits for more than half a minute";
    EXPECT_THAT(enter("0"), StartsWith("422"));
    // One wrong try does not bring a wait here, so the success before it has cleared the long row
    // of failures.
    EXPECT_THAT(enter("1"), HasSubstr(R"("a":"wang")"));
    EXPECT_THAT(enter("0"), StartsWith("422"));
    // The last failure now lies eight hours in the future. The wait must not be reckoned up to
    // there.
    time -= 8 * 60 * 60;
    EXPECT_THAT(enter("1"), HasSubstr(R"("a":"wang")")) << "the clock was set right";
}

// Whoever knows his name, or his phone, cannot keep him out where he has been before.
TEST_F(ServerTest, ServesAPlayerAtOnceFromAProgramThatHeHasUsed) {
    restartIn("hall.db");
    // Registering makes this program known for the account, by the cookie that it keeps. The
    // restart below shows that this is remembered in the file, and the logout that it outlasts the
    // session.
    ask("POST /rest/user2/user f=wang&g=MQ==&j=" + device);
    server.visit([](hall::Hall& hall) { hall.accounts.byAccount("wang")->phone = "13800138000"; });
    ask("POST /rest/user2/logout");
    restartIn("hall.db");
    const auto tryFromElsewhere = [&] {
        server.visit([&](hall::Hall& hall) {
            hall.now = [] { return std::time_t(1'800'000'000); };
            const int id = hall.accounts.byAccount("wang")->id;
            // Begins tries as another program until the hall asks it to wait, and then asks for
            // phone codes as ever new programs until none is given. The clock stands still, so
            // neither runs out by itself.
            while (hall.passwordTries.begin(id, "stranger", hall.now()) == 0) {
            }
            using Asker = hall::PhoneCodes::Asker;
            for (int i = 0;
                 !hall.phoneCodes.create("13800138000", std::to_string(i), hall.now(), Asker::ForPlayer).empty();)
                ++i;
        });
    };
    tryFromElsewhere();
    EXPECT_THAT(ask("POST /rest/user2/login/mobile/verify I=13800138000"), HasSubstr(R"("D":0)"));
    EXPECT_THAT(ask("POST /rest/user2/login/name f=wang&g=1" + device), HasSubstr(R"("a":"wang")"));
    std::string kept;
    server.visit([&](hall::Hall& hall) {
        for (const hall::Row& row : hall.store.run("SELECT program FROM known_programs"))
            kept += row.text(0) + ' ';
        // What is kept about a program must not contain the text of any session.
        for (const hall::Row& row : hall.store.run("SELECT id FROM sessions"))
            EXPECT_THAT(kept, Not(HasSubstr(row.text(0)))) << "whoever reads it could sign in";
    });
    // One entry of 64 characters and the space added above; a second entry would make 130.
    EXPECT_EQ(kept.size(), 65u) << "one program is one, however often he signs in";

    // Without its cookies the same client is a stranger, and meets the wait and the refusal that
    // the others have caused.
    engine::http().clearCookies();
    EXPECT_THAT(ask("POST /rest/user2/login/mobile/verify I=13800138000"), HasSubstr(R"("D":1)"));
    EXPECT_THAT(ask("POST /rest/user2/login/name f=wang&g=1" + device), HasSubstr("秒后再试"));
}

TEST_F(ServerTest, TakesSoManyReportsOfAPlayerInADay) {
    ask("POST /rest/user2/login/guest f=&j=" + device);
    const auto report = [&](int group) {
        return ask("POST /rest/user2/complain v=10&t=1&u=%23group%3A" + std::to_string(group));
    };
    // Ten different groups are reported, each of them twice. The repetition is answered as being
    // dealt with and takes none of the ten, until the tenth report has used up the day.
    for (int i = 0; i < 10; ++i) {
        EXPECT_THAT(report(i), HasSubstr(R"("D":0)"));
        EXPECT_THAT(report(i), HasSubstr(i < 9 ? "正在处理" : "明天再来")) << "the same again takes nothing";
    }
    EXPECT_THAT(report(10), HasSubstr(R"("D":1)"));
}

TEST_F(ServerTest, NobodyTakesANameOfTheHouseOrNone) {
    ask("POST /rest/user2/login/guest f=&j=" + device);
    // Besides empty names and those of the house there are disguises: spaces, brackets, a mark of
    // no width, an accent, old forms of the characters, and names that consist only of signs that
    // cannot be seen. The last one has 13 characters.
    for (const char* name : {"", "  ", "客服小灯", "客 服小灯", "【客服小灯】", "客服\u200b小灯", "客\u0301服小燈",
                             "\u2f29滿\u0301", "官方客服", "\u3164", "\u200b\u2060", "\U0001d173", "\u0301 \u0302",
                             "桂花糕", "系统消息", "一二三四五六七八九十一二三"}) {
        EXPECT_THAT(ask("POST /rest/user2/user/realName r=" + std::string(name)), HasSubstr(R"("D":1)")) << name;
        // The name with 13 characters takes 39 bytes in UTF-8 and is the only one that long, so it
        // alone is left out here.
        if (std::string(name).size() < 39) { // longer ones may sign in, and are shown as far as there is room
            EXPECT_THAT(ask("POST /rest/user2/user g=MQ==&j=&f=" + std::string(name) + device), StartsWith("409"));
        }
    }
    // The sign that turns the direction of writing is dropped, and so are the spaces at both ends;
    // the one in the middle stays.
    EXPECT_THAT(ask("POST /rest/user2/user/realName r= 老\u202e 王 "), HasSubstr(R"("D":0)"));
    EXPECT_THAT(ask("GET /rest/user2/user"), HasSubstr(R"("r":"老 王")"));
    EXPECT_THAT(ask("POST /rest/user2/login/third G=proof&j=&H=openid" + device), HasSubstr(R"("r":"牌友)"))
        << "whoever reads the key could sign in with it";
}

// --- What no client of ours sends

// Every route with senseless values, from somebody who is no player and from one who is.
TEST_F(ServerTest, AnswersWhateverItIsAsked) {
    // Among them are the largest number of 32 bits, one below the smallest of 64, and escapes that
    // turn into separators and a zero byte.
    const std::string values[] = {
        "", "0", "-1", "2147483647", "-9223372036854775809", "u:1900000000%25ff", ",;%3D%26%00", std::string(500, '9')};
    for (const bool isPlayer : {false, true})
        for (const hall::Route& route : hall::allRoutes()) {
            // Signs in before each route, because the one before may have been the logout.
            if (isPlayer) ask("POST /rest/user2/login/guest f=&j=" + device);
            for (const std::string& value : values) {
                std::string path = route.path, form;
                // The value takes the place of the number in the path, and is also given to each
                // key that the route knows.
                if (const std::size_t id = path.find("{id}"); id != path.npos) path.replace(id, 4, value);
                for (const hall::RequestKey& key : route.keys)
                    form += (form.empty() ? "" : "&") + std::string(key.name) + '=' + value;
                const std::string method = route.method;
                const std::string answer = ask(method + ' ' + path + (method == "GET" ? '?' : ' ') + form);
                EXPECT_THAT(answer, Not(testing::AnyOf(StartsWith("-1"), StartsWith("500")))) << path << form;
                if (route.needsUser && !isPlayer) {
                    // 404 is allowed too, since a path with such a value in it may belong to no
                    // route at all.
                    EXPECT_THAT(answer, testing::AnyOf(StartsWith("403"), StartsWith("404"))) << path;
                }
            }
            // Some routes sign somebody in. Without this the next ones would no longer be asked by
            // a stranger.
            if (!isPlayer) engine::http().clearCookies();
        }
}

TEST_F(ServerTest, ReadsTwoLongBodiesOfAPlayerAtATime) {
    std::string session;
    ask("POST /rest/user2/login/guest f=&j=" + device);
    server.visit([&](hall::Hall& hall) { session = hall.accounts.signIn(*hall.accounts.byId(FirstPlayer)); });
    const std::string body(100'000, 'x'), head = "POST /FileUpload;jsessionid=" + session +
                                                 "?dataType=1&app=2 HTTP/1.1\r\nContent-Type: a/b\r\n"
                                                 "Content-Length: 100000\r\n\r\n";
    RawConnection slow[2], third;
    for (RawConnection& connection : slow) {
        connection.connect(server.port());
        // Only one of the 100000 bytes is missing, so both bodies stay unfinished and keep their
        // places.
        connection.send(head + body.substr(1));
    }
    // Each of these round trips gives the hall time to read what has come in on the other lines.
    for (int i = 0; i < 5; ++i)
        ask("GET /rest/game2/data");
    third.connect(server.port());
    third.send(head + body);
    for (int i = 0; i < 20; ++i)
        ask("GET /rest/game2/data");
    // The third body is complete, so an answer would mean that the hall has read it beside the two
    // others.
    EXPECT_FALSE(third.hasAnswer());
    // The last byte ends the first body, and its place goes to the third. 415 is about the kind of
    // content, so it shows that the request was taken up.
    slow[0].send("x");
    EXPECT_THAT(slow[0].read(), HasSubstr("415"));
    EXPECT_THAT(third.read(), HasSubstr("415"));
}

TEST_F(ServerTest, WhoSendsLongestMakesRoomForOtherLongBodies) {
    constexpr int Many = 40;
    RawConnection senders[Many];
    for (int i = 0; i < Many; ++i) {
        std::string session;
        server.visit([&](hall::Hall& hall) {
            // Each sender has an account of its own, so the limit for one player does not come
            // into it.
            session = hall.accounts.signIn(hall.accounts.create("guest-" + std::to_string(i), ""));
        });
        senders[i].connect(server.port());
        // Sends the heads only and none of the body that they announce. The request after it lets
        // the hall take up this one before the next comes.
        senders[i].send("POST /FileUpload;jsessionid=" + session +
                        "?dataType=1&app=2 HTTP/1.1\r\nContent-Type: a/b\r\nContent-Length: 100000\r\n\r\n");
        ask("GET /rest/game2/data");
    }
    // The first has been sending for the longest time and has to go. The last one gets its place
    // and is answered once its body is complete.
    EXPECT_TRUE(senders[0].ends());
    senders[Many - 1].send(std::string(100'000, 'x'));
    EXPECT_THAT(senders[Many - 1].read(), HasSubstr("415"));
}

TEST_F(ServerTest, NoAnswerWaitsForWhatIsAskedForLater) {
    restartIn("hall.db");
    RawConnection listeners[3];
    std::filesystem::path voices[3]; // the first two keep everybody busy who reads them
    for (std::size_t i = 0; i < 3; ++i) {
        const std::string name = std::string(31, '0') + std::to_string(i) + ".wav";
        voices[i] = folder() / "hall.files" / name;
        // Whoever opens a pipe for reading is held until somebody opens it for writing. So reading
        // such a voice takes as long as the test wishes.
        ASSERT_EQ(::mkfifo(voices[i].c_str(), 0600), 0);
        listeners[i].connect(server.port());
        listeners[i].send("GET /audio/upload/" + name + "?volume=1 HTTP/1.1\r\n\r\n");
        // Other requests must be answered while the voices hold up those who read them.
        for (int others = 0; others < 5; ++others)
            ask("GET /rest/game2/data");
    }
    // Writing lets the first reader go on. Its answer must come although the two later voices
    // still have nobody who writes to them.
    std::ofstream(voices[0]) << "a voice";
    EXPECT_THAT(listeners[0].read(), HasSubstr("200 OK"));
    std::ofstream(voices[1]) << "a voice";
    // Nothing is checked any more, but the readers have to be let go, or the hall could not end
    // them.
    std::ofstream(voices[2]) << "a voice";
}

TEST_F(ServerTest, NoRouteTakesALongerBodyThanItNeeds) {
    std::string session;
    server.visit([&](hall::Hall& hall) { session = hall.accounts.signIn(hall.accounts.create("wang", "wang")); });
    for (const hall::Route& route : hall::allRoutes()) {
        const std::string head = route.method + (' ' + std::string(route.path)) + " HTTP/1.1\r\nHost: localhost\r\n";
        // One byte more than the route allows is announced and none is sent, so 413 must come from
        // the head alone.
        const std::string tooMuch = "Content-Length: " + std::to_string(route.longestBody + 1) + "\r\n\r\n";
        RawConnection player, stranger;
        player.connect(server.port());
        player.send(head + "Cookie: JSESSIONID=" + session + "\r\n" + tooMuch);
        EXPECT_THAT(player.read(), HasSubstr("413")) << route.path;
        stranger.connect(server.port());
        // In chunks the length is not announced beforehand. The chunk has 0x10001 bytes, 65537,
        // which is one more than 64 kilobytes, and the hall must count while it reads.
        stranger.send(head + "Transfer-Encoding: chunked\r\n\r\n10001\r\n" + std::string(0x10001, 'x'));
        EXPECT_THAT(stranger.read(), HasSubstr("413")) << route.path;
    }
}

TEST_F(ServerTest, ShowsWhereTheLandlordGameIsPlayed) {
    ask("POST /rest/user2/login/guest f=&j=" + device);
    // Three players are set for zone 101, and appear below as its 41.
    server.visit([](hall::Hall& hall) { hall.world.setOnline(101, 3); });
    const std::string room = R"("42":"ws://127.0.0.1:)" + std::to_string(server.port()) + R"(/room/landlord")";
    const std::string normal = ask("GET /rest/game2/zones?40=1");
    // The address must be there, with the port of this very hall, and no zone of the answer may
    // have an empty one.
    EXPECT_THAT(normal, AllOf(HasSubstr(R"({"24":101,"40":1,"r":1,"t":1000,"u":50000,"41":3,"7":10,"8":5000)"),
                              HasSubstr(room), Not(HasSubstr(R"("42":"")"))));
    EXPECT_THAT(ask("GET /rest/game2/zones?40=2"), AllOf(HasSubstr(R"("40":2)"), HasSubstr(room)));
    EXPECT_THAT(ask("GET /rest/game2/data"), HasSubstr(room));
    EXPECT_THAT(ask("GET /rest/game2/activities?40=2"), AllOf(HasSubstr(R"("K":"doActivity")"), HasSubstr(R"("13":)")));
}

TEST_F(ServerTest, HasAZoneInEveryGameForWhateverOneHas) {
    server.visit([](hall::Hall& hall) {
        for (const int game : cardGames()) {
            const auto zones = hall::tables::zonesOf(hall.world, {game});
            // What is open changes only at the bounds of the zones, so it is enough to try the
            // fortune just above each maximum and just below each minimum, together with 1000 and
            // the largest number.
            std::vector<std::int64_t> fortunes{1000, std::numeric_limits<std::int64_t>::max()};
            for (const hall::tables::Zone& zone : zones) // one is open up to there, or another one only from there on
                fortunes.insert(fortunes.end(), {zone.maximum + 1, zone.minimum - 1});
            for (const std::int64_t fortune : fortunes)
                EXPECT_TRUE(fortune < 1000 || std::ranges::any_of(zones,
                                                                  [fortune](const hall::tables::Zone& zone) {
                                                                      return zone.kind > 0 && zone.minimum <= fortune &&
                                                                             (zone.maximum == 0 ||
                                                                              fortune <= zone.maximum);
                                                                  }))
                    << "game " << game << " with " << fortune;
        }
    });
}

TEST_F(ServerTest, ItsArticlesLeadToGamesThatAreOpen) {
    const std::string command = "showZones:";
    int links = 0;
    server.visit([&](hall::Hall& hall) {
        for (const boost::json::value& article : hall.world.records("articles")) {
            const boost::json::value* actions = article.as_object().if_contains("actions");
            // An article without actions becomes an empty text, in which nothing is found.
            const std::string text = actions ? actions->as_string().c_str() : "";
            // Goes on behind each find, as one article may lead to several games. The number of
            // the game follows the command directly, and stoi stops where it ends.
            for (std::size_t at = text.find(command); at != text.npos; at = text.find(command, at + 1)) {
                const int game = std::stoi(text.substr(at + command.size()));
                EXPECT_TRUE(std::ranges::any_of(hall.world.records("games"), [game](const boost::json::value& offered) {
                    return offered.at("type") == game;
                })) << text;
                ++links;
            }
        }
    });
    // Without any link the loop would have checked nothing.
    EXPECT_GT(links, 0);
}

TEST_F(ServerTest, HasThePicturesThatTheHouseShows) {
    std::vector<std::string> pictures;
    server.visit([&](hall::Hall& hall) {
        for (const boost::json::value& post : hall.world.records("posts"))
            if (const boost::json::value* picture = post.as_object().if_contains("pictures"))
                pictures.emplace_back(picture->as_string());
    });
    EXPECT_THAT(pictures, Not(IsEmpty()));
    // The paths come from the records of the house itself, so a picture that is named there but
    // cannot be shown is found here.
    for (const std::string& picture : pictures)
        EXPECT_THAT(ask("GET /thumbnail" + picture + "?height=100"), StartsWith("200")) << picture;
}

TEST_F(ServerTest, ShowsAPlayerAndWhatCanBeThrownAtHim) {
    constexpr int like = 1, tomato = 2, redPacket = 7; // of the hall's files
    int other = 0;
    server.visit([&](hall::Hall& hall) { other = hall.accounts.create("secret", "小李").id; });
    const auto card = [&] { return ask("GET /rest/user2/user/" + std::to_string(other) + "?2=1&3=game&X=1"); };
    const auto consume = [&](int item) { return ask("POST /rest/game2/property/consume/" + std::to_string(item)); };
    ask("POST /rest/user2/login/guest f=&j=" + device);
    EXPECT_THAT(card(), AllOf(HasSubstr(R"("r":"小李")"), HasSubstr(R"("U":20000)"), HasSubstr(R"("W":1)"),
                              HasSubstr(R"({"b":1,"5":0,"6":2,"4":"-201","8":100})"), Not(HasSubstr("secret"))));

    // He was given two of these, so the first use costs nothing, and his card then shows one left.
    EXPECT_THAT(consume(like), HasSubstr(R"("25":20000)"));
    // He has no tomato, so the use is paid at once with the price of 200. Buying one below costs
    // the same, but keeps it for later.
    EXPECT_THAT(consume(tomato), HasSubstr(R"("25":19800)")) << "who has none pays";
    EXPECT_THAT(consume(redPacket), HasSubstr(R"("25":19800)")) << "its coins go to the other one";
    EXPECT_THAT(ask("POST /rest/game2/property/buy/2"), HasSubstr(R"("25":19600)"));
    EXPECT_THAT(card(), AllOf(HasSubstr(R"({"b":1,"5":0,"6":1,)"), HasSubstr(R"({"b":2,"5":0,"6":1,)")));
    EXPECT_THAT(ask("GET /rest/game2/properties/sns"), HasSubstr(R"({"24":2,"W":"番茄","P":0,"35":1,)"));
    EXPECT_THAT(ask("GET /rest/game2/properties/game"),
                AllOf(HasSubstr("微笑"), HasSubstr("红包"), Not(HasSubstr("番茄"))))
        << "what is thrown at somebody is on his card";
    EXPECT_THAT(consume(99), HasSubstr(R"("N":1)"));
    // The number is given to nobody, and this is a 404 and not an empty card.
    EXPECT_THAT(ask("GET /rest/user2/user/1?2=1&3=game&X=1"), StartsWith("404"));
    EXPECT_THAT(server.complaints(), IsEmpty());
}

// Once each, however long after. What is for a chat is shown there.
TEST_F(ServerTest, SellsWhatATableMayShow) {
    ask("POST /rest/user2/login/guest f=&j=" + device);
    // The last one names a chat, so it is shown there, and must not be kept for a table.
    for (const char* use : {"2", "101", "7", "5 y=g:1"}) // a tomato, a smile, a red packet, and a heart for a chat
        EXPECT_THAT(ask("POST /rest/game2/property/consume/" + std::string(use)), HasSubstr(R"("N":0)")) << use;
    const std::string answer = ask("POST /rest/user2/action a=give_score&w=1&x=score=1000");
    const std::string gift = "doAction:" + std::to_string(std::atoi(answer.c_str() + answer.find(R"("b":)") + 4));
    ask("POST /rest/user2/action a=give_score&w=1&x=score=1000&y=g:1");
    const auto mayShow = [&](const std::string& thing) {
        bool may = false;
        server.visit([&](hall::Hall& hall) {
            const std::vector<hall::Row> guest = hall.store.run("SELECT id FROM accounts");
            // Takes the thing away when it allows it, which is why the same question asked twice
            // gives true and then false.
            may = hall.items.takeToShow(int(guest.at(0).number(0)), thing);
        });
        return may;
    };
    // The tomato, the smile and the gift without a chat. The order is not that of buying, so a
    // thing does not have to wait for another.
    for (const std::string& thing : {std::string("-202"), std::string("-101"), gift}) {
        EXPECT_TRUE(mayShow(thing)) << thing;
        EXPECT_FALSE(mayShow(thing)) << thing;
    }
    EXPECT_FALSE(mayShow("-205"));
    // Nothing may be left over: neither the heart nor the second gift, which are for a chat, nor
    // the red packet, for which the gift itself stands.
    server.visit([](hall::Hall& hall) { EXPECT_THAT(hall.store.run("SELECT thing FROM things_to_show"), IsEmpty()); });
}

TEST_F(ServerTest, APlayerOfTheHouseIsAsRichInAMatchAsOnHisCard) {
    ask("POST /rest/user2/login/guest f=&j=" + device);
    int match = 0;
    server.visit([&](hall::Hall& hall) { match = hall.matches.visibleTo(0, hall.now()).front().id; });
    const std::string rank = ask("GET /rest/game2/match/" + std::to_string(match) + "/rank");
    // The list begins at the first bracket, behind the status that ask puts before the body.
    const boost::json::value rows = boost::json::parse(rank.substr(rank.find('[')));
    for (const boost::json::value& row : rows.as_array()) {
        const std::string card = ask("GET /rest/user2/user/" + std::to_string(row.at("24").as_int64()));
        // The comma behind the number belongs to the check: without it 100 would also be found in
        // 1000.
        EXPECT_THAT(card, HasSubstr("\"U\":" + std::to_string(row.at("25").as_int64()) + ','));
    }
}

TEST_F(ServerTest, ShowsTheBestOfAMatchHoweverManySignUp) {
    ask("POST /rest/user2/login/guest f=&j=" + device);
    int match = 0;
    server.visit([&](hall::Hall& hall) {
        match = hall.matches.visibleTo(FirstPlayer, hall.now()).front().id;
        // Together with the first player 301 have signed up, while each list is cut off at 200.
        for (int i = 0; i < 300; ++i)
            hall.matches.join(match, hall.accounts.create("guest-" + std::to_string(i), "").id);
        hall.matches.join(match, FirstPlayer);
    });
    const auto count = [&](const char* list) {
        const std::string answer = ask("GET /rest/game2/match/" + std::to_string(match) + list);
        // Skips the status and its space, four characters. One list may be the answer itself and
        // the other lie under "i" in it, so both forms are accepted.
        const boost::json::value reply = boost::json::parse(answer.substr(4));
        return (reply.is_array() ? reply : reply.at("i")).as_array().size();
    };
    EXPECT_EQ(count("/rank"), 200u);
    EXPECT_EQ(count("/members"), 200u);
}

TEST_F(ServerTest, DeliversWhatIsPaidForOnce) {
    ask("POST /rest/user2/login/guest f=&j=" + device);
    const std::string order = ask("POST /rest/game2/pay 46=6&45=product&44=demopay");
    ASSERT_THAT(order, HasSubstr(R"("K":"demopay","q":"order )"));
    // The number of the order has 32 characters and follows "order " directly.
    const std::string token = order.substr(order.find("order ") + 6, 32);
    const auto tell = [&] { return ask("POST /rest/game2/pay_result 43=" + token + "&47=s"); };
    EXPECT_THAT(tell(), HasSubstr(R"("N":0)"));
    // The payment is reported twice and confirmed twice, but the coins are added once: 20000 +
    // 100000 is 120000.
    EXPECT_THAT(tell(), HasSubstr(R"("N":0)")) << "the first answer may have been lost";
    EXPECT_THAT(ask("GET /rest/user2/user/wealth"), HasSubstr(R"("U":120000)"));
    EXPECT_THAT(ask("GET /rest/game2/properties"), HasSubstr(R"("13":"鲜花","15":"送给好搭档","14":"-203","35":12)"));
    EXPECT_THAT(ask("POST /rest/game2/pay 46=6&45=product&44=demopay"), HasSubstr("只能买一次"));
    ask("POST /rest/user2/login/guest f=&j=" + device);
    // The order is already paid, and by another account. The new guest gets no confirmation and
    // keeps his 20000 coins.
    EXPECT_THAT(tell(), HasSubstr(R"("N":1)")) << "somebody else's order";
    EXPECT_THAT(ask("GET /rest/user2/user/wealth"), HasSubstr(R"("U":20000)"));
}

TEST_F(ServerTest, OutlivesSenselessValues) {
    ask("POST /rest/user2/login/guest f=&j=" + device);
    // Broken escapes, a number of a product beyond 32 bits, an amount beyond 64 bits, a zero byte
    // as a name. Any answer will do as long as there is one, and no coin may move.
    for (const char* request :
         {"POST /rest/user2/login/mobile/verify I=1", "GET /rest/game2/zones?40=%zz%", "GET /rest/game2/activity/x?40=",
          "GET /rest/game2/product/99999999999/detail", "POST /rest/user2/user f=%00&g=!",
          "POST /rest/user2/action a=give_score&v=-1&x=score%3D99999999999999999999", "POST /rest/game2/room/-1"})
        EXPECT_THAT(ask(request), Not(StartsWith("-1"))) << request;
    EXPECT_THAT(ask("GET /rest/user2/user/wealth"), HasSubstr(R"("U":20000)"));
}

TEST_F(ServerTest, AccountsForEveryCoin) {
    int id = 0;
    server.visit([&](hall::Hall& hall) { id = hall.accounts.create("wang", "wang").id; });
    // A visit of its own, so that the 20000 of the new account are booked before anything else
    // happens to them.
    server.visit([&](hall::Hall& hall) {
        hall::Account& account = *hall.accounts.byId(id);
        EXPECT_TRUE(account.pay(300, "番茄"));
        // Changes the score without a reason, and so appears in the book as "其他".
        account.score += 50;
        account.atStake = 19000;
        // Of 19750 coins 19000 are at stake, which leaves 750 to pay with. So 751 are too many,
        // though he owns more.
        EXPECT_FALSE(account.pay(751, "背景"));
        account.atStake = 0;
        EXPECT_FALSE(account.pay(19751, "背景")); // nobody owes anything
        EXPECT_TRUE(account.pay(19750, "牌局"));
    });
    server.visit([&](hall::Hall& hall) {
        std::vector<std::tuple<std::string, int, int>> changes;
        for (const hall::Row& row : hall.store.run("SELECT reason, amount, total FROM score_changes ORDER BY id"))
            changes.emplace_back(row.text(0), row.number(1), row.number(2));
        // Each total is the one before plus its amount. The change without a reason is booked
        // before the payments of the same visit: 20050, then 19750, then 0.
        EXPECT_THAT(changes, ElementsAre(std::tuple("新人礼金", 20000, 20000), std::tuple("其他", 50, 20050),
                                         std::tuple("番茄", -300, 19750), std::tuple("牌局", -19750, 0)));
        EXPECT_EQ(hall.accounts.byId(id)->score, 0);
    });
}

// The hall was killed: no coin moves, and none is held any more.
TEST_F(ServerTest, ARoundThatWasNotPlayedToItsEndCostsNothing) {
    restartIn("hall.db");
    int id = 0;
    server.visit([&](hall::Hall& hall) {
        hall::Account& account = hall.accounts.create("wang", "wang");
        // Set in the account, but not to be remembered: after the restart he can pay with all of
        // his 20000 coins, which would fail if 15000 were still held.
        account.atStake = 15000;
        id = account.id;
    });
    restartIn("hall.db");
    server.visit([&](hall::Hall& hall) { EXPECT_TRUE(hall.accounts.byId(id)->pay(20000, "背景")); });
}

TEST_F(ServerTest, GivesNothingTwiceUnderAnotherName) {
    ask("POST /rest/user2/login/guest f=&j=" + device);
    EXPECT_THAT(ask("POST /rest/game2/activity/1"), HasSubstr(R"("25":22000)"));
    for (const char* request :
         {"activity/1", "activity/01", "activity/1a", "activity/%201", "activity/2", "activity/21", "daygift/1"})
        EXPECT_THAT(ask("POST /rest/game2/" + std::string(request)), Not(HasSubstr(R"("N":0)"))) << request;
    // What is sold once is ordered once, however many orders are asked for.
    EXPECT_EQ(ask("POST /rest/game2/pay 46=6&45=product&44=demopay"),
              ask("POST /rest/game2/pay 46=6&45=product&44=demopay"));
    // 20000 and once 2000; the requests in between have added nothing, and ordering alone takes
    // nothing.
    EXPECT_THAT(ask("GET /rest/user2/user/wealth"), HasSubstr(R"("U":22000)"));
}
