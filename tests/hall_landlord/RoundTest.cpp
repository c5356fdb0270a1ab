#include "hall/landlord/Round.h"
#include "hall/landlord/Mind.h"
#include "landlord/rules/LaiziCardPhase.h"

#include <gmock/gmock.h>

#include <algorithm>

namespace {

using namespace hall::landlord;
using testing::ElementsAre;

// Card codes for a word of ranks: "3" to "9", "T", "J", "Q", "K", "A", "2", and "x" and "X" for the jokers. Equal ranks
// get the suits in their order, over all words that one Deck has dealt.
class Deck {
public:
    Cards take(const std::string& ranks) {
        Cards cards;
        for (const char rank : ranks) {
            if (rank == 'x' || rank == 'X') {
                cards.push_back(rank == 'x' ? 53 : 54);
            } else {
                const int code = 1 + int(std::string("A23456789TJQK").find(rank));
                cards.push_back(code + 13 * taken_[code]++);
            }
        }
        return cards;
    }

private:
    std::map<int, int> taken_;
};

Deal dealOf(const std::string& first, const std::string& second, const std::string& third, const std::string& bottom) {
    Deck deck;
    Deal deal;
    deal.hands = {deck.take(first), deck.take(second), deck.take(third)};
    deal.bottom = deck.take(bottom);
    if (deal.bottom[1] < 53) deal.bottom[1] = 40 + (deal.bottom[1] - 1) % 13; // three of one suit are worth more
    return deal;
}

const Deal plain = dealOf("34567", "3334", "58", "49K");

TEST(LandlordRound, AsksEverybodyOnceAndTheFirstCallerAgain) {
    const struct {
        std::string answers; // in the order in which the seats are asked
        std::string asked;
        int landlord, robs;
    } cases[] = {
        {"nnn", "012", NoSeat, 0}, {"ynn", "012", 0, 0},   {"nyn", "012", 1, 0},
        {"nny", "012", 2, 0},      {"yynn", "0120", 1, 1}, {"yyny", "0120", 0, 2},
        {"nyyn", "0121", 2, 1},    {"yyyn", "0120", 2, 2}, {"yyyy", "0120", 0, 3},
    };
    for (const auto& [answers, asked, landlord, robs] : cases) {
        Round round(plain, false);
        std::string turns;
        for (const char answer : answers) {
            ASSERT_EQ(round.phase, Round::Phase::Bidding) << answers;
            turns += std::to_string(round.turn);
            EXPECT_EQ(round.bid(round.turn, answer == 'y'), nullptr);
        }
        EXPECT_EQ(turns, asked) << answers;
        EXPECT_EQ(round.landlord, landlord) << answers;
        EXPECT_EQ(round.robs(), robs) << answers;
        EXPECT_EQ(round.phase, landlord == NoSeat ? Round::Phase::Over : Round::Phase::Doubling) << answers;
    }
    Round forced(plain, true);
    for (int seat = 0; seat < Seats; ++seat) {
        forced.bid(seat, false);
    }
    EXPECT_EQ(forced.landlord, 0);
}

TEST(LandlordRound, RaisesTheStakeForTheBottomCards) {
    const struct {
        std::string bottom;
        int bonus;
    } cases[] = {{"49K", 1}, {"44K", 2}, {"4Kx", 2}, {"44x", 2}, {"444", 3}, {"4xX", 3}, {"KA2", 1}};
    for (const auto& [bottom, bonus] : cases) {
        Round round(dealOf("", "3", "3", bottom), true);
        for (int seat = 0; seat < Seats; ++seat) {
            round.bid(seat, false);
        }
        EXPECT_EQ(round.bottomBonus(), bonus) << bottom;
    }
}

// A round in which seat 0 is the landlord: what each seat plays in turn, "-" for a pass.
Round playRound(const Deal& deal, const std::vector<std::string>& plays) {
    Round round(deal, false);
    round.bid(0, true);
    round.bid(1, false);
    round.bid(2, false);
    round.beginPlay();
    for (const std::string& ranks : plays) {
        const int seat = round.turn;
        if (ranks == "-") {
            EXPECT_EQ(round.pass(seat), nullptr);
            continue;
        }
        Cards cards;
        for (const char rank : ranks) {
            const int wanted = CardUtils::getCardCaclPoint(Deck().take({rank}).front());
            cards.push_back(*std::ranges::find_if(round.hands[seat], [&](int card) {
                return CardUtils::getCardCaclPoint(card) == wanted && !CardUtils::contain(cards, card);
            }));
        }
        EXPECT_EQ(round.play(seat, cards), nullptr) << ranks;
    }
    EXPECT_EQ(round.phase, Round::Phase::Over);
    return round;
}

TEST(LandlordRound, IsPaidAsTheStakesSay) {
    const std::vector<std::int64_t> rich{1'000'000, 1'000'000, 1'000'000};

    // The landlord goes out after a farmer has played: 15 times the base from each.
    Round round = playRound(dealOf("5", "67", "88", "49K"), {"4", "6", "8", "K", "-", "-", "9", "-", "-", "5"});
    EXPECT_THAT(round.scores(10, 0, rich), ElementsAre(300, -150, -150));

    // Who has doubled plays for twice as much, and against a landlord who has doubled too for four times.
    round.doubleStake(1);
    EXPECT_THAT(round.scores(10, 0, rich), ElementsAre(450, -300, -150));
    round.doubleStake(0);
    EXPECT_THAT(round.scores(10, 0, rich), ElementsAre(900, -600, -300));
    EXPECT_THAT(round.scores(10, 500, rich), ElementsAre(800, -500, -300));         // capped for each farmer
    EXPECT_THAT(round.scores(10, 0, {0, 100, 1000}), ElementsAre(400, -100, -300)); // nobody pays what he has not

    // Among friends nobody wins more than he has himself. The rest stays with those who would have paid it.
    round.isAmongFriends = true;
    EXPECT_THAT(round.scores(10, 0, rich), ElementsAre(900, -600, -300));
    EXPECT_THAT(round.scores(10, 0, {300, 10'000, 10'000}), ElementsAre(300, -200, -100));
    EXPECT_THAT(round.scores(10, 0, {0, 10'000, 10'000}), ElementsAre(0, 0, 0));

    // Nobody else has played: a spring. The bomb counts as well.
    round = playRound(dealOf("5555", "67", "8", "49K"), {"5555", "-", "-", "4", "-", "-", "9", "-", "-", "K"});
    EXPECT_TRUE(round.isSpring());
    EXPECT_THAT(round.scores(10, 0, rich), ElementsAre(1200, -600, -600));

    // The landlord has played once only, and loses. What he has is shared by those who have won.
    round = playRound(dealOf("5", "6", "8", "49K"), {"4", "6"});
    EXPECT_TRUE(round.isSpring());
    EXPECT_THAT(round.scores(10, 0, rich), ElementsAre(-600, 300, 300));
    EXPECT_THAT(round.scores(10, 0, {100, 0, 0}), ElementsAre(-100, 50, 50));
    round.isAmongFriends = true;
    EXPECT_THAT(round.scores(10, 0, {1000, 0, 200}), ElementsAre(-200, 0, 200));
    EXPECT_THAT(round.scores(10, 0, {100, 0, 200}), ElementsAre(-100, 0, 100));
}

TEST(LandlordRound, RefusesWhatIsNotAllowed) {
    Round round(dealOf("3456", "99", "TT", "78K"), false);
    EXPECT_STREQ(round.bid(1, true), "bids out of turn");
    EXPECT_STREQ(round.play(0, {3}), "plays before or after the round");
    EXPECT_EQ(round.raiseStake(1, 4), nullptr);
    EXPECT_STREQ(round.raiseStake(1, 2), "raises the stake twice");
    EXPECT_STREQ(round.raiseStake(2, 9), "raises the stake by a factor that is not offered");
    round.bid(0, true);
    EXPECT_STREQ(round.raiseStake(2, 2), "raises the stake after the deal");
    round.bid(1, false);
    round.bid(2, false);
    round.beginPlay();

    const struct {
        int seat;
        Cards cards;
        const char* refusal;
    } plays[] = {
        {1, {9}, "plays out of turn"},
        {0, {9}, "plays cards that are not in the hand"},
        {0, {3, 3}, "plays cards that are not in the hand"}, // there is one of them
        {0, {3, 4}, "plays cards that are no combination"},
        {0, {}, "plays cards that are no combination"},
        {0, {3, 4, 5, 6, 7}, nullptr},
        {1, {9, 22}, "does not beat the last play"},
    };
    for (const auto& [seat, cards, refusal] : plays) {
        EXPECT_STREQ(round.play(seat, cards), refusal) << testing::PrintToString(cards);
    }
    EXPECT_EQ(round.pass(1), nullptr);
    EXPECT_EQ(round.pass(2), nullptr);
    EXPECT_STREQ(round.pass(0), "passes although it leads");
}

// Fives and sixes with a wildcard are two triples in a row, or four with two. Whoever leads says what he means.
TEST(LandlordRound, AsksWhatAPlayWithWildcardsMeans) {
    Deal deal = dealOf("555667", "666", "888999", "49K");
    deal.wildcard = 7;
    Round round(deal, true);
    for (int seat = 0; seat < Seats; ++seat) {
        round.bid(seat, false);
    }
    round.beginPlay();
    const Cards cards = deal.hands[0];
    EXPECT_EQ(round.play(0, cards), nullptr);
    ASSERT_EQ(round.choices.size(), 2u);
    EXPECT_TRUE(round.plays.empty());
    EXPECT_EQ(round.hands[0].size(), 9u);

    const Cards triples = round.choices[1].shown;
    EXPECT_TRUE(std::ranges::is_permutation(round.choices[1].own, cards));
    EXPECT_EQ(round.play(0, triples), nullptr);
    EXPECT_EQ(round.hands[0].size(), 3u);
    EXPECT_EQ(round.plays.back().type, (SPaiType{PAI_PLANE, 6, 2, 0}));
    EXPECT_EQ(round.pass(1), nullptr);
    EXPECT_EQ(round.play(2, deal.hands[2]), nullptr); // can only be meant to beat it
}

// Sevens are wild: 66 77 88 is a row of pairs as it lies, though it looks like four eights with two.
TEST(LandlordRound, TakesARowOfPairsForWhatItIsMeant) {
    Deal deal = dealOf("334455K", "667788Q", "99TTJJ", "9TK");
    deal.wildcard = 7;
    Round round(deal, true);
    for (int seat = 0; seat < Seats; ++seat) {
        round.bid(seat, false);
    }
    round.beginPlay();
    const Cards low(deal.hands[0].begin(), deal.hands[0].end() - 1);
    const Cards wild(deal.hands[1].begin(), deal.hands[1].end() - 1);
    EXPECT_EQ(round.play(0, low), nullptr);
    EXPECT_EQ(round.play(1, wild), nullptr);
    EXPECT_EQ(round.plays.back().shown, wild);
    EXPECT_EQ(round.plays.back().type, (SPaiType{PAI_PAIR_STRAIGHT, 8, 3, 0}));
    EXPECT_EQ(round.play(2, deal.hands[2]), nullptr);
}

// Whatever beats the last play in some reading can be played as one that does.
TEST(LandlordRound, FindsAReadingForEveryPlayThatItAllows) {
    std::mt19937 random(5);
    int asked = 0;
    for (int i = 0; i < 3000; ++i) {
        Deal deal = Deal::shuffle(random, true);
        Round round(deal, true);
        for (int seat = 0; seat < Seats; ++seat) {
            round.bid(seat, false);
        }
        round.beginPlay();
        while (round.phase == Round::Phase::Playing && round.plays.size() < 12) {
            std::vector<Cards> plays;
            const Cards& hand = round.hands[round.turn];
            if (const Round::Play* last = round.toBeat()) {
                std::array<int, HandSlots> slots{};
                std::ranges::copy(hand, slots.begin());
                std::vector<std::vector<int>> hints;
                LaiziCardPhase::getAllOverCards(slots.data(), last->type, hints, round.wildcard);
                for (const std::vector<int>& hint : hints) {
                    Cards& play = plays.emplace_back();
                    for (const int slot : hint)
                        play.push_back(slots[static_cast<std::size_t>(slot)]);
                }
            } else {
                plays.push_back(choosePlay(round, round.turn));
            }
            if (plays.empty()) {
                ASSERT_EQ(round.pass(round.turn), nullptr);
                continue;
            }
            const Cards play = plays[random() % plays.size()];
            ASSERT_EQ(round.play(round.turn, play), nullptr) << testing::PrintToString(play);
            if (round.choices.empty()) continue;
            ++asked;
            const Cards meant = round.choices[random() % round.choices.size()].shown;
            ASSERT_EQ(round.play(round.turn, meant), nullptr) << testing::PrintToString(meant);
            ASSERT_TRUE(round.choices.empty());
        }
    }
    EXPECT_GT(asked, 20);
}

} // namespace
