// Messages with numbers that no round has: what is refused, and what the table makes of the rest.
#include "engine/core/Log.h"
#include "landlord/TableTest.h"
#include "landlord/sprites/SmallCards.h"
#include "landlord/table/MessageGate.h"

#include <google/protobuf/text_format.h>

#include <limits>

using testing::ElementsAre;

namespace {

// Gives the gate and the table messages written as protobuf text, with seats, cards, counts and
// sums beyond what a round has. The first test asks faultOf alone, without a table; the others
// open one, call its handlers directly, so that the gate is not in between, and look at the
// fields, labels and sprites that result. read turns the text into a message and cards writes the
// repeated card entries for it.
template <class Message>
Message read(const std::string& text) {
    google::protobuf::TextFormat::Parser parser;
    // The texts give only the fields that matter to a case; without this the parser would reject
    // those that lack a required one.
    parser.AllowPartialMessage(true);
    Message message;
    EXPECT_TRUE(parser.ParseFromString(text, &message)) << text;
    return message;
}

// Numbers run from 1 to 54 and then begin again, so the 55th entry is card 1. However long the
// list, each card in it is valid, and a refusal can only be due to the count.
std::string cards(int count) {
    std::string text;
    for (int i = 0; i < count; ++i)
        text += "card: " + std::to_string(i % 54 + 1) + ' ';
    return text;
}

} // namespace

TEST(MessageGate, RefusesWhatTheTableWouldReadWrongly) {
    struct Case {
        std::string message;
        bool isRefused;
    };
    // The brace stays open on purpose: each case that uses it adds its own fields and closes it.
    const std::string reconnect = "messagetype: RReconnectResult reconnectresult {reconnectresulttype: TABLEROBBED ";
    for (const Case& sent : {
             // Cases come in pairs on both sides of a limit: seat 2 passes and 3 does not, card 54
             // passes and 55 does not. Where a seat has no meaning, as in ROOMFULL, the same 3 is
             // let through.
             Case{"messagetype: RPlayerJoin playjoin {positionid: 2}", false},
             Case{"messagetype: RPlayerJoin playjoin {positionid: 3}", true},
             Case{"messagetype: RPlayerLeave playleave {positionid: -1}", true},
             Case{"messagetype: RDoubleResult doubleresult {positionid: 3}", true},
             Case{"messagetype: RDizhuChupai dizhuchupai {positionid: 3}", true},
             Case{"messagetype: REnterResult enterresult {enterresulttype: ROOMOK positionid: 3}", true},
             Case{"messagetype: REnterResult enterresult {enterresulttype: ROOMFULL positionid: 3}", false},
             Case{
                 "messagetype: REnterResult enterresult {enterresulttype: ROOMOK otherplayer {player {positionid: 3}}}",
                 true},
             // Nobody follows the last bid, and nobody has won a bidding that failed.
             Case{"messagetype: RRobActionResult robactionresult {isend: false nextpositionid: 3}", true},
             Case{"messagetype: RRobActionResult robactionresult {isend: true nextpositionid: 3}", false},
             Case{"messagetype: RRobEndResult robendresult {robendtype: ROB_OK robpositionid: 3}", true},
             Case{"messagetype: RRobEndResult robendresult {robendtype: ROB_FAIL robpositionid: 3}", false},
             Case{"messagetype: RRobEndResult robendresult {robendtype: ROB_OK laizi: 53}", true},
             Case{"messagetype: RCardActionResult cardactionresult {cardchu {card: 54}}", false},
             Case{"messagetype: RCardActionResult cardactionresult {cardchu {card: 55}}", true},
             Case{"messagetype: RCardActionResult cardactionresult {cardchu {card: 0}}", true},
             Case{"messagetype: RCardActionResult cardactionresult {cardchu {" + cards(21) + "}}", true},
             Case{"messagetype: RCardEndResult cardendresult {scoreend {positionid: 3}}", true},
             Case{"messagetype: RCardEndResult cardendresult {leavecard {positionid: 1 cards: 99}}", true},
             Case{reconnect + "mycards {" + cards(20) + "} othercardleave {positionid: 9 cardleave: -4}}", false},
             Case{reconnect + "mycards {" + cards(21) + "}}", true},
             Case{reconnect + "lastcardaction {positionid: 1 cards {card: -1}}}", true},
             Case{reconnect + "waitactionpositionid: 3}", true},
             // A reading names each card twice.
             Case{"messagetype: RCardTypeSelect cardTypeSelect {cardchu {" + cards(40) + "}}", false},
             Case{"messagetype: RCardTypeSelect cardTypeSelect {cardchu {" + cards(41) + "}}", true},
         })
        EXPECT_EQ(faultOf(read<protocol::RMessageWrapper>(sent.message)) != nullptr, sent.isRefused) << sent.message;
}

