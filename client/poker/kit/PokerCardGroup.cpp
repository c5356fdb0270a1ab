#include "poker/kit/PokerCardGroup.h"

#include "engine/core/Log.h"
#include "engine/scene/Action.h"
#include "framework/QELVisibleRect.h"
#include "poker/kit/PokerCardManager.h"
#include "poker/kit/PokerCardSprite.h"
#include "poker/kit/PokerPlayerManager.h"
#include "tables/CardFace.h"
#include "tables/PlayEffects.h"
#include "tables/TableParts.h"
#include "tables/Verdict.h"

#include <algorithm>
#include <array>
#include <tuple>

using engine::Node;
using engine::Sprite;
using engine::Vec2;

namespace {

constexpr const char* CardNode = "nodeCard";
constexpr int SignTag = 600; // and the seat
constexpr int RimTag = 610;
constexpr int TailTag = 620;
constexpr int AboveAllCards = 8600;
constexpr int OverThePlays = 2100; // how many cards somebody holds is always seen

// Cards that came to the hand stand out for a moment.
constexpr float FreshLift = 20;
constexpr float FreshSeconds = 1.7f;

constexpr engine::Color3 Dark{200, 200, 200};
constexpr float DarkAside = 6;

PokerCardManager* cards() { return PokerCardManager::getInstance(); }

PokerCardBatch& group(PokerSeat seat, PokerBatch batch) { return *cards()->getCardBatchData(seat, batch); }

int numberOf(const Node* sprite) {
    const PokerCard* card = sprite->userData<PokerCard>();
    return card ? card->number : -1;
}

// Takes the first equal number out of the list, if there is one.
bool take(std::vector<int>& list, int number) {
    const auto found = std::find(list.begin(), list.end(), number);
    if (found == list.end()) return false;
    list.erase(found);
    return true;
}

void emptyGroup(PokerCardBatch& group) {
    for (const auto& sprite : group.sprites)
        sprite->removeFromParent();
    group.sprites.clear();
    group.cards.clear();
}

// For each number the first card of the own hand that has it and that was not found before.
std::vector<PokerCardSprite*> findInHand(const std::vector<int>& numbers) {
    std::vector<PokerCardSprite*> found;
    for (int number : numbers)
        for (const auto& sprite : group(SEAT_ME, BATCH_INHAND).sprites) {
            auto* card = engine::as<PokerCardSprite>(sprite);
            if (!card || card->getPoker() != number || std::count(found.begin(), found.end(), card)) continue;
            found.push_back(card);
            break;
        }
    return found;
}

const Vec2 Card(151, 195);

// How the cards of a play lie on the table, or those of an open hand: in one row or several, of which all but the
// lowest show their ranks and suits.
struct Fan {
    std::vector<int> rows; // how many cards each of them has
    Vec2 first;            // the middle of the first card
    float scale = 0;
    float step = 0;
    float rowStep = 0;

