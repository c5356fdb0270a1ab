// The rooms of friends, from the lobby to the table.
#include "app/Commands.h"
#include "app/GameApplication.h"
#include "framework/JsonUtil.h"
#include "hall/Routes.h"
#include "hall_landlord/Guest.h"
#include "landlord/TableTest.h"
#include "lobby/rooms/ZoneFriendController.h"
#include "room/protocol/RoomFrames.h"
#include "ui/MainUtil.h"

#include <mutex>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::StartsWith;

namespace {

// Another player's client, as far as the hall sees it: a session of its own, and a line to the tables.
class OtherClient : public hall::Socket, public std::enable_shared_from_this<OtherClient> {
public:
    // The player is built before service_, as the members are declared in that order, so the
    // callback may run only once construction is over. The session comes straight from the hall's
    // accounts, without a login request.
    OtherClient(hall::Server& server, int zone, int player)
        : player(player, hall_landlord::Kind::Sensible, zone,
                 [this](const hall_landlord::Wrapper& message) {
                     service_.received(*this, RoomFrames::frame(message), true);
                 })
        , service_(server.landlord().sockets()) {
        server.visit([&](hall::Hall& hall) { session_ = hall.accounts.signIn(*hall.accounts.byId(player)); });
    }
    // Needs an object that a shared_ptr already owns, since shared_from_this hands the service a
    // share in it. That is why the constructor doesn't connect.
    void connect() {
        hall::Request request;
        request.path = "/room/landlord;jsessionid=" + session_;
        service_.opened(shared_from_this(), request);
    }
    // Nothing that the hall sends reaches the player until a test calls this, so a loop that waits
    // for the other player has to call it again and again.
    void hear() {
        std::vector<hall_landlord::Wrapper> heard;
        {
            // The lock covers just the taking of whole frames. The player hears them after it is
            // released, because his answer goes to the service, and a reply sent back on the same
            // thread would need this mutex again.
            const std::lock_guard lock(mutex_);
            while (const auto body = frames_.next())
                heard.push_back(*RoomFrames::read(*body));
        }
        for (const hall_landlord::Wrapper& message : heard)
            player.hear(message);
    }
    void send(const std::string&) override {}
    // Bytes are merely collected here, as this may run on a thread of the hall; the player is left
    // to the test's own thread.
    void sendBinary(const std::string& bytes) override {
        const std::lock_guard lock(mutex_);
        frames_.add(bytes.data(), bytes.size());
    }
    void close() override {}
    void cut() override {}

    hall_landlord::Guest player;

private:
    const hall::SocketService service_;
    std::string session_;
    std::mutex mutex_; // of what the hall says, on any thread
    RoomFrames frames_;
};

class RoomScreensTest : public TableTest {
protected:
    // Gives null if there is no list of that name.
    engine::Node* item(const std::string& list, std::size_t index) const {
        auto* view = find<engine::ListView>(list);
        return view ? view->item(index) : nullptr;
    }
    // The answer in the form that shows this text.
    engine::Node* option(const std::string& text) const {
        // The text must match the whole title, so "50" does not find a longer label that contains
        // it. Without a match the result is null.
        for (const auto& row : find("contentNode")->children())
            if (auto* title = engine::as<engine::Label>(row->childByName("title")); title && title->text() == text)
                return row;
        return nullptr;
    }
    // Sends a request and runs frames until it is answered. The -1 stands for "no answer yet"; an
    // answer without the key counts as 0, so it ends the wait as well. The callback writes to a
    // local variable, so the wait belongs in here.
    int ask(const std::string& path, const qel::QELDirector::Params& form, const char* key) {
        int found = -1;
        director()->httpPostGetJson(path, form, [&](int status, rapidjson::Document& reply) {
            EXPECT_EQ(status, 200) << path;
            found = JsonUtil::getInt(reply, key, 0);
        });
        EXPECT_TRUE(frameUntil([&] { return found >= 0; }));
        return found;
    }
    int signInAsAnother() {
        // Without its cookies the client is a stranger to the hall, and the login makes a second
        // guest. The game's own session object keeps the first player.
        engine::http().clearCookies();
        qel::QELDirector::Params form{{"f", ""}, {"j", "another"}};
        // These fields are sent with empty values, next to the two above.
        std::stringstream keys("11 k d 1 e h i l m c");
        for (std::string key; keys >> key;)
            form[key] = "";
        return ask("/rest/user2/login/guest", form, "b");
    }
};

} // namespace

