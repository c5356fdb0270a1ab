/*
 * The part of BaseGameLayer that deals with the player's own seat and the pause between rounds.
 * updateButtonStart opens the pause with the start buttons and the offers, or with the end of the
 * match once isOver_ is set; updateButtonNone and updateButtonDubo clear it away. Whether the
 * table is between rounds is not stored but read from the start buttons, so showing or hiding them
 * also decides whether offers may appear. The rest keeps the ticket, the match rank, the top bar
 * and the faces up to date.
 */
#include "engine/scene/Action.h"
#include "engine/ui/RichText.h"
#include "framework/JsonUtil.h"
#include "framework/QELDirector.h"
#include "framework/StringUtil.h"
#include "landlord/hud/GameBarLayer.h"
#include "landlord/hud/StartButtons.h"
#include "landlord/table/BaseGameLayer.h"
#include "landlord/table/LandlordParts.h"
#include "landlord/table/OtherPlayer.h"
#include "landlord/table/OwnPlayer.h"
#include "landlord/table/VisibleRect.h"
#include "session/UserManager.h"
#include "session/services/ServiceCall.h"
#include "tables/GameUtils.h"
#include "wire/game2/matches.h"

using engine::Label;
using engine::Vec2;

// Made anew for each call, so anything that must last belongs in the table and not in OwnPlayer.
OwnPlayer BaseGameLayer::self() { return OwnPlayer(*this); }

void BaseGameLayer::createSelf() { self().sitDown(UserManager::getInstance()->user); }

void BaseGameLayer::updateSelfBeforeStart() { self().setReady(true); }

void BaseGameLayer::updateSelfBeforeRob() { self().setReady(false); }

void BaseGameLayer::updateSelfRestore() { self().leaveRole(); }

// --- The buttons before a round

StartButtons BaseGameLayer::startButtons() const { return StartButtons(*m_pButtonMenu); }

// Needs m_pButtonMenu to exist, as startButtons() dereferences it.
void BaseGameLayer::createButton() {
    startButtons().build(m_pZone->kind == Zone::FriendRoomKind,
                         {.start = [this](engine::MenuItem* sender) { startCallback(sender); },
                          .startShown = [this](engine::MenuItem* sender) { mingpaiCallback(sender); },
                          .showCards = [this](engine::MenuItem* sender) { duboCallback(sender); }});
    // Friends have said that they want to play.
    if (m_iRoomId < 1) return;
    // With a room id of 1 or more the buttons go at once, and a second later the round is started
    // as if the button had been pressed. The null sender does no harm, as startCallback ignores
    // it.
    updateButtonNone();
    scheduleOnce(
        "key", [this](float) { startCallback(nullptr); }, 1);
}

void BaseGameLayer::updateButtonStart() {
    if (isOver_) {
        startButtons().hide();
        hideNews(); // the amounts stay
        return occasion().showEnd(this, [this] {
            if (GameBarLayer* bar = topBar()) bar->quit();
        });
    }
    startButtons().show();
    // Has to follow show(): viewResultBtns does nothing unless the start buttons are up.
    viewResultBtns();
}

// Its places come over the whole table.
void BaseGameLayer::leadToPlaces() {
    constexpr float SecondsToRead = 3; // what the last round of all has brought
    startButtons().hide();
    // Only the offers go, not the rank or the amounts, which the player is to read. isOver_ is
    // looked at when the three seconds are up, not now.
    offers_.remove();
    scheduleOnce(
        "places", [this](float) { updateButtonStart(); }, SecondsToRead);
}

void BaseGameLayer::viewResultBtns() {
    if (isBetweenRounds()) offers_.show();
}

bool BaseGameLayer::isBetweenRounds() const { return startButtons().areShown(); }

void BaseGameLayer::updateButtonNone() {
    startButtons().hide();
    hideNews();
    amounts_.remove();
}

void BaseGameLayer::updateButtonDubo(int level) {
    // Once the player has chosen, the level is 0 whatever the caller asks for.
    startButtons().offerToShowCards(m_bDuboChosen ? 0 : level);
    hideNews();
    amounts_.remove();
}

