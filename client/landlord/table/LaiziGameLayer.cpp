/*
 * Answers the table's rule questions with a wildcard in play, and lets the player choose when the
 * server finds several readings of a play. Legality, following and hints go to the LaiziCard
 * functions, together with the wildcard and the kind of the play to beat. For a choice,
 * onSelectCardType keeps the readings, shows a row for each and starts a timer; a tap or the
 * timeout leads to playReading. That sends the codes and remembers which own cards they stand for,
 * until ownCardsOf uses the record up.
 */
#include "landlord/table/LaiziGameLayer.h"

#include "landlord/rules/LaiziCardPhase.h"
#include "landlord/rules/LaiziCardRules.h"
#include "landlord/sprites/SmallCards.h"
#include "landlord/table/LandlordParts.h"
#include "landlord/table/OwnHand.h"
#include "landlord/table/VisibleRect.h"
#include "tables/ClockSprite.h"
#include "wire/landlordtable.h"

#include <algorithm>
#include <utility>

using engine::Vec2;

namespace {

constexpr int InFrontOfTheJokers = 18;

// The choice between readings: a row for each, in the middle of a panel that is as large as they need.
constexpr engine::Size Card{78, 102};
constexpr float CardStep = 35;
constexpr float RowHeight = 114;
constexpr float RowMargin = 12; // above and below all of them
constexpr float Frame = 24;
constexpr float TitleHeight = 50;
constexpr float NarrowestPanel = 420;
constexpr float AboveTheHand = 240;

// The numbers come in pairs, so half of them are cards, each overlapping the one before. Ten
// numbers are five cards: 78 + 35 * 4 = 218 wide. Without the lower bound an empty reading would
// be narrower than a card.
engine::Size sizeOf(const protocol::RCards& reading) {
    return {Card.width + CardStep * float(std::max(reading.card_size() / 2 - 1, 0)), Card.height};
}

engine::Node* stretched(const char* frame, engine::Size size, Vec2 place) {
    auto* node = engine::NineSliceSprite::create(engine::spriteFrames().find(frame));
    node->setContentSize(size);
    node->setPosition(place);
    return node;
}

// Without the rows. The hand can be seen below it, unless there are too many of them.
engine::Node* panelFor(const protocol::RCardTypeSelect& select) {
    float widest = 0;
    for (const protocol::RCards& reading : select.cardchu())
        widest = std::max(widest, sizeOf(reading).width);
    // Up to eight cards (78 + 35 * 7 = 323, and 96 for the margins) fit the narrowest panel of
    // 420, which leaves 372 for the rows. Two readings need 114 * 2 + 12 = 240 in height, and the
    // whole panel 240 + 48 + 50 = 338.
    const engine::Size rows{std::max(NarrowestPanel, widest + 4 * Frame) - 2 * Frame,
                            RowHeight * float(select.cardchu_size()) + RowMargin};
    const engine::Size size{rows.width + 2 * Frame, rows.height + 2 * Frame + TitleHeight};
    // At this height the panel touches the upper edge of the screen; a taller one grows down over
    // the hand instead of out of sight.
    const float highest = VisibleRect::top().y - size.height / 2;
    const float middle = std::min(VisibleRect::bottom().y + AboveTheHand + size.height / 2, highest);
    engine::Node* panel = stretched("paixunbg.png", size, {VisibleRect::center().x, middle});
    panel->addChild(tables::picture("xuanzepaixing.png", {size.width / 2, size.height - Frame - TitleHeight / 2}));
    panel->addChild(stretched("paixunbg1.png", rows, {size.width / 2, Frame + rows.height / 2}));
    return panel;
}

} // namespace

// --- The rules

bool LaiziGameLayer::isWild(int card) const {
    // Values are compared, not codes, so the other cards of the same value are wild too. Until a
    // wildcard is set, no card is.
    return wildcard > 0 && LaiziCardRules::caclValue(card) == LaiziCardRules::caclValue(wildcard);
}

