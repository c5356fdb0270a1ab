/*
 * Takes a card turn from its opening to its result and on to the next seat. doCardAction opens it,
 * and for the own seat openOwnTurn puts up the buttons whose callbacks send a play or a pass.
 * Sending changes no cards: they leave the hand when onCardActionResult brings the server's
 * answer. That method also counts the play, shows it and calls doCardAction for the next seat,
 * until a result says that the round has ended.
 */
#include "engine/device/Device.h"
#include "engine/scene/Action.h"
#include "landlord/hud/GameBarLayer.h"
#include "landlord/sprites/CardSprite.h"
#include "landlord/table/BaseGameLayer.h"
#include "landlord/table/LandlordParts.h"
#include "landlord/table/OpenTurn.h"
#include "landlord/table/OwnHand.h"
#include "landlord/table/VisibleRect.h"
#include "wire/landlordtable.h"

#include <algorithm>

using engine::Vec2;

namespace {

const Vec2 OverTheAnswers(0, tables::OverTheAnswers);

void showNotice(BaseGameLayer* table, const char* frame, int noticeTag, Vec2 place = OverTheAnswers) {
    table->addChild(tables::picture(frame, VisibleRect::bottom() + place), 880, noticeTag);
}

} // namespace

// --- The turn

void BaseGameLayer::doCardAction(int seat, bool lead) {
    // The clock of the turn before has to go first, since the new one is hung up under the same
    // tag.
    closeTurn();
    lastMoves_.silence(seat);
    lastMoves_.takeAway(seat);
    if (isOwnSeat(seat))
        openOwnTurn(lead);
    else
        turn().waitFor(caclPosition(seat));
}

void BaseGameLayer::openOwnTurn(bool lead) {
    // Whoever leads has nothing to beat and so never has to pass.
    const bool mustPass = !lead && !canFollow();
    OpenTurn asked = turn();
    // The row is centred by moving the clock. At -100, with answers at -150, 150 and 350 beside
    // it, pass, hint and play stand at -250, 50 and 250. When he must pass, the clock is in the
    // middle and two answers stand 150 to either side.
    asked.ask({mustPass ? 0.f : -100.f, tables::OverTheHand}, landlordtable::TurnSeconds, OpenTurn::BeforeCards);
    engine::MenuItem* play =
        tables::button("gameb_chupai", {}, [this](engine::MenuItem* sender) { chuCallback(sender); });
    if (lead) {
        lastMoves_.takeAwayPlays();
        asked.offer(play, 150, tag::Play);
        return showAnswers();
    }
    asked.offer(tables::button("gameb_buchu", {}, [this](engine::MenuItem* sender) { passCallback(sender); }),
                mustPass ? 150 : -150, tag::Pass);
    engine::MenuItem* hint =
        tables::button("gameb_tishi", {}, [this](engine::MenuItem* sender) { tishiCallback(sender); });
    asked.offer(hint, mustPass ? -150 : 150, tag::Hint);
    // When he must pass, this is the same place as that of the pass button. showAnswers hides the
    // play button then, so the two don't cover each other.
    asked.offer(play, mustPass ? 150 : 350, tag::Play);
    showAnswers();
    if (!mustPass) return;
    hint->setPassesOpacity(true);
    // The hint is dimmed but still takes taps: tishiCallback finds no slots, sees that nothing can
    // follow and passes.
    hint->setOpacity(tables::DimAnswer); // it can only pass
    // The turn passes by itself, unless the player does so first.
    tables::passSoon(play, [this] { passCallback(nullptr); });
    // The clock is at 0 here and the pass button at 150, so the notice stands BesideTheAnswer to
    // the right of that button. OpenTurn::close takes it away by its tag.
    if (!m_bTuoguan)
        showNotice(this, "noovercard.png", tag::NoOverCard, {150 + tables::BesideTheAnswer, tables::OverTheHand});
}

// Nobody needs them while the server plays for him, and nobody plays what beats nothing.
void BaseGameLayer::showAnswers() {
    const bool isAsked = !m_bTuoguan;
    tables::setVisible(m_pButtonMenu,
                       {tag::RobNo, tag::RobYes, tag::NoDouble, tag::Double, tag::Pass, tag::Hint, tag::Play}, isAsked);
    // This has to follow the line above, which shows the play button together with the others.
    if (isAsked && !isLead() && !canFollow()) tables::setVisible(m_pButtonMenu, {tag::Play}, false);
}

void BaseGameLayer::chuCallback(engine::MenuItem*) {
    const std::vector<int> cards = m_pSelfCardNode->raised();
    // A play that is not allowed leaves the turn open and the cards raised, so the player can
    // change his choice.
    if (isAllowed(cards)) return sendPlay(cards);
    deleteNorules();
    showNotice(this, cards.empty() ? tables::nothingRaised() : tables::NoSuchPlay, tag::NoRules);
    childByTag(tag::NoRules)
        ->runAction(engine::sequence({engine::wait(2), engine::fadeIn(0.5f), engine::removeSelf()}));
}