TEST_F(RoomScreensTest, AFormOpensARoomAndItsTableStartsWhenAFriendHasJoined) {
    openLobby();
    tap("roomBtn");
    pass(0.5);
    look("menu");
    tap("room_menu_create.png");
    pass(1);
    settle();
    look("form");
    // Stops here if the questions have not arrived, as the taps below would get a null option.
    ASSERT_TRUE(option("4 局"));
    tap(findBelow(option("4 局"), "btn"));
    tap(findBelow(option("50"), "btn"));
    look("chosen");
    tap("create");
    tap("ok");
    ASSERT_TRUE(playUntil([this] { return table() != nullptr; }));
    // "rounds" and "stake" are what was tapped; "house" and "payer" were not touched and go out
    // with the values the form began with.
    EXPECT_THAT(server.requests("/rest/game2/room").at(0).values,
                ElementsAre(std::pair("48", "1"), std::pair("house", "yes"), std::pair("payer", "owner"),
                            std::pair("rounds", "4"), std::pair("stake", "50")));
    // The stake chosen in the form arrives at the table as its base score.
    EXPECT_EQ(table()->m_pZone->baseScore, 50);
    const int room = table()->m_iRoomId;
    // The room is known before the player sits at a table, so the table id needs a wait of its
    // own.
    ASSERT_TRUE(playUntil([this] { return table()->m_iTableId > 0; }));
    look("waiting");

    const int friendId = signInAsAnother();
    // The friend joins through the hall first and asks for a seat at the table afterwards. The
    // request goes out under the cookies that signInAsAnother has left.
    EXPECT_EQ(ask("/rest/game2/room/" + std::to_string(room), {}, "N"), 0);
    const auto friendsClient = std::make_shared<OtherClient>(server, 109, friendId);
    OtherClient& other = *friendsClient;
    other.connect();
    other.player.askForSeat(1, room);
    // Both sides have to see the round: the other client, which hears only what this loop lets it
    // hear, and the table on screen.
    ASSERT_TRUE(playUntil([&] {
        other.hear();
        return other.player.isPlaying && table()->m_bRoundRunning;
    }));
    EXPECT_EQ(other.player.table, table()->m_iTableId);
    look("playing");

    const int me = session()->user.id;
    // After this tap the round runs to its end without further taps for the player on screen.
    tap("robotBtn");
    ASSERT_TRUE(playUntil([&] {
        other.hear();
        return !table()->m_bRoundRunning;
    }));
    // The condition never holds, so this simply plays on for the given time, in which the result
    // and the new score can arrive.
    playUntil([] { return false; }, 3);
    look("paid");
    server.visit([&](hall::Hall& hall) {
        const std::int64_t score = hall.accounts.byId(me)->score;
        EXPECT_EQ(session()->user.score, score) << "the owner has paid for the room";
        // The start of 20,000, plus what the round brought, minus the fee of 300: a round lost
        // with -100 would leave 19,600.
        EXPECT_EQ(score, 20000 + hall.rooms.scoresOf(room).at(me) - 300);
    });
    EXPECT_THAT(server.complaints(), IsEmpty());
}

