// Friends, groups and reports as the hall keeps them, asked by several players at once.
#include "support/EngineTest.h"

#include "engine/net/HttpClient.h"
#include "hall/Rehearsal.h"
#include "hall/Routes.h"

#include <atomic>
#include <gmock/gmock.h>

using testing::AllOf;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::StartsWith;

namespace {

// Asks the hall over HTTP as three players, each with an account and a session of his own, and
// compares the answers as plain text. The constructor starts the server and signs the players in,
// so a test can begin with ask at once; contacts, befriend and open are built on it. Where a route
// would refuse, be too slow or tell too little, server.visit reaches into the hall itself to
// prepare or to check. Tests that move the clock put one of their own into hall.now and give the
// real one back at the end.
class PeopleTest : public EngineTest {
protected:
    PeopleTest() {
        engine::http().clearCookies(); // each request brings its own
        server.start();
        server.visit([this](hall::Hall& hall) {
            for (Player* player : {&wang, &li, &chen}) {
                hall::Account& account = hall.accounts.create(player->name, player->name);
                player->id = std::to_string(account.id);
                account.played = 10; // a newcomer may give away little
                player->session = hall.accounts.signIn(account);
            }
        });
    }

    // Ids are kept as text because they go into paths and forms; calls into the hall itself turn
    // them back with std::stoi. Id and session are filled in by the constructor.
    struct Player {
        std::string name;
        std::string id = {};
        std::string session = {};
    };

    // "GET /path?query", or "POST /path form"; the status and the body of the answer.
    std::string ask(const Player& player, const std::string& request) {
        using Method = engine::HttpRequest::Method;
        // Splits at the first two spaces. In "POST /rest/x p=7" the path starts at 5 and the space
        // after it is at 12, so the form is "p=7". Without a second space find gives npos, which
        // min cuts to the length: the path then runs to the end and the form is empty.
        const std::size_t path = request.find(' ') + 1, form = std::min(request.find(' ', path), request.size());
        const Method method = request.starts_with("POST")     ? Method::Post
                              : request.starts_with("DELETE") ? Method::Delete
                                                              : Method::Get;
        std::string answer;
        engine::http().send({method,
                             server.url() + request.substr(path, form - path),
                             form < request.size() ? request.substr(form + 1) : "",
                             {"Cookie: JSESSIONID=" + player.session}},
                            [&](const engine::HttpResponse& response) {
                                // The status goes in front, so the answer is not empty even when
                                // the body is, and the loop below can wait for that.
                                answer = std::to_string(response.status) + ' ' + response.body;
                            });
        EXPECT_TRUE(frameUntil([&] { return !answer.empty(); })) << request;
        return answer;
    }
    std::string contacts(const Player& player) { return ask(player, "GET /rest/friend2/contacts2"); }
    // The first asks and the second accepts. Just the acceptance is checked, as it would fail
    // without the request.
    void befriend(const Player& one, const Player& other) {
        ask(one, "POST /rest/friend2/requestFriend p=" + other.id);
        EXPECT_THAT(ask(other, "POST /rest/friend2/acceptFriend p=" + one.id), HasSubstr(R"("k":0)"));
    }

    // The gift of which that answer has told.
    std::string open(const Player& player, const std::string& answer) {
        // Needs an answer with "b": directly before the number. From "b":32, it takes the digits
        // up to the comma and asks for /rest/user2/action/32.
        const std::size_t number = answer.find("\"b\":") + 4, end = answer.find_first_not_of("0123456789", number);
        return ask(player, "POST /rest/user2/action/" + answer.substr(number, end - number));
    }

    // Read from the account itself, not from an answer, so it holds what the hall has booked.
    std::int64_t scoreOf(const Player& player) {
        std::int64_t score = 0;
        server.visit([&](hall::Hall& hall) { score = hall.accounts.byId(std::stoi(player.id))->score; });
        return score;
    }

    hall::Rehearsal server;
    Player wang{"老王"}, li{"小李"}, chen{"阿陈"};
};

// Belongs to the friend routes, where "k" is 0 for done and 1 for refused. Groups say the same
// with "p", gifts and reports with "D".
const std::string Refused = R"("k":1)";
constexpr int Flower = 3; // in hall/world/properties.json

} // namespace

