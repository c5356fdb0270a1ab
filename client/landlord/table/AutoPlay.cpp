/*
 * Switches the player's seat over to play by the server and back. The player's own wish and a
 * notice from the server both lead to enterTuoguan(), which sets the flag and puts up the control
 * that cancels; only the wish also sends a request. Cancelling takes both back and tells the
 * server.
 */
#include "engine/store/Files.h"
#include "framework/layout/QELReader.h"
#include "landlord/hud/GameBarLayer.h"
#include "landlord/table/BaseGameLayer.h"
#include "landlord/table/LandlordParts.h"
#include "landlord/table/OwnHand.h"
#include "landlord/table/VisibleRect.h"

using engine::Vec2;

namespace {

constexpr int BelowTheButtons = -1;

void askForAutoPlay(bool enter) {
    tables::send(protocol::RMessageWrapper::RRobotRequest,
                 [&](protocol::RMessageWrapper& message) { message.mutable_robotrequest()->set_enter(enter); });
}

constexpr const char* Strip = "layout/table_auto.qel"; // where there is one

// What the layout shows, as it is without one.
engine::Node* robotOnAButton(engine::MenuItem::Handler handler) {
    engine::MenuItem* button =
        tables::button("game_s_button", "quxiaotuoguan.png", VisibleRect::bottom() + Vec2(0, 110), std::move(handler));
    const engine::Size size = button->contentSize();
    engine::Sprite* robot = tables::picture("tuoguanjiqiren.png", {});
    robot->setPosition(size.width / 2, size.height + robot->contentSize().height / 2 - 2);
    button->addChild(robot, 2);
    return button;
}

} // namespace

void BaseGameLayer::enterTuoguan() {
    m_bTuoguan = true;
    showAnswers();
    m_pSelfCardNode->raise({}, false);
    // The player's request may be followed by a notice for the same seat. The tag shows that the
    // control already stands, so no second one is added.
    if (m_pButtonMenu->childByTag(tag::CancelAutoPlay)) return;
    tables::remove<engine::Sprite>(this, {tag::NoOverCard, tag::NoRules}); // the button takes their place
    qel::QELReader* layout = qel::QELReader::create();
    engine::Node* strip = nullptr;
    if (engine::files().exists(Strip)) strip = layout->read(Strip);
    // Covers both a layout that does not exist and one that yields no node.
    if (!strip) strip = robotOnAButton([this](engine::MenuItem*) { quxiaotuoguanCallback(nullptr); });
    layout->addClickEventListener("cancelAutoBtn", [this] { quxiaotuoguanCallback(nullptr); });
    m_pButtonMenu->addChild(strip, BelowTheButtons, tag::CancelAutoPlay);
}

void BaseGameLayer::endTuoguan() {
    m_bTuoguan = false;
    tables::remove(m_pButtonMenu, {tag::CancelAutoPlay});
}

void BaseGameLayer::tuoguanCallback() {
    enterTuoguan();
    askForAutoPlay(true);
}

void BaseGameLayer::quxiaotuoguanCallback(engine::MenuItem*) {
    // Once the flag is down, another call sends no second request.
    if (!m_bTuoguan) return;
    endTuoguan();
    // The flag must have changed before this, as it has in enterTuoguan(). endTuoguan() alone
    // leaves the answers as they were.
    showAnswers();
    if (GameBarLayer* bar = topBar()) bar->setRobotEnable(true);
    askForAutoPlay(false);
}

// An id that matches no occupied other seat is taken for the player's own. Empty seats hold 0 and
// are passed over.
void BaseGameLayer::onRobotNotify(const protocol::RRobotNotify& notify) {
    // The notice may be about somebody else at the table.
    for (int seat : otherSeats())
        if (m_arrPlayerId[std::size_t(seat)] != 0 && m_arrPlayerId[std::size_t(seat)] == notify.userid()) return;
    if (GameBarLayer* bar = topBar()) bar->setRobotEnable(false);
    enterTuoguan();
}
