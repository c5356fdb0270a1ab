/*
 * Puts the cards of every seat on the table as sprites, moves them and takes them away, and keeps
 * each group's two lists, sprites and numbers, matched index by index. Both lists live in the
 * records of PokerCardManager, so all methods here share that state. Hands take their places from
 * the manager, plays and remaining cards from CardPlaces, which is filled afresh from the groups
 * at each question. A play runs through inhandCardDiscard: its cards leave the hand, older plays
 * darken and make room, discardCardRestore orders the new one, discardCardShow lays it down, and
 * then it flies in from where the hand held it. Signs and the final gathering read the play that
 * lies there, so they come after it.
 */
#include "poker/kit/PokerCardGroup.h"

#include "engine/core/Log.h"
#include "engine/scene/Action.h"
#include "poker/kit/CardPlaces.h"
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
using poker::Fan;

namespace {

constexpr const char* CardNode = "nodeCard";
// A seat's number is added to each of these three bases, so seat 2 has 602, 612 and 622. With four
// seats and steps of ten they never meet, and each decoration can be removed for one seat alone.
constexpr int SignTag = 600; // and the seat
constexpr int RimTag = 610;
constexpr int TailTag = 620;
constexpr int AboveAllCards = 8600;
constexpr int OverThePlays = 2100; // the draw order of the numbers that say how many cards somebody holds

// Cards that came to the hand stand out for a moment.
constexpr float FreshLift = 20;
// The card waits this long in its raised place before it loses the rim and sinks.
constexpr float FreshSeconds = 1.7f;

constexpr engine::Color3 Dark{200, 200, 200};
constexpr float DarkAside = 6;

PokerCardManager* cards() { return PokerCardManager::getInstance(); }

// A reference to the manager's record and not a copy: what is pushed or erased through it changes
// the table for everybody. The pointer is not checked, so the manager must have a group for that
// seat and batch.
PokerCardBatch& group(PokerSeat seat, PokerBatch batch) { return *cards()->getCardBatchData(seat, batch); }

// A sprite without card data counts as -1, the same as PokerCard::Hidden, and so sorts before all
// real cards.
int numberOf(const Node* sprite) {
    const PokerCard* card = sprite->userData<PokerCard>();
    return card ? card->number : -1;
}

// Takes the first equal number out of the list, if there is one.
bool take(std::vector<int>& list, int number) {
    const auto found = std::find(list.begin(), list.end(), number);
    if (found == list.end()) return false;
    // One entry goes for each call: from {5, 5} the first call leaves {5}, so equal cards are
    // counted one by one.
    list.erase(found);
    return true;
}

// The lists are cleared together, otherwise an index would no longer mean the same card in both.
void emptyGroup(PokerCardBatch& group) {
    for (const auto& sprite : group.sprites)
        sprite->removeFromParent();
    group.sprites.clear();
    group.cards.clear();
}

// For each number the first card of the own hand that has it and that was not found before.
std::vector<PokerCardSprite*> findInHand(const std::vector<int>& numbers) {
    // The result follows the order of the numbers asked for, not that of the hand. A number that
    // the hand lacks is passed over, so it may be shorter than the request.
    std::vector<PokerCardSprite*> found;
    for (int number : numbers)
        for (const auto& sprite : group(SEAT_ME, BATCH_INHAND).sprites) {
            auto* card = engine::as<PokerCardSprite>(sprite);
            // The count is by sprite, not by number: asked for {7, 7}, the second round skips the
            // sprite already found and takes the next 7.
            if (!card || card->getPoker() != number || std::count(found.begin(), found.end(), card)) continue;
            found.push_back(card);
            break;
        }
    return found;
}

// The places of all cards, as the table stands now.
poker::CardPlaces places() {
    // Built anew at each call, since plays come and go. A result is good until a group changes;
    // whoever changes one has to ask again.
    poker::CardPlaces::Table table{.players = cards()->getPlayerCount(),
                                   .topFigure = PokerPlayerManager::getPlayerPos(SEAT_TOP).x,
                                   .halfVerdict = tables::halfVerdict()};
    // Seats that nobody uses keep an empty list.
    for (PokerSeat seat : cards()->getSeats())
        table.cards[seat] = group(seat, BATCH_DISCARD).cards;
    // The manager gives the middle of a card, so half its height is added for the upper edge: at
    // scale 0.8 that is 195 * 0.8 / 2 = 78.
    const int held = int(group(SEAT_ME, BATCH_INHAND).sprites.size());
    table.ownHandTop = cards()->getCardPosition(SEAT_ME, BATCH_INHAND, held, 0).y +
                       Fan::Card.height * cards()->getOwnCardScale(held) / 2;
    return poker::CardPlaces(std::move(table));
}

// What makes the play comes before what goes with it, and high cards before low ones.
void putInOrder(std::vector<int>& played, std::vector<int>& shown) {
    // Both lists must be equally long, and are rearranged as one, because played[i] is the real
    // card behind shown[i]. Ranks are taken from what is shown: a wildcard that stands for a seven
    // goes among the sevens.
    const auto rank = [](int card) { return PokerCardManager::getCardCaclPoint(card); };
    std::vector<int> ranks;
    std::ranges::transform(shown, std::back_inserter(ranks), rank);
    std::vector<std::array<int, 4>> cards; // its weight, its rank, the card, and what it shows
    for (std::size_t i = 0; i < shown.size(); ++i)
        cards.push_back({tables::weightInPlay(ranks, ranks[i]), ranks[i], played[i], shown[i]});
    // Weight decides first and rank second, both falling. Cards equal in both keep the order in
    // which they came.
    std::ranges::stable_sort(cards,
                             [](const auto& a, const auto& b) { return std::tie(a[0], a[1]) > std::tie(b[0], b[1]); });
    for (std::size_t i = 0; i < cards.size(); ++i) {
        played[i] = cards[i][2];
        shown[i] = cards[i][3];
    }
}

// What fills the corner of a covered card would peep out where others are raised, and between two rows.
void showLastCorner(const PokerCardBatch& group) {
    // Goes by the end of the list, so it has to be called again whenever another card becomes the
    // last one.
    for (const auto& card : group.sprites)
        CardFace::showCorner(card, card == group.sprites.back());
}

// Of four players not everybody's plays lie before his figure: a tail points to the hand from which they come.
Sprite* showTail(Node* node, PokerSeat seat, const Fan& play, int order) {
    // The older tail goes first, so a seat has one at most.
    tables::remove<Sprite>(node, {TailTag + seat});
    const engine::Rect area = play.area();
    const bool isTop = seat == SEAT_TOP;
    const bool isLeft = seat == SEAT_LEFT;
    // The top seat's tail sits in the middle of the upper edge, that of a side seat on its outer
    // edge, at six tenths of the height.
    const Vec2 edge = isTop ? Vec2(area.x + area.width / 2, area.maxY())
                            : Vec2(isLeft ? area.x : area.maxX(), area.y + area.height * 0.6f);
    Sprite* tail = tables::decoration("card_tail.png", edge);
    tail->setAnchorPoint({0.3f, 0.5f});
    tail->setRotation(isTop ? -90.f : isLeft ? 180.f : 0.f);
    // A play that had to shrink gets a smaller tail. With four players the full scale is 0.46, so
    // a side seat's play at 0.23 has a tail of half size.
    tail->setScale((isTop ? 0.6f : 1) * play.scale / places().scaleOfPlay(seat, true));
    // It stays unseen until the cards have flown to their place.
    tail->setVisible(false);
    tail->runAction(engine::sequence({engine::wait(tables::PlaySeconds), engine::show()}));
    node->addChild(tail, order, TailTag + seat);
    return tail;
}

// What four players have played before goes back to the room that each of them has for himself.
void makeRoomFor(PokerSeat seat, Node* node) {
    // With fewer players a beaten play keeps its size and place; of four, an other's play shrinks
    // from 0.46 to 0.4 at most, and the own one from 0.52 to 0.38.
    if (cards()->getPlayerCount() != 4) return;
    for (PokerSeat other : cards()->getSeats()) {
        const PokerCardBatch& play = group(other, BATCH_DISCARD);
        if (other == seat || play.sprites.empty()) continue;
        // ofHighest measures the others' plays with this same call, so the new play fits beside
        // the places to which these are moving, not beside those they leave.
        const Fan fan = places().ofPlay(other, play.cards);
        for (int i = 0; i < int(play.sprites.size()); ++i) {
            Sprite* card = play.sprites[std::size_t(i)];
            // A flight or a change of size that still runs would pull the card elsewhere.
            card->stopAllActions();
            card->runAction(engine::together(
                {engine::moveTo(tables::PlaySeconds, fan.place(i)), engine::scaleTo(tables::PlaySeconds, fan.scale)}));
        }
        // The tail is made again for the smaller play, dark like its cards and one step below them
        // in draw order.
        if (other != SEAT_ME) showTail(node, other, fan, PokerCardGroup::UnderThePlays - 2)->setColor(tables::Beaten);
    }
}

std::string countName(PokerSeat seat) { return "card_num_" + std::to_string(seat); }

// Setting and cancelling the timer both go by this name, so each seat has a clearing of its own.
std::string clearingName(PokerSeat seat) { return "clear_" + std::to_string(seat); }

// Half way between the first and the last place. An empty hand asks for place 0 twice, and so
// still has a middle.
Vec2 middleOfHand(PokerSeat seat, int count) {
    const auto place = [&](int index) { return cards()->getCardPosition(seat, BATCH_INHAND, count, index); };
    return (place(0) + place(std::max(0, count - 1))) * 0.5f;
}

} // namespace