class OddNumbersTest : public TableTest {};

TEST_F(OddNumbersTest, ARoundIsRestoredWithHandsAndAMultipleThatCanBe) {
    openTable(NormalZone);
    // Seat 0 is the player, the landlord and the one waited for. Of the others, 1000 cards are cut
    // down to 20 and -1 is raised to 0, while the entry for seat 77 is dropped without touching
    // its neighbours.
    table()->onReconnectResult(read<protocol::RReconnectResult>(
        "reconnectresulttype: TABLEROBBED positionid: 0 dzpositionid: 0 waitactionpositionid: 0 dubo: 5 bet: 100000 "
        "bomb: 2000000000 mycards {" +
        cards(20) +
        "} othercardleave {positionid: 1 cardleave: 1000} othercardleave {positionid: 2 cardleave: -1}"
        "othercardleave {positionid: 77 cardleave: 3}"));
    EXPECT_EQ(table()->handSize(), 20);
    EXPECT_THAT(table()->cardsLeft, ElementsAre(0, 20, 0));
    // The bet of 100000 with that many bombs goes far beyond an int; it must stop at the largest
    // one and not wrap round to a negative number.
    EXPECT_EQ(table()->m_iBet, std::numeric_limits<int>::max());
    EXPECT_TRUE(button(tag::Play));
}

TEST_F(OddNumbersTest, WhoComesBackReadsWhatTheOthersHaveBid) {
    openTable(NormalZone);
    struct Case {
        std::string bids;
        const char* earlier; // what the next seat has said, then the previous one
        const char* later;
    };
    // The same answers read differently by the bet. With no from seat 1 and yes from seat 2, a bet
    // of 1 makes the yes a_jiaodizhu, so the no before it was a_bujiao. At 2 somebody had called
    // before both, and they become a_buqiang and a_qiangdizhu. Two times yes gives a_jiaodizhu
    // first at a bet of 2, but a_qiangdizhu twice at 4.
    for (const Case& bidding : {
             Case{"hasjiaodizhu: false bet: 1 lastprevrobaction {positionid: 1 rob: false}"
                  "lastrobaction {positionid: 2 rob: false}",
                  "a_bujiao.png", "a_bujiao.png"},
             Case{"hasjiaodizhu: true bet: 1 lastprevrobaction {positionid: 1 rob: false}"
                  "lastrobaction {positionid: 2 rob: true}",
                  "a_bujiao.png", "a_jiaodizhu.png"},
             Case{"hasjiaodizhu: true bet: 1 lastprevrobaction {positionid: 1 rob: true}"
                  "lastrobaction {positionid: 2 rob: false}",
                  "a_jiaodizhu.png", "a_buqiang.png"},
             Case{"hasjiaodizhu: true bet: 2 lastprevrobaction {positionid: 1 rob: true}"
                  "lastrobaction {positionid: 2 rob: true}",
                  "a_jiaodizhu.png", "a_qiangdizhu.png"},
             Case{"hasjiaodizhu: true bet: 2 lastprevrobaction {positionid: 1 rob: false}"
                  "lastrobaction {positionid: 2 rob: true}",
                  "a_buqiang.png", "a_qiangdizhu.png"},
             Case{"hasjiaodizhu: true bet: 4 lastprevrobaction {positionid: 1 rob: true}"
                  "lastrobaction {positionid: 2 rob: true}",
                  "a_qiangdizhu.png", "a_qiangdizhu.png"},
             // A room that tells no bet.
             Case{"hasjiaodizhu: true lastprevrobaction {positionid: 1 rob: false}"
                  "lastrobaction {positionid: 2 rob: true}",
                  "a_buqiang.png", "a_qiangdizhu.png"},
         }) {
        // The player sits at 0, so seat 1 is on his right and seat 2 on his left. All cases go to
        // one table, and each has to replace the pictures of the one before.
        table()->onReconnectResult(read<protocol::RReconnectResult>(
            "reconnectresulttype: TABLENOROB positionid: 0 waitactionpositionid: 0 " + bidding.bids));
        const auto said = [this](int tag) { return table()->childByTag<engine::Sprite>(tag)->spriteFrame()->name; };
        EXPECT_EQ(said(tag::RightAction), bidding.earlier) << bidding.bids;
        EXPECT_EQ(said(tag::LeftAction), bidding.later) << bidding.bids;
        // Works because each text begins with hasjiaodizhu; a new case has to keep that order.
        EXPECT_EQ(table()->m_bRobbed, bidding.bids.starts_with("hasjiaodizhu: true")) << bidding.bids;
    }
}