    float width() const { return step * float(std::max(1, std::ranges::max(rows)) - 1); } // between the middles
    float height() const { return rowStep * float(rows.size() - 1); }
    Vec2 place(int index) const {
        std::size_t row = 0;
        for (; row + 1 < rows.size() && index >= rows[row]; ++row)
            index -= rows[row];
        return first + Vec2(float(index) * step, -float(row) * rowStep);
    }
    engine::Rect area() const {
        const Vec2 card = Card * scale;
        return {first.x - card.x / 2, first.y - height() - card.y / 2, width() + card.x, height() + card.y};
    }
};

constexpr float CardStep = 69; // in a fan of full size

// What makes a play is never torn apart: the first row ends with the last one of its rank.
int firstRow(const std::vector<int>& shown) {
    const auto rank = [&](std::size_t index) { return PokerCardManager::getCardCaclPoint(shown[index]); };
    std::size_t length = (shown.size() + 1) / 2;
    while (length < shown.size() && rank(length) == rank(length - 1))
        ++length;
    return int(length);
}

// The largest one. Where somebody sits at the top, his play and the own one lie below each other. So many lie on the
// table of four players that those which are beaten step back, and the others' stay above the own buttons.
float scaleOfPlay(PokerSeat seat, bool isHighest) {
    const bool isOwn = seat == SEAT_ME;
    if (cards()->getPlayerCount() == 4 && !isHighest) return isOwn ? 0.38f : 0.4f;
    if (cards()->getPlayerCount() == 4 && !isOwn) return 0.46f;
    return seat == SEAT_TOP ? 0.48f : 0.52f;
}

// The middle of a card that was played. Who sits at the top plays below his backs, of four players those at the sides
// as high, and the player himself midway between that and his hand.
float heightOfPlay(PokerSeat seat, float cardHeight) {
    constexpr float BelowBacks = 70, ForTail = 9, OverTheOwn = -21; // from the middle of the screen
    const float middle = qel::QELVisibleRect::center().y;
    const bool isOfFour = cards()->getPlayerCount() == 4;
    if (seat == SEAT_TOP || (seat != SEAT_ME && isOfFour))
        return middle + BelowBacks - (isOfFour ? ForTail : 0) - cardHeight / 2;
    if (seat != SEAT_ME) return middle + OverTheOwn + cardHeight / 2;
    const int held = int(group(SEAT_ME, BATCH_INHAND).sprites.size());
    const float hand = cards()->getCardPosition(SEAT_ME, BATCH_INHAND, held, 0).y;
    const float between = (hand + Card.y * cards()->getOwnCardScale(held) / 2 + middle + OverTheOwn) / 2;
    constexpr float HalfOfFour = 48; // their own plays stand on one line, however large they are
    return isOfFour ? between - HalfOfFour + cardHeight / 2 : between;
}

constexpr float BesideTheHand = 288; // from the edge of the screen: there the cards of a side seat end
constexpr float HalfOfTop = 146;     // of the room that is left to who sits at the top, when all three have played
constexpr float GapOfFour = 18;
constexpr float BesideTheClocks = 400; // of the others

bool isSideSeat(PokerSeat seat) { return seat == SEAT_RIGHT || seat == SEAT_LEFT; }

// A play of a row, or of two, as large as it can be in that room.
Fan fanIn(float room, PokerSeat seat, const std::vector<int>& shown, bool isHighest) {
    constexpr float RowStep = 118;                     // below ranks and suits
    constexpr float TightestStep = 53;                 // in full size: a little wider than a rank
    const float inTwoRows = isHighest ? 0.36f : 0.27f; // above the own play
    const auto fitting = [&](int count) { return room / (Card.x + float(count - 1) * TightestStep); };

    const int count = int(shown.size());
    Fan fan{.rows = {count}, .scale = scaleOfPlay(seat, isHighest)};
    if (seat != SEAT_ME && cards()->getPlayerCount() == 4 && fitting(count) < inTwoRows) {
        fan.rows = {firstRow(shown), count - firstRow(shown)};
        fan.scale = inTwoRows;
    }
    const int longest = std::max(1, std::ranges::max(fan.rows));
    fan.scale = std::min(fan.scale, fitting(longest));
    fan.step = (room - Card.x * fan.scale) / float(std::max(1, longest - 1));
    fan.step = tables::wholePixels(std::min(CardStep * fan.scale, fan.step));
    fan.rowStep = RowStep * fan.scale;
    return fan;
}

// How far from the middle the room of a side seat begins, when all have played. Who sits at the top of four players has
// what is left.
float sharedRoom() { return cards()->getPlayerCount() == 4 ? HalfOfTop : 4; }

// The own play lies over the hand, and over that the others' side by side: who sits at the top has the middle. There
// what two players have played never meets: long plays are tighter, then smaller, and the longest lie in two rows.
Fan fanOf(PokerSeat seat, const std::vector<int>& shown, bool isHighest = false, float inner = sharedRoom()) {
    const bool isOfFour = cards()->getPlayerCount() == 4;
    // A side play stays clear of the cards as long as there is room, but not below who sits at the top.
    const float clearOfTheHand = isOfFour ? 312 : 328;

    const float middle = qel::QELVisibleRect::getVisibleSize().width / 2;
    const float room = seat == SEAT_ME    ? 2 * (middle - BesideTheClocks)
                       : isSideSeat(seat) ? middle - BesideTheHand - inner
                       : isOfFour         ? 2 * (inner - GapOfFour)
                                          : 2 * (middle - BesideTheHand);
    Fan fan = fanIn(room, seat, shown, isHighest);
    const Vec2 card = Card * fan.scale;
    const float width = card.x + fan.width();
    float left = middle - width / 2;
    if (isSideSeat(seat)) {
        const float free = std::clamp(middle - inner - width, BesideTheHand, clearOfTheHand);
        left = seat == SEAT_LEFT ? free : 2 * middle - free - width;
    }
    fan.first = {tables::wholePixels(left) + card.x / 2, heightOfPlay(seat, card.y)};
    return fan;
}

// Of four players, who has played last has all the room that the others leave him.
Fan fanOfHighest(PokerSeat seat, const std::vector<int>& shown) {
    if (cards()->getPlayerCount() != 4 || seat == SEAT_ME) return fanOf(seat, shown, true);
    const float middle = qel::QELVisibleRect::getVisibleSize().width / 2;
    float free = seat == SEAT_TOP ? middle - BesideTheClocks + GapOfFour : GapOfFour;
    for (PokerSeat other : {SEAT_LEFT, SEAT_TOP, SEAT_RIGHT}) {
        const std::vector<int>& played = group(other, BATCH_DISCARD).cards;
        if (other == seat || played.empty()) continue;
        const engine::Rect area = fanOf(other, played).area();
        if (other == SEAT_TOP)
            free = area.width / 2 + GapOfFour;
        else if (seat == SEAT_TOP)
            free = std::min(free, other == SEAT_LEFT ? middle - area.maxX() : area.x - middle);
    }
    return fanOf(seat, shown, true, free);
}

// Where a seat has its cards at the end of a hand: the middles of the first and the last one of a row keep between the
// sides. Below them stands what their player has won or lost.
struct Room {
    float left;
    float right;
    float edge; // the lower one
};

Room roomAtTheEnd(PokerSeat seat) {
    const Vec2 middle = Vec2(qel::QELVisibleRect::getVisibleSize()) * 0.5f;
    const float width = 2 * middle.x;
    constexpr float BesideVerdict = 46, OverTheAmounts = -66;
    const float aside = middle.x + tables::halfVerdict() + BesideVerdict;
    const float edge = middle.y + OverTheAmounts;
    if (seat == SEAT_TOP) return {aside + 12, aside + 236, edge};
    if (seat == SEAT_ME) return {174, width - 174, 42}; // on the front of the table
    constexpr float BesideFigure = 217;
    if (seat == SEAT_LEFT) return {BesideFigure, width - aside, edge};
    return {aside, width - BesideFigure, edge};
}

int countAtTheEnd(PokerSeat seat) { return std::max(1, int(group(seat, BATCH_DISCARD).sprites.size())); }

// All about as long, and the longer ones in front.
std::vector<int> evenRows(int count, int rows) {
    std::vector<int> lengths;
    for (int row = 0; row < rows; ++row)
        lengths.push_back((count + row) / rows);
    return lengths;
}

constexpr float Rank = 56;         // how much of a card at full size shows all of it
constexpr float RankAndSuit = 125; // the same of its height

// As large and as loose as it can be there, in as many rows as that takes.
Fan fill(engine::Size room, int count, float largest) {
    constexpr int MostRows = 4;
    const auto ease = [](const Fan& hand) { return hand.scale + hand.step / CardStep; };
    Fan best;
    for (int rows = 1; rows <= std::min(MostRows, count); ++rows) {
        Fan hand{.rows = evenRows(count, rows)};
        const float steps = float(std::max(1, hand.rows.back() - 1));
        hand.scale = std::min(
            {largest, room.width / (Card.x + steps * Rank), room.height / (Card.y + float(rows - 1) * RankAndSuit)});
        hand.step = std::min(CardStep * hand.scale, (room.width - Card.x * hand.scale) / steps);
        hand.step = tables::wholePixels(hand.step);
        hand.rowStep = RankAndSuit * hand.scale;
        if (ease(hand) > ease(best)) best = hand;
    }
    return best;
}

// Four players' verdict falls above the table, and the hands of the other three lie on it, each before its figure: that
// of the right player stands beside the buttons, below the one of who sits at the top.
Fan restOfFour(PokerSeat seat) {
    constexpr float Largest = 0.43f, Gap = 40;
    constexpr float BesideLeft = 206, BesideRight = 119; // figures, from the edge of the screen
    constexpr float BesideButtons = 363;                 // from the middle
    constexpr float HalfOfAmount = 80;                   // which stands below the cards
    const Vec2 middle = Vec2(qel::QELVisibleRect::getVisibleSize()) * 0.5f;
    const float buttons = middle.x + BesideButtons;
    const float right = 2 * middle.x - BesideRight;
    const bool isRight = seat == SEAT_RIGHT;
    const engine::Size room = isRight ? engine::Size(right - buttons, 145) : engine::Size(0.45f * middle.x, 108);
    Fan rest = fill(room, countAtTheEnd(seat), Largest);

    const engine::Size size = rest.area().size();
    const float half = std::max(HalfOfAmount, size.width / 2);
    const float center = isRight             ? right - half
                         : seat == SEAT_LEFT ? BesideLeft + half
                                             : std::min(PokerPlayerManager::getPlayerPos(seat).x, buttons - Gap - half);
    const Vec2 card = Card * rest.scale;
    rest.first = {tables::wholePixels(center - size.width / 2) + card.x / 2,
                  middle.y - (isRight ? 170 : 70) + size.height - card.y / 2};
    return rest;
}

Fan restOf(PokerSeat seat) {
    struct Size {
        float largest;
        float least; // else there is another row
    };
    const bool isOwn = seat == SEAT_ME;
    if (!isOwn && cards()->getPlayerCount() == 4) return restOfFour(seat);
    std::vector<Size> sizes{{0.47f, 0.46f}, {0.43f, 0.33f}, {0.33f, 0}};
    if (isOwn) sizes = {{0.55f, 0}};
    if (seat == SEAT_TOP) sizes = {{0.47f, 0.46f}, {0.36f, 0}}; // below the rim of the table
    const int count = countAtTheEnd(seat);
    const Room room = roomAtTheEnd(seat);
    const float widest = room.right - room.left;
    Fan rest;
    for (const auto& [largest, least] : sizes) {
        rest.rows = evenRows(count, int(rest.rows.size()) + 1);
        rest.step = std::min(isOwn ? 38.f : 35.f, widest / float(std::max(2, rest.rows.back()) - 1));
        rest.step = tables::wholePixels(rest.step);
        rest.scale = std::min(largest, rest.step / Rank);
        if (rest.scale >= least) break;
    }
    rest.rowStep = RankAndSuit * rest.scale;
    const float side = seat == SEAT_LEFT ? 0 : seat == SEAT_RIGHT ? 1 : 0.5f;
    float left = room.left + side * (widest - rest.width());
    if (seat == SEAT_TOP) // below his figure, as far as there is room
        left = std::clamp(PokerPlayerManager::getPlayerPos(seat).x - rest.width() / 2, room.left,
                          std::max(room.left, room.right - rest.width()));
    const float half = Card.x * rest.scale / 2;
    rest.first = {tables::wholePixels(left - half) + half, room.edge + Card.y * rest.scale / 2 + rest.height()};
    return rest;
}

// What makes the play comes before what goes with it, and high cards before low ones.
void putInOrder(std::vector<int>& played, std::vector<int>& shown) {
    const auto rank = [](int card) { return PokerCardManager::getCardCaclPoint(card); };
    std::vector<int> ranks;
    std::ranges::transform(shown, std::back_inserter(ranks), rank);
    std::vector<std::array<int, 4>> cards; // its weight, its rank, the card, and what it shows
    for (std::size_t i = 0; i < shown.size(); ++i)
        cards.push_back({tables::weightInPlay(ranks, ranks[i]), ranks[i], played[i], shown[i]});
    std::ranges::stable_sort(cards,
                             [](const auto& a, const auto& b) { return std::tie(a[0], a[1]) > std::tie(b[0], b[1]); });
    for (std::size_t i = 0; i < cards.size(); ++i) {
        played[i] = cards[i][2];
        shown[i] = cards[i][3];
    }
}

// What fills the corner of a covered card would peep out where others are raised, and between two rows.
void showLastCorner(const PokerCardBatch& group) {
    for (const auto& card : group.sprites)
        CardFace::showCorner(card, card == group.sprites.back());
}

// Of four players not everybody's plays lie before his figure: a tail points to the hand from which they come.
Sprite* showTail(Node* node, PokerSeat seat, const Fan& play, int order) {
    tables::remove<Sprite>(node, {TailTag + seat});
    const engine::Rect area = play.area();
    const bool isTop = seat == SEAT_TOP;
    const bool isLeft = seat == SEAT_LEFT;
    const Vec2 edge = isTop ? Vec2(area.x + area.width / 2, area.maxY())
                            : Vec2(isLeft ? area.x : area.maxX(), area.y + area.height * 0.6f);
    Sprite* tail = tables::picture("card_tail.png", edge);
    tail->setAnchorPoint({0.3f, 0.5f});
    tail->setRotation(isTop ? -90.f : isLeft ? 180.f : 0.f);
    tail->setScale((isTop ? 0.6f : 1) * play.scale / scaleOfPlay(seat, true));
    tail->setVisible(false);
    tail->runAction(engine::sequence({engine::wait(tables::PlaySeconds), engine::show()}));
    node->addChild(tail, order, TailTag + seat);
    return tail;
}

// What four players have played before goes back to the room that each of them has for himself.
void makeRoomFor(PokerSeat seat, Node* node) {
    if (cards()->getPlayerCount() != 4) return;
    for (PokerSeat other : cards()->getSeats()) {
        const PokerCardBatch& play = group(other, BATCH_DISCARD);
        if (other == seat || play.sprites.empty()) continue;
        const Fan fan = fanOf(other, play.cards);
        for (int i = 0; i < int(play.sprites.size()); ++i) {
            Sprite* card = play.sprites[std::size_t(i)];
            card->stopAllActions();
            card->runAction(engine::together(
                {engine::moveTo(tables::PlaySeconds, fan.place(i)), engine::scaleTo(tables::PlaySeconds, fan.scale)}));
        }
        if (other != SEAT_ME) showTail(node, other, fan, PokerCardGroup::UnderThePlays - 2)->setColor(tables::Beaten);
    }
}

std::string countName(PokerSeat seat) { return "card_num_" + std::to_string(seat); }

std::string clearingName(PokerSeat seat) { return "clear_" + std::to_string(seat); }

Vec2 middleOfHand(PokerSeat seat, int count) {
    const auto place = [&](int index) { return cards()->getCardPosition(seat, BATCH_INHAND, count, index); };
    return (place(0) + place(std::max(0, count - 1))) * 0.5f;
}

} // namespace

