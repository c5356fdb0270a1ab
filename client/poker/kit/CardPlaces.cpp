#include "poker/kit/CardPlaces.h"

#include "framework/QELVisibleRect.h"
#include "landlord/rules/CardUtils.h"
#include "poker/kit/PokerCard.h"
#include "tables/WholePixels.h"

#include <algorithm>

using engine::Vec2;
using tables::wholePixels;

namespace poker {

namespace {

constexpr engine::Size Card = Fan::Card;
constexpr float CardStep = 69; // between cards of full size that lie loosely

bool isSideSeat(PokerSeat seat) { return seat == SEAT_RIGHT || seat == SEAT_LEFT; }

} // namespace

// --- A fan

float Fan::width() const { return step * float(std::max(1, std::ranges::max(rows)) - 1); }

float Fan::height() const { return rowStep * float(rows.size() - 1); }

Vec2 Fan::place(int index) const {
    std::size_t row = 0;
    for (; row + 1 < rows.size() && index >= rows[row]; ++row)
        index -= rows[row];
    return first + Vec2(float(index) * step, -float(row) * rowStep);
}

engine::Rect Fan::area() const {
    const Vec2 card = Vec2(Card) * scale;
    return {first.x - card.x / 2, first.y - height() - card.y / 2, width() + card.x, height() + card.y};
}

CardPlaces::CardPlaces(Table table)
    : table_(std::move(table))
    , screen_(qel::QELVisibleRect::getVisibleSize())
    , middle_(Vec2(screen_) * 0.5f) {}

// --- Plays

namespace {

// How many cards the first of two rows has: about half of them, and all of the last rank in it. What makes a play is
// never torn apart.
int firstRow(const std::vector<int>& shown) {
    const auto rank = [&](std::size_t index) { return CardUtils::getCardCaclPoint(PokerCard::toCode(shown[index])); };
    std::size_t length = (shown.size() + 1) / 2;
    while (length < shown.size() && rank(length) == rank(length - 1))
        ++length;
    return int(length);
}

} // namespace

// Plays of the top seat are smaller: the own play lies below them. So are all plays of four players, and smaller still
// when they are beaten: so the others' stay above the own buttons.
float CardPlaces::scaleOfPlay(PokerSeat seat, bool isHighest) const {
    const bool isOwn = seat == SEAT_ME;
    if (isOfFour() && !isHighest) return isOwn ? 0.38f : 0.4f;
    if (isOfFour() && !isOwn) return 0.46f;
    return seat == SEAT_TOP ? 0.48f : 0.52f;
}

// The middle of a card in the first row. The top seat's lie below his backs, and those of the side seats as high where
// four play; the own ones midway between the others' and the own hand.
float CardPlaces::heightOfPlay(PokerSeat seat, float cardHeight) const {
    constexpr float BelowBacks = 70, ForTail = 9, OverTheOwn = -21; // from the middle of the screen
    if (seat == SEAT_TOP || (seat != SEAT_ME && isOfFour()))
        return middle_.y + BelowBacks - (isOfFour() ? ForTail : 0) - cardHeight / 2;
    if (seat != SEAT_ME) return middle_.y + OverTheOwn + cardHeight / 2;
    const float between = (table_.ownHandTop + middle_.y + OverTheOwn) / 2;
    constexpr float HalfOfFour = 48; // own plays of four players stand on one line, however large they are
    return isOfFour() ? between - HalfOfFour + cardHeight / 2 : between;
}

// A play in a room of that width, in one row or two, and as large as it can be there.
Fan CardPlaces::playWithin(float room, PokerSeat seat, const std::vector<int>& shown, bool isHighest) const {
    constexpr float RowStep = 118;                     // of full size: ranks and suits of the upper row are seen
    constexpr float TightestStep = 53;                 // of full size: a little wider than a rank
    const float inTwoRows = isHighest ? 0.36f : 0.27f; // so that the lower row ends above the own play
    const auto fitting = [&](int count) { return room / (Card.width + float(count - 1) * TightestStep); };

    const int count = int(shown.size());
    Fan fan{.rows = {count}, .scale = scaleOfPlay(seat, isHighest)};
    if (seat != SEAT_ME && isOfFour() && fitting(count) < inTwoRows) {
        fan.rows = {firstRow(shown), count - firstRow(shown)};
        fan.scale = inTwoRows;
    }
    const int longest = std::max(1, std::ranges::max(fan.rows));
    fan.scale = std::min(fan.scale, fitting(longest));
    fan.step = (room - Card.width * fan.scale) / float(std::max(1, longest - 1));
    fan.step = wholePixels(std::min(CardStep * fan.scale, fan.step));
    fan.rowStep = RowStep * fan.scale;
    return fan;
}

namespace {

constexpr float BesideTheHand = 288;   // the cards of a side seat end so far from the edge of the screen
constexpr float BesideTheClocks = 400; // the others' clocks end there: the own play has the room between them
// Two plays of four players keep so far apart.
constexpr float GapOfFour = 18;
// Half the room that the top seat has between the side seats when all of them have played.
constexpr float HalfOfTop = 146;

} // namespace

// The own play lies over the own hand, and over that the others' side by side, the top seat's in the middle. They never
// meet: long plays are tighter, then smaller, and the longest lie in two rows.
Fan CardPlaces::playBeside(float inner, PokerSeat seat, const std::vector<int>& shown, bool isHighest) const {
    const float room = seat == SEAT_ME    ? 2 * (middle_.x - BesideTheClocks)
                       : isSideSeat(seat) ? middle_.x - BesideTheHand - inner
                       : isOfFour()       ? 2 * (inner - GapOfFour)
                                          : 2 * (middle_.x - BesideTheHand);
    Fan fan = playWithin(room, seat, shown, isHighest);
    const Vec2 card = Vec2(Card) * fan.scale;
    const float width = card.x + fan.width();
    float left = middle_.x - width / 2;
    if (isSideSeat(seat)) {
        // A play keeps clear of its player's hand where there is room for that.
        const float clearOfTheHand = isOfFour() ? 312 : 328;
        const float free = std::clamp(middle_.x - inner - width, BesideTheHand, clearOfTheHand);
        left = seat == SEAT_LEFT ? free : screen_.width - free - width;
    }
    fan.first = {wholePixels(left) + card.x / 2, heightOfPlay(seat, card.y)};
    return fan;
}

Fan CardPlaces::ofPlay(PokerSeat seat, const std::vector<int>& shown, bool isHighest) const {
    constexpr float HalfGap = 4; // between two side seats with nobody at the top
    return playBeside(isOfFour() ? HalfOfTop : HalfGap, seat, shown, isHighest);
}

Fan CardPlaces::ofHighest(PokerSeat seat, const std::vector<int>& shown) const {
    if (!isOfFour() || seat == SEAT_ME) return ofPlay(seat, shown, true);
    float inner = seat == SEAT_TOP ? middle_.x - BesideTheClocks + GapOfFour : GapOfFour;
    for (PokerSeat other : {SEAT_LEFT, SEAT_TOP, SEAT_RIGHT}) {
        const std::vector<int>& played = table_.cards[other];
        if (other == seat || played.empty()) continue;
        const engine::Rect area = ofPlay(other, played).area();
        if (other == SEAT_TOP)
            inner = area.width / 2 + GapOfFour;
        else if (seat == SEAT_TOP)
            inner = std::min(inner, other == SEAT_LEFT ? middle_.x - area.maxX() : area.x - middle_.x);
    }
    return playBeside(inner, seat, shown, true);
}

// --- What is left at the end

namespace {

constexpr float Rank = 56;         // of a card of full size: its rank is seen in so much of its width
constexpr float RankAndSuit = 125; // and both in so much of its height

// All rows are about as long, and the longer ones in front.
std::vector<int> evenRows(int count, int rows) {
    std::vector<int> lengths;
    for (int row = 0; row < rows; ++row)
        lengths.push_back((count + row) / rows);
    return lengths;
}

// The cards in that room, as large and as loose as they can be there, in as many rows as that takes.
Fan fill(engine::Size room, int count, float largest) {
    constexpr int MostRows = 4;
    const auto ease = [](const Fan& hand) { return hand.scale + hand.step / CardStep; };
    Fan best;
    for (int rows = 1; rows <= std::min(MostRows, count); ++rows) {
        Fan hand{.rows = evenRows(count, rows)};
        const float steps = float(std::max(1, hand.rows.back() - 1));
        hand.scale = std::min({largest, room.width / (Card.width + steps * Rank),
                               room.height / (Card.height + float(rows - 1) * RankAndSuit)});
        hand.step = std::min(CardStep * hand.scale, (room.width - Card.width * hand.scale) / steps);
        hand.step = wholePixels(hand.step);
        hand.rowStep = RankAndSuit * hand.scale;
        if (ease(hand) > ease(best)) best = hand;
    }
    return best;
}

// The room of a seat at a table of two or three. Cards end at its lower edge; what their player has won or lost stands
// below that.
struct Room {
    float left; // the middles of the first and the last card of a row keep between these two
    float right;
    float lower;
};

Room roomOf(PokerSeat seat, engine::Size screen, float halfVerdict) {
    constexpr float BesideVerdict = 46, BesideFigure = 217, OverTheAmounts = -66;
    const float aside = screen.width / 2 + halfVerdict + BesideVerdict;
    const float lower = screen.height / 2 + OverTheAmounts;
    switch (seat) {
    case SEAT_TOP:
        return {aside + 12, aside + 236, lower};
    case SEAT_LEFT:
        return {BesideFigure, screen.width - aside, lower};
    case SEAT_RIGHT:
        return {aside, screen.width - BesideFigure, lower};
    default:
        return {174, screen.width - 174, 42}; // on the front of the table
    }
}

} // namespace

int CardPlaces::countBefore(PokerSeat seat) const { return std::max(1, int(table_.cards[seat].size())); }

// The verdict of four players falls above the table, and the others' cards lie below it, each before their player: the
// right one's stand beside the buttons, below those of the top seat.
Fan CardPlaces::restOfFour(PokerSeat seat) const {
    constexpr float Largest = 0.43f, Gap = 40;
    constexpr float BesideLeft = 206, BesideRight = 119; // figures end so far from the edge of the screen
    constexpr float BesideButtons = 363;                 // the buttons end so far from the middle
    constexpr float HalfOfAmount = 80;                   // amounts below the cards may be wider than these
    const float buttons = middle_.x + BesideButtons;
    const float right = screen_.width - BesideRight;
    const bool isRight = seat == SEAT_RIGHT;
    const engine::Size room = isRight ? engine::Size(right - buttons, 145) : engine::Size(0.45f * middle_.x, 108);
    Fan rest = fill(room, countBefore(seat), Largest);

    const engine::Size size = rest.area().size();
    const float half = std::max(HalfOfAmount, size.width / 2);
    const float center = isRight             ? right - half
                         : seat == SEAT_LEFT ? BesideLeft + half
                                             : std::min(table_.topFigure, buttons - Gap - half);
    const Vec2 card = Vec2(Card) * rest.scale;
    rest.first = {wholePixels(center - size.width / 2) + card.x / 2,
                  middle_.y - (isRight ? 170 : 70) + size.height - card.y / 2};
    return rest;
}

Fan CardPlaces::ofRest(PokerSeat seat) const {
    const bool isOwn = seat == SEAT_ME;
    if (!isOwn && isOfFour()) return restOfFour(seat);
    // For one row, for two and so on: cards that would be smaller than `least` take one row more.
    struct Size {
        float largest;
        float least;
    };
    std::vector<Size> sizes{{0.47f, 0.46f}, {0.43f, 0.33f}, {0.33f, 0}};
    if (isOwn) sizes = {{0.55f, 0}};
    if (seat == SEAT_TOP) sizes = {{0.47f, 0.46f}, {0.36f, 0}}; // a third row would lie on the rim of the table
    const int count = countBefore(seat);
    const Room room = roomOf(seat, screen_, table_.halfVerdict);
    const float widest = room.right - room.left;
    Fan rest;
    for (const auto& [largest, least] : sizes) {
        rest.rows = evenRows(count, int(rest.rows.size()) + 1);
        rest.step = std::min(isOwn ? 38.f : 35.f, widest / float(std::max(2, rest.rows.back()) - 1));
        rest.step = wholePixels(rest.step);
        rest.scale = std::min(largest, rest.step / Rank);
        if (rest.scale >= least) break;
    }
    rest.rowStep = RankAndSuit * rest.scale;
    const float side = seat == SEAT_LEFT ? 0 : seat == SEAT_RIGHT ? 1 : 0.5f;
    float left = room.left + side * (widest - rest.width());
    if (seat == SEAT_TOP) // below the figure, as far as there is room
        left =
            std::clamp(table_.topFigure - rest.width() / 2, room.left, std::max(room.left, room.right - rest.width()));
    const float half = Card.width * rest.scale / 2;
    rest.first = {wholePixels(left - half) + half, room.lower + Card.height * rest.scale / 2 + rest.height()};
    return rest;
}

} // namespace poker
