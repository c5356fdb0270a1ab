// What the hall keeps of its chats, and who may read and write them.
#include "hall/Routes.h"
#include "hall/tables/House.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Runs a hall within the test itself, with no server or screen, and checks who may read, write,
// hear and remove what in its chats. The hall takes its time from the member now, which the tests
// move by hand, and its news lands in told, one list of strings for a player. Tests write first,
// then have the news delivered and compare it with what a player can read. A private chat goes by
// a different key on either side, so the same line is looked up under two names.
class HallChatsTest : public testing::Test {
protected:
    HallChatsTest() {
        hall.now = [this] { return now; };
        // The news of a removal carries no text, so it ends in the minus sign: "u:100202 -".
        hall.chats.tell = [this](const hall::Chats::News& news) {
            told[news.player].push_back(news.key + (news.isRemoved ? " -" : " ") + news.line.text);
        };
        for (const char* name : {"an", "bo", "chen"})
            hall.accounts.create(name, name);
    }
    std::optional<int> write(int sender, const std::string& key, const std::string& text) {
        return hall.chats.write(sender, key, {.text = text});
    }
    // The offset counts back from the newest line, while the result runs from old to new. With "一"
    // and "三" in a chat, offset 1 and count 1 give "一".
    std::vector<std::string> read(int player, const std::string& key, int offset = 0, int count = 10) {
        std::vector<std::string> texts;
        for (const hall::ChatMessage& line : hall.chats.read(player, key, offset, count))
            texts.push_back(line.text);
        return texts;
    }
    // What a player's programs have heard since somebody was last asked.
    std::vector<std::string> takeNews(int player) {
        hall.chats.deliver();
        // The whole map is exchanged for an empty one, so asking for one player also drops what
        // the others have heard. A player without news gets an empty list.
        return std::exchange(told, {})[player];
    }
    // A private chat is named after the partner: what an writes to key(bo) is read by bo under
    // key(an).
    std::string key(int player) const { return "u:" + std::to_string(player); }

    std::time_t now = 1'800'000'000;
    hall::Hall hall;
    std::map<int, std::vector<std::string>> told;
    // These are the numbers the hall gives to its first accounts, so they hold as long as the
    // constructor creates the three in this order and no one before them.
    const int an = 100201, bo = 100202, chen = 100203;
};

} // namespace

TEST_F(HallChatsTest, OnlyThoseInAChatReadAndWriteIt) {
    ASSERT_EQ(hall.accounts.byAccount("an")->id, an);
    const int group = hall.groups.create(an, "牌友", {bo});
    const int room = *hall.rooms.open({.owner = an, .zone = 109, .rounds = 2});
    for (const std::string& chat : {"g:" + std::to_string(group), "r:" + std::to_string(room)}) {
        EXPECT_TRUE(write(an, chat, "来吗")) << chat;
        EXPECT_FALSE(write(chen, chat, "我也来")) << chat;
        EXPECT_THAT(read(chen, chat), IsEmpty()) << chat;
        EXPECT_THAT(read(an, chat), ElementsAre("来吗")) << chat;
    }
    EXPECT_TRUE(write(an, key(bo), "悄悄话"));
    EXPECT_THAT(read(bo, key(an)), ElementsAre("悄悄话"));
    EXPECT_THAT(read(chen, key(an)), IsEmpty());
    // None of these leads to a chat: the writer himself, a number without an account, an unknown
    // kind, a kind without a number, a group that does not exist, and a key whose number is no
    // number.
    for (const std::string& nobody :
         {key(an), key(7), std::string("x:1"), std::string("u"), std::string("g:99"), std::string("u:' OR 1=1 --")})
        EXPECT_FALSE(write(an, nobody, "有人吗")) << nobody;
    // A text of 1,048,576 letters is refused, and so is an empty one.
    EXPECT_FALSE(write(an, key(bo), std::string(1 << 20, 'a')));
    EXPECT_FALSE(write(an, key(bo), ""));
    // Bo is in the group but not in the room, so he hears two lines. What was refused has left no
    // news.
    EXPECT_THAT(takeNews(bo), ElementsAre("g:100 来吗", "u:100201 悄悄话"));
}