// What is told and offered between two rounds.
void BaseGameLayer::hideNews() {
    // The rank is hidden and stays a child of the table; refreshMatchRank removes it before it
    // adds a new one.
    tables::setVisible(this, {tag::MatchRank}, false);
    offers_.remove();
}

void BaseGameLayer::enableButton() { tables::setVisible(this, {tag::AddScoreButton, tag::CoinLabel}, true); }

void BaseGameLayer::mingpaiCallback(engine::MenuItem*) {
    m_bDuboChosen = true;
    startGame(ShownCardsBet);
    // Written after startGame, so that this value stands whatever startGame does to the flag.
    // startCallback keeps the same order.
    m_bMingpai = true;
}

void BaseGameLayer::startCallback(engine::MenuItem*) {
    startGame(1);
    m_bMingpai = false;
}

void BaseGameLayer::duboCallback(engine::MenuItem* sender) {
    if (!sender) return;
    // Read first, because updateButtonDubo changes the buttons, of which the sender is one.
    const int factor = tables::numberOf(sender);
    m_bDuboChosen = true;
    updateButtonDubo(0);
    tables::send(protocol::RMessageWrapper::RDubo, [&](protocol::RMessageWrapper& message) {
        protocol::RDubo* request = message.mutable_duborequest();
        request->set_tableid(m_iTableId);
        request->set_positionid(m_iPosition);
        request->set_dubo(factor);
    });
}

// --- What the seat costs, and where it stands in the match

void BaseGameLayer::refreshTicket(bool active) {
    auto* label = childByTag<Label>(tag::TicketLabel);
    if (!label && !active) return;
    if (!label) {
        label = tables::text({}, 22, tables::DarkBrown, VisibleRect::bottom() + Vec2(140, 3));
        label->setAnchorPoint({0, 0}); // on the line of the player's name, which no card covers
        addChild(label, 3, tag::TicketLabel);
    }
    label->setText(occasion().ticket(m_pZone->valueS, m_pZone->capScore));
    label->setOpacity(active ? 255 : tables::FeesInPlay);
}

void BaseGameLayer::refreshMatchRank() {
    if (m_iMatchId < 1) return;
    const auto show = [this](const service::Reply& reply) {
        const int rank = JsonUtil::getInt(reply.body, game2::player::Place);
        // Tested when the reply comes, since a round may have begun while it was on its way. A
        // place below 1 is no rank to show.
        if (rank < 1 || m_bRoundRunning) return;
        // Takes away the line of an earlier reply, even a hidden one, so that two never lie on top
        // of each other.
        tables::remove(this, {tag::MatchRank});
        auto* line = engine::RichText::createWithMarkup(qel::StringUtil::fill(tables::resource("rank_text"), rank), "",
                                                        30, tables::DarkBrown);
        line->setPosition(VisibleRect::center() + Vec2(0, 54)); // over the table's name
        addChild(line, 3, tag::MatchRank);
    };
    service::ask({.method = service::Method::Get,
                  .path = "/rest/game2/match/{id}/userank",
                  .id = std::to_string(m_iMatchId),
                  .onSuccess = show,
                  .owner = this});
}

void BaseGameLayer::initGameBar() {
    GameBarLayer* bar = GameBarLayer::create();
    addChild(bar, 2000, tag::TopBar);
    // After addChild, because the bar gets its controller only in onEnter and would drop the call
    // before that.
    bar->doEnterRoom();
}

// Now and then somebody at the table moves.
void BaseGameLayer::onUpdateSystemTimer() {
    // Without a landlord nobody has a role yet, and the character is chosen by it.
    if (m_iDizhuPosition == NoSeat) return;
    const int who = GameUtils::getRandomInt(1, 3);
    if (who > 1) {
        // The draw is 1 for the player himself, while 2 and 3 become index 0 and 1 of the other
        // seats.
        const int seat = otherSeats()[std::size_t(who - 2)];
        return other(seat).makeFace(character(seat, m_iDizhuPosition), AVATAR_NORMAL);
    }
    self().makeFace(character(m_iPosition, m_iDizhuPosition), AVATAR_NORMAL);
}
