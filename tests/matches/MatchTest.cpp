/*
 * Follows matches from signing up to the prize, both on the player's screens and in the hall's own
 * records. The hall's clock stands still until a test moves it, so a match begins, ends and pays
 * out exactly when the test says so. Some tests open the lobby and tap through the list; others
 * just sign in and post to the hall, then read scores, places and messages through server.visit.
 * Rounds are mostly counted in the hall directly instead of being played out at a table. The last
 * test applies the same result screen to a friends' room.
 */
#include "engine/ui/Button.h"
#include "framework/JsonUtil.h"
#include "hall/HousePlayers.h"
#include "hall/Routes.h"
#include "hall/tables/HallPlayers.h"
#include "landlord/TableTest.h"

using hall::Matches;
using testing::ElementsAre;
using testing::IsEmpty;

class MatchTest : public TableTest {
protected:
    // Sets the clock before a test takes its first step. The division cuts 1,766,491,500 down to
    // the full hour 1,766,491,200, and 720 seconds more make it 1,766,491,920.
    MatchTest() { setTime(Evening); }

    // 12 minutes past the hour, between two matches
    static constexpr std::time_t Evening = 1'766'491'500 / 3600 * 3600 + 12 * 60;

    // The hall's clock becomes a function that gives this one time again and again. The time is
    // copied into it, because the function outlives this call.
    void setTime(std::time_t now) {
        server.visit([now](hall::Hall& hall) { hall.now = [now] { return now; }; });
    }
    void openMatches() {
        bus()->invoke("show", "zonematch");
        pass(1);
        settle();
    }
    // The hall's answer; 0 when the player is in.
    int signUp(const Matches::Match& match) {
        // Two values stand for trouble: -1 until a reply has come, -2 for a reply without the
        // number. So the wait ends on such a reply too, and neither can be taken for the 0 of a
        // success.
        int code = -1;
        director()->httpPostGetJson("/rest/game2/match/" + std::to_string(match.id) + "/member", {},
                                    [&](int, rapidjson::Document& reply) { code = JsonUtil::getInt(reply, "N", -2); });
        EXPECT_TRUE(frameUntil([&] { return code != -1; }));
        return code;
    }
    // Asks the hall's accounts and not the session, which may not have heard of a change yet.
    std::int64_t score() {
        std::int64_t score = 0;
        server.visit([&](hall::Hall& hall) { score = hall.accounts.byId(session()->user.id)->score; });
        return score;
    }
    std::string button(std::size_t place) const {
        // A missing button counts as disabled too, so "enabled" is the stronger statement of the
        // two.
        const auto* node = engine::as<engine::Button>(findBelow(entry(place), "btn"));
        return node && node->isEnabled() ? "enabled" : "disabled";
    }
    // What the customer service has written so far: the ways that its messages lead.
    std::vector<std::string> news(const std::string& words) {
        // The words are a pattern for LIKE, so a percent sign stands for any text, and each
        // message that fits adds one entry.
        std::vector<std::string> ways;
        server.visit([&](hall::Hall& hall) {
            for (const hall::Row& row : hall.store.run("SELECT action FROM chat_messages WHERE text LIKE ?", words))
                ways.push_back(row.text(0));
        });
        return ways;
    }
    Matches::Match next(int offer = 0) {
        // Stays as it is when no open match fits. The return below leaves the visit, not this
        // function, and takes the first match that fits; offer 0 accepts whichever comes first.
        Matches::Match match;
        server.visit([&](hall::Hall& hall) {
            const int player = session()->user.id;
            for (const Matches::Match& visible : hall.matches.visibleTo(player, hall.now()))
                if (visible.stateAt(hall.now()) == Matches::State::Open &&
                    (offer == 0 || visible.number("id") == offer)) {
                    match = visible;
                    return;
                }
        });
        return match;
    }
};