TEST_F(HallChatsTest, APlayersOwnWordsComeToAllHisPrograms) {
    const int first = *write(an, key(bo), "我在手机上");
    // The author hears his own line under the key of his partner. Taking the news here also
    // empties the list, so that the next look finds the removal alone.
    EXPECT_THAT(takeNews(an), ElementsAre("u:100202 我在手机上"));
    hall.chats.remove(an, first);
    EXPECT_THAT(takeNews(an), ElementsAre("u:100202 -"));
}

TEST_F(HallChatsTest, AnInvitationLastsAsLongAsItsRoom) {
    const int room = *hall.rooms.open({.owner = an, .zone = 109, .rounds = 2});
    const hall::ChatMessage invitation{.text = "来吗", .action = "joinRoom:" + std::to_string(room)};
    EXPECT_GT(hall.chats.say(an, key(bo), invitation).id, 0);
    hall.rooms.end(room);
    // The same invitation was accepted two lines above; it is the end of the room that makes it
    // fail. Here say is used, because it gives the reason, where write gives no more than an empty
    // result.
    EXPECT_THAT(hall.chats.say(an, key(bo), invitation).refusal, testing::HasSubstr("散了"));
}

TEST_F(HallChatsTest, WhoIsBlockedSpeaksToNobody) {
    // The list of the blocked holds chat keys, seen from the side of the one who blocks.
    hall.accounts.byId(bo)->blocked = {key(an)};
    write(an, key(bo), "在吗");
    EXPECT_THAT(takeNews(bo), IsEmpty());
    EXPECT_THAT(read(an, key(bo)), ElementsAre("在吗"));
    EXPECT_THAT(read(bo, key(an)), IsEmpty());
    hall.accounts.byId(bo)->blocked.clear();
    write(an, key(bo), "好久不见");
    // "在吗" stays hidden after the block is lifted: what counts is whether the writer was blocked
    // when he wrote.
    EXPECT_THAT(read(bo, key(an)), ElementsAre("好久不见"));
    EXPECT_EQ(hall.chats.unseen(bo, 0)->line.text, "好久不见");
}

TEST_F(HallChatsTest, WhatIsSaidToManyReachesThoseWhoWantToHearIt) {
    // The group "g:1" is for everybody, so the hall asks here who is present to learn whom to
    // tell.
    hall.chats.playersThere = [this] { return std::vector{an, bo, chen}; };
    const int match = hall.matches.visibleTo(an, now).front().id;
    for (const int player : {an, bo})
        hall.matches.join(match, player);
    const std::string matchKey = "mm:" + std::to_string(match);
    hall.accounts.byId(bo)->blocked = {"g:1"};
    write(an, "g:1", "大家好");
    write(an, matchKey, "加油");
    // Delivered by hand and not with takeNews, which would throw away chen's news while fetching
    // bo's.
    hall.chats.deliver();
    EXPECT_THAT(told[bo], ElementsAre(matchKey + " 加油"));
    EXPECT_THAT(told[chen], ElementsAre("g:1 大家好")) << "he does not play in the match";
}

TEST_F(HallChatsTest, AMessageIsTakenBackByItsAuthorAndHiddenByOthers) {
    const int first = *write(an, key(bo), "一");
    const int second = *write(an, key(bo), "二");
    write(bo, key(an), "三");
    takeNews(an);
    EXPECT_FALSE(hall.chats.remove(chen, first));
    // The recipient may remove the line too, but that hides it from him alone: an is not told and
    // still reads it.
    EXPECT_TRUE(hall.chats.remove(bo, first));
    // This also empties what bo has heard so far, so that the removal of the second line stands
    // alone below.
    EXPECT_THAT(takeNews(an), IsEmpty());
    EXPECT_THAT(read(bo, key(an)), ElementsAre("二", "三"));
    EXPECT_THAT(read(an, key(bo)), ElementsAre("一", "二", "三"));
    EXPECT_TRUE(hall.chats.remove(an, second));
    EXPECT_THAT(takeNews(bo), ElementsAre("u:100201 -"));
    // One line is left to bo, "三", as he hid "一" and "二" was taken back. An offset of 1 skips it.
    EXPECT_THAT(read(bo, key(an), 1), IsEmpty());
    EXPECT_THAT(read(an, key(bo), 0, 1), ElementsAre("三"));
    EXPECT_THAT(read(an, key(bo), 1, 1), ElementsAre("一"));
}

