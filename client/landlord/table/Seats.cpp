/*
 * Brings players to the table and takes them away again. A start or a return to a running round
 * goes through askForSeat to the room server, and onRoomEnter takes the answer: it writes the own
 * seat and the bet into the round, then seats the others by createOtherPlayer. Later arrivals and
 * departures change one seat at a time by the same helpers. All of them tell the own seat from the
 * others by m_iPosition, so that has to be set first.
 */
#include "engine/core/Log.h"
#include "engine/scene/Action.h"
#include "engine/ui/Button.h"
#include "framework/StringUtil.h"
#include "landlord/hud/GameBarLayer.h"
#include "landlord/table/BaseGameLayer.h"
#include "landlord/table/LandlordParts.h"
#include "landlord/table/OtherPlayer.h"
#include "landlord/table/VisibleRect.h"
#include "lobby/rooms/ZoneFriendController.h"
#include "room/NetworkManager.h"
#include "session/UserManager.h"
#include "social/posts/InviteTypeController.h"
#include "tables/TableEffects.h"
#include "tables/Waiting.h"

using engine::Vec2;

namespace {

constexpr int Female = 1;
// Sent in the dubo field, where startGame sends the chosen factor.
constexpr int OnlyBack = 0; // to the round that still runs, in place of a bet for the next one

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
    // An earlier runner goes before the new one takes the same tag, so that removeLoading has just
    // one to find.
    removeLoading();
    AnimateRunner* runner = AnimateRunner::create([] { NetworkManager::sharedNetworkManager()->quitRoom(); });
    runner->setPosition(VisibleRect::center());
    addChild(runner, 5, tag::WaitingRunner);
    askForSeat(dubo);
}

// Friends ask for their seats by themselves.
void BaseGameLayer::returnToRound() {
    // With a room number of 1 or more nothing is sent from here.
    if (m_iRoomId < 1) askForSeat(OnlyBack);
}