// --- A hand

void PokerCardGroup::inhandCardShow(Node* node, PokerSeat seat, const Cards& hand, Cards fresh) {
    const int count = int(hand.size());
    const int order = group(seat, BATCH_INHAND).baseOrder;
    if (seat == SEAT_ME) cards()->setOwnHand(hand);
    for (int i = 0; i < count; ++i) {
        const int number = hand[std::size_t(i)];
        Sprite* card = simpleCardCreate(node, number, seat, BATCH_INHAND);
        const Vec2 place = cards()->getCardPosition(seat, BATCH_INHAND, count, i);
        if (seat == SEAT_ME) card->setScale(cards()->getOwnCardScale(count));
        card->setPosition(place);
        card->setTag(order + i);
        card->setZOrder(order + i);
        auto* own = engine::as<PokerCardSprite>(card);
        if (!own || !take(fresh, number)) continue;
        own->setRim(true);
        own->setPosition(place + Vec2(0, FreshLift * own->scaleY()));
        own->runAction(engine::sequence(
            {engine::wait(FreshSeconds), engine::call([own] { own->setRim(false); }), engine::moveTo(0.3f, place)}));
    }
    batchCardUpdateLaizi(seat, BATCH_INHAND);
    inhandCardCount(node, seat, count);
}

void PokerCardGroup::inhandCardSort(Node* node, PokerSeat seat) {
    PokerCardBatch& hand = group(seat, BATCH_INHAND);
    if (seat == SEAT_ME) { // wildcards come first
        std::ranges::stable_partition(hand.cards, [](int card) { return cards()->isLaiziNumber(card); });
        std::ranges::stable_partition(hand.sprites,
                                      [](const auto& card) { return cards()->isLaiziNumber(numberOf(card)); });
        cards()->setOwnHand(hand.cards);
    }
    const int count = int(hand.sprites.size());
    for (int i = 0; i < count; ++i) {
        Sprite* sprite = hand.sprites[std::size_t(i)];
        const Vec2 place = cards()->getCardPosition(seat, BATCH_INHAND, count, i);
        sprite->setTag(hand.baseOrder + i);
        sprite->setZOrder(hand.baseOrder + i);
        if (auto* card = engine::as<PokerCardSprite>(sprite)) {
            card->setPulled(false, true);
            card->settle(place, cards()->getOwnCardScale(count));
            card->setCanSelect(true);
        } else {
            sprite->stopAllActions();
            sprite->setPosition(place);
        }
    }
    showLastCorner(hand);
    inhandCardCount(node, seat, count);
}