TEST_F(HallChatsTest, TellsAbsentPlayersOfWhatTheyHaveNotSeen) {
    const int first = *write(an, key(bo), "一");
    EXPECT_EQ(hall.chats.unseen(bo, 0)->key, key(an));
    EXPECT_FALSE(hall.chats.unseen(bo, first)) << "he was told already";
    // A number beyond the last message must not count as having heard everything, or the player
    // would miss all until the hall got that far.
    EXPECT_TRUE(hall.chats.unseen(bo, 5000)) << "by a hall whose file was damaged";
    EXPECT_FALSE(hall.chats.unseen(an, 0)) << "it is his own";
    // From here on the hall itself knows that bo has seen the line, so even a program that asks
    // from the beginning gets nothing.
    hall.chats.see(bo, key(an), first);
    for (const int since : {0, -1}) // some program may ask for anything
        EXPECT_FALSE(hall.chats.unseen(bo, since)) << since;
    hall.chats.playersThere = [this] { return std::vector{an, bo}; };
    write(an, "g:1", "大家好");
    EXPECT_FALSE(hall.chats.unseen(bo, 0)) << "everybody talks there";
    // A line to everybody is delivered to those present, though it does not count as unseen for
    // those who were away.
    EXPECT_THAT(takeNews(bo), ElementsAre("u:100201 一", "g:1 大家好"));
    hall.inhabitants.inform(bo, "您离开的那局打完了");
    EXPECT_EQ(hall.chats.unseen(bo, first)->line.text, "您离开的那局打完了");
    EXPECT_THAT(takeNews(bo), ElementsAre("u:10 您离开的那局打完了"));
}

TEST_F(HallChatsTest, RemembersForEachChatWhatWasSeen) {
    const int first = *write(an, key(bo), "一");
    const int second = *write(chen, key(bo), "二");
    // 150 lines go to everybody and 150 to chen, all of them newer than the two for bo. They must
    // not push his out of sight.
    for (int i = 0; i < 300; ++i)
        write(an, i % 2 ? "g:1" : key(chen), "别人的话");
    EXPECT_EQ(hall.chats.unseen(bo, 0)->line.text, "二") << "however much others talk";
    // The second line has the higher number, yet seeing it does not cover the first, which stands
    // in another chat.
    hall.chats.see(bo, key(chen), second);
    EXPECT_EQ(hall.chats.unseen(bo, 0)->line.text, "一");
    hall.chats.see(bo, key(an), first);
    EXPECT_FALSE(hall.chats.unseen(bo, 0));
}

TEST_F(HallChatsTest, LetsNobodyTalkWithoutAPause) {
    for (int i = 0; i < hall.chats.mostInARow; ++i) {
        EXPECT_EQ(hall.chats.secondsToPause(an), 0);
        hall.chats.say(an, "g:1", {.text = "买金币找我"});
        now += i % 10 == 0;
    }
    // A full pause is ten seconds, as the second round shows where the clock stands still. Three
    // have passed since the first line, which leaves 7.
    EXPECT_EQ(hall.chats.secondsToPause(an), 7);
    EXPECT_EQ(hall.chats.secondsToPause(bo), 0);
    now += 7;
    EXPECT_EQ(hall.chats.secondsToPause(an), 0);

    for (int i = 0; i < hall.chats.mostInARow; ++i)
        hall.chats.say(an, "g:1", {.text = "买金币找我"});
    EXPECT_EQ(hall.chats.secondsToPause(an), 10);
    // With the clock an hour back, the last lines seem to lie in the future. If they counted, he
    // would have to wait for more than an hour.
    now -= 60 * 60;
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(hall.chats.secondsToPause(an), 0) << "the clock was set right";
        hall.chats.say(an, "g:1", {.text = "现在几点"});
    }
}

