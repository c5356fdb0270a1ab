#include "landlord/table/BaseGameLayer.h"
#include "landlord/table/LandlordParts.h"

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
    if (isOwnSeat(seat)) closeTurn();
    if (result.doubled()) {
        isOwnSeat(seat) ? raiseBet(2, "self_wd") : raiseStake(seat, 2);
        refreshBet();
    }
    speak(seat, result.doubled() ? "jiabei.mp3" : "bujiabei.mp3");
    lastMoves_.say(seat, result.doubled() ? "a_double.png" : "a_nodouble.png");
}

void BaseGameLayer::onDizhuchupai(const protocol::RDizhuChupai& lead) {
    finishDeal();
    closeTurn();
    tables::remove(this, {tag::NoDoubling});
    lastMoves_.silenceAll();
    doCardAction(lead.positionid(), true);
}
