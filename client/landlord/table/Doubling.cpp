/*
 * Lets the player double and applies what the room reports of it. The two button callbacks send
 * the answer, and onDoubleResult raises the bet or the seat's stake. A yes in the bidding calls
 * keepFromDoubling, which holds the double button back for 1.3 seconds; onDizhuchupai closes the
 * phase and opens the first turn of play.
 */
#include "landlord/table/BaseGameLayer.h"
#include "landlord/table/LandlordParts.h"

namespace {
constexpr const char* HasJustCalled = "hasJustCalled";
constexpr float SecondsToSee = 1.3f;
} // namespace

void BaseGameLayer::keepFromDoubling() {
    scheduleOnce(
        HasJustCalled, [this](float) { wakeDouble(); }, SecondsToSee);
}

void BaseGameLayer::wakeDouble() {
    auto* button = m_pButtonMenu->childByTag<engine::MenuItem>(tag::Double);
    if (!button) return;
    // The pending timer is itself the flag, so no field has to be kept in step with it.
    const bool isAwake = !isScheduled(HasJustCalled);
    button->setEnabled(isAwake);
    button->setPassesOpacity(true);
    button->setOpacity(isAwake ? 255 : tables::DimAnswer);
}

void BaseGameLayer::doubleCallback(engine::MenuItem*) { answerDouble(true); }

void BaseGameLayer::nodoubleCallback(engine::MenuItem*) { answerDouble(false); }

void BaseGameLayer::answerDouble(bool doubled) {
    closeTurn();
    tables::send(protocol::RMessageWrapper::RDouble, [&](protocol::RMessageWrapper& message) {
        protocol::RDouble* request = message.mutable_doublerequest();
        request->set_tableid(m_iTableId);
        request->set_positionid(m_iPosition);
        request->set_doubled(doubled);
    });
}

void BaseGameLayer::onDoubleResult(const protocol::RDoubleResult& result) {
    const int seat = result.positionid();
    // The answer of another seat must not take the player's own question away.
    if (isOwnSeat(seat)) closeTurn();
    if (result.doubled()) {
        // Only the own doubling goes through raiseBet; that of another seat raises the stake of
        // that seat.
        isOwnSeat(seat) ? raiseBet(2, "self_wd") : raiseStake(seat, 2);
        refreshBet();
    }
    speak(seat, result.doubled() ? "jiabei.mp3" : "bujiabei.mp3");
    lastMoves_.say(seat, result.doubled() ? "a_double.png" : "a_nodouble.png");
}

void BaseGameLayer::onDizhuchupai(const protocol::RDizhuChupai& lead) {
    // The lead may come while cards are still being dealt, so the deal is brought to its end
    // first.
    finishDeal();
    closeTurn();
    tables::remove(this, {tag::NoDoubling});
    lastMoves_.silenceAll();
    doCardAction(lead.positionid(), true);
}