bool LaiziGameLayer::isAllowed(const std::vector<int>& cards) const {
    if (!LaiziCardRules::canChu(cards, wildcard)) return false;
    if (isLead()) return true;
    SPaiType last;
    std::vector<int> trueCards;
    // The kind that came with the play goes in as well, since cards with wildcards among them can
    // be read in more than one way.
    LaiziCardRules::getType(toBeat().cards, wildcard, last, trueCards, LaiziCardRules::kindOf(toBeat().kind));
    return LaiziCardRules::canBeat(last, cards, wildcard);
}

bool LaiziGameLayer::canFollow() const {
    std::vector<int> hint;
    bool canFollow = false;
    LaiziCardPhase::getTipOverCards(m_arrCards.data(), toBeat().cards, m_pSelfCardNode->raised(), hint, canFollow,
                                    wildcard, LaiziCardRules::kindOf(toBeat().kind));
    return canFollow;
}

std::vector<int> LaiziGameLayer::nextHint() {
    std::vector<int> slots;
    LaiziCardPhase::getOverCards(m_arrCards.data(), toBeat().cards, slots, wildcard,
                                 LaiziCardRules::kindOf(toBeat().kind));
    return slots;
}

int LaiziGameLayer::sortPoint(int card, int layout) const {
    // Layout 0 leaves the wildcards at their natural place; any other gives them one fixed point.
    return layout != 0 && isWild(card) ? InFrontOfTheJokers : BaseGameLayer::sortPoint(card, layout);
}

void LaiziGameLayer::showWildcard(int card) {
    // Set before the hand is marked, because isWild reads it.
    wildcard = card;
    tables::remove<SmallCardSprite>(this, {tag::WildcardIndicator});
    SmallCardSprite* indicator = SmallCardSprite::create(card, true);
    indicator->setPosition(VisibleRect::leftTop() + Vec2(309, -130));
    indicator->layOnTray();
    indicator->addChild(tables::rim({{}, indicator->contentSize()}), 10);
    addChild(indicator, 852, tag::WildcardIndicator);
    m_pSelfCardNode->markWildcards();
}

// A substitute that was sent for a wildcard may be a card that the hand holds as well, and that stays there.
std::vector<int> LaiziGameLayer::ownCardsOf(const std::vector<int>& play) {
    std::vector<int> own;
    // The play may come back in another order than it was sent. If it holds other codes, the
    // record does not belong to it and the hand has to be searched.
    if (!playedCodes_.empty() &&
        std::is_permutation(play.begin(), play.end(), playedCodes_.begin(), playedCodes_.end())) {
        for (int code : play) {
            // A used code is set to 0, so that a code sent twice finds its second entry the next
            // time, with the other own card.
            const auto played = std::ranges::find(playedCodes_, code);
            own.push_back(playedOwnCards_[std::size_t(played - playedCodes_.begin())]);
            *played = 0;
        }
    } else {
        // Played by the server in the player's stead: what the hand does not hold was a wildcard.
        std::vector<int> hand(m_arrCards.begin(), m_arrCards.end());
        // Takes a card out of the copy, so that none is given twice, and yields 0 if nothing fits.
        const auto take = [&](const auto& fits) {
            const auto card = std::ranges::find_if(hand, [&](int held) { return held != 0 && fits(held); });
            return card == hand.end() ? 0 : std::exchange(*card, 0);
        };
        // Exact matches come first for the whole play, or a substitute could take a wildcard that
        // the play itself names later. If A and W are played from a hand with W and W2 but no A,
        // the first pass gives 0 and W, the second W2 and W.
        for (int code : play)
            own.push_back(take([code](int card) { return card == code; }));
        for (int& card : own)
            if (card == 0) card = take([this](int held) { return isWild(held); });
        // A code that neither pass could place is dropped, so the result can be shorter than the
        // play.
        std::erase(own, 0);
    }
    // The record serves one play; left standing, it could be applied to a later one with the same
    // codes.
    playedCodes_.clear();
    playedOwnCards_.clear();
    return own;
}

// --- The choice between two readings

// A question that nobody has answered goes with its turn.
void LaiziGameLayer::closeTurn() {
    BaseGameLayer::closeTurn();
    // The timer tells whether the question is still open. Once a row is tapped it no longer runs,
    // and the panel may stay for its last half second.
    if (!isScheduled("selectTypeTimeout")) return;
    unschedule("selectTypeTimeout");
    tables::remove(this, {tag::ReadingChoice});
}