TEST_F(RoomScreensTest, TheListShowsTheRoomsOfThePlayer) {
    std::string many;
    for (int i = 0; i < 200; ++i)
        many += R"({"24": )" + std::to_string(100000 + i) + R"(, "6": 1, "19": 1, "11": "底分 10"},)";
    // Turns the comma after the last entry into the closing bracket. The opening one is added
    // where the text is used.
    many.back() = ']';
    openLobby();
    const int me = session()->user.id;
    // The first room belongs to the player and the other two to account 7. The last has neither
    // rounds nor a description, and a type that no picture belongs to.
    server.answer("/rest/game2/rooms", [&, me](const hall::Request&) {
        return hall::Reply{200, R"([{"24": 123456, "6": )" + std::to_string(me) +
                                    R"(, "19": 1, "9": 3, "10": 8, "11": "底分 10\n房主“游客”付房费"},
            {"24": 654321, "6": 7, "19": 2, "9": 2, "11": "底分 100 · 房费每人 320\n房主“一个名字很长很长的朋友”"},
            {"24": 200300, "6": 7, "19": 99}])"};
    });
    director()->addNode("layout/zonefriend.qel");
    settle();
    look("rooms-3");
    const auto titleOf = [this](std::size_t row) {
        return engine::as<engine::Label>(findBelow(item("listView", row), "title"))->text();
    };
    // With "9": 3 and "10": 8 the title reads 3/8, with "9": 2 alone it reads 2, and with neither
    // the bracket is left out.
    EXPECT_EQ(titleOf(0), "房间 123456 (3/8局)");
    EXPECT_EQ(titleOf(1), "房间 654321 (2局)");
    EXPECT_EQ(titleOf(2), "房间 200300");

    EXPECT_EQ(findBelow(item("listView", 2), "typeSprite")->isVisible(), false);

    // The hall refuses the removal, so the row must stay and the player is told.
    server.misbehave("/rest/game2/room/654321", hall::Fault::refuse(500));
    tap(findBelow(item("listView", 1), "remove"));
    settle();
    EXPECT_EQ(textOf("msg"), text("room_exit_fail"));
    EXPECT_EQ(find<engine::ListView>("listView")->itemCount(), 3u);

    // A long list, an empty one, and one whose entries are a number, a null and a room with a text
    // for its number. The odd entries still get a row each, and the note that there is nothing
    // shows for the empty list alone.
    for (const auto& [reply, rows] : {std::pair{"[" + many, 200u}, {"[]", 0u}, {R"([7, null, {"24": "x"}])", 3u}}) {
        answer("/rest/game2/rooms", reply);
        // Asks for the list again on the open popup, without building a second one.
        qel::findController<ZoneFriendController>(find("popup"))->loadZoneFriend();
        settle();
        pass(1);
        EXPECT_EQ(find<engine::ListView>("listView")->itemCount(), rows);
        EXPECT_EQ(isShown("node_waiting_datanone"), rows == 0);
        look("rooms-" + std::to_string(rows));
    }
}

TEST_F(RoomScreensTest, AnOwnerEndsHisRoomAndAFriendLeavesIt) {
    openLobby();
    const int me = session()->user.id;
    int own = 0, other = 0, third = 0;
    server.visit([&](hall::Hall& hall) {
        own = *hall.rooms.open({.owner = me, .zone = 109, .rounds = 4, .stake = 10});
        // One of the four rounds is counted, so three are left. The question below names that
        // number.
        hall.rooms.countRound(own, {{me, 0}});
        hall.rooms.leave(me, own); // he has let his friends wait for too long, and it is his room all the same
        const int zhou = hall.accounts.create("friend", "老周").id;
        // Opened in the order own, other, third, and listed the other way round. That is why the
        // taps on row 0 below reach third, then other, then own.
        for (int* room : {&other, &third}) {
            *room = *hall.rooms.open({.owner = zhou, .zone = 209, .rounds = 4});
            hall.rooms.join(me, *room);
        }
    });
    tap("roomBtn");
    tap("room_menu_list.png");
    settle();
    ASSERT_EQ(find<engine::ListView>("listView")->itemCount(), 3u);
    look("rooms-of-two");
    // Waits until the message has gone again, so that the next check can't read an old one.
    const auto hearHow = [&](const char* told) {
        settle();
        EXPECT_EQ(textOf("msg"), text(told));
        pass(4);
    };
    // The cut takes away the answer but not the deed: the hall has already let the player out, and
    // the list must show it.
    server.misbehave("/rest/game2/room/" + std::to_string(third), hall::Fault::cut());
    tap(findBelow(item("listView", 0), "remove")); // the newest is the first
    hearHow("room_exit_fail");
    EXPECT_EQ(find<engine::ListView>("listView")->itemCount(), 2u) << "he has left it, though no answer was heard";
    tap(findBelow(item("listView", 0), "remove"));
    hearHow("room_exit_ok");
    tap(findBelow(item("listView", 0), "remove"));
    EXPECT_THAT(textOf("msg"), HasSubstr("还有 3 局没打")) << "he is asked, and hears what he gives away";
    pass(1);
    look("end-room");
    // Cancelling the question must leave the room as it was, which the hall's own data confirm.
    tap("cancel");
    pass(2);
    settle();
    server.visit([&](hall::Hall& hall) { EXPECT_TRUE(hall.rooms.find(own)->isOpen); });
    tap(findBelow(item("listView", 0), "remove"));
    tap("ok");
    hearHow("room_remove_ok");
    EXPECT_EQ(find<engine::ListView>("listView")->itemCount(), 0u);
    // Ending closes the owner's room for everybody, while a friend who leaves is merely no longer
    // in it: the other room stays open.
    server.visit([&](hall::Hall& hall) {
        EXPECT_FALSE(hall.rooms.find(own)->isOpen);
        EXPECT_TRUE(hall.rooms.find(other)->isOpen);
        EXPECT_FALSE(hall.rooms.isIn(me, other));
    });
}

