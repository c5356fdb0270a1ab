#include "poker/kit/PokerCardManager.h"

#include "engine/device/Device.h"
#include "engine/scene/Screen.h"
#include "framework/QELVisibleRect.h"
#include "landlord/rules/CardUtils.h"
#include "poker/kit/PokerGameUtil.h"
#include "tables/HandCard.h"
#include "tables/TableParts.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <utility>

using engine::Vec2;

namespace {

// --- Where the groups stand. A point of the table is a share of its width and height, and a way from there.

constexpr int Hand = -1;  // as many columns or rows as a hand has cards
constexpr int Stack = -2; // as the stack has

struct Grid {
    int direction;
    float shareX, shareY, x, y;
    float stepX, stepY;
    float cardWidth, cardHeight;
    int columns, rows;
    float scale;
    float signX;
    int baseOrder, orderStep;
    bool faceUp;
    bool isCentred = false; // the place is that of the row's middle
};

// For each batch the seats: me, right, top, left.
constexpr Grid grids[][4] = {
    {{0, 0.5f, 0, 0, 131, 82, 0, 151, 196, Hand, 1, 1, 1, 1000, 1, true},
     {1, 1, 0.5f, -172, -50, 20, 50, 84, 34, 1, Hand, 1, -1, 700, 1, false},
     {0, 0.5f, 1, 0, -280, -79, 0, 84, 34, Hand, 1, 1, 1, 800, 1, false},
     {1, 0, 0.5f, 172, -50, 20, -50, 84, 34, 1, Hand, 1, 1, 900, 1, false}},
    {{0, 0, 0, 100, 80, 80, 93, 100, 134, 20, 1, 0.8f, 1, 1000, 0, true},
     {1, 1, 0.28f, -150, 0, 20, 63, 124, 94, 1, 20, 1, 1, 100, -1, true},
     {0, 1, 1, -350, -60, -80, 0, 100, 134, 20, 1, 1, 1, 100, 0, true},
     {1, 0, 0.78f, 150, 0, 20, -63, 124, 94, 1, 20, 1, 1, 100, 0, true}},
    {{0, 0.5f, 0, 0, 240, 80, 93, 100, 134, 12, 10, 1, 1, 100, -1, true, true},
     {1, 1, 0.31f, -290, 0, -114, 63, 124, 94, 10, 12, 1, 1, 100, -1, true},
     {0, 0.5f, 1, 0, -200, -80, -93, 100, 134, 12, 10, 1, 1, 100, 1, true, true},
     {1, 0, 0.75f, 290, 0, 114, -63, 124, 94, 10, 12, 1, 1, 100, 1, true}},
    {{0, 0.5f, 0, 0, 180, 80, 22, 100, 134, Stack, 2, 1, 1, 100, 1, false, true},
     {1, 1, 0.31f, -220, 0, 0, 61, 124, 94, 2, Stack, 1, -1, 100, 1, false},
     {0, 0.5f, 1, 0, -130, -80, 22, 100, 134, Stack, 2, 1, 1, 100, 1, false, true},
     {1, 0, 0.75f, 220, 0, 0, -61, 124, 94, 2, Stack, 1, 1, 100, 1, false}},
};

// Cards of the others' hands, and half of an own one.
constexpr engine::Size Back{84, 34};
constexpr engine::Size HalfCard{75.5f, 98};
constexpr float LargeCard = 0.9f; // own cards in one row: above them is room for two rows of plays
constexpr float OwnStep = 70;
constexpr float LeastOwnStep = 52;  // from an own card to the next: a rank is a little narrower
constexpr float BesideFigure = 207; // from the left, the first own card's middle: so it leaves the own figure free
constexpr float ToEdge = 120;       // from the right, the last own card's middle

// A hand that has no room beside the own figure stands in two rows of smaller cards, which end below the buttons of the
// turn. The one in front is as long as the other or longer.
constexpr float SmallCard = 0.62f;
constexpr float SmallStep = 72;
constexpr float FrontY = 94;
constexpr float BackY = 172;

// From the first card of a row to the last one.
float ownRoom() { return qel::QELVisibleRect::getVisibleSize().width - BesideFigure - ToEdge; }

bool needsTwoRows(int count) { return float(count - 1) * LeastOwnStep > ownRoom(); }

// How far the backs of the side seats lean: more on a wide screen.
float lean(int playerCount) {
    const engine::Size frame = engine::screen().frameSize();
    const float ratio = frame.width / frame.height;
    const float step = ratio < 1.4f ? 6.5f : ratio > 1.8f ? 8.5f : 7;
    return playerCount == 4 ? step - 2 : step;
}

} // namespace