TEST_F(PeopleTest, AFriendshipTakesTwo) {
    const std::string toLi = "POST /rest/friend2/requestFriend p=" + li.id + "&m=0&n=";
    EXPECT_THAT(ask(wang, toLi + "%E4%BD%A0%E5%A5%BD"), HasSubstr(R"("k":0)"));
    // The one who is asked sees the request with its greeting; the one who asked sees nobody new
    // until it is accepted.
    EXPECT_THAT(contacts(li), AllOf(HasSubstr(R"("a":"nu")"), HasSubstr("老王"), HasSubstr(R"("n":"你好")")));
    EXPECT_THAT(contacts(wang), Not(HasSubstr("小李")));
    EXPECT_THAT(ask(chen, "POST /rest/friend2/acceptFriend p=" + wang.id), HasSubstr(Refused)) << "not his request";

    // W tells how the two stand: 3 while a request waits, 0 for friends, 1 for strangers and -1
    // for oneself, as the lines below go through them.
    EXPECT_THAT(ask(wang, "GET /rest/user2/user/" + li.id), HasSubstr(R"("W":3)")) << "he has been asked";
    ask(wang, "POST /rest/friend2/requestFriend p=" + li.id);
    EXPECT_THAT(contacts(li), HasSubstr(R"("n":"你好")")) << "without a word the first greeting stays";

    for (const bool isHeard : {false, true}) // who has not heard the answer accepts again
        EXPECT_THAT(ask(li, "POST /rest/friend2/acceptFriend p=" + wang.id), HasSubstr(R"("k":0)")) << isHeard;
    EXPECT_THAT(ask(wang, "GET /rest/friend2/friends"), AllOf(HasSubstr("小李"), HasSubstr(R"("a":"u")")));
    EXPECT_THAT(ask(wang, "GET /rest/user2/user/" + li.id), HasSubstr(R"("W":0)"));
    EXPECT_THAT(ask(wang, "GET /rest/user2/user/" + chen.id), HasSubstr(R"("W":1)"));
    EXPECT_THAT(ask(wang, "GET /rest/user2/user/" + wang.id), HasSubstr(R"("W":-1)"));

    // One side ends it for both. The second deletion finds no friendship left and is refused, yet
    // does no harm.
    EXPECT_THAT(ask(li, "POST /rest/friend2/deleteFriend p=" + wang.id), HasSubstr(R"("l":0,"k":0)"));
    EXPECT_THAT(ask(wang, "POST /rest/friend2/deleteFriend p=" + li.id), HasSubstr(R"("l":1,"k":1)"));
    EXPECT_THAT(contacts(wang), Not(HasSubstr("小李")));
}

TEST_F(PeopleTest, NobodyHearsFromWhomHeHasBlocked) {
    ask(li, "POST /rest/message2/chat/session/u:" + wang.id + "/block");
    EXPECT_THAT(ask(li, "GET /rest/message2/chat/session/u:" + wang.id + "/block"), HasSubstr(R"("k":true)"));
    // Chen's id plus 2^32. Cut to 32 bits it would be his own id again, so this must be refused as
    // a number too large and not reach him.
    const std::string wrapped = std::to_string(std::stoll(chen.id) + (std::int64_t(1) << 32));
    // Besides the blocked one: himself, words that are no number, and a good id with letters
    // behind it, which must not be read up to the letters.
    for (const std::string& other : {li.id, wang.id, std::string("7"), std::string("x"), std::string("10"), wrapped,
                                     chen.id + "abc"}) // 10 is the customer service
        EXPECT_THAT(ask(wang, "POST /rest/friend2/requestFriend p=" + other), HasSubstr(Refused)) << other;
    // A greeting of 700 letters refuses the whole request instead of being shortened; chen's
    // contacts below stay without it.
    EXPECT_THAT(ask(wang, "POST /rest/friend2/requestFriend p=" + chen.id + "&n=" + std::string(700, 'a')),
                HasSubstr(Refused));
    EXPECT_THAT(contacts(li) + contacts(chen), Not(HasSubstr("老王")));

    // Nobody can block himself, a group or a key that does not end with the number. The key of
    // 7000 letters must get an ordinary refusal too.
    for (const std::string& key : {"u:" + li.id, "u:" + wang.id + "x", std::string("g:100"), std::string(7000, 'u')})
        EXPECT_THAT(ask(li, "POST /rest/message2/chat/session/" + key + "/block"), HasSubstr(R"("r":1)")) << key;
    // The one who blocked may still ask the other and become his friend. The block outlives that:
    // with li left out nobody remains for the group, so none is made.
    befriend(li, wang);
    EXPECT_THAT(ask(wang, "POST /rest/group2/Group i=" + li.id), HasSubstr(R"("p":1)")) << "nor is he in his groups";
}