void PokerCardGroup::inhandCardDealAnimate(Node* node, const Cards& hand, PokerSeat seat, int index) {
    if (index < 0 || index >= int(hand.size())) return;
    const PokerCardBatch& dealt = group(seat, BATCH_INHAND);
    if (int(dealt.sprites.size()) < index) return; // the hand was taken away meanwhile
    if (seat == SEAT_ME) cards()->setOwnHand(hand);
    const Vec2 start =
        index > 0 ? dealt.sprites[std::size_t(index - 1)]->position() : Vec2(dealt.originX, dealt.originY);
    const int number = hand[std::size_t(index)];
    Sprite* next = simpleCardCreate(node, PokerCard::isValid(number) ? number : PokerCardManager::getCardNumByRandom(),
                                    seat, BATCH_INHAND);
    next->setPosition(start);
    next->setTag(dealt.baseOrder + index);
    next->setZOrder(dealt.baseOrder + index);
    showLastCorner(dealt);
    // Cards that will stand in two rows fill them from the beginning, and do not change over on the way.
    int laidOut = index + 1;
    if (const float scale = cards()->getOwnCardScale(int(hand.size())); seat == SEAT_ME && scale < 1) {
        next->setScale(scale);
        laidOut = int(hand.size());
    }

    const float seconds = cards()->getPlayerCount() == 4 ? 0.125f : 0.23f;
    for (int i = 0; i <= index; ++i) {
        Sprite* card = dealt.sprites[std::size_t(i)];
        card->stopAllActions();
        card->runAction(engine::moveTo(seconds, cards()->getCardPosition(seat, BATCH_INHAND, laidOut, i)));
    }
    next->runAction(engine::sequence(
        {engine::wait(seconds), engine::call([=] { inhandCardDealAnimate(node, hand, seat, index + 1); })}));
    inhandCardCount(node, seat, index + 1, true);
}

