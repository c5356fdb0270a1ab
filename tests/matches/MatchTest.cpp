#include "engine/ui/Button.h"
#include "framework/JsonUtil.h"
#include "hall/Routes.h"
#include "landlord/TableTest.h"

using hall::Matches;
using testing::IsEmpty;

class MatchTest : public TableTest {
protected:
    MatchTest() { setTime(Evening); }

    // 12 minutes past the hour, between two matches
    static constexpr std::time_t Evening = 1'766'491'500 / 3600 * 3600 + 12 * 60;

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
        int code = -1;
        director()->httpPostGetJson("/rest/game2/match/" + std::to_string(match.id) + "/member", {},
                                    [&](int, rapidjson::Document& reply) { code = JsonUtil::getInt(reply, "N", -2); });
        EXPECT_TRUE(frameUntil([&] { return code != -1; }));
        return code;
    }
    std::int64_t score() {
        std::int64_t score = 0;
        server.visit([&](hall::Hall& hall) { score = hall.accounts.byId(session()->user.id)->score; });
        return score;
    }
    std::string button(std::size_t place) const {
        const auto* node = engine::as<engine::Button>(findBelow(entry(place), "btn"));
        return node && node->isEnabled() ? "enabled" : "disabled";
    }
    Matches::Match next(int offer = 0) {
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
    pass(60); // the list looks by itself
    settle();
    look("matches-running");
    ASSERT_EQ(button(0), "enabled");
    tap(findBelow(entry(0), "btn"));
    ASSERT_TRUE(playUntil([this] { return table() != nullptr; }));
    EXPECT_EQ(table()->m_iMatchId, match.id);
    ASSERT_TRUE(press(tag::Start));
    ASSERT_TRUE(playUntil([this] { return table()->m_bRoundRunning; }));

    const int me = session()->user.id;
    const std::int64_t before = session()->user.score;
    server.visit([&](hall::Hall& hall) {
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

    setTime(match.ends + 600);
    openResults("match-results");
    EXPECT_EQ(said(0, "rewardLabel"), "3000 金币");
    EXPECT_EQ(said(0, "nameLabel"), session()->user.realName);
    EXPECT_EQ(said(0, "scoreMatchLabel"), "+300,000");
    server.visit([&](hall::Hall& hall) {
        EXPECT_EQ(hall.accounts.byId(me)->score, before + 3000);
        const auto news = hall.store.run("SELECT text, action FROM chat_messages WHERE text LIKE '%赢得了 3000 金币%'");
        ASSERT_EQ(news.size(), 1u) << "he may be anywhere by then";
        EXPECT_EQ(news[0].text(1), "showResult:" + std::to_string(match.id) + " match");
    });
    EXPECT_THAT(server.complaints(), IsEmpty());
}

TEST_F(MatchTest, TheFeeIsTakenOnceAndOnlyBeforeTheMatchBegins) {
    signIn();
    const Matches::Match match = next(2);
    ASSERT_GT(match.number("fee"), 0);
    const std::int64_t before = score();
    setTime(match.begins);
    EXPECT_NE(signUp(match), 0);
    setTime(match.begins - 1);
    EXPECT_EQ(signUp(match), 0);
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
    setTime(match.ends + 600);
    EXPECT_NE(signUp(match), 0);
    setTime(match.begins - 60);
    EXPECT_NE(signUp(match), 0) << "nothing would be counted any more";
    EXPECT_EQ(score(), before);
    EXPECT_GT(next(2).begins, match.begins);
}

TEST_F(MatchTest, RowsFollowWhatTheHallSaysOfAMatch) {
    struct Row {
        const char* match;
        const char* status;
        const char* button;
    };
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
    for (const Row& row : rows)
        reply += (reply.empty() ? "[{" : ",{") + std::string(row.match) + "}";
    answer("/rest/game2/matches", reply + "]");
    openLobby();
    openMatches();
    look("matches-states");
    for (std::size_t i = 0; i < std::size(rows); ++i) {
        const std::string status = rows[i].status;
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
    EXPECT_FALSE(findBelow(entry(0), "addFriBtn")->isVisible());
}