// The cards stay in the hand for now; takeFromHand removes them when the result arrives.
void BaseGameLayer::sendPlay(const std::vector<int>& cards) {
    closeTurn();
    deleteNorules();
    tables::send(protocol::RMessageWrapper::RCardRequest, [&](protocol::RMessageWrapper& message) {
        protocol::RCardRequest* request = message.mutable_cardrequest();
        request->set_positionid(m_iPosition);
        request->set_tableid(m_iTableId);
        request->set_cardrequesttype(protocol::RCardRequest::CARD_CHU);
        request->mutable_cardchu()->mutable_card()->Add(cards.begin(), cards.end());
    });
}

void BaseGameLayer::tishiCallback(engine::MenuItem*) {
    if (isLead()) return;
    const std::vector<int> slots = nextHint();
    if (slots.empty()) {
        // Without a hint he passes only if nothing can follow. Otherwise the turn stays open and
        // nothing happens.
        if (!canFollow()) passCallback(nullptr);
        return;
    }
    m_pSelfCardNode->raise(slots, true);
    deleteNorules();
}

// --- What a seat has played

void BaseGameLayer::onCardActionResult(const protocol::RCardActionResult& result) {
    // The deal is brought to its end before anything below reads or changes the hand.
    finishDeal();
    closeTurn();
    const int seat = result.positionid();
    const std::vector<int> cards(result.cardchu().card().begin(), result.cardchu().card().end());
    const bool isPass = result.cardactiontype() == protocol::RCardActionResult::CARD_PASS;
    // What has left the hand, wildcards as themselves. Halls that don't tell it leave the own hand to look into.
    std::vector<int> held(result.held().begin(), result.held().end());
    // The sizes decide whether the message has told it: an empty list beside five played cards
    // counts as not told.
    if (held.size() != cards.size()) held = isOwnSeat(seat) && !isPass ? ownCardsOf(cards) : cards;
    countPlayed(held);
    if (GameBarLayer* bar = topBar()) bar->showCount(m_arrCardCounter.data());
    lastMoves_.silence(seat);

    // lastMoves_.play gets these areas further down, when refresh has already removed the sprites
    // of the played cards.
    const auto cardsOfHand = m_pSelfCardNode->areas(); // before the play leaves it
    if (isOwnSeat(seat)) {
        m_pSelfCardNode->raise({}, false);
        if (!isPass) takeFromHand(held);
        m_pSelfCardNode->refresh();
    } else {
        keepPlay(seat, isPass ? Play{} : Play{cards, result.cardtype()});
        // The message tells how many cards the seat holds after its play.
        const bool isCount = result.tableid() >= 0 && result.tableid() <= HandSlots;
        // With 17 cards left and 15 in the message, 2 were played. A number outside 0 to HandSlots
        // is no count, and then the cards of the play are counted.
        const int played = isCount ? cardsLeft[std::size_t(seat)] - result.tableid() : int(cards.size());
        if (!isPass) sortOtherCard(seat, -played);
    }
    if (isPass) {
        showPass(seat);
    } else {
        if (result.isfirstcard()) lastMoves_.silenceAll(); // a pass counts until then
        Play play{cards, result.cardtype()};
        // Set only when the cards in the hand differ from those they were played as, which is the
        // case with wildcards.
        if (held != cards) play.inHand = held;
        lastMoves_.play(seat, play, {cardsOfHand.begin(), cardsOfHand.end()});
        checkCardType(seat, cards, result.cardtype(), result.isfirstcard());
    }
    if (result.end()) return;
    // The played cards have left gaps in the row, which this closes. Layout 1 starts no sinking of
    // raised cards.
    if (isOwnSeat(seat) && !isPass) sortAllCards(1);
    doCardAction(caclNextPosition(seat), isLead());
}

// --- The order of the hand

void BaseGameLayer::sortAllCards(int layout) {
    std::vector<SCard> sorted;
    // A code of 0 is an empty slot. The slot goes along with the card, because layOut looks the
    // sprite up by it, and cards that compare equal stay in the order of their slots.
    for (int slot = 0; slot < HandSlots; ++slot)
        if (const int card = m_arrCards[std::size_t(slot)]) sorted.push_back({sortPoint(card, layout), slot, card});
    std::stable_sort(sorted.begin(), sorted.end(), comparison);
    m_pSelfCardNode->layOut(sorted);
    const bool hasNewCards = layout != 1;
    // After any layout but 1, raised cards stay up for two seconds, so that the new ones can be
    // seen, and then sink. layOut has to come before, as the place to sink to is read here and not
    // when the wait is over.
    for (int slot = 0; hasNewCards && slot < HandSlots; ++slot)
        if (CardSprite* card = m_pSelfCardNode->card(slot); card && card->isPulled())
            card->runAction(
                engine::sequence({engine::wait(2), engine::moveTo(0.1f, {card->homeX(), CardSprite::RestingY}),
                                  engine::call([this, card] { onCardMoveDone(card); })}));
}