void PokerCardGroup::inhandCardDelete(Node* node, PokerSeat seat) {
    emptyGroup(group(seat, BATCH_INHAND));
    if (Node* label = node->childByName(countName(seat))) label->removeFromParent();
}

void PokerCardGroup::inhandCardCount(Node* node, PokerSeat seat, int count, bool isDealing) {
    if (seat == SEAT_ME) return;
    if (count == -1) count = int(group(seat, BATCH_INHAND).sprites.size());
    auto* label = engine::as<engine::Label>(node->childByName(countName(seat)));
    if (!label) {
        label = tables::number("font/num_leave.png", 26, 50, U'0', "0");
        label->setAnchorPoint({0.5f, 0.5f});
        // At the top no play lies over it, but effects tell their names there.
        node->addChild(label, seat == SEAT_TOP ? UnderThePlays - 1 : OverThePlays, countName(seat));
    }
    tables::showCardsLeft(label, count, count <= tables::FewCards && !isDealing);
    label->setPosition(middleOfHand(seat, count));
}

void PokerCardGroup::inhandCardDark(PokerSeat seat, int count) {
    const auto& hand = group(seat, BATCH_INHAND).sprites;
    if (hand.empty()) return;
    // He need not get rid of them.
    const int held = int(hand.size());
    if (auto* label = engine::as<engine::Label>(hand.front()->parent()->childByName(countName(seat))))
        tables::showCardsLeft(label, held, held - count <= tables::FewCards);
    for (int i = 0; i < held; ++i) {
        Sprite* card = hand[std::size_t(i)];
        card->setColor(i < count ? Dark : engine::Color3());
        if (seat == SEAT_TOP && i < count && count < held)
            card->setPosition(cards()->getCardPosition(seat, BATCH_INHAND, held, i) - Vec2(DarkAside, 0));
    }
}