TEST_F(PeopleTest, ARequestIsToldOfOnce) {
    // Counts the lines in li's chat with the customer service that show the asker. Old lines count
    // again each time, so the expected numbers are running totals: 1, 1, 2, 3. Marking the chat as
    // seen afterwards leaves li as one who has read it.
    const auto toldOf = [&](const Player& asker) {
        int times = 0;
        server.visit([&](hall::Hall& hall) {
            for (const hall::ChatMessage& line : hall.chats.read(std::stoi(li.id), "u:10", 0, 100))
                times += line.action == "showFriend:" + asker.id;
            hall.chats.seeAll(std::stoi(li.id), "u:10");
        });
        return times;
    };
    const std::string toLi = " p=" + li.id;
    ask(wang, "POST /rest/friend2/requestFriend" + toLi);
    ask(wang, "POST /rest/friend2/requestFriend" + toLi + "&n=again");
    EXPECT_EQ(toldOf(wang), 1);
    // Taking a request back and making it anew is no way to a second line; just a friendship in
    // between is, as the next steps show.
    ask(wang, "POST /rest/friend2/deleteFriend" + toLi);
    ask(wang, "POST /rest/friend2/requestFriend" + toLi);
    EXPECT_EQ(toldOf(wang), 1) << "nobody rings all day";

    const std::string toWang = " p=" + wang.id;
    ask(li, "POST /rest/friend2/acceptFriend" + toWang);
    ask(wang, "POST /rest/friend2/deleteFriend" + toLi); // by a slip
    ask(wang, "POST /rest/friend2/requestFriend" + toLi);
    EXPECT_EQ(toldOf(wang), 2) << "they have been friends since";
    // A refusal would make wang wait. When li then asks himself and wang accepts, it is lifted,
    // and wang may ask again at once after the parting.
    ask(li, "POST /rest/friend2/refuseFriend" + toWang);
    befriend(li, wang);
    ask(wang, "POST /rest/friend2/deleteFriend" + toLi);
    EXPECT_THAT(ask(wang, "POST /rest/friend2/requestFriend" + toLi), HasSubstr(R"("k":0)")) << "not refused any more";
    EXPECT_EQ(toldOf(wang), 3);

    // Goes past the route, which refuses whoever is blocked, straight to friends.request. Even
    // there no line may reach li.
    server.visit([&](hall::Hall& hall) {
        hall.accounts.byId(std::stoi(li.id))->blocked.insert("u:" + chen.id);
        hall.friends.request(std::stoi(chen.id), std::stoi(li.id), "");
    });
    EXPECT_EQ(toldOf(chen), 0);
}

TEST_F(PeopleTest, NobodyIsToldOfARequestThatHeHasAnswered) {
    const auto news = [this] { return ask(li, "GET /rest/message2/new?b=0"); };
    // Both answers must take the request out of the news. The second round would also notice if
    // wang's accepted one turned up again.
    for (const auto& [asker, answer] : {std::pair{wang, "accept"}, {chen, "refuse"}}) {
        ask(asker, "POST /rest/friend2/requestFriend p=" + li.id);
        EXPECT_THAT(news(), HasSubstr(asker.name + "”想加您为好友"));
        ask(li, std::string("POST /rest/friend2/") + answer + "Friend p=" + asker.id);
        EXPECT_THAT(news(), Not(HasSubstr("想加您为好友")));
    }
}