// --- A hand

void PokerCardGroup::inhandCardShow(Node* node, PokerSeat seat, const Cards& hand, Cards fresh) {
    // Cards are added to what the group already has, and nothing is cleared here. A hand that is
    // shown again has to be taken away with inhandCardDelete before.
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
        // `fresh` is a copy that is used up: if one 7 came and the hand has two, just the first is
        // lifted. The backs of other seats are no PokerCardSprite and are never lifted.
        if (!own || !take(fresh, number)) continue;
        own->setRim(true);
        // The lift shrinks with the card: at scale 0.8 it is 16 instead of 20.
        own->setPosition(place + Vec2(0, FreshLift * own->scaleY()));
        own->runAction(engine::sequence(
            {engine::wait(FreshSeconds), engine::call([own] { own->setRim(false); }), engine::moveTo(0.3f, place)}));
    }
    batchCardUpdateLaizi(seat, BATCH_INHAND);
    inhandCardCount(node, seat, count);
}

// Lays the hand out again after it has changed, closing gaps. It does not order by rank; apart
// from the wildcards of the own hand, cards keep their order.
void PokerCardGroup::inhandCardSort(Node* node, PokerSeat seat) {
    PokerCardBatch& hand = group(seat, BATCH_INHAND);
    if (seat == SEAT_ME) { // wildcards come first
        // Both lists are parted by the same test and both stably, which keeps them matched. With 9
        // as the wildcard, 5, 9, 2 becomes 9, 5, 2 in each.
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
            // Raised cards go down, so whatever the player had picked is lost by this call.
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

// Deals one card and calls itself for the next until the hand is complete. Start it with index 0
// and an empty group: `index` has to be the number of cards already dealt.
void PokerCardGroup::inhandCardDealAnimate(Node* node, const Cards& hand, PokerSeat seat, int index) {
    if (index < 0 || index >= int(hand.size())) return;
    const PokerCardBatch& dealt = group(seat, BATCH_INHAND);
    if (int(dealt.sprites.size()) < index) return; // the hand was taken away meanwhile
    if (seat == SEAT_ME) cards()->setOwnHand(hand);
    // A new card comes out from under the one before it, and the first from the origin of the
    // group.
    const Vec2 start =
        index > 0 ? dealt.sprites[std::size_t(index - 1)]->position() : Vec2(dealt.originX, dealt.originY);
    const int number = hand[std::size_t(index)];
    // For a card that may not be seen a random number goes into the group. The numbers recorded
    // for such a hand therefore say nothing of what the seat really holds.
    Sprite* next = simpleCardCreate(node, PokerCard::isValid(number) ? number : PokerCardManager::getCardNumByRandom(),
                                    seat, BATCH_INHAND);
    next->setPosition(start);
    next->setTag(dealt.baseOrder + index);
    next->setZOrder(dealt.baseOrder + index);
    showLastCorner(dealt);
    // Cards that will stand in two rows fill them from the beginning, and do not change over on the way.
    int laidOut = index + 1;
    // At full size the row is laid out anew for each card, so the fourth of 20 is placed as in a
    // hand of four. Smaller cards are placed as in the whole hand of 20 from the start.
    if (const float scale = cards()->getOwnCardScale(int(hand.size())); seat == SEAT_ME && scale < 1) {
        next->setScale(scale);
        laidOut = int(hand.size());
    }

    // Four players are dealt to faster: 20 cards take 2.5 seconds instead of 4.6.
    const float seconds = cards()->getPlayerCount() == 4 ? 0.125f : 0.23f;
    for (int i = 0; i <= index; ++i) {
        Sprite* card = dealt.sprites[std::size_t(i)];
        card->stopAllActions();
        card->runAction(engine::moveTo(seconds, cards()->getCardPosition(seat, BATCH_INHAND, laidOut, i)));
    }
    // The wait for the next card hangs on the new card itself. It must start after the loop, which
    // stops that card's actions too and would end the dealing. The lambda holds its own copy of
    // the hand, so the caller's list may be gone by then.
    next->runAction(engine::sequence(
        {engine::wait(seconds), engine::call([=] { inhandCardDealAnimate(node, hand, seat, index + 1); })}));
    inhandCardCount(node, seat, index + 1, true);
}

void PokerCardGroup::inhandCardDelete(Node* node, PokerSeat seat) {
    emptyGroup(group(seat, BATCH_INHAND));
    if (Node* label = node->childByName(countName(seat))) label->removeFromParent();
}

// The label is made at the first call and used again later. A count of -1 stands for as many as
// the group has sprites; the own hand gets no label.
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
    // While cards are dealt every hand passes through small counts, which must not pass for a
    // player who is nearly done.
    tables::showCardsLeft(label, count, count <= tables::FewCards && !isDealing);
    label->setPosition(middleOfHand(seat, count));
}

// The first `count` cards turn dark. For the warning they are left out: with 10 held and 8 dark,
// the label still says 10 but 2 decide.
void PokerCardGroup::inhandCardDark(PokerSeat seat, int count) {
    const auto& hand = group(seat, BATCH_INHAND).sprites;
    if (hand.empty()) return;
    // He need not get rid of them.
    const int held = int(hand.size());
    if (auto* label = engine::as<engine::Label>(hand.front()->parent()->childByName(countName(seat))))
        tables::showCardsLeft(label, held, held - count <= tables::FewCards);
    for (int i = 0; i < held; ++i) {
        Sprite* card = hand[std::size_t(i)];
        // The rest get the plain colour back, so a lower count brightens cards again. At the top
        // the dark ones also move 6 to the left, unless all are dark and there is nothing to set
        // them apart from.
        card->setColor(i < count ? Dark : engine::Color3());
        if (seat == SEAT_TOP && i < count && count < held)
            card->setPosition(cards()->getCardPosition(seat, BATCH_INHAND, held, i) - Vec2(DarkAside, 0));
    }
}

// --- The own hand

void PokerCardGroup::inhandCardPull(const Cards& numbers) {
    // Lowering everything first makes the raised cards exactly those asked for, as far as the hand
    // has them.
    inhandCardPullReset();
    for (PokerCardSprite* card : findInHand(numbers)) {
        engine::log("inhandCardPull num==%d", card->getPoker());
        card->setPulled(true, true);
    }
}

void PokerCardGroup::inhandCardComplete(const Cards& numbers) {
    const auto rank = [](int number) { return PokerCardManager::getCardCaclPoint(number); };
    // What the player raised himself has to be read now, because inhandCardPull lowers all cards
    // and forgets their company before it raises the new ones.
    const Cards tapped = inhandCardPulled();
    std::vector<PokerCardSprite*> others = findInHand(numbers);
    std::erase_if(others, [](const PokerCardSprite* card) { return card->isPulled(); });
    inhandCardPull(numbers);
    // Cards that were added are told whether a tapped one has their rank. After a tap on one 7,
    // completed to 7, 7, 8, 8, the other 7 gets true and both 8s false.
    for (PokerCardSprite* card : others)
        card->goAlong(std::ranges::count(tapped, rank(card->getPoker()), rank) > 0);
}

void PokerCardGroup::inhandCardPullReset() {
    for (const auto& sprite : group(SEAT_ME, BATCH_INHAND).sprites) {
        auto* card = engine::as<PokerCardSprite>(sprite);
        if (!card) continue;
        // Done for every card, also for one that is not raised.
        card->forgetCompany();
        if (card->isPulled()) card->setPulled(false, true);
    }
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
        // Taken from the end, and never more than are held: of 10 backs a play of 3 takes those at
        // 7, 8 and 9.
        leaving.assign(held.end() - std::ptrdiff_t(std::min(held.size(), played.size())), held.end());
    }
    // Places and size are noted before the sprites are removed and the hand closes up. The play is
    // made of new sprites, which start from here.
    std::vector<Vec2> places;
    for (const Sprite* card : leaving)
        places.push_back(card->position());
    const float size = leaving.empty() ? 1 : leaving.front()->scaleX();
    batchCardDeleteMuch(leaving, seat, BATCH_INHAND);
    inhandCardSort(node, seat);
    for (PokerSeat other : cards()->getSeats()) {
        // An empty play is a pass: the others' plays stay bright, and the sign of the highest
        // stays too.
        if (played.empty()) break;
        tables::remove<Sprite>(node, {SignTag + other}); // only the highest play is named
        for (const auto& card : group(other, BATCH_DISCARD).sprites) {
            card->setColor(tables::Beaten);
            card->setZOrder(UnderThePlays - 1); // and an effect may cover them
        }
    }
    if (!played.empty()) makeRoomFor(seat, node);
    // This also removes what the seat had played before, and puts the new cards straight at their
    // target, which is read from them below.
    discardCardRestore(node, seat, played, shown, Laid::JustNow);
    const auto& lying = group(seat, BATCH_DISCARD).sprites;
    // Places are given out by index. The play has been put in order meanwhile, so a card may start
    // from where another one left. Cards without a noted place just appear at their target.
    for (std::size_t i = 0; i < std::min(places.size(), lying.size()); ++i) {
        Sprite* card = lying[i];
        const Vec2 target = card->position();
        const int order = card->zOrder();
        card->setPosition(places[i]);
        card->setZOrder(OverThePlays + 1); // while it passes what is left
        if (seat == SEAT_ME) {             // it grows smaller on its way, and not over its neighbours
            const float scale = card->scaleX();
            // Ends the short swelling that discardCardShow has started, which would fight with the
            // shrinking. It has to come before the flight is started, or it would stop that as
            // well.
            card->stopAllActions();
            card->setScale(size);
            card->runAction(engine::scaleTo(tables::PlaySeconds, scale));
        }
        card->runAction(engine::sequence(
            {engine::moveTo(tables::PlaySeconds, target), engine::call([card, order] { card->setZOrder(order); })}));
    }
}

