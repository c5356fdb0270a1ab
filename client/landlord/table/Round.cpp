/*
 * Keeps the data of one round in step: a deal fills the hand and the counter, plays take cards out
 * of both, and the multiple grows by factors. Card methods build on the slot layout that takeDeal
 * lays down. The raises build on startBet, which puts each cause at 1 and sets the bet they
 * multiply.
 */
#include "landlord/table/Round.h"

#include <algorithm>
#include <cassert>
#include <cstdint>
#include <limits>

namespace {

constexpr int SmallJoker = 53;
constexpr int BigJoker = 54;
constexpr std::size_t Ranks = 13;

bool isCard(int code) { return code >= 1 && code <= BigJoker; }

// A card's place in the counter.
std::size_t counterIndex(int code) {
    // Codes 1 to 52 run through four suits of 13, so 1 and 14 both give index 0; the jokers 53 and
    // 54 give 13 and 14. The code must have passed isCard, as 0 would wrap around in the unsigned
    // arithmetic.
    return code >= SmallJoker ? Ranks + std::size_t(code - SmallJoker) : std::size_t(code - 1) % Ranks;
}

int product(int a, int b) {
    // The product of two ints always fits into 64 bits, so it can be clamped after the
    // multiplication.
    const std::int64_t result = std::int64_t(a) * b;
    return int(std::clamp<std::int64_t>(result, std::numeric_limits<int>::min(), std::numeric_limits<int>::max()));
}

} // namespace

// With the own seat 2, seat 0 is at the right and seat 1 at the left. Whatever is neither
// neighbour comes out as POS_SELF, even a number that is no seat; 0 means that the own seat itself
// is invalid.
int Round::caclPosition(int seat) const {
    if (!isSeat(m_iPosition)) return 0;
    if (seat == caclNextPosition(m_iPosition)) return POS_RIGHT;
    if (seat == caclPrevPosition(m_iPosition)) return POS_LEFT;
    return POS_SELF;
}

int Round::handSize() const {
    return int(std::count_if(m_arrCards.begin(), m_arrCards.end(), [](int card) { return card != 0; }));
}

void Round::takeDeal(const std::vector<int>& cards) {
    std::vector<int> sorted = cards;
    std::stable_sort(sorted.begin(), sorted.end(),
                     [](int a, int b) { return CardUtils::getCardCaclPoint(a) > CardUtils::getCardCaclPoint(b); });
    m_arrCards = {};
    std::copy_n(sorted.begin(), std::min(sorted.size(), m_arrCards.size()), m_arrCards.begin());
    cardsLeft.fill(DealtCards);
    stakes.fill(1);
    wildcard = 0;
    m_vecLastCards = m_vecTipCards = {};
    m_arrCardCounter.fill(4);
    m_arrCardCounter[Ranks] = m_arrCardCounter[Ranks + 1] = 1;
}

void Round::takeBottomCards(const std::vector<int>& cards) {
    const std::size_t room = m_arrCards.size() - DealtCards;
    std::copy_n(cards.begin(), std::min(cards.size(), room), m_arrCards.begin() + DealtCards);
}

void Round::takeFromHand(const std::vector<int>& cards) {
    for (int card : cards) {
        // Each card empties one slot and the others stay where they are, so slot numbers remain
        // valid. A card that is not in the hand is passed over.
        const auto slot = std::find(m_arrCards.begin(), m_arrCards.end(), card);
        if (slot != m_arrCards.end()) *slot = 0;
    }
}

void Round::countPlayed(const std::vector<int>& cards) {
    for (int card : cards)
        if (isCard(card)) {
            int& left = m_arrCardCounter[counterIndex(card)];
            left = std::max(0, left - 1);
        }
}

void Round::keepPlay(int seat, const Play& play) {
    const int position = caclPosition(seat);
    if (position == POS_LEFT) m_vecLastCards = play;
    if (position == POS_RIGHT) m_vecTipCards = play;
}

void Round::multiplyBet(int factor) { m_iBet = product(m_iBet, factor); }

void Round::raiseBet(int factor, const std::string& cause) {
    multiplyBet(factor);
    int& causes = m_mapBetDetail[cause];
    causes = product(causes, factor);
}

void Round::initPlayerAndCard() {
    m_arrPlayerId = {};
    m_arrPlayerMale.fill(true);
    m_arrCards = {};
    cardsLeft = {};
    wildcard = 0;
    m_iBet = StartBet;
    m_iDizhuPosition = NoSeat;
    stakes.fill(1);
    m_bDuboChosen = m_bTuoguan = m_bRobbed = m_bMingpai = false;
}

void Round::resetBetDetail() {
    m_mapBetDetail.clear();
    // A cause missing from the map would come up as 0, and raiseBet would then keep it at 0
    // however often it multiplies.
    for (const char* cause :
         {"public_cs", "public_mp", "public_qdz", "public_dp", "public_zd", "public_ct", "self_dz", "self_wd"})
        m_mapBetDetail[cause] = 1;
}

void Round::startBet(int factor) {
    resetBetDetail();
    m_iBet = m_mapBetDetail["public_cs"] = StartBet;
    // A factor of 0 counts as 1. With 5 the bet goes from 15 to 75.
    raiseBet(std::max(1, factor), "self_wd");
    isBetKnown = true;
}

void Round::raiseStake(int seat, int factor) {
    int& stake = stakes[std::size_t(seat)];
    stake = product(stake, factor);
    countOpposingStakes();
}

void Round::countOpposingStakes() {
    if (!isSeat(m_iDizhuPosition)) return;
    const auto stakeOf = [this](int seat) { return std::int64_t(stakes[std::size_t(seat)]); };
    const std::int64_t opposing = isLandlord(m_iPosition)
                                      ? stakeOf(caclNextPosition(m_iPosition)) + stakeOf(caclPrevPosition(m_iPosition))
                                      : stakeOf(m_iDizhuPosition);
    int& counted = m_mapBetDetail["self_dz"];
    // The share counted last time is divided out before the new one goes in, so repeated calls do
    // not pile up. For a landlord facing stakes 1 and 1 the bet goes from 15 to 30; when one of
    // them doubles, 30 / 2 * 3 gives 45.
    m_iBet /= std::max(1, counted);
    counted = int(std::min<std::int64_t>(opposing, std::numeric_limits<int>::max()));
    multiplyBet(counted);
}

void Round::validate() const {
    assert(isSeat(m_iPosition));
    assert(m_iDizhuPosition == NoSeat || isSeat(m_iDizhuPosition));
    assert(std::all_of(m_arrCards.begin(), m_arrCards.end(), [](int card) { return card == 0 || isCard(card); }));
    assert(std::all_of(m_arrCardCounter.begin(), m_arrCardCounter.end(), [](int n) { return n >= 0 && n <= 4; }));
}