// --- The own hand

void PokerCardGroup::inhandCardPull(const Cards& numbers) {
    inhandCardPullReset();
    for (PokerCardSprite* card : findInHand(numbers)) {
        engine::log("inhandCardPull num==%d", card->getPoker());
        card->setPulled(true, true);
    }
}

void PokerCardGroup::inhandCardPullReset() {
    for (const auto& sprite : group(SEAT_ME, BATCH_INHAND).sprites)
        if (auto* card = engine::as<PokerCardSprite>(sprite); card && card->isPulled()) card->setPulled(false, true);
}

PokerCardGroup::Cards PokerCardGroup::inhandCardPulled() {
    Cards raised;
    for (const auto& sprite : group(SEAT_ME, BATCH_INHAND).sprites)
        if (const auto* card = engine::as<PokerCardSprite>(sprite.get()); card && card->isPulled())
            raised.push_back(card->getPoker());
    return raised;
}

// --- Played cards

void PokerCardGroup::inhandCardDiscard(Node* node, PokerSeat seat, const Cards& played, const Cards& shown) {
    Sprites leaving;
    if (seat == SEAT_ME) {
        for (PokerCardSprite* card : findInHand(played)) {
            engine::log("inhandCardDiscard num==%d", card->getPoker());
            leaving.push_back(card);
        }
    } else { // one back is like another, but the first ones may be dark
        const auto& held = group(seat, BATCH_INHAND).sprites;
        leaving.assign(held.end() - std::ptrdiff_t(std::min(held.size(), played.size())), held.end());
    }
    std::vector<Vec2> places;
    for (const Sprite* card : leaving)
        places.push_back(card->position());
    const float size = leaving.empty() ? 1 : leaving.front()->scaleX();
    batchCardDeleteMuch(leaving, seat, BATCH_INHAND);
    inhandCardSort(node, seat);
    for (PokerSeat other : cards()->getSeats()) {
        if (played.empty()) break;
        tables::remove<Sprite>(node, {SignTag + other}); // only the highest play is named
        for (const auto& card : group(other, BATCH_DISCARD).sprites) {
            card->setColor(tables::Beaten);
            card->setZOrder(UnderThePlays - 1); // and an effect may cover them
        }
    }
    if (!played.empty()) makeRoomFor(seat, node);
    discardCardRestore(node, seat, played, shown, Laid::JustNow);
    const auto& lying = group(seat, BATCH_DISCARD).sprites;
    for (std::size_t i = 0; i < std::min(places.size(), lying.size()); ++i) {
        Sprite* card = lying[i];
        const Vec2 target = card->position();
        const int order = card->zOrder();
        card->setPosition(places[i]);
        card->setZOrder(OverThePlays + 1); // while it passes what is left
        if (seat == SEAT_ME) {             // it grows smaller on its way, and not over its neighbours
            const float scale = card->scaleX();
            card->stopAllActions();
            card->setScale(size);
            card->runAction(engine::scaleTo(tables::PlaySeconds, scale));
        }
        card->runAction(engine::sequence(
            {engine::moveTo(tables::PlaySeconds, target), engine::call([card, order] { card->setZOrder(order); })}));
    }
}

