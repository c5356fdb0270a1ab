#include "framework/layout/QELReader.h"
#include "landlord/hud/GameBarLayer.h"
#include "landlord/table/BaseGameLayer.h"
#include "landlord/table/LandlordParts.h"
#include "landlord/table/OwnHand.h"

namespace {

constexpr int BelowTheButtons = -1;

void askForAutoPlay(bool enter) {
    tables::send(protocol::RMessageWrapper::RRobotRequest,
                 [&](protocol::RMessageWrapper& message) { message.mutable_robotrequest()->set_enter(enter); });
}

} // namespace

void BaseGameLayer::enterTuoguan() {
    m_bTuoguan = true;
    showAnswers();
    m_pSelfCardNode->raise({}, false);
    if (m_pButtonMenu->childByTag(tag::CancelAutoPlay)) return;
    tables::remove<engine::Sprite>(this, {tag::NoOverCard, tag::NoRules}); // the button takes their place
    qel::QELReader* layout = qel::QELReader::create();
    auto* strip = layout->read("layout/table_auto.qel");
    if (!strip) return;
    layout->addClickEventListener("cancelAutoBtn", [this] { quxiaotuoguanCallback(nullptr); });
    m_pButtonMenu->addChild(strip, BelowTheButtons, tag::CancelAutoPlay);
}

void BaseGameLayer::tuoguanCallback() {
    enterTuoguan();
    askForAutoPlay(true);
}

void BaseGameLayer::quxiaotuoguanCallback(engine::MenuItem*) {
    engine::Node* cancel = m_pButtonMenu->childByTag(tag::CancelAutoPlay);
    if (!cancel) return;
    cancel->removeFromParent();
    m_bTuoguan = false;
    showAnswers();
    if (GameBarLayer* bar = topBar()) bar->setRobotEnable(true);
    askForAutoPlay(false);
}

void BaseGameLayer::onRobotNotify(const protocol::RRobotNotify& notify) {
    // The notice may be about somebody else at the table.
    for (int seat : otherSeats())
        if (m_arrPlayerId[std::size_t(seat)] != 0 && m_arrPlayerId[std::size_t(seat)] == notify.userid()) return;
    if (GameBarLayer* bar = topBar()) bar->setRobotEnable(false);
    enterTuoguan();
}