TEST_F(RoomScreensTest, WhoEndsARoomInItsFirstRoundHearsThatItIsPaidFor) {
    openLobby({2340, 1080});
    // No round has been counted in this room, unlike in the test before, so the question has to
    // warn of the fee instead of naming the rounds played.
    server.visit([](hall::Hall& hall) { hall.rooms.open({.owner = session()->user.id, .zone = 109, .rounds = 4}); });
    tap("roomBtn");
    tap("room_menu_list.png");
    settle();
    tap(findBelow(item("listView", 0), "remove"));
    pass(1);
    look("end-first-round");
    EXPECT_THAT(textOf("msg"), HasSubstr("房费照收"));
}

// A tap on the next game, and at once on "create".
TEST_F(RoomScreensTest, TheFormSendsWhatItShowsOrNothing) {
    // A line of "Y" is an option: "2=two" shows "two" and sends "2", while "last" stands for both.
    // "Z" lists what is ticked at the start, here "x&y" and "z". The radio question has to be
    // answered, the checkbox need not be.
    const std::string fields = R"({"N": 0, "3": [
        {"X": "radio", "13": "b", "W": "一个名字很长很长很长很长很长很长的问题", "Y": "1=one\n2=two", "1": 1},
        {"X": "checkbox", "13": "a", "W": "A", "Z": "x&y\nz", "Y": "x&y\nz=Z\nlast", "2": 0},
        {"X": "label", "W": "N", "Z": "note"}]})";
    openLobby();
    // Game 1 gets the three fields and any other game an empty form, so a mix-up between the two
    // would be visible.
    server.answer("/rest/game2/room_fields", [fields](const hall::Request& request) {
        return hall::Reply{200, request.number("48") == 1 ? fields : R"({"N": 0, "3": []})"};
    });
    director()->addNode("layout/roomcreate.qel");
    pass(0.5);
    settle();
    // Nothing is chosen for the radio question, so the form names it and sends nothing.
    tap("create");
    EXPECT_EQ(textOf("msg"), "[一个名字很长很长很长很长很长很长的问题] 必选*");
    pass(4);

    // These choices are lost with the change of game. The same three taps follow below, and if the
    // first ones had been kept, they would switch Z on and "last" off again.
    tap(findBelow(option("two"), "btn"));
    tap(findBelow(option("Z"), "btn"));
    tap(findBelow(option("last"), "btn"));
    // Holds back the other game's questions, so that "create" is tapped while the old ones are
    // still on screen.
    server.misbehave("/rest/game2/room_fields", hall::Fault::late(0.2));
    tap(findBelow(item("gameList", 1), "btn"));
    tap("create");
    EXPECT_FALSE(isShown("ok")) << "the questions on screen are those of another game";
    tap(findBelow(item("gameList", 0), "btn")); // its questions are known: they come at once
    settle();
    ASSERT_TRUE(option("two")) << "the late answer is for the other game";
    tap(findBelow(option("two"), "btn"));
    tap(findBelow(option("Z"), "btn"));
    tap(findBelow(option("last"), "btn"));
    tap("create");
    EXPECT_EQ(textOf("value"), "x&y last") << "the question names what was chosen";
    EXPECT_THAT(textOf("msg"), HasSubstr(MainUtil::getGameNameCNByType(1)));
    look("room-question");
    // The hall says no with a code in a normal answer, which the form explains as too low a score.
    answer("/rest/game2/room", R"({"N": 1})");
    tap("ok");
    settle();
    // "a" began as "x&y" and "z"; the taps took "z" out and put "last" in, and the values are
    // joined with a semicolon. "two" is sent as "2".
    EXPECT_THAT(server.requests("/rest/game2/room").at(0).values,
                ElementsAre(std::pair("48", "1"), std::pair("a", "x&y;last"), std::pair("b", "2")));
    EXPECT_THAT(textOf("msg"), StartsWith(text("match_text_score_low") + "\n现在就有免费的：")) << "and nothing else";
    EXPECT_FALSE(isShown("contentNode"));
}