void PokerCardGroup::discardCardRestore(Node* node, PokerSeat seat, Cards played, Cards shown, Laid when) {
    if (shown.size() != played.size()) shown = played;
    if (when != Laid::AtTheEnd) putInOrder(played, shown);
    Cards marked;
    for (std::size_t i = 0; i < played.size(); ++i)
        if (shown[i] != played[i]) marked.push_back(int(i));
    discardCardShow(node, seat, shown, marked, when == Laid::JustNow);
}

void PokerCardGroup::discardCardShow(Node* node, PokerSeat seat, const Cards& shown, const Cards& marked,
                                     bool isHighest) {
    constexpr int orders[] = {2010, 2000, 1990, 2000}; // the own play lies nearest

    discardCardDelete(node, seat);
    // Who comes back to the table finds none of them beaten yet.
    const Fan fan = isHighest ? fanOfHighest(seat, shown) : fanOf(seat, shown, true);
    for (int i = 0; i < int(shown.size()); ++i) {
        Sprite* card = simpleCardCreate(node, shown[std::size_t(i)], seat, BATCH_DISCARD);
        card->setPosition(fan.place(i));
        card->setScale(fan.scale);
        card->runAction(
            engine::sequence({engine::scaleTo(0.06f, 1.14f * fan.scale), engine::scaleTo(0.12f, fan.scale)}));
        card->setZOrder(orders[seat]);
        if (PokerCardManager::contain(marked, i)) engine::as<PokerCardSprite>(card)->changeLaiziShow(true);
    }
    batchCardUpdateLaizi(seat, BATCH_DISCARD);
    if (cards()->getPlayerCount() == 4 && seat != SEAT_ME) showTail(node, seat, fan, orders[seat] - 1);
}

void PokerCardGroup::discardSignShow(Node* node, PokerSeat seat, const std::string& frame) {
    const std::vector<int>& played = group(seat, BATCH_DISCARD).cards;
    const int count = int(played.size());
    const Fan fan = fanOfHighest(seat, played);
    const Vec2 middle = (fan.place(count - fan.rows.back()) + fan.place(count - 1)) * 0.5f;
    constexpr float BelowSuits = 5; // also of small cards
    Sprite* sign = tables::sign(frame, middle - Vec2(0, Card.y * fan.scale / 2 + BelowSuits));
    sign->setTag(SignTag + seat);
    node->addChild(sign, AboveAllCards, "cardType");
}

void PokerCardGroup::discardCardGather(PokerSeat seat, Rest kind) {
    const float seconds = kind == Rest::Lost ? 0 : 0.2f;
    const auto& sprites = group(seat, BATCH_DISCARD).sprites;
    if (sprites.empty()) return;
    Node* parent = sprites.front()->parent();
    tables::remove<Sprite>(parent, {SignTag + seat, TailTag + seat}); // they belong to the play
    const Fan rest = restOf(seat);
    for (int i = 0; i < int(sprites.size()); ++i) {
        Sprite* card = sprites[std::size_t(i)];
        card->stopAllActions();
        card->runAction(
            engine::together({engine::moveTo(seconds, rest.place(i)), engine::scaleTo(seconds, rest.scale)}));
    }
    if (kind == Rest::Lost) {
        for (const auto& card : sprites)
            card->setColor(tables::Beaten);
        return;
    }
    Node* rim = kind == Rest::LastPlay ? tables::sealed(rest.area()) : tables::rim(rest.area());
    rim->setVisible(false);
    rim->runAction(engine::sequence({engine::wait(seconds), engine::show()}));
    parent->addChild(rim, AboveAllCards, RimTag + seat);
}

engine::Rect PokerCardGroup::gatheredArea(PokerSeat seat) { return restOf(seat).area(); }

void PokerCardGroup::discardCardDeleteLater(Node* node, PokerSeat seat, float seconds) {
    node->scheduleOnce(
        clearingName(seat), [=](float) { discardCardDelete(node, seat); }, seconds);
}

void PokerCardGroup::discardCardDelete(Node* node, PokerSeat seat) {
    node->unschedule(clearingName(seat));
    emptyGroup(group(seat, BATCH_DISCARD));
    tables::remove<Sprite>(node, {SignTag + seat, TailTag + seat});
    tables::remove<engine::NineSliceSprite>(node, {RimTag + seat});
}

// --- Any group

