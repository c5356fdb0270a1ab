/*
 * Runs the bidding of a round. doRobAction offers the player a yes and a no button, or waits for
 * another seat; robCallback sends his choice to the room, and onRobResult shows and speaks each
 * answer and passes the turn on until the room says the bidding has ended. The first yes of a
 * round is a call, a later one a raise that doubles the bet; m_bRobbed tells the two apart.
 */
#include "engine/scene/Action.h"
#include "framework/QELDirector.h"
#include "framework/StringUtil.h"
#include "landlord/table/BaseGameLayer.h"
#include "landlord/table/LandlordParts.h"
#include "landlord/table/OpenTurn.h"
#include "tables/GameUtils.h"
#include "tables/TableEffects.h"
#include "wire/landlordtable.h"

namespace {
constexpr float ExcitingSeconds = 31.5f;
} // namespace

void BaseGameLayer::doRobAction(int seat) {
    closeTurn();
    lastMoves_.silence(seat);
    if (!isOwnSeat(seat)) return turn().waitFor(caclPosition(seat));
    OpenTurn asked = turn();
    asked.ask({0, tables::OverTheHand}, landlordtable::TurnSeconds, OpenTurn::BehindCards);
    const auto answer = [&](bool rob, const char* caption, float beside, int itemTag) {
        engine::MenuItem* item = tables::button(tables::answerButton(rob), caption, {},
                                                [this](engine::MenuItem* sender) { robCallback(sender); });
        // The answer travels in the item itself, 1 for yes and 0 for no, and robCallback reads it
        // back from the sender.
        item->setUserData(int(rob));
        asked.offer(item, beside, itemTag);
    };
    answer(false, m_bRobbed ? "buqiang.png" : "bujiao.png", 160, tag::RobNo);
    answer(true, m_bRobbed ? "qiangdizhu.png" : "jiaodizhu.png", -160, tag::RobYes);
    showAnswers();
}

void BaseGameLayer::robCallback(engine::MenuItem* sender) {
    if (!sender) return;
    const bool isYes = tables::numberOf(sender) != 0;
    tables::send(protocol::RMessageWrapper::RRobRequest, [&](protocol::RMessageWrapper& message) {
        protocol::RRobRequest* request = message.mutable_robrequest();
        request->set_positionid(m_iPosition);
        request->set_tableid(m_iTableId);
        request->set_rob(isYes);
    });
    closeTurn();
    if (isYes) keepFromDoubling();
}

void BaseGameLayer::onRobResult(const protocol::RRobActionResult& result) {
    finishDeal();
    closeTurn();
    const int seat = result.positionid();
    // With the answers yes, no, yes, the first gives false and the third true, since m_bRobbed is
    // set further down.
    const bool isRob = result.rob() && m_bRobbed;
    // A second raise must not start the music over or plan another end for it.
    if (isRob && !m_bExciting) {
        m_bExciting = true;
        qel::QELDirector::getInstance()->playMusic("sound/MusicEx_Exciting.mp3");
        runAction(engine::sequence({engine::wait(ExcitingSeconds), engine::call([this] { onExcitingEnd(); })}));
    }
    if (isRob)
        speak(seat, qel::StringUtil::fill("Rob%d.mp3", GameUtils::getRandomInt(1, 3)));
    else
        speak(seat, result.rob() ? "Order.mp3" : m_bRobbed ? "NoRob.mp3" : "NoOrder.mp3");
    // Has to come before m_bRobbed changes, or the first call would be captioned as a raise.
    showBid(seat, result.rob());

    if (isRob) {
        raiseBet(2, "public_qdz");
        refreshBet();
        addChild(BetSprite::create(2), 4);
    }
    if (result.rob()) m_bRobbed = true;
    if (!result.isend()) doRobAction(result.nextpositionid());
}

void BaseGameLayer::showBid(int seat, bool rob) {
    lastMoves_.say(seat, rob ? (m_bRobbed ? "a_qiangdizhu.png" : "a_jiaodizhu.png")
                             : (m_bRobbed ? "a_buqiang.png" : "a_bujiao.png"));
}