TEST_F(RoomScreensTest, ATapOnAGameOpensOneRoom) {
    openLobby();
    engine::spriteFrames().removeUnused(); // as when memory is short
    director()->addNode("layout/gameselect.qel");
    pass(0.5);
    look("picker");
    // The second tap must not open another room: one request goes out, and the hall holds one
    // room.
    tapTwice("btn_game_type_22.png");
    settle();
    ASSERT_EQ(server.requests("/rest/game2/room").size(), 1u);
    EXPECT_THAT(server.requests("/rest/game2/room").at(0).values, ElementsAre(std::pair("17", "209")));
    server.visit([&](hall::Hall& hall) { EXPECT_EQ(hall.rooms.roomsOf(session()->user.id).size(), 1u); });
    settle();
    EXPECT_TRUE(isShown("remove")) << "he sees his room";
    look("picked");
    // One press of Back for one layer: tests below look for the lobby's menu straight after it, so
    // a layer left behind would be noticed.
    const auto goBack = [this] {
        pass(4); // the tip has gone
        engine::input().keyPressed(engine::KeyCode::Back);
        engine::input().keyReleased(engine::KeyCode::Back);
        pass(0.5);
    };
    goBack();
    tap("roomBtn");
    EXPECT_TRUE(isShown("quick")) << "nothing else lies over the lobby";
    goBack();

    session()->games.resize(1); // nothing to pick: the room is asked for at once, and nobody sees the picker
    director()->addNode("layout/gameselect.qel");
    settle();
    // The second request was sent without any tap on a game.
    EXPECT_EQ(server.requests("/rest/game2/room").size(), 2u);
    goBack();
    tap("roomBtn");
    EXPECT_TRUE(isShown("quick"));
}

TEST_F(RoomScreensTest, ALayoutMayChooseTheGamesForRooms) {
    openLobby();
    std::filesystem::create_directories(folder() / "layout");
    // The properties choose the games: 1 gets another picture than usual, the picture of 2 doesn't
    // exist, and 24 has its own. Game 3 has no property. So 21 and 24 are what can be shown.
    std::ofstream(folder() / "layout/picker.qel")
        << R"(<Node><Component name="GameSelectController"/><ListView name="listView" width="1000" height="400"/>
              <Property key="gameBtn_1" value="btn_game_type_21.png"/><Property key="gameBtn_2" value="nowhere.png"/>
              <Property key="gameBtn_24" value="btn_game_type_24.png"/></Node>)";
    std::ofstream(folder() / "layout/gameselect_item.qel")
        << R"(<Node width="200" height="200"><Button name="visit" width="100" height="100"/></Node>)";
    // Opens a new picker on each call and looks below that one only, as an earlier picker may
    // still be in the scene.
    const auto shown = [this] {
        engine::Node* picker = director()->addNode("layout/picker.qel");
        pass(0.5);
        std::vector<std::string> names;
        for (const char* game : {"21", "22", "23", "24"})
            if (findBelow(picker, "btn_game_type_" + std::string(game) + ".png")) names.emplace_back(game);
        return names;
    };
    EXPECT_THAT(shown(), ElementsAre("21", "24"));
    // The same result is expected when files are found through the test's folder alone.
    engine::files().setSearchPaths({folder().string()}); // nothing but what code asks for
    EXPECT_THAT(shown(), ElementsAre("21", "24"));
    tap("btn_game_type_24.png");
    settle();
    EXPECT_EQ(server.requests("/rest/game2/room").size(), 1u);
}