TEST_F(MatchTest, APlayerSignsUpPlaysAndIsPaidForHisPlace) {
    openLobby();
    openMatches();
    look("matches-open");
    const Matches::Match match = next();
    EXPECT_EQ(said(0, "title"), match.offer->at("name").as_string());
    EXPECT_EQ(button(0), "enabled");
    tap(findBelow(entry(0), "btn"));
    settle();
    pass(3); // the tip goes, and the list is asked for again
    settle();
    look("matches-signed-up");
    EXPECT_EQ(button(0), "disabled") << "it has not begun";

    setTime(match.begins + 10);
    // The clock of the hall has jumped, but the screen learns of it when it next asks for the
    // list.
    pass(60); // the list looks by itself
    settle();
    look("matches-running");
    ASSERT_EQ(button(0), "enabled");
    // The same button that signed him up now leads to the table.
    tap(findBelow(entry(0), "btn"));
    ASSERT_TRUE(playUntil([this] { return table() != nullptr; }));
    EXPECT_EQ(table()->m_iMatchId, match.id);
    ASSERT_TRUE(press(tag::Start));
    ASSERT_TRUE(playUntil([this] { return table()->m_bRoundRunning; }));

    const int me = session()->user.id;
    // Read after signing up, so that a fee does not disturb the comparison with the prize at the
    // end.
    const std::int64_t before = session()->user.score;
    server.visit([&](hall::Hall& hall) {
        // The rounds go straight into the hall's count, since playing them out would take long. He
        // may play before each of them and no more after the last.
        for (int round = 0; round < match.number("rounds"); ++round) {
            EXPECT_TRUE(hall.matches.mayPlay(match.id, me, hall.now()));
            hall.matches.countRound(match.id, {{me, 100'000}});
        }
        EXPECT_FALSE(hall.matches.mayPlay(match.id, me, hall.now()));
    });
    show("main");
    const auto openResults = [&](const char* picture) {
        bus()->invoke("showResult", std::to_string(match.id) + " match");
        pass(1);
        settle();
        look(picture);
    };
    openResults("match-results-so-far");
    // The match has its result 18 minutes after Evening, at half past the hour. Until then his row
    // names that time instead of a prize.
    EXPECT_EQ(said(0, "rewardLabel"), hall::clockText(Evening + 18 * 60) + " 出结果") << "others may still win more";
    for (std::size_t place = 1; place < 5; ++place)
        EXPECT_EQ(said(place, "rewardLabel"), "");
    pressBack();
    pass(1);
    openMatches();
    look("matches-played");
    EXPECT_EQ(said(0, "status"), text("match_text_played"));
    pressBack();
    pass(1);

    // Ten minutes after the end the result is final and the prize is paid.
    setTime(match.ends + 600);
    openResults("match-results");
    EXPECT_EQ(said(0, "rewardLabel"), "3000 金币");
    EXPECT_EQ(said(0, "nameLabel"), session()->user.realName);
    // Three rounds of 100,000 each. These are points of the match: his coins grow by the prize of
    // 3000 alone, as the next check shows.
    EXPECT_EQ(said(0, "scoreMatchLabel"), "+300,000");
    server.visit([&](hall::Hall& hall) { EXPECT_EQ(hall.accounts.byId(me)->score, before + 3000); });
    ASSERT_THAT(news("%赢得 3000 金币%"), ElementsAre("showResult:" + std::to_string(match.id) + " match"))
        << "he may be anywhere by then";
    EXPECT_THAT(server.complaints(), IsEmpty());
}

TEST_F(MatchTest, TheFeeIsTakenOnceAndOnlyBeforeTheMatchBegins) {
    signIn();
    const Matches::Match match = next(2);
    ASSERT_GT(match.number("fee"), 0);
    const std::int64_t before = score();
    // At the very second of the beginning it is too late, one second earlier it is not. The
    // refusal comes first, so the score below also shows that it cost nothing.
    setTime(match.begins);
    EXPECT_NE(signUp(match), 0);
    setTime(match.begins - 1);
    EXPECT_EQ(signUp(match), 0);
    // A second try is refused and takes no second fee.
    EXPECT_NE(signUp(match), 0);
    EXPECT_EQ(score(), before - match.number("fee"));
    server.visit([&](hall::Hall& hall) {
        const Matches::Place last = hall.matches.places(match, match.begins).back();
        EXPECT_EQ(last.player, session()->user.id);
        EXPECT_EQ(last.reward, 0) << "he has not played";
    });
}

TEST_F(MatchTest, WhatWasPaidForIsNotPlayedAgainWhenTheClockIsSetRight) {
    signIn();
    const Matches::Match match = next(2);
    const std::int64_t before = score();
    // By now the match is over and paid for. Setting the clock back must not open it again,
    // although its beginning lies ahead once more.
    setTime(match.ends + 600);
    EXPECT_NE(signUp(match), 0);
    setTime(match.begins - 60);
    EXPECT_NE(signUp(match), 0) << "nothing would be counted any more";
    EXPECT_EQ(score(), before);
    // The hall offers a later match in its place.
    EXPECT_GT(next(2).begins, match.begins);
}

TEST_F(MatchTest, WhoHasSignedUpIsCalledOnceAndNotOutOfARound) {
    signIn();
    const Matches::Match match = next();
    ASSERT_EQ(signUp(match), 0);
    const std::string begins = "%" + std::string(match.offer->at("name").as_string()) + "开始了%";
    const std::string way = "joinMatch:" + std::to_string(match.id);

    hall::tables::HallPlayers players([this](const auto& task) { server.visit(task); });
    std::vector<hall::tables::Result> round = {{.player = session()->user.id}};
    std::vector<int> there;
    // The hall gets a function that reads the list anew, so a change to the list below is enough
    // to let him come in.
    server.visit([&](hall::Hall& hall) { hall.chats.playersThere = [&there] { return there; }; });
    // Puts him into a round before the match begins, which is the first of two reasons not to call
    // him.
    ASSERT_TRUE(players.hold(round, 100, {}, {}));
    setTime(match.begins + 1);
    EXPECT_THAT(news(begins), IsEmpty()) << "he has cards in his hand";
    ASSERT_TRUE(players.release(round));
    // Free again, but the list of those who are there is still empty.
    setTime(match.begins + 20);
    EXPECT_THAT(news(begins), IsEmpty()) << "he is not in the hall";
    there = {session()->user.id};
    setTime(match.begins + 21);
    EXPECT_THAT(news(begins), ElementsAre(way));
    // One second before the end there is still the one message, so he was not called again in
    // between.
    setTime(match.ends - 1);
    EXPECT_THAT(news(begins), ElementsAre(way));
}

TEST_F(MatchTest, WhoIsThereIsNotCalled) {
    signIn();
    const Matches::Match match = next();
    ASSERT_EQ(signUp(match), 0);
    server.visit([&](hall::Hall& hall) {
        hall.whereabouts.beginRound(session()->user.id); // since before
        const std::time_t now = match.begins + 60;
        // Set directly, because setTime would visit the hall from inside a visit. He is in a round
        // when the match begins.
        hall.now = [now] { return now; };
        // Counted before the round ends, so he is at no time both free and without a round in this
        // match.
        hall.matches.countRound(match.id, {{session()->user.id, -50}});
        hall.whereabouts.endRound(session()->user.id);
    });
    EXPECT_THAT(news("%开始了%"), IsEmpty());
    setTime(match.ends + 600);
    EXPECT_THAT(news("%打完了，您得了第%"), ElementsAre("showResult:" + std::to_string(match.id) + " match"))
        << "no prize, and his place all the same";
}

TEST_F(MatchTest, TheHousePlaysNoMoreRoundsThanAnybodyElse) {
    signIn();
    const Matches::Match match = next(2);
    const int opponent = hall::housePlayers().front().id;
    server.visit([&](hall::Hall& hall) {
        // The opponent has to be among the places, since the entry that is found is used without a
        // check.
        const auto scoreAtTheEnd = [&] {
            const auto places = hall.matches.places(match, match.resultAt());
            return std::ranges::find(places, opponent, &Matches::Place::player)->score;
        };
        // The score the house player has without a round at a table. It must not be zero, or the
        // sum at the end would prove nothing.
        const std::int64_t elsewhere = scoreAtTheEnd();
        ASSERT_NE(elsewhere, 0);
        // One round more than allowed. With three rounds that makes four calls of 1000, and still
        // 3000 count. They replace the score from elsewhere and are not added to it.
        for (int round = 0; round < match.number("rounds") + 1; ++round)
            hall.matches.countHouse(match.id, opponent, 1000);
        const std::int64_t here = 1000 * match.number("rounds");
        EXPECT_EQ(scoreAtTheEnd(), here);

        hall.store.run("UPDATE matches SET paid = 2 WHERE id = ?", match.id); // when it still played both
        // The match is read again, because the copy from above does not know the changed mark.
        // With that mark both scores are added up.
        const auto places = hall.matches.places(*hall.matches.find(match.id), match.resultAt());
        EXPECT_EQ(std::ranges::find(places, opponent, &Matches::Place::player)->score, here + elsewhere);
    });
}

// Whoever is the landlord pays both others.
TEST_F(MatchTest, SaysHowMuchOfOnesOwnCoinsARoundCanCost) {
    server.visit([](hall::Hall& hall) {
        for (const auto& match : hall.world.records("matches")) {
            const auto* zone = hall.world.find("zones", match.at("zone").to_number<int>());
            ASSERT_TRUE(zone);
            // The cap limits what goes to one opponent, so the landlord can lose it twice. The
            // text counts in units of 10,000: a cap of 50,000 gives 100,000 and is written as 10.
            const int most = 2 * zone->at("cap").to_number<int>();
            EXPECT_THAT(std::string(match.at("detail").as_string()),
                        testing::HasSubstr("用自己的金币打，一局最多输 " + std::to_string(most / 10000) + " 万"));
        }
    });
}

TEST_F(MatchTest, RowsFollowWhatTheHallSaysOfAMatch) {
    struct Row {
        const char* match;
        const char* status;
        const char* button;
    };
    // The button follows "N" and "22", and "22" has to be a real true: the number 1 in the second
    // row leaves the button as it is for false. With "N" at 0, "40" chooses between the time from
    // "16" and the count from "21" and "20". The last two rows hold values that the screen does
    // not know, and it still has to show something sensible.
    const Row rows[] = {
        {R"("N": 0, "22": false, "40": 1, "16": "20:00")", "20:00", "enabled"},
        {R"("N": 0, "22": 1, "40": 2, "21": 3, "20": 6)", "3/6", "enabled"}, // a number is no yes
        {R"("N": 0, "22": true, "40": 2, "21": 3, "20": 6)", "3/6", "disabled"},
        {R"("N": 1, "22": true, "40": 1)", "match_text_start", "enabled"},
        {R"("N": 1, "22": false, "40": 1)", "match_text_start", "disabled"},
        {R"("N": 2, "22": true, "40": 1, "16": "20:30")", "match_text_played", "enabled"},
        {R"("N": 3, "40": 1)", "match_text_stop", "enabled"},
        {R"("N": 2, "40": 9)", "", "enabled"},
        {R"("N": 7, "40": 9)", "match_text_stop", "disabled"},
    };
    std::string reply;
    // Joins the rows into one JSON array: the first opens it, the others follow after a comma, and
    // the closing bracket is added below.
    for (const Row& row : rows)
        reply += (reply.empty() ? "[{" : ",{") + std::string(row.match) + "}";
    answer("/rest/game2/matches", reply + "]");
    openLobby();
    openMatches();
    look("matches-states");
    for (std::size_t i = 0; i < std::size(rows); ++i) {
        const std::string status = rows[i].status;
        // A status that begins with "match_" is the key of a text; the others are shown as they
        // stand.
        EXPECT_EQ(said(i, "status"), status.starts_with("match_") ? text(status) : status) << i;
        EXPECT_EQ(button(i), rows[i].button) << i;
    }
}

TEST_F(MatchTest, FriendsSeeWhatTheirRoomHasBroughtThem) {
    openLobby();
    int room = 0;
    server.visit([&](hall::Hall& hall) {
        const int me = session()->user.id;
        room = *hall.rooms.open({.owner = me, .zone = 109, .rounds = 4, .stake = 10});
        hall.rooms.countRound(room, {{me, -1500}});
    });
    bus()->invoke("showResult", std::to_string(room) + " friend");
    pass(1);
    settle();
    look("room-results");
    EXPECT_EQ(said(0, "scoreMatchLabel"), "-1,500");
    // The row is his own, and nobody adds himself as a friend.
    EXPECT_FALSE(findBelow(entry(0), "addFriBtn")->isVisible());
    // The rounds of a room are added up: -1500 and 1500 make 0, which is written with a plus. The
    // results are opened again to ask for the new sum.
    server.visit([&](hall::Hall& hall) { hall.rooms.countRound(room, {{session()->user.id, 1500}}); });
    bus()->invoke("showResult", std::to_string(room) + " friend");
    pass(1);
    settle();
    EXPECT_EQ(said(0, "scoreMatchLabel"), "+0");
}