TEST_F(OddNumbersTest, TheLandlordGetsTheBottomCardsThatThereAre) {
    openTable(NormalZone);
    // Seventeen times the same card will do, as only the number of cards is checked: 17 and the
    // single bottom card make 18.
    table()->takeDeal(std::vector<int>(17, 5));
    table()->onRobEndResult(
        read<protocol::RRobEndResult>("robendtype: ROB_OK robpositionid: 0 dipai {card: 54} dipaibet: 1"));
    EXPECT_EQ(table()->handSize(), 18);
    EXPECT_TRUE(table()->childByTag<SmallCardSprite>(tag::BottomCard));
    // Bottom cards are tagged upwards from BottomCard, so the next tag must be free when the
    // message brings one card.
    EXPECT_FALSE(table()->childByTag<SmallCardSprite>(tag::BottomCard + 1));
}

TEST_F(OddNumbersTest, ADebtIsShownAsOne) {
    openTable(NormalZone);
    // The sign has to survive the grouping of the digits.
    table()->onPlayerEnter(read<protocol::RPlayerJoin>("positionid: 1 userid: 7 score: -5000"));
    EXPECT_EQ(table()->m_pPlayerNode->childByTag<engine::Label>(tag::RightScore)->text(), "-5,000");
}

// The names are there for the ear alone, so their files are missing here, and the log tells which were wanted.
TEST_F(OddNumbersTest, APairWithAWildcardIsNamedByTheOtherCard) {
    openTable(WildcardZone);
    // Cards 13 apart share a rank, so 33 is a seven like 20 and serves as the wildcard. The 9
    // beside it gives the pair its name, hence dui9.
    table()->wildcard = 20; // any seven
    std::string log;
    engine::setLogSink([&](const std::string& line) { log += line + '\n'; });
    // With nowhere to search, the sound is not found and its name goes to the log. The sink must
    // be in place before the cards are played.
    engine::files().setSearchPaths({});
    table()->onCardActionResult(read<protocol::RCardActionResult>(
        "positionid: 1 tableid: 15 cardactiontype: CARD_CHU isfirstcard: true end: true cardtype: 12 "
        "cardchu {card: 33 card: 9}"));
    // The sink refers to the local log, so it is taken away before that string ends.
    engine::setLogSink({});
    EXPECT_THAT(log, testing::HasSubstr("dui9.mp3"));
}