TEST_F(RoomScreensTest, AnEmptyPurseHearsOfFreeCoinsBeforeAnyShop) {
    openLobby();
    server.visit([](hall::Hall& hall) {
        hall::Account& poor = *hall.accounts.byId(session()->user.id);
        // Pays out the whole score, so the purse holds exactly 0.
        ASSERT_TRUE(poor.pay(poor.score, "test"));
    });
    // The score was changed in the hall behind the client's back, so the client has to ask for it.
    GameServices::refreshScore();
    settle();
    int match = 0;
    server.visit([&match](hall::Hall& hall) {
        // Looks for a match that is open now and asks for at least 10,000 coins. Its id is not
        // fixed, so it is read from the hall.
        for (const hall::Matches::Match& each : hall.matches.visibleTo(session()->user.id, hall.now()))
            if (each.stateAt(hall.now()) == hall::Matches::State::Open && each.number("minimum") == 10000)
                match = each.id;
    });
    const struct {
        const char* name;
        std::string argument;
        const char* missing;
    } cases[] = {
        {"property", "buy 1", "还差 100 金币。"},
        {"match", "apply " + std::to_string(match), "还差 10,000 金币。"},
        {"missingCoins", "0", "金币不够"},
    };
    for (const auto& test : cases) {
        bus()->invoke(test.name, test.argument);
        settle();
        look(std::string("poor-") + test.name);
        EXPECT_THAT(textOf("msg"), testing::AllOf(StartsWith(test.missing), HasSubstr("现在就有免费的：")));
        EXPECT_TRUE(isShown("shop"));
        // Closes the message before the next case, and shows that the shop is an offer the player
        // can turn down.
        tap("cancel");
        pass(1);
        EXPECT_FALSE(isShown("shop")) << "and nothing has opened by itself";
    }
}

TEST_F(RoomScreensTest, WhoHasHadAllThatIsFreeIsLedToTheFreeMatch) {
    openLobby();
    server.visit([](hall::Hall& hall) {
        hall::Account& player = *hall.accounts.byId(session()->user.id);
        ASSERT_TRUE(player.pay(player.score, "test"));
        // Uses up what is free for today: the rewards are stamped with the hall's date, the spins
        // of the day stand at 3, and the mails are gone. What is left to offer is the match
        // without a fee.
        for (const char* gift : {"1", "3", hall::DailyGift})
            player.rewards[gift] = today(hall);
        hall.store.run("INSERT INTO spins VALUES(?, ?, 3)", player.id, today(hall));
        hall.store.run("DELETE FROM mails WHERE account = ?", player.id);
    });
    bus()->invoke("missingCoins", "0");
    settle();
    EXPECT_THAT(textOf("msg"), HasSubstr("晚灯小赛不要报名费"));
    // The same button that would lead to another gift now leads to the matches.
    tap("ok");
    settle();
    look("poor-match");
    EXPECT_TRUE(isShown("matchList"));
}

TEST_F(RoomScreensTest, AZoneShowsItsOwnRoomsAndOpensSuch) {
    openLobby();
    session()->setIntegerForKey("zone_type", 2);
    show("zone");
    pass(0.5);
    tap(findBelow(item("listView", 2), "cellBtn"));
    settle();
    // The list is asked for with the zone's number, so rooms of other zones stay out.
    EXPECT_THAT(server.requests("/rest/game2/rooms").at(0).values, ElementsAre(std::pair("17", "209")));
    look("zone-rooms");
    tap("create");
    pass(0.5);
    settle();
    // The form asks for the questions of game 2, the game whose zones were open, and not for those
    // of the first game.
    EXPECT_THAT(server.requests("/rest/game2/room_fields").at(0).values, ElementsAre(std::pair("48", "2")));
    look("zone-form");
}

TEST_F(RoomScreensTest, AZoneWithoutTablesSaysSo) {
    openLobby();
    constexpr int Game = 24;
    session()->setIntegerForKey("zone_type", Game);
    // Both the game and its zones lose their address, so neither can supply one for the other.
    session()->getGame(Game)->address = "";
    for (Zone* zone : session()->zones)
        if (zone->gameType == Game) zone->address = "";
    show("zone");
    pass(0.5);
    tap(findBelow(item("listView", 0), "cellBtn"));
    pass(0.5);
    EXPECT_EQ(textOf("msg"), text("no_tables"));
    look("no-tables");
}