void LaiziGameLayer::onSelectCardType(const protocol::RCardTypeSelect& select) {
    closeTurn();
    // closeTurn leaves the panel of an answered question alone, so it is removed here before a new
    // one gets the same tag.
    tables::remove(this, {tag::ReadingChoice});
    readings_ = select;
    if (select.cardchu_size() < 2) return playReading(0); // there is nothing to choose
    engine::Node* panel = panelFor(select);
    ClockSprite* clock = ClockSprite::create(landlordtable::ReadingSeconds, false);
    clock->setPosition(Vec2(panel->contentSize()));
    panel->addChild(clock);
    engine::Menu* rows = engine::Menu::create();
    // With the menu at the panel's origin, a row's position is also valid in the panel, where the
    // cards and the highlight are placed.
    rows->setAnchorPoint({0, 0});
    rows->setPosition(0, 0);
    panel->addChild(rows);
    for (int index = 0; index < select.cardchu_size(); ++index)
        showReading(panel, rows, index);
    addChild(panel, 1000, tag::ReadingChoice);
    scheduleOnce(
        "selectTypeTimeout", [this](float) { selectTypeTimeout(); }, landlordtable::ReadingSeconds);
}

// A reading names its cards in pairs: the card to play, and the own card that it comes from.
void LaiziGameLayer::showReading(engine::Node* panel, engine::Menu* rows, int index) {
    const auto& pairs = readings_.cardchu(index).card();
    const engine::Size size = sizeOf(readings_.cardchu(index));
    // Counted from the bottom: the first reading has its middle at 24 + 6 + 57 = 87, the second at
    // 201.
    const Vec2 middle(panel->contentSize().width / 2, Frame + RowMargin / 2 + RowHeight * (float(index) + 0.5f));
    for (int i = 0; i + 1 < pairs.size(); i += 2) {
        ShowCardSprite* card = ShowCardSprite::create(pairs[i], false);
        if (!card) continue;
        card->scaleToSize(Card);
        // Spreads the cards evenly about the middle: with five of them the first stands at (78 -
        // 218) / 2 = -70 and the last at 70.
        card->setPosition(middle + Vec2((Card.width - size.width) / 2 + CardStep * float(i / 2), 0));
        panel->addChild(card);
    }
    engine::MenuItem* row = engine::MenuItem::create([this](engine::MenuItem* item) { selectTypeCallback(item); });
    row->setContentSize(size);
    row->setPosition(middle);
    // The tag carries the index of the reading to selectTypeCallback.
    rows->addChild(row, 0, index);
}

void LaiziGameLayer::selectTypeCallback(engine::MenuItem* row) {
    if (!row || !isScheduled("selectTypeTimeout")) return; // one answer is enough
    unschedule("selectTypeTimeout");
    engine::Node* panel = childByTag(tag::ReadingChoice);
    engine::Sprite* highlight = tables::picture("pai_s.png", row->position());
    highlight->scaleToSize({row->contentSize().width + 16, row->contentSize().height + 12});
    panel->addChild(highlight, 1);
    playReading(row->tag());
    scheduleOnce(
        "closeTypeSelect", [this](float) { tables::remove(this, {tag::ReadingChoice}); }, 0.5f);
}

void LaiziGameLayer::selectTypeTimeout() {
    if (!childByTag(tag::ReadingChoice)) return;
    tables::remove(this, {tag::ReadingChoice});
    playReading(0);
}

void LaiziGameLayer::playReading(int index) {
    // Also covers an empty list of readings, for which nothing is sent.
    if (index >= readings_.cardchu_size()) return;
    const auto& pairs = readings_.cardchu(index).card();
    playedCodes_.clear();
    playedOwnCards_.clear();
    for (int i = 0; i + 1 < pairs.size(); i += 2) {
        playedCodes_.push_back(pairs[i]);
        playedOwnCards_.push_back(pairs[i + 1]);
    }
    sendPlay(playedCodes_);
}