void BaseGameLayer::askForSeat(int dubo) {
    hasAskedForSeat = true;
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

// A restart that is still pending is carried out at once. Left to its timer, it would run
// initPlayerAndCard and deleteOtherPlayer later and wipe the seats and ids written below.
void BaseGameLayer::onRoomEnter(const protocol::REnterResult& result) {
    // The next table may answer before the last round has been cleared away.
    if (isScheduled("restart")) restart();
    tables::remove(this, {tag::WinPopup});
    updateButtonNone();
    m_iTableId = result.tableid();
    // otherSeats, isOwnSeat and the side on which a seat is drawn all follow from this number, so
    // it comes before anything that touches a seat. It is also used as an array index and must be
    // 0 to 2.
    m_iPosition = result.positionid();
    engine::log("onRoomEnter tableId %d", m_iTableId);
    m_arrPlayerId[std::size_t(m_iPosition)] = UserManager::getInstance()->user.id;
    m_arrPlayerMale[std::size_t(m_iPosition)] = isMale(m_iPosition);

    if (GameBarLayer* bar = topBar()) bar->doPlayerWait();
    const bool isPlaying = result.isplaying(); // he gets cards when the others have read how they have played
    isPlaying ? updateSelfBeforeRob() : updateSelfBeforeStart();
    // A start with shown cards is itself a choice of stake, so a dubo of 5 sets both flags and any
    // other value clears both.
    m_bMingpai = m_bDuboChosen = result.dubo() == ShownCardsBet;
    startBet(result.dubo());
    refreshBet();
    // Both places are emptied first, because the answer names only those who sit here now;
    // somebody from the last table would otherwise stay in a seat that is free.
    for (int seat : otherSeats())
        deleteOtherPlayer(seat);
    for (const protocol::RPlayerJoin& join : result.otherplayer().player()) {
        createOtherPlayer(join.positionid(), join);
        if (isPlaying && !isOwnSeat(join.positionid())) other(join.positionid()).keepBusy();
    }
    refreshTicket(false);

    // What follows is for friend rooms only: the notice with the match or room number, and the
    // invite button.
    if (m_pZone->kind != Zone::FriendRoomKind) return;
    const bool isMatch = m_iMatchId > 0;
    const std::string notice = isMatch ? qel::StringUtil::fill(tables::resource("msg95"), m_iMatchId)
                                       : qel::StringUtil::fill(tables::resource("msg93"), m_iRoomId);
    tables::remove(this, {tag::RoomNotice, tag::InviteButton});
    addChild(tables::plateText(notice, 27, VisibleRect::center() + Vec2(0, 50)), 10, tag::RoomNotice);
    // Inviting makes sense only while the room waits for players, so a match or a running round
    // gets the notice without the button.
    if (isMatch || isPlaying || !InviteTypeController::isOffered("room")) return;
    auto* invite =
        engine::Button::create("btn_invite_friend1.png", "btn_invite_friend2.png", "", engine::PictureSource::Frame);
    invite->setPosition(VisibleRect::center() + Vec2(0, -97)); // below the name on the felt
    invite->setOnClick(
        tables::withClick([this](engine::Widget*) { ZoneFriendController::onInviteClicked(m_iRoomId, this); }));
    tables::restAtFirst(invite);
    addChild(invite, 10, tag::InviteButton);
}

void BaseGameLayer::onPlayerEnter(const protocol::RPlayerJoin& join) {
    engine::log("on player enter %d levelName=%s levelValue==%d %lld", int(join.userid()), join.levelname().c_str(),
                join.levelvalue(), static_cast<long long>(join.score()));
    createOtherPlayer(join.positionid(), join);
}

void BaseGameLayer::onPlayerLeave(const protocol::RPlayerLeave& leave) { deleteOtherPlayer(leave.positionid()); }

void BaseGameLayer::createOtherPlayer(int seat, const protocol::RPlayerJoin& join) {
    // The list in the server's answer may contain the own seat, which is not drawn as an
    // OtherPlayer.
    if (isOwnSeat(seat)) return;
    const User user = readPlayer(join);
    m_arrPlayerId[std::size_t(seat)] = user.id;
    // Every value but 1 counts as male, an unset one too.
    m_arrPlayerMale[std::size_t(seat)] = user.gender != Female;

    other(seat).sitDown(user, [this](engine::MenuItem* sender) { avatarCallback(sender); });
}

void BaseGameLayer::deleteOtherPlayer(int seat) {
    if (!isOwnSeat(seat)) other(seat).getUp();
}

void BaseGameLayer::updateOtherPlayerBeforeRob(int seat) { other(seat).makeRoom(); }

void BaseGameLayer::updateOtherPlayerAfterEnd(const protocol::RCardEndResult::RScoreEnd& entry) {
    OtherPlayer player = other(entry.positionid());
    // The total is passed on only if the server sent one. The amount shown next is the score plus
    // valueS, the same sum that settleOwn shows for the own seat.
    player.settle(entry.score(), entry.has_totalscore() ? std::optional(entry.totalscore()) : std::nullopt);
    player.showResult(m_pZone->valueS + entry.score());
}

void BaseGameLayer::onDuboResult(const protocol::RDuboResult& result) {
    const int factor = result.dubo();
    multiplyBet(factor);
    isBetKnown = true;
    // The factor is written here directly, as multiplyBet changes the bet alone. After a plain
    // start a factor of 2 turns 15 into 30 and leaves 2 under this cause.
    m_mapBetDetail["self_wd"] = factor;
    refreshBet();
    addChild(BetSprite::create(factor), 4);
}

void BaseGameLayer::changetable() {
    // restart may end by offering the start buttons, so they are taken away after it, while the
    // request for another table is under way.
    restart();
    updateButtonNone();
    tables::send(protocol::RMessageWrapper::RChangeTable, [](protocol::RMessageWrapper& message) {
        message.mutable_changetable()->set_userid(UserManager::getInstance()->user.id);
        message.mutable_changetable()->set_dubo(1);
    });
}