void PokerCardGroup::discardCardRestore(Node* node, PokerSeat seat, Cards played, Cards shown, Laid when) {
    // Without a matching list of what the cards stand for, each shows itself.
    if (shown.size() != played.size()) shown = played;
    if (when != Laid::AtTheEnd) putInOrder(played, shown);
    // Indexes, not numbers, so they are gathered after the ordering: played {5, 9} and shown {5,
    // 6} give {1}.
    Cards marked;
    for (std::size_t i = 0; i < played.size(); ++i)
        if (shown[i] != played[i]) marked.push_back(int(i));
    discardCardShow(node, seat, shown, marked, when == Laid::JustNow);
}

void PokerCardGroup::discardCardShow(Node* node, PokerSeat seat, const Cards& shown, const Cards& marked,
                                     bool isHighest) {
    constexpr int orders[] = {2010, 2000, 1990, 2000}; // the own play lies nearest

    // simpleCardCreate appends, so an older play would otherwise stay and mix with the new one.
    discardCardDelete(node, seat);
    // Who comes back to the table finds none of them beaten yet.
    const Fan fan = isHighest ? places().ofHighest(seat, shown) : places().ofPlay(seat, shown, true);
    for (int i = 0; i < int(shown.size()); ++i) {
        Sprite* card = simpleCardCreate(node, shown[std::size_t(i)], seat, BATCH_DISCARD);
        card->setPosition(fan.place(i));
        card->setScale(fan.scale);
        // A short swelling: at scale 0.5 up to 0.57 and back.
        card->runAction(
            engine::sequence({engine::scaleTo(0.06f, 1.14f * fan.scale), engine::scaleTo(0.12f, fan.scale)}));
        card->setZOrder(orders[seat]);
        if (PokerCardManager::contain(marked, i)) engine::as<PokerCardSprite>(card)->changeLaiziShow(true);
    }
    batchCardUpdateLaizi(seat, BATCH_DISCARD);
    // One step below the cards of its play.
    if (cards()->getPlayerCount() == 4 && seat != SEAT_ME) showTail(node, seat, fan, orders[seat] - 1);
}

