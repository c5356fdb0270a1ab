#include "engine/core/Log.h"
#include "engine/scene/Action.h"
#include "engine/ui/Button.h"
#include "framework/StringUtil.h"
#include "landlord/hud/GameBarLayer.h"
#include "landlord/table/BaseGameLayer.h"
#include "landlord/table/LandlordParts.h"
#include "landlord/table/VisibleRect.h"
#include "lobby/rooms/ZoneFriendController.h"
#include "room/NetworkManager.h"
#include "session/UserManager.h"
#include "social/posts/InviteTypeController.h"
#include "tables/TableEffects.h"
#include "tables/Waiting.h"
#include "ui/MainUtil.h"
#include "ui/ShortText.h"

#include <algorithm>

using engine::Label;
using engine::Sprite;
using engine::Vec2;

namespace {

constexpr int Female = 1;
constexpr int OnlyBack = 0;       // to the round that still runs, in place of a bet for the next one
constexpr float WidestName = 300; // the other seat's name stands beside it

User readPlayer(const protocol::RPlayerJoin& join) {
    User user;
    user.id = int(join.userid());
    user.score = join.score();
    user.realName = join.nickname();
    user.gender = join.sex();
    user.winCount = join.wincount();
    user.runCount = join.runcount();
    user.playCount = join.totalcount();
    user.levelName = join.levelname();
    user.level = join.levelvalue();
    user.userType = join.type();
    user.avatar = join.avatar();
    return user;
}

} // namespace

void BaseGameLayer::startGame(int dubo) {
    updateButtonNone();
    if (GameBarLayer* bar = topBar()) bar->doPlayerFinding();
    removeLoading();
    AnimateRunner* runner = AnimateRunner::create([] { NetworkManager::sharedNetworkManager()->quitRoom(); });
    runner->setPosition(VisibleRect::center());
    addChild(runner, 5, tag::WaitingRunner);
    askForSeat(dubo);
}

// Friends ask for their seats by themselves.
void BaseGameLayer::returnToRound() {
    if (m_iRoomId < 1) askForSeat(OnlyBack);
}

void BaseGameLayer::askForSeat(int dubo) {
    tables::send(protocol::RMessageWrapper::REnterRequest, [&](protocol::RMessageWrapper& message) {
        const User& user = UserManager::getInstance()->user;
        protocol::REnterRequest* request = message.mutable_enterrequest();
        request->set_userid(user.id);
        request->set_dubo(dubo);
        request->set_peerid(m_pZone->id);
        request->set_roomid(m_iRoomId);
        request->set_matchid(m_iMatchId);
        request->set_version(1);
        request->set_score(user.score);
    });
}

void BaseGameLayer::removeLoading() { tables::remove<AnimateRunner>(this, {tag::WaitingRunner}); }

void BaseGameLayer::onRoomEnter(const protocol::REnterResult& result) {
    // The next table may answer before the last round has been cleared away.
    if (isScheduled("restart")) restart();
    updateButtonNone();
    m_iTableId = result.tableid();
    m_iPosition = result.positionid();
    engine::log("onRoomEnter tableId %d", m_iTableId);
    m_arrPlayerId[std::size_t(m_iPosition)] = UserManager::getInstance()->user.id;
    m_arrPlayerMale[std::size_t(m_iPosition)] = isMale(m_iPosition);

    if (GameBarLayer* bar = topBar()) bar->doPlayerWait();
    updateSelfBeforeStart();
    m_bMingpai = m_bDuboChosen = result.dubo() == ShownCardsBet;
    startBet(result.dubo());
    refreshBet();
    for (const protocol::RPlayerJoin& join : result.otherplayer().player())
        createOtherPlayer(join.positionid(), join);
    refreshTicket(false);

    if (m_pZone->kind != Zone::FriendRoomKind) return;
    const bool isMatch = m_iMatchId > 0;
    const std::string notice = isMatch ? qel::StringUtil::fill(tables::resource("msg95"), m_iMatchId)
                                       : qel::StringUtil::fill(tables::resource("msg93"), m_iRoomId);
    tables::remove(this, {tag::RoomNotice, tag::InviteButton});
    addChild(tables::text(notice, 35, tables::Brown, VisibleRect::center() + Vec2(0, 50)), 10, tag::RoomNotice);
    if (isMatch || !InviteTypeController::isOffered("room")) return;
    auto* invite =
        engine::Button::create("btn_invite_friend1.png", "btn_invite_friend2.png", "", engine::PictureSource::Frame);
    invite->setPosition(VisibleRect::center() + Vec2(0, -97)); // below the name on the felt
    invite->setOnClick([this](engine::Widget*) { ZoneFriendController::onInviteClicked(m_iRoomId, this); });
    addChild(invite, 10, tag::InviteButton);
}

void BaseGameLayer::onPlayerEnter(const protocol::RPlayerJoin& join) {
    engine::log("on player enter %d levelName=%s levelValue==%d %lld", int(join.userid()), join.levelname().c_str(),
                join.levelvalue(), static_cast<long long>(join.score()));
    createOtherPlayer(join.positionid(), join);
}

void BaseGameLayer::onPlayerLeave(const protocol::RPlayerLeave& leave) { deleteOtherPlayer(leave.positionid()); }

