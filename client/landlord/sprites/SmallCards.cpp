#include "landlord/sprites/SmallCards.h"

#include "engine/scene/Action.h"
#include "landlord/rules/LaiziCardRules.h"
#include "landlord/table/TableTags.h"
#include "landlord/table/VisibleRect.h"
#include "tables/CardFace.h"
#include "tables/PlayEffects.h"
#include "tables/TableParts.h"
#include "tables/Verdict.h"

#include <algorithm>

using engine::Vec2;

namespace {

// A card of the fan, and the step to the next one.
constexpr engine::Size Card{62, 81};
constexpr float Step = 28;
constexpr float LeastStep = 25;  // a "10" is still whole
constexpr float WidestStep = 34; // of two rows, where the table would be empty beside them

constexpr float ScaleOfPlays = 1.3f;
constexpr float ScaleOfRests = 1.15f; // at the end: beside the verdict
constexpr float ScaleOfLongRests = 1.05f;
constexpr float LeastOfOneRow = 0.95f;
constexpr float ScaleOfOwnRest = 1.5f; // below the amounts of the others
constexpr float Lift = 50;             // of the upper of two rows: its ranks and suits are seen

// The others' plays lie so far from the edges of the screen, and what they still hold at the end so far.
constexpr float BesideTheHands = 268;
constexpr float ClearOfTheHands = 328; // as long as there is room
constexpr float BesideTheFigures = 186;
constexpr float BesideTheChanges = 358; // which stand below them
constexpr float OverTheAnswers = -22;   // from the middle: above the buttons of a turn
constexpr float OverTheAmounts = -82;   // the same at the end, on the felt
constexpr float Gap = 16;               // between the two in the middle
constexpr float HalfVerdict = tables::halfVerdict(460);

constexpr int Suits = 4;
constexpr int Ranks = 13;

// What fans of both seats can take without meeting.
float roomFor(EPosition position, bool isLeftOver) {
    const float width = VisibleRect::getVisibleSize().width;
    if (position == POS_SELF) return isLeftOver ? width - 2 * BesideTheChanges : width;
    return width / 2 - (isLeftOver ? BesideTheFigures + HalfVerdict + Gap : BesideTheHands + Gap / 2);
}

// The scale at which so many cards of a row have room, one step apart.
float fitting(std::size_t row, float step, float room) { return room / (Card.width + step * float(row - 1)); }

bool holds(const std::vector<int>& cards, int card) { return CardUtils::contain(cards, card); }

} // namespace

SmallCardSprite::SmallCardSprite(int card, bool isWildcard)
    : m_iCard(card) {
    initWithSpriteFrame(engine::spriteFrames().find("card_bk_s.png"));
    smallFace.print(this, card, isWildcard);
}

void SmallCardSprite::layOnTray(float beyond) {
    const engine::Size size = contentSize();
    addChild(tables::tray({0, 0, size.width + beyond, size.height}, 8), -1);
}

CardShowSprite::CardShowSprite(Round::Play play, EPosition position, bool isLeftOver, int wildcard)
    : play_(std::move(play)) {
    setTag(tag::PlayedCards);
    setPassesColor(true);
    const Rows rows = rowsFor(position, isLeftOver);
    const bool isPlay = !isLeftOver || play_.kind != CT_PASS; // the last one stays
    layOut(replaceWildcards(wildcard, isPlay), rows, isPlay);
    takePlace(position, isLeftOver);
}

CardShowSprite::Rows CardShowSprite::rowsFor(EPosition position, bool isLeftOver) {
    const std::size_t count = std::max<std::size_t>(play_.cards.size(), 1);
    const float room = roomFor(position, isLeftOver);
    const bool hasTwoRows = isLeftOver && position != POS_SELF && fitting(count, LeastStep, room) < LeastOfOneRow;
    const std::size_t upper = hasTwoRows ? count / 2 : count; // the lower row covers its end
    const std::size_t longest = std::max(upper, count - upper);
    const float largest = !isLeftOver            ? ScaleOfPlays
                          : position == POS_SELF ? ScaleOfOwnRest
                          : hasTwoRows           ? ScaleOfLongRests
                                                 : ScaleOfRests;
    Rows rows{upper, std::min(largest, fitting(longest, LeastStep, room)), hasTwoRows ? WidestStep : Step,
              hasTwoRows ? Lift : 0};
    if (longest > 1) rows.step = std::min(rows.step, (room / rows.scale - Card.width) / float(longest - 1));
    rows.step = tables::wholePixels(rows.step * rows.scale) / rows.scale;
    setContentSize(engine::Size(Card.width + rows.step * float(longest - 1), Card.height + rows.lift) * rows.scale);
    return rows;
}