// The play must lie there already, for the sign's place is worked out from the group.
void PokerCardGroup::discardSignShow(Node* node, PokerSeat seat, const std::string& frame) {
    const std::vector<int>& played = group(seat, BATCH_DISCARD).cards;
    const int count = int(played.size());
    const Fan fan = places().ofHighest(seat, played);
    // The sign belongs under the lowest row. For rows of 7 and 5 these are places 7 and 11, the
    // first and the last card of the second.
    const Vec2 middle = (fan.place(count - fan.rows.back()) + fan.place(count - 1)) * 0.5f;
    constexpr float BelowSuits = 5; // the sign hangs so far below the cards, and hides no suit of small ones
    Sprite* sign = tables::sign(frame, middle - Vec2(0, Fan::Card.height * fan.scale / 2 + BelowSuits));
    sign->setTag(SignTag + seat);
    node->addChild(sign, AboveAllCards, "cardType");
}

// Moves what lies before the seat into the room it has at the end. A loser's cards jump there at
// once and turn dark without a rim; the others glide for 0.2 seconds and are framed.
void PokerCardGroup::discardCardGather(PokerSeat seat, Rest kind) {
    const float seconds = kind == Rest::Lost ? 0 : 0.2f;
    const auto& sprites = group(seat, BATCH_DISCARD).sprites;
    if (sprites.empty()) return;
    Node* parent = sprites.front()->parent();
    tables::remove<Sprite>(parent, {SignTag + seat, TailTag + seat}); // they belong to the play
    const Fan rest = places().ofRest(seat);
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
    // The frame has the final size from the start, so it waits until the cards have filled it.
    rim->setVisible(false);
    rim->runAction(engine::sequence({engine::wait(seconds), engine::show()}));
    parent->addChild(rim, AboveAllCards, RimTag + seat);
}