void BaseGameLayer::createOtherPlayer(int seat, const protocol::RPlayerJoin& join) {
    if (isOwnSeat(seat)) return;
    const User user = readPlayer(join);
    m_arrPlayerId[std::size_t(seat)] = user.id;
    m_arrPlayerMale[std::size_t(seat)] = user.gender != Female;

    const SideTags& where = side(seat);
    const engine::Node* anchor = childByTag(where.anchor);
    if (!anchor) return;
    deleteOtherPlayer(seat); // somebody else may have sat there
    const float inward = where.inward;

    auto* avatar = engine::MenuItem::create([this](engine::MenuItem* sender) { avatarCallback(sender); });
    Sprite* figure = Sprite::createWithFrameName(MainUtil::getLevelAvatarName(user.gender, user.level, "body"));
    avatar->setContentSize(figure->contentSize());
    figure->setScale(1.2f);
    figure->setFlipX(inward < 0);
    figure->setPosition(Vec2(avatar->contentSize()) * 0.5f);
    avatar->addChild(figure, 1, tag::AvatarPicture);
    const float halfHeights = (anchor->contentSize().height + avatar->contentSize().height) / 2;
    const Vec2 place = anchor->position() + Vec2(4 * inward, halfHeights - 35);
    avatar->setPosition(place);
    avatar->setUserData(user);
    m_pPlayerMenu->addChild(avatar, 3, where.avatar);

    m_pPlayerNode->addChild(tables::picture("hand.png", place + Vec2(150 * inward, 30)), 3, where.readyMark);
    Label* name = tables::text(user.realName, 32, tables::DarkBrown, {});
    ui::cutToWidth(name, WidestName);
    name->setPosition(place + Vec2((name->contentSize().width / 2 + 100) * inward, -30));
    name->setBox({400, 80});
    m_pPlayerNode->addChild(name, 3, where.name);

    Sprite* coin = tables::picture("gamecoin.png", place + Vec2(120 * inward, -75));
    coin->setScale(0.7f);
    m_pPlayerNode->addChild(coin, 3, where.coin);
    if (Label* score =
            Label::createWithBitmapFont("font/num_coin.fnt", qel::StringUtil::getNumberByEurope(user.score))) {
        score->setAnchorPoint({inward > 0 ? 0.f : 1.f, 0});
        score->setPosition(coin->position() + Vec2(30 * inward, 10));
        m_pPlayerNode->addChild(score, 3, where.score);
    }
    Label* level =
        tables::text(user.levelName, 25, tables::LevelColor, anchor->position() + Vec2(4 * inward, halfHeights + 66));
    level->setOpacity(220);
    level->setOutline(tables::LevelEdge, 2);
    m_pPlayerNode->addChild(level, 10, where.level);
}

void BaseGameLayer::deleteOtherPlayer(int seat) {
    const SideTags& where = side(seat);
    tables::remove(m_pPlayerMenu, {where.avatar});
    tables::remove(m_pPlayerNode, {where.readyMark, where.coin, where.name, where.score, where.level});
}

void BaseGameLayer::updateOtherPlayerBeforeRob(int seat) {
    const SideTags& where = side(seat);
    tables::remove(m_pPlayerNode, {where.readyMark});
    tables::setVisible(m_pPlayerNode, {where.name, where.coin, where.score}, false);
}

void BaseGameLayer::updateOtherPlayerAfterEnd(const protocol::RCardEndResult::RScoreEnd& entry) {
    const SideTags& where = side(entry.positionid());
    tables::setVisible(m_pPlayerNode, {where.name, where.coin, where.score}, true);
    auto* scoreLabel = m_pPlayerNode->childByTag<Label>(where.score);
    engine::Node* avatar = m_pPlayerMenu->childByTag(where.avatar);
    if (!scoreLabel || !avatar) return;
    User user = *avatar->userData<User>();
    user.score = std::max<std::int64_t>(0, entry.has_totalscore() ? entry.totalscore() : user.score + entry.score());
    avatar->setUserData(user);
    scoreLabel->setText(qel::StringUtil::getNumberByEurope(user.score));
    Label* result = tables::resultText(m_pZone->valueS + entry.score());
    const Vec2 place = scoreLabel->position();
    result->setAnchorPoint({where.inward > 0 ? 0.f : 1.f, 0.5f});
    result->setPosition(place + Vec2(0, 70));
    result->setOpacity(0);
    addChild(result, 899);
    result->runAction(engine::sequence(
        {engine::together({engine::moveTo(0.3f, place + Vec2(0, 100)), engine::fadeIn(0.3f)}), engine::wait(1.8f),
         engine::together({engine::moveTo(0.3f, place + Vec2(0, 130)), engine::fadeOut(0.3f)}), engine::removeSelf()}));
}

void BaseGameLayer::onDuboResult(const protocol::RDuboResult& result) {
    const int factor = result.dubo();
    multiplyBet(factor);
    isBetKnown = true;
    m_mapBetDetail["self_wd"] = factor;
    refreshBet();
    addChild(BetSprite::create(factor), 4);
}

void BaseGameLayer::changetable() {
    restart();
    updateButtonNone();
    tables::send(protocol::RMessageWrapper::RChangeTable, [](protocol::RMessageWrapper& message) {
        message.mutable_changetable()->set_userid(UserManager::getInstance()->user.id);
        message.mutable_changetable()->set_dubo(1);
    });
}