Sprite* PokerCardGroup::simpleCardCreate(Node* node, int number, PokerSeat seat, PokerBatch batch) {
    if (batch != BATCH_INHAND && batch != BATCH_DISCARD) return nullptr;
    PokerCardBatch& place = group(seat, batch);
    const bool isOwnHand = batch == BATCH_INHAND && seat == SEAT_ME;
    Sprite* sprite = batch == BATCH_DISCARD || isOwnHand
                         ? static_cast<Sprite*>(PokerCardSprite::create(number, isOwnHand))
                         : Sprite::createWithFrameName("othercard.png");
    sprite->setPassesColor(true);
    sprite->setScale(place.scaleX * place.signX, place.scaleY * place.signY);
    PokerCard card = PokerCardManager::getCardByNum(number);
    card.seat = seat;
    card.batch = batch;
    sprite->setUserData(card);
    Node* parent = node->childByName(CardNode);
    (parent ? parent : node)->addChild(sprite);
    place.sprites.push_back(sprite);
    place.cards.push_back(number);
    return sprite;
}

Vec2 PokerCardGroup::simpleCardPosition(int index, PokerSeat seat, PokerBatch batch) {
    const PokerCardBatch& place = group(seat, batch);
    const bool fillsRows = place.direction == 0;
    const int line = fillsRows ? place.columns : place.rows;
    if (line < 1) return {};
    const int along = index % line;
    const int across = index / line;
    Vec2 position(place.originX + float(fillsRows ? along : across) * place.stepX * place.scaleX,
                  place.originY + float(fillsRows ? across : along) * place.stepY * place.scaleY);
    // A hand with a card to get rid of sets the last one apart.
    const int count = int(place.sprites.size());
    if (batch == BATCH_INHAND && count % 3 == 2 && index == count - 1)
        position += fillsRows ? Vec2(2 * place.lastGap, 0) : Vec2(0, 4 * place.lastGap);
    return position;
}

void PokerCardGroup::batchCardUpdatePos(PokerSeat seat, PokerBatch batch) {
    const PokerCardBatch& place = group(seat, batch);
    for (int i = 0; i < int(place.sprites.size()); ++i) {
        Sprite* sprite = place.sprites[std::size_t(i)];
        const Vec2 position = simpleCardPosition(i, seat, batch);
        sprite->setPosition(position);
        sprite->setZOrder(place.baseOrder + i * place.orderStep);
        if (const PokerCard* old = sprite->userData<PokerCard>()) {
            PokerCard card = *old;
            card.x = int(position.x);
            card.y = int(position.y);
            sprite->setUserData(card);
        }
    }
}

void PokerCardGroup::batchCardSort(PokerSeat seat, PokerBatch batch) {
    PokerCardBatch& place = group(seat, batch);
    std::sort(place.cards.begin(), place.cards.end());
    std::stable_sort(place.sprites.begin(), place.sprites.end(),
                     [](const auto& a, const auto& b) { return batchCardSortCompare(a, b); });
}

void PokerCardGroup::batchCardSortAndUpdatePos(PokerSeat seat, PokerBatch batch) {
    batchCardSort(seat, batch);
    batchCardUpdatePos(seat, batch);
}

bool PokerCardGroup::batchCardSortCompare(const Sprite* a, const Sprite* b) { return numberOf(a) < numberOf(b); }

void PokerCardGroup::batchCardDeleteMuch(const Sprites& sprites, PokerSeat seat, PokerBatch batch) {
    PokerCardBatch& place = group(seat, batch);
    for (Sprite* sprite : sprites) {
        const auto found = std::find(place.sprites.begin(), place.sprites.end(), sprite);
        if (found == place.sprites.end()) continue;
        sprite->removeFromParent();
        place.cards.erase(place.cards.begin() + (found - place.sprites.begin()));
        place.sprites.erase(found);
    }
}

void PokerCardGroup::batchCardDeleteMuch(const Cards& numbers, PokerSeat seat, PokerBatch batch) {
    const PokerCardBatch& place = group(seat, batch);
    for (int number : numbers) {
        const auto card = std::find(place.cards.begin(), place.cards.end(), number);
        if (PokerCard::isValid(number) && card != place.cards.end())
            batchCardDeleteMuch(Sprites{place.sprites[std::size_t(card - place.cards.begin())]}, seat, batch);
    }
}

void PokerCardGroup::batchCardUpdateLaizi(PokerSeat seat, PokerBatch batch) {
    for (const auto& sprite : group(seat, batch).sprites)
        if (auto* card = engine::as<PokerCardSprite>(sprite); card && cards()->isLaizi(card))
            card->changeLaiziShow(batch == BATCH_INHAND);
    showLastCorner(group(seat, batch));
}
