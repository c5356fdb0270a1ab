#include "framework/QELDirector.h"
#include "landlord/hud/GameBarLayer.h"
#include "landlord/table/BaseGameLayer.h"
#include "landlord/table/LandlordParts.h"
#include "landlord/table/VisibleRect.h"

using engine::Vec2;

namespace {

constexpr int BelowTheButtons = 845;

void askForAutoPlay(bool enter) {
    tables::send(protocol::RMessageWrapper::RRobotRequest,
                 [&](protocol::RMessageWrapper& message) { message.mutable_robotrequest()->set_enter(enter); });
}

} // namespace

void BaseGameLayer::enterTuoguan() {
    m_bTuoguan = true;
    if (m_pButtonMenu->childByTag(tag::CancelAutoPlay)) return;
    tables::remove<engine::Sprite>(this, {tag::NoOverCard}); // the button takes its place
    engine::MenuItem* cancel =
        tables::button("game_s_button", "quxiaotuoguan.png", VisibleRect::bottom() + Vec2(0, 110),
                       [this](engine::MenuItem* sender) { quxiaotuoguanCallback(sender); });
    if (engine::Node* strip = qel::QELDirector::getInstance()->addNode(this, "layout/table_auto.qel")) {
        strip->setZOrder(BelowTheButtons);
        cancel->setOnExitCallback([strip = engine::Weak<engine::Node>(strip)] {
            if (strip) strip->removeFromParent();
        });
    }
    m_pButtonMenu->addChild(cancel, 5, tag::CancelAutoPlay);
}

void BaseGameLayer::tuoguanCallback() {
    enterTuoguan();
    askForAutoPlay(true);
}

void BaseGameLayer::quxiaotuoguanCallback(engine::MenuItem*) {
    tables::sound("sound/SpecOk.mp3");
    engine::Node* cancel = m_pButtonMenu->childByTag(tag::CancelAutoPlay);
    if (!cancel) return;
    cancel->removeFromParent();
    m_bTuoguan = false;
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