// All of them are read again each time, while everybody else waits.
TEST_F(PeopleTest, NobodyHasFriendsAndChatsWithoutEnd) {
    server.visit([this](hall::Hall& hall) {
        // Made while there is still room, so that a request is waiting when the list is full.
        hall.friends.request(std::stoi(li.id), std::stoi(wang.id), "");
        for (int i = 1; i <= 2000; ++i) {
            // 2000 chats but no more friends than Most, each chat with a later time than the one
            // before. OR IGNORE passes over a pair that is there already.
            hall.store.run("INSERT OR IGNORE INTO chat_partners(player, partner, last, known) VALUES(?, ?, ?, 1)",
                           wang.id, i, i);
            if (i <= hall::Friends::Most)
                hall.store.run("INSERT INTO friends(player, friend) VALUES(?, ?)", wang.id, i);
        }
        // Far more were written than may be handed out: of 2000 partners fewer than 1100 come
        // back.
        EXPECT_LT(hall.chats.partnersOf(std::stoi(wang.id)).size(), 1100u);
        for (int i = 1; i <= 1000; ++i)
            hall.accounts.byId(std::stoi(wang.id))->blocked.insert("u:" + std::to_string(i));
    });
    // %3A is the colon, so the key is the usual "u:" and id. What stops it is the thousand entries
    // just made, and the answer asks to lift some first.
    EXPECT_THAT(ask(wang, "POST /rest/message2/chat/session/u%3A" + li.id + "/block"), HasSubstr("先解除几个"));
    EXPECT_THAT(ask(wang, "POST /rest/friend2/acceptFriend p=" + li.id), HasSubstr("好友已经满了"));
    EXPECT_THAT(ask(wang, "POST /rest/friend2/requestFriend p=" + chen.id), HasSubstr("好友已经满了"));
    // One friend fewer makes room for one. The request refused a moment ago has not been lost by
    // that and can now be accepted.
    server.visit([this](hall::Hall& hall) { hall.friends.end(std::stoi(wang.id), 7); });
    EXPECT_THAT(ask(wang, "POST /rest/friend2/acceptFriend p=" + li.id), HasSubstr(R"("k":0)"));
}

TEST_F(PeopleTest, WhoIsRefusedWaitsADay) {
    // Atomic, as the hall may read the clock while the test moves it on.
    std::atomic<std::time_t> now = 1'800'000'000;
    // The hall keeps a function that refers to the local now. The server belongs to the fixture
    // and outlives the test body, so the real clock must be back in place before the test ends.
    server.visit([&now](hall::Hall& hall) { hall.now = [&now] { return now.load(); }; });
    const std::string toLi = "POST /rest/friend2/requestFriend p=" + li.id;
    ask(wang, toLi);
    ask(li, "POST /rest/friend2/refuseFriend p=" + wang.id);
    EXPECT_THAT(ask(wang, toLi), HasSubstr(Refused));
    // Exactly a day is enough; the wait does not run a second longer.
    now += 24 * 60 * 60;
    EXPECT_THAT(ask(wang, toLi + "&n=a"), HasSubstr(R"("k":0)"));
    // Li asks while wang's request is still waiting. The two requests make them friends, which the
    // group below needs, and both greetings stand in the chat.
    EXPECT_THAT(ask(li, "POST /rest/friend2/requestFriend n=b&p=" + wang.id), HasSubstr(R"("k":0)"));
    const std::string said = ask(li, "GET /rest/message2/chat/session/u:" + wang.id + "/messages?z=0&A=9");
    EXPECT_THAT(said, AllOf(HasSubstr(R"("y":"a")"), HasSubstr(R"("y":"b")"))) << "both have greeted";

    ask(wang, "POST /rest/group2/Group i=" + li.id);
    // After the first leaving he can be added back at once, after the second he cannot. A day
    // later it is allowed again.
    for (const char* answer : {R"("p":0)", R"("p":1)"}) { // the first time may have been a slip
        ask(li, "POST /rest/group2/Group/100/members/leave");
        EXPECT_THAT(ask(wang, "POST /rest/group2/Group/100/members/add i=" + li.id), HasSubstr(answer));
    }
    now += 24 * 60 * 60;
    EXPECT_THAT(ask(wang, "POST /rest/group2/Group/100/members/add i=" + li.id), HasSubstr(R"("p":0)"));
    server.visit([](hall::Hall& hall) { hall.now = [] { return std::time(nullptr); }; });
}

