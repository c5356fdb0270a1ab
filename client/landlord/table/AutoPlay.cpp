#include "landlord/hud/GameBarLayer.h"
#include "landlord/table/BaseGameLayer.h"
#include "landlord/table/LandlordParts.h"
#include "landlord/table/VisibleRect.h"

using engine::Vec2;

namespace {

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
    engine::Sprite* robot = tables::picture("tuoguanjiqiren.png", {});
    const engine::Size size = cancel->contentSize();
    robot->setScale(0.72f); // it leaves the clock of a turn free
    robot->setPosition(size.width / 2, size.height + robot->boundingBox().height / 2 - 2);
    cancel->addChild(robot, 2);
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