std::vector<bool> CardShowSprite::replaceWildcards(int wildcard, bool isPlay) {
    std::vector<int>& cards = play_.cards;
    const bool isReplaced = play_.inHand.size() == cards.size();
    const std::vector<int>& inHand = isReplaced ? play_.inHand : cards;
    std::vector<bool> isWild(cards.size());
    if (wildcard <= 0) return isWild;
    const int point = LaiziCardRules::caclValue(wildcard);
    for (std::size_t i = 0; i < cards.size(); ++i)
        isWild[i] = LaiziCardRules::caclValue(inHand[i]) == point;
    if (isReplaced) return isWild;
    // Wildcards among themselves are what they are, and so are those that were never played.
    if (!isPlay || std::count(isWild.begin(), isWild.end(), false) == 0) return isWild;

    SPaiType type;
    std::vector<int> codes;
    LaiziCardRules::getType(cards, wildcard, type, codes, LaiziCardRules::kindOf(play_.kind));
    std::vector<int> shown = findLaizi(cards, codes);
    // With four aces a wildcard can be a fifth one, for which no suit is left. Nobody sees the suit of a wildcard.
    const auto wildcards = std::ranges::count(isWild, true);
    if (std::ssize(shown) < wildcards && std::ssize(codes) >= wildcards)
        shown.assign(codes.end() - wildcards, codes.end());
    play_.inHand = cards;
    auto next = shown.begin();
    for (std::size_t i = 0; i < cards.size() && next != shown.end(); ++i)
        if (isWild[i]) cards[i] = *next++;
    return isWild;
}

std::vector<int> CardShowSprite::findLaizi(const std::vector<int>& cards, const std::vector<int>& codes) {
    std::vector<int> distinct;
    for (int code : codes) {
        const bool isRepeated = std::count(codes.begin(), codes.end(), code) > 1;
        if (!isRepeated || code > Suits * Ranks) {
            distinct.push_back(code);
            continue;
        }
        const int rank = (code - 1) % Ranks;
        const int suit = (code - 1) / Ranks;
        for (int turn = 0; turn < Suits; ++turn) {
            const int other = rank + (suit + turn) % Suits * Ranks + 1;
            if (holds(distinct, other)) continue;
            distinct.push_back(other);
            break;
        }
    }
    std::erase_if(distinct, [&](int code) { return holds(cards, code); });
    return distinct;
}

void CardShowSprite::layOut(const std::vector<bool>& isWild, const Rows& rows, bool isPlay) {
    constexpr int Most = 100; // more than any value: what makes the play comes before what goes with it
    std::vector<int> values;
    std::ranges::transform(play_.cards, std::back_inserter(values), LaiziCardRules::caclValue);
    std::vector<SCard> sorted;
    for (std::size_t i = 0; i < play_.cards.size(); ++i) {
        const int alike = isPlay ? tables::weightInPlay(values, values[i]) : int(isWild[i]); // or is wild
        sorted.push_back({alike * Most + values[i], int(i), play_.cards[i]});
    }
    std::stable_sort(sorted.begin(), sorted.end(), comparison);

    for (std::size_t i = 0; i < sorted.size(); ++i) {
        ShowCardSprite* card = ShowCardSprite::create(sorted[i].card, isWild[std::size_t(sorted[i].index)]);
        if (!card) continue;
        const bool isUpper = i < rows.upper;
        card->scaleToSize(Card * rows.scale);
        card->setPosition((Card.width / 2 + rows.step * float(isUpper ? i : i - rows.upper)) * rows.scale,
                          (Card.height / 2 + (isUpper ? rows.lift : 0)) * rows.scale);
        CardFace::showCorner(card, i + 1 == sorted.size());
        card->setPassesColor(true);
        addChild(card, 700 + int(i), sorted[i].index);
    }
}

void CardShowSprite::comeFrom(const std::map<int, engine::Rect>& hand) {
    const std::vector<int>& own = play_.inHand.size() == play_.cards.size() ? play_.inHand : play_.cards;
    const engine::Rect area = boundingBox();
    for (int i = 0; i < int(own.size()); ++i) {
        auto* card = childByTag<ShowCardSprite>(i);
        const auto from = hand.find(own[std::size_t(i)]);
        if (!card || from == hand.end()) continue;
        const Vec2 place = card->position();
        const Vec2 scale(card->scaleX(), card->scaleY());
        card->scaleToSize(from->second.size());
        card->setPosition(from->second.center() - area.origin());
        card->runAction(engine::together(
            {engine::moveTo(tables::PlaySeconds, place), engine::scaleTo(tables::PlaySeconds, scale.x, scale.y)}));
    }
}

void CardShowSprite::takePlace(EPosition position, bool isLeftOver) {
    setAnchorPoint({0.5f, 0.5f});
    if (isLeftOver && position == POS_SELF) {
        constexpr float BehindTheFront = 62;
        setAnchorPoint({0.5f, 0});
        setPosition(VisibleRect::bottom() + Vec2(0, BehindTheFront));
    } else if (isLeftOver) {
        const bool isLeft = position == POS_LEFT;
        setAnchorPoint({isLeft ? 0.f : 1, 0});
        setPosition(isLeft ? VisibleRect::left() + Vec2(BesideTheFigures, OverTheAmounts)
                           : VisibleRect::right() + Vec2(-BesideTheFigures, OverTheAmounts));
    } else if (position != POS_SELF) {
        const bool isLeft = position == POS_LEFT;
        const float free = VisibleRect::getVisibleSize().width / 2 - Gap / 2 - contentSize().width;
        const float inward = std::clamp(free, BesideTheHands, ClearOfTheHands);
        setAnchorPoint({isLeft ? 0.f : 1, 0});
        setPosition(isLeft ? VisibleRect::left() + Vec2(inward, OverTheAnswers)
                           : VisibleRect::right() + Vec2(-inward, OverTheAnswers));
    } else {
        setPosition(VisibleRect::bottom() + Vec2(0, 298)); // between the hand and the plays of the others
    }
    engine::Rect area = boundingBox();
    setPositionX(this->position().x + tables::wholePixels(area.x) - area.x);
    area = boundingBox();
    lowerEdge_ = {area.x + area.width / 2, area.y};
}