TEST_F(PeopleTest, AGroupIsItsOwnersAndNobodyElseLooksIn) {
    EXPECT_THAT(ask(wang, "POST /rest/group2/Group i=" + li.id), HasSubstr(R"("p":1)")) << "they are no friends yet";
    befriend(wang, li);
    EXPECT_THAT(ask(wang, "POST /rest/group2/Group i=" + li.id), HasSubstr(R"("c":100)"));
    EXPECT_THAT(contacts(li), AllOf(HasSubstr("老王、小李"), HasSubstr("牌厅广场")));

    const std::string group = " /rest/group2/Group/100";
    EXPECT_THAT(ask(li, "GET" + group), AllOf(HasSubstr("2 位成员"), HasSubstr(R"("h":)" + wang.id)));
    // To chen the group looks as if it did not exist: the same 404 that its owner gets once it has
    // been deleted.
    for (const char* path : {"", "/members"})
        EXPECT_THAT(ask(chen, "GET" + group + path), StartsWith("404"));
    // Neither a member nor an outsider may add, remove, rename or delete. The group must come
    // through all eight tries unchanged for the steps below.
    for (const Player* player : {&li, &chen})
        for (const std::string& change :
             {"POST" + group + "/members/add i=" + chen.id, "POST" + group + "/members/remove i=" + li.id,
              "POST" + group + "/name a=x", "DELETE" + group})
            EXPECT_THAT(ask(*player, change), HasSubstr(R"("p":1)")) << player->name << " " << change;
    // The number must fill the whole segment. Read as 100, this would delete the group that is
    // used further on.
    EXPECT_THAT(ask(wang, "DELETE" + group + "abc"), HasSubstr(R"("p":1)"));

    befriend(chen, wang);
    // Li is a member already; naming him again does not spoil the adding of chen.
    EXPECT_THAT(ask(wang, "POST" + group + "/members/add i=" + chen.id + "," + li.id), HasSubstr(R"("p":0)"));
    EXPECT_THAT(ask(chen, "GET" + group + "/members"), AllOf(HasSubstr("阿陈"), HasSubstr(R"("m":50)")));
    // A blank, two characters that cannot be seen, and two names that pose as the customer
    // service, one in brackets and one with a space inside the word.
    for (const char* name : {"%20", "\u200b\u2060", "【客服小灯】", "官方客 服"})
        EXPECT_THAT(ask(wang, "POST" + group + "/name a=" + name), HasSubstr(R"("p":1)")) << name;
    // %26 is an ampersand within the value. It must not split the form, so the name comes back
    // whole as a&b.
    EXPECT_THAT(ask(wang, "POST" + group + "/name a=a%26b"), HasSubstr(R"("p":0)"));
    EXPECT_THAT(ask(li, "GET" + group), HasSubstr(R"("a":"a&b")"));

    // The owner names himself among those to remove. Li goes and he stays, as his tries to leave
    // and to delete show.
    EXPECT_THAT(ask(wang, "POST" + group + "/members/remove i=" + li.id + "," + wang.id), HasSubstr(R"("p":0)"));
    EXPECT_THAT(ask(li, "GET" + group), StartsWith("404"));
    EXPECT_THAT(ask(wang, "POST" + group + "/members/leave"), HasSubstr(R"("p":1)")) << "the owner stays";
    EXPECT_THAT(ask(chen, "POST" + group + "/members/leave"), HasSubstr(R"("p":0)"));
    EXPECT_THAT(ask(wang, "DELETE" + group), HasSubstr(R"("p":0)"));
    EXPECT_THAT(ask(wang, "GET" + group), StartsWith("404"));
    for (const char* change : {"POST /rest/group2/Group/1/members/leave", "DELETE /rest/group2/Group/1"})
        EXPECT_THAT(ask(wang, change), HasSubstr(R"("p":1)")) << "the hall's own groups stay";
}