TEST_F(HallChatsTest, StrangersDoNotCrowdAPlayersList) {
    const auto speak = [this] {
        int taken = 0;
        // One line a second is slow enough not to need a pause, so what is refused here is refused
        // for want of an answer.
        for (int i = 0; i < 60; ++i, ++now)
            taken += hall.chats.say(chen, key(an), {.text = "在吗"}).id > 0;
        return taken;
    };
    EXPECT_EQ(speak(), 50) << "nobody answers";
    write(an, key(chen), "在");
    // An answer starts the count again, and again 50 of the 60 lines are taken.
    EXPECT_EQ(speak(), 50);
    hall.friends.request(an, bo, "");
    hall.friends.accept(bo, an);
    for (int i = 0; i < 100; ++i)
        write(hall.accounts.create("", "").id, key(an), "加我");
    const std::vector<int> partners = hall.chats.partnersOf(an);
    // Bo is there as a friend without having written a word, and chen because he was answered.
    // That leaves room for 50 of the 100 strangers.
    EXPECT_EQ(partners.size(), 52u);
    EXPECT_THAT(partners, testing::IsSupersetOf({bo, chen}));
}

TEST_F(HallChatsTest, ThePlayersOfTheHouseKeepCompany) {
    const int zhou = hall::housePlayers().front().id;
    hall.friends.request(an, zhou, "你好");
    write(an, key(zhou), "你好");
    write(an, key(zhou), "来一局？");
    hall.inhabitants.live();
    EXPECT_FALSE(hall.friends.areFriends(an, zhou)) << "nobody answers at once";
    // The house acts when live is called and goes by the hall's clock, so both have to move
    // together.
    for (int second = 0; second < 10; ++second, ++now)
        hall.inhabitants.live();
    EXPECT_TRUE(hall.friends.areFriends(an, zhou));
    EXPECT_EQ(read(an, key(zhou)).size(), 5u)
        << "one answer to both messages, and to the new friend's greeting one word";
    write(an, "g:1", "有人吗");
    for (int second = 0; second < 30; ++second, ++now)
        hall.inhabitants.live();
    // The question and one answer: the players of the house do not all speak up at once.
    EXPECT_EQ(read(bo, "g:1").size(), 2u);
}

TEST_F(HallChatsTest, WhoIsInvitedOfTheHouseComesOrDeclines) {
    const int zhou = hall::housePlayers()[3].id;
    const int open = *hall.rooms.open({.owner = an, .zone = 109, .rounds = 2});
    const int forFriends = *hall.rooms.open({.owner = an, .zone = 109, .rounds = 2, .hasHousePlayers = false});
    // The first room is open to the house, the second is closed to it, and the third does not
    // exist.
    for (const auto& [room, comes] : {std::pair{open, true}, {forFriends, false}, {99, false}}) {
        hall.chats.write(an, key(zhou), {.text = "来一局", .action = "joinRoom:" + std::to_string(room)});
        // A second line right after the invitation must not make him forget it.
        write(an, key(zhou), "快来");
        for (int second = 0; second < 10; ++second, ++now)
            hall.inhabitants.live();
        // A fixed seed, so that the choice is the same in every run.
        std::mt19937 random(7);
        const auto guests = hall.inhabitants.guestsOf(room);
        EXPECT_EQ(hall::tables::findOpponent({}, {}, guests, random).id == zhou, comes) << room;
    }
    // Three rounds with two lines from an and one answer: 3 * 3 = 9.
    EXPECT_THAT(read(an, key(zhou)).size(), 9u) << "and each time he says so";
    // A second Inhabitants may put its own listener in this place, and it is gone at the end of
    // the statement. The first one's listener is therefore kept and put back.
    const auto hear = hall.chats.onWritten;
    EXPECT_THAT(hall::Inhabitants(hall).guestsOf(open), ElementsAre(zhou)) << "also after the hall has begun anew";
    hall.chats.onWritten = hear;
}