// Counted from the number of cards, not from the sprites, so it is right even while they move.
// With no cards it is the area of a single one.
engine::Rect PokerCardGroup::gatheredArea(PokerSeat seat) { return places().ofRest(seat).area(); }

// A second play within that time is not swept away: discardCardShow begins with discardCardDelete,
// which cancels the timer.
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
    // Just these two groups get sprites here; for any other batch nothing is made and the caller
    // receives null.
    if (batch != BATCH_INHAND && batch != BATCH_DISCARD) return nullptr;
    PokerCardBatch& place = group(seat, batch);
    const bool isOwnHand = batch == BATCH_INHAND && seat == SEAT_ME;
    // Plays and the own hand get cards with faces, other hands plain backs. That is why a cast to
    // PokerCardSprite fails for those, and the methods above test it.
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
    // The number is recorded as it was given, at the same index as its sprite.
    place.sprites.push_back(sprite);
    place.cards.push_back(number);
    return sprite;
}

// Place in a grid that is filled row by row, or column by column. With 10 columns, index 13 is the
// fourth in the second row.
Vec2 PokerCardGroup::simpleCardPosition(int index, PokerSeat seat, PokerBatch batch) {
    const PokerCardBatch& place = group(seat, batch);
    const bool fillsRows = place.direction == 0;
    const int line = fillsRows ? place.columns : place.rows;
    // Without a line length there is no grid, and the division below would be by zero.
    if (line < 1) return {};
    const int along = index % line;
    const int across = index / line;
    Vec2 position(place.originX + float(fillsRows ? along : across) * place.stepX * place.scaleX,
                  place.originY + float(fillsRows ? across : along) * place.stepY * place.scaleY);
    // A hand with a card to get rid of sets the last one apart.
    const int count = int(place.sprites.size());
    // That is so when the count leaves 2 after division by 3: of 14 cards the one at index 13
    // moves aside, of 13 none.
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
        // The data can be read but not changed in place, so a changed copy is stored. Fractions of
        // the position are cut off.
        if (const PokerCard* old = sprite->userData<PokerCard>()) {
            PokerCard card = *old;
            card.x = int(position.x);
            card.y = int(position.y);
            sprite->setUserData(card);
        }
    }
}