TEST_F(PeopleTest, AGroupIsMadeWithThoseWhoWantTo) {
    befriend(wang, li);
    befriend(wang, chen);
    // The block comes after the friendship, so li is still a friend but does not want to be
    // fetched into a group by wang.
    server.visit([&](hall::Hall& hall) {
        hall.accounts.byId(std::stoi(wang.id))->name = "名字很长很长很长很长很长的老王";
        hall.accounts.byId(std::stoi(li.id))->blocked.insert("u:" + wang.id);
    });
    // Li and the 5 are passed over without a word, and the group is made with chen alone. It would
    // be refused if nobody remained.
    EXPECT_THAT(ask(wang, "POST /rest/group2/Group i=" + li.id + "," + chen.id + ",5"), HasSubstr(R"("c":100)"));
    EXPECT_THAT(ask(wang, "GET /rest/group2/Group/100/members"), AllOf(HasSubstr("阿陈"), Not(HasSubstr("小李"))));
    // The name is put together from the members' names. The quotation mark after it pins the end,
    // so a name that goes on would not match.
    const std::string name = "名字很长很长很长很长很长的老王、阿陈";
    EXPECT_THAT(ask(wang, "GET /rest/group2/Group/100"), HasSubstr(name + '"'));
    const int tea = hall::housePlayers()[5].id;
    // Done in the hall itself, as a player of the house has no session here to accept with.
    server.visit([&](hall::Hall& hall) {
        hall.friends.request(std::stoi(wang.id), tea, "");
        hall.friends.accept(tea, std::stoi(wang.id));
    });
    ask(wang, "POST /rest/group2/Group i=" + chen.id + "," + std::to_string(tea));
    // Three members this time, but the name is that of the first group: the third one would make
    // it too long and is left out.
    EXPECT_THAT(ask(wang, "GET /rest/group2/Group/101"), HasSubstr(name + '"')) << "no longer than one can type it";
}

TEST_F(PeopleTest, NoCoinsGoToAStrangerWhoWouldNotHearOfIt) {
    server.visit([&](hall::Hall& hall) {
        // Fifty messages without a single reply are what bars chen. Wang has written nothing and
        // may give with the very same form below.
        for (int i = 0; i < 50; ++i)
            hall.chats.write(std::stoi(chen.id), "u:" + li.id, {.text = "在吗"});
    });
    const std::string give = "POST /rest/user2/action a=give_score&x=score=100&v=" + li.id + "&y=u:" + li.id;
    EXPECT_THAT(ask(chen, give), HasSubstr("对方还没有回复"));
    EXPECT_EQ(scoreOf(li), 20000);
    EXPECT_THAT(ask(chen, "POST /rest/game2/property/consume/5 y=u:" + li.id), HasSubstr("对方还没有回复"));
    // The second try goes by way of an item. Chen's coins are untouched too, so neither refusal
    // has cost him anything.
    EXPECT_EQ(scoreOf(chen), 20000);
    EXPECT_THAT(ask(wang, give), HasSubstr(R"("D":0)"));
}

TEST_F(PeopleTest, AGiftStaysInItsChat) {
    befriend(wang, li);
    ask(wang, "POST /rest/group2/Group i=" + li.id);
    // w is the number of portions and y the chat. Whoever is in the chat can open one, so the
    // giver has to be in it himself.
    const std::string give = "POST /rest/user2/action a=give_score&x=score=", toGroup = "&w=2&y=g:100";
    EXPECT_THAT(ask(chen, give + "100" + toGroup), HasSubstr(R"("D":3)")) << "he is not in there";
    const std::string coins = ask(wang, give + "100" + toGroup);
    EXPECT_THAT(coins, AllOf(HasSubstr(R"("D":0)"), HasSubstr(R"("9":"100 金币，等大家点开来领")")));
    EXPECT_THAT(open(chen, coins), HasSubstr("tip:"));
    EXPECT_THAT(ask(wang, give + "100&w=1&y=u:" + li.id), HasSubstr(R"("D":3)")) << "anybody could open it";
    // 100 coins in 2 portions make 50, so li stands at 20050. Chen's try before this has taken
    // none of them.
    EXPECT_THAT(open(li, coins), HasSubstr("领到 50 金币"));
    EXPECT_EQ(scoreOf(li), 20050);

    const std::string giveItem = "POST /rest/user2/action a=give_property&x=type=";
    const auto flowersOf = [this](const Player& player) {
        std::int64_t count = 0;
        server.visit([&](hall::Hall& hall) { count = hall.items.count(std::stoi(player.id), Flower); });
        return count;
    };
    const std::int64_t flowers = flowersOf(wang);
    const std::string flower = ask(wang, giveItem + "3&quantity=1&v=" + li.id + "&y=u:" + li.id);
    EXPECT_THAT(flower, HasSubstr("已经到账"));
    // An item for one player with v is handed over when it is given; opening it afterwards just
    // says so and gives no second one.
    EXPECT_THAT(open(li, flower), HasSubstr("tip:您已经收到"));
    // With %26 the quantity is a part of x instead of a field of its own. Twenty portions of one
    // flower are more than wang has.
    EXPECT_THAT(ask(wang, giveItem + "3%26quantity=1%26random=true&w=20&y=g:100"), HasSubstr("道具不够"));
    EXPECT_THAT(open(li, ask(wang, giveItem + "3&quantity=1&w=1&y=g:100")), HasSubstr("tip:领到"));
    // One flower went straight to li and one through the group. The refused twenty must not have
    // taken any.
    EXPECT_EQ(flowersOf(wang), flowers - 2);
    EXPECT_EQ(flowersOf(li), flowers + 2);

    constexpr int Voucher = 302;
    // Given to wang first, so that the refusal below is about the kind of item and not about
    // having none.
    server.visit([&](hall::Hall& hall) { hall.items.add(std::stoi(wang.id), Voucher, 1, "奖励"); });
    EXPECT_THAT(ask(wang, giveItem + "302&quantity=1&v=" + li.id + "&y=u:" + li.id), HasSubstr("不能送人"));
    for (const int ofTheHouse : {hall::housePlayers().front().id, hall::customerService().id})
        EXPECT_THAT(ask(wang, give + "100&v=" + std::to_string(ofTheHouse)), Not(HasSubstr(R"("D":0)")));
    EXPECT_THAT(server.complaints(), IsEmpty());
}