PokerCardManager* PokerCardManager::getInstance() {
    static PokerCardManager* const manager = new PokerCardManager;
    return manager;
}

void PokerCardManager::setCardData(int total, int inhand) {
    totalCardCount_ = total;
    inhandCardCount_ = inhand;
    bankerSeat_ = SEAT_ME;
}

// --- Seats

std::vector<PokerSeat> PokerCardManager::getSeats() const {
    switch (playerCount_) {
    case 2:
        return {SEAT_ME, SEAT_TOP};
    case 3:
        return {SEAT_ME, SEAT_RIGHT, SEAT_LEFT};
    case 4:
        return {SEAT_ME, SEAT_RIGHT, SEAT_TOP, SEAT_LEFT};
    default:
        return {};
    }
}

// A seat that nobody has counts as the last one.
PokerSeat PokerCardManager::seatAfter(PokerSeat seat, std::size_t turns) const {
    const std::vector<PokerSeat> seats = getSeats();
    if (seats.empty()) return SEAT_ME;
    const auto at = std::find(seats.begin(), seats.end() - 1, seat);
    return seats[(std::size_t(at - seats.begin()) + turns) % seats.size()];
}

PokerSeat PokerCardManager::getNextSeat(PokerSeat seat) const { return seatAfter(seat, 1); }

PokerSeat PokerCardManager::getLastSeat(PokerSeat seat) const { return seatAfter(seat, std::size_t(playerCount_ - 1)); }

std::vector<PokerSeat> PokerCardManager::getSequenceSeats(PokerSeat seat) const {
    std::vector<PokerSeat> seats{seat};
    while (int(seats.size()) < playerCount_)
        seats.push_back(getNextSeat(seats.back()));
    return seats;
}

// --- Groups

std::vector<PokerBatch> PokerCardManager::getBatchs() const {
    return {BATCH_INHAND, BATCH_OPEN, BATCH_DISCARD, BATCH_STACK, BATCH_SPARE};
}

PokerCardBatch* PokerCardManager::getCardBatchData(PokerSeat seat, PokerBatch batch) {
    const int number = PokerGameUtil::batchNum(seat, batch);
    const auto [entry, isNew] = batchData_.try_emplace(number);
    PokerCardBatch& data = entry->second;
    if (!isNew) return &data;
    data.number = number;
    if (seat < SEAT_ME || seat > SEAT_LEFT || batch < BATCH_INHAND || batch >= BATCH_SPARE) return &data;

    const Grid& grid = grids[batch][seat];
    const auto count = [this](int cells) {
        return cells == Hand ? inhandCardCount_ : cells == Stack ? totalCardCount_ / 8 : cells;
    };
    const engine::Rect table = qel::QELVisibleRect::getVisibleRect();
    data.direction = grid.direction;
    data.stepX = grid.stepX;
    data.stepY = grid.stepY;
    data.cardWidth = grid.cardWidth;
    data.cardHeight = grid.cardHeight;
    data.columns = count(grid.columns);
    data.rows = count(grid.rows);
    data.scaleX = data.scaleY = grid.scale;
    data.signX = grid.signX;
    data.signY = 1;
    data.originX = table.x + table.width * grid.shareX + grid.x;
    data.originY = table.y + table.height * grid.shareY + grid.y;
    if (grid.isCentred) {
        data.originX -= float(data.columns - 1) * grid.stepX / 2;
        data.widthLimit = 0.3f * table.width;
    }
    data.faceUp = grid.faceUp;
    data.baseOrder = grid.baseOrder;
    data.orderStep = grid.orderStep;
    return &data;
}

float PokerCardManager::getOwnCardScale(int count) const { return needsTwoRows(count) ? SmallCard : LargeCard; }