// Both lists are sorted by number, which keeps them matched. It is not the order of ranks: the
// king and the ace come first in each suit.
void PokerCardGroup::batchCardSort(PokerSeat seat, PokerBatch batch) {
    PokerCardBatch& place = group(seat, batch);
    std::sort(place.cards.begin(), place.cards.end());
    std::stable_sort(place.sprites.begin(), place.sprites.end(),
                     [](const auto& a, const auto& b) { return batchCardSortCompare(a, b); });
}

// In this order, because a place follows from the index.
void PokerCardGroup::batchCardSortAndUpdatePos(PokerSeat seat, PokerBatch batch) {
    batchCardSort(seat, batch);
    batchCardUpdatePos(seat, batch);
}

bool PokerCardGroup::batchCardSortCompare(const Sprite* a, const Sprite* b) { return numberOf(a) < numberOf(b); }

void PokerCardGroup::batchCardDeleteMuch(const Sprites& sprites, PokerSeat seat, PokerBatch batch) {
    PokerCardBatch& place = group(seat, batch);
    for (Sprite* sprite : sprites) {
        const auto found = std::find(place.sprites.begin(), place.sprites.end(), sprite);
        // A sprite of another group is left alone, also on the table.
        if (found == place.sprites.end()) continue;
        sprite->removeFromParent();
        // The number goes first, while `found` still gives the index; erasing the sprite makes
        // that iterator invalid.
        place.cards.erase(place.cards.begin() + (found - place.sprites.begin()));
        place.sprites.erase(found);
    }
}

void PokerCardGroup::batchCardDeleteMuch(const Cards& numbers, PokerSeat seat, PokerBatch batch) {
    const PokerCardBatch& place = group(seat, batch);
    for (int number : numbers) {
        const auto card = std::find(place.cards.begin(), place.cards.end(), number);
        // Each number takes one card, so a number given twice takes two. Hidden ones are passed
        // over: they would not tell which card is meant.
        if (PokerCard::isValid(number) && card != place.cards.end())
            batchCardDeleteMuch(Sprites{place.sprites[std::size_t(card - place.cards.begin())]}, seat, batch);
    }
}

// Wildcards are marked in a hand and not in a play. There discardCardShow has already marked the
// cards that show something other than they are.
void PokerCardGroup::batchCardUpdateLaizi(PokerSeat seat, PokerBatch batch) {
    for (const auto& sprite : group(seat, batch).sprites)
        if (auto* card = engine::as<PokerCardSprite>(sprite); card && cards()->isLaizi(card))
            card->changeLaiziShow(batch == BATCH_INHAND);
    showLastCorner(group(seat, batch));
}