TEST_F(PeopleTest, NothingWaitsWhereNobodyCanComeAnyMore) {
    std::atomic<std::time_t> now = 1'800'000'000;
    std::string chats[2];
    server.visit([&](hall::Hall& hall) {
        hall.now = [&now] { return now.load(); };
        // A room and a match both come to an end by themselves. Wang owns the one and joins the
        // other, so he may give in both chats.
        chats[0] = "r:" + std::to_string(*hall.rooms.open({.owner = std::stoi(wang.id), .zone = 109, .rounds = 1}));
        const hall::Matches::Match match = hall.matches.visibleTo(std::stoi(wang.id), now).front();
        hall.matches.join(match.id, std::stoi(wang.id));
        chats[1] = "mm:" + std::to_string(match.id);
    });
    const std::string give = "POST /rest/user2/action a=give_score&x=score=100&w=2&y=";
    for (const std::string& chat : chats)
        EXPECT_THAT(ask(wang, give + chat), HasSubstr(R"("D":0)"));
    now += 3 * 60 * 60;
    // The room number is read back out of "r:" and number. The room is ended by hand, while three
    // hours are enough for the match to be over.
    server.visit([&](hall::Hall& hall) { hall.rooms.end(hall::ChatName::read(chats[0]).number); });
    for (const std::string& chat : chats)
        EXPECT_THAT(ask(wang, give + chat), HasSubstr("已经结束"));
    ++now; // the hall looks each second
    // Two gifts of 100 had brought him down to 19800. Both have come back, though nobody opened
    // them and no day has passed.
    EXPECT_EQ(scoreOf(wang), 20000);
    server.visit([](hall::Hall& hall) { hall.now = [] { return std::time(nullptr); }; });
}

TEST_F(PeopleTest, NobodyGivesAwayTooMuchInADay) {
    const std::string give = "POST /rest/user2/action a=give_score&x=score=", toLi = "&v=" + li.id;
    // More than enough, so that the refusals come from the limits and not from an empty purse.
    server.visit([&](hall::Hall& hall) { hall.accounts.byId(std::stoi(wang.id))->score = 9'000'000; });
    // Ten at the table and ten in the chat share one count, so the next is refused with either
    // form. The two gifts of 50001 were refused and do not count.
    for (const std::string& where : {std::string(), "&y=u:" + li.id}) { // at a table, or in a chat
        EXPECT_THAT(ask(wang, give + "50001" + toLi + where), Not(HasSubstr(R"("D":0)")));
        for (int i = 0; i < 10; ++i)
            EXPECT_THAT(ask(wang, give + "10" + toLi + where), HasSubstr(R"("D":0)")) << i;
    }
    EXPECT_THAT(ask(wang, give + "10" + toLi), HasSubstr("明天再来"));
    // 20000 + 20 x 10: what was refused has not arrived.
    EXPECT_EQ(scoreOf(li), 20200);
}