void PokerCardManager::setOwnHand(const std::vector<int>& hand) {
    const auto rank = [&](int index) { return getCardCaclPoint(hand[std::size_t(index)]); };
    ownCount_ = int(hand.size());
    ownBack_ = ownCount_ / 2;
    while (ownBack_ > 0 && rank(ownBack_) == rank(ownBack_ - 1))
        --ownBack_;
}

Vec2 PokerCardManager::getCardPosition(PokerSeat seat, PokerBatch batch, int count, int index) const {
    if (batch != BATCH_INHAND) return {};
    const auto [width, height] = qel::QELVisibleRect::getVisibleSize();
    if (seat == SEAT_ME) {
        const bool isTwoRows = needsTwoRows(count);
        const int back = !isTwoRows ? 0 : count == ownCount_ ? ownBack_ : count / 2;
        const float steps = float(std::max(0, count - back - 1)); // of the row in front
        const float widest = isTwoRows ? SmallStep : OwnStep * getOwnCardScale(count);
        const float step = tables::wholePixels(std::min(widest, ownRoom() / std::max(1.f, steps)));
        const float half = HalfCard.width * getOwnCardScale(count);
        const float first = tables::wholePixels(std::max(BesideFigure, (width - steps * step) / 2) - half) + half;
        if (!isTwoRows) {
            const float lower = HalfCard.height * (1 - getOwnCardScale(count));
            return {first + float(index) * step, HandCard::RestingY - lower};
        }
        // The shorter row stands in the middle of the other.
        const float aside = tables::wholePixels(float(count - 2 * back) * step / 2);
        return index < back ? Vec2(first + aside + float(index) * step, BackY)
                            : Vec2(first + float(index - back) * step, FrontY);
    }

    // The others have a slot for each card of a full hand and keep to its middle. There an even number of cards stands
    // half a step aside.
    const int capacity = std::max({inhandCardCount_, count, 2});
    const int even = count / 2 * 2;
    const bool isEven = count == even && count > 0;
    const float slot = float((capacity + 1 - even) / 2 - 1 + index) + (isEven ? 0.5f : 0);
    if (seat == SEAT_TOP) {
        const float step = (width / 3 - Back.width) / float(capacity - 1);
        return {width / 3 + Back.width / 2 + slot * step, height - 280};
    }
    if (seat != SEAT_RIGHT && seat != SEAT_LEFT) return {};
    const float above = std::floor(height / 3 + 50);
    const float below = std::floor(height / 3 + 20);
    const float step = (height - above - below - Back.height) / float(capacity - 1);
    const float inward = (9 - slot) * lean(playerCount_) + 212;
    return {seat == SEAT_LEFT ? inward : width - inward, height - above - Back.height / 2 - slot * step};
}

void PokerCardManager::clear() {
    for (const auto& [number, batch] : batchData_)
        for (const auto& card : batch.sprites)
            card->removeFromParent();
    batchData_.clear();
    for (const auto& node : std::exchange(extraNodes, {}))
        node->removeFromParent();
}

// --- Cards

PokerCard PokerCardManager::getCardByNum(int number) {
    PokerCard card;
    card.number = PokerCard::isValid(number) ? number : 0;
    card.suit = card.number / PokerCard::SuitSize;
    card.face = card.number % PokerCard::SuitSize;
    return card;
}

int PokerCardManager::getCardCaclPoint(int number) { return CardUtils::getCardCaclPoint(PokerCard::toCode(number)); }

int PokerCardManager::getCardEffectPoint(int number) {
    return CardUtils::getCardEffectPoint(PokerCard::toCode(number));
}

std::vector<int> PokerCardManager::getCardTotalArray() {
    std::vector<int> cards(PokerCard::BigJoker + 1);
    std::iota(cards.begin(), cards.end(), 0);
    return cards;
}

int PokerCardManager::getCardNumByRandom() { return engine::randomInt(0, PokerCard::BigJoker); }

bool PokerCardManager::contain(const std::vector<int>& list, int value) {
    return std::find(list.begin(), list.end(), value) != list.end();
}

bool PokerCardManager::isLaizi(const engine::Node* sprite) const {
    const PokerCard* card = sprite ? sprite->userData<PokerCard>() : nullptr;
    return card && isLaiziNumber(card->number);
}

bool PokerCardManager::isLaiziNumber(int number) const {
    return isLaizi(number >= PokerCard::SmallJoker ? number : number % PokerCard::SuitSize);
}