TEST_F(PeopleTest, WhatNobodyTakesOfAGiftComesBack) {
    std::atomic<std::time_t> now = 1'800'000'000;
    server.visit([&now](hall::Hall& hall) { hall.now = [&now] { return now.load(); }; });
    befriend(wang, li);
    befriend(wang, chen);
    ask(wang, "POST /rest/group2/Group i=" + li.id + "," + chen.id);
    const auto give = [&](const std::string& what) {
        return ask(wang, "POST /rest/user2/action a=" + what + "&y=g:100");
    };
    // A request goes to the hall before the score is read, so that it has had a turn since the
    // clock was moved.
    const auto left = [&] {
        ask(wang, "GET /rest/user2/user/wealth");
        return scoreOf(wang);
    };
    // Five portions of 2000. Li takes one, so 8000 are left to come back: 20000 - 10000 + 8000 =
    // 18000.
    const std::string coins = give("give_score&x=score=10000&w=5");
    open(li, coins);
    // One second short of a day, when nothing may have come back yet.
    now += 24 * 60 * 60 - 1;
    EXPECT_EQ(left(), 10000);
    now += 1;
    EXPECT_THAT(open(chen, coins), HasSubstr("tip:"));
    EXPECT_EQ(left(), 18000);
    // Opening it again after the return must neither pay li once more nor bring the rest back a
    // second time.
    EXPECT_THAT(open(li, coins), HasSubstr("tip:"));
    EXPECT_EQ(left(), 18000) << "once";

    give("give_score&x=score=500&w=2");
    give("give_property&x=type=3&w=2");
    EXPECT_EQ(left(), 17500);
    // No time passes here. With the group gone, the 500 coins and the flowers return at once
    // instead of after a day.
    ask(wang, "DELETE /rest/group2/Group/100");
    EXPECT_EQ(left(), 18000) << "nobody is there any more";
    server.visit([&](hall::Hall& hall) {
        EXPECT_EQ(hall.items.count(std::stoi(wang.id), Flower), 2);
        // Flowers leave no line among the coins, so there are two returns here, of 8000 and 500,
        // but three messages below.
        const auto history = hall.store.run("SELECT amount FROM score_changes WHERE reason = '红包退回' ORDER BY id");
        ASSERT_EQ(history.size(), 2u);
        EXPECT_EQ(history[0].number(0), 8000);
        const auto news = hall.store.run("SELECT text FROM chat_messages WHERE text LIKE '%没有领完%' ORDER BY id");
        ASSERT_EQ(news.size(), 3u) << "two gifts of coins and one of flowers";
        EXPECT_EQ(news[0].text(0), "您送的红包没有领完，退回 8000 金币");
    });
    server.visit([](hall::Hall& hall) { hall.now = [] { return std::time(nullptr); }; });
}

TEST_F(PeopleTest, AReportIsKept) {
    EXPECT_THAT(ask(wang, "POST /rest/user2/complain v=" + li.id + "&t=3&u=%E4%BD%9C%E5%BC%8A%23group:11"),
                HasSubstr(R"("D":0)"));
    // Another kind t or another group behind the # makes a report of its own, even about the same
    // player.
    for (const std::string& other : {"v=" + li.id + "&t=1&u=", "v=" + li.id + "&t=3&u=%23group:12"})
        EXPECT_THAT(ask(wang, "POST /rest/user2/complain " + other), HasSubstr(R"("D":0)")) << "that is something else";
    // The second repeats the first report in other words: the same player, kind and group are
    // enough to know it again. The third has a kind that is not accepted.
    for (const std::string& refused : {std::string("v=5&t=1&u="), "v=" + li.id + "&t=3&u=again%23group:11",
                                       "v=" + chen.id + "&t=7&u=", std::string("v=0&t=1&u=%23group:11")})
        EXPECT_THAT(ask(wang, "POST /rest/user2/complain " + refused), HasSubstr(R"("D":1)")) << refused;
    EXPECT_THAT(ask(li, "POST /rest/user2/complain v=0&t=1&u=%23group:1"), HasSubstr(R"("D":0)"));
    server.visit([](hall::Hall& hall) {
        const std::vector<hall::Row> reports = hall.store.run("SELECT reason, content FROM complaints");
        // One, two and one from li. The four refused ones have left no row.
        ASSERT_EQ(reports.size(), 4u);
        EXPECT_EQ(reports[0].number(0), 3);
        // The words and the group are kept together as they were sent, with %23 turned back into
        // #.
        EXPECT_EQ(reports[0].text(1), "作弊#group:11");
    });
    EXPECT_THAT(server.complaints(), IsEmpty());
}
