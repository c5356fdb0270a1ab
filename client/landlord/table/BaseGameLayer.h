// The landlord table: a round, drawn. The table scene makes one when the room is connected and hands it every message
// of the room, one a frame, each to the handler named after it.
//
// A handler changes the round first and then brings the pictures in line with it. A message that arrives while the
// cards are still being dealt first lays them all down at once (finishDeal), so nothing depends on how far an animation
// has come. Effects, banners and speech bubbles play on by themselves and nobody looks them up.
//
// What one sees are parts of their own: the player (OwnPlayer) with his cards (OwnHand), the two
// others (OtherPlayer) with theirs (CardColumn), what each has done last (LastMoves) and says (TableTalk), whose turn
// it is (OpenTurn), and what there is between two rounds (Amounts, StartButtons, OfferRow).
//
// Nodes are found again by the tags of TableTags.h. One that is missing is skipped. Delayed steps are actions of the
// layer, and end with it.
//
// The normal game and the wildcard game differ in what NormalGameLayer and LaiziGameLayer override. The class is told
// in one source file a topic; each heading below names its file.
#pragma once

#include "engine/scene/Scene.h"
#include "landlord/hud/OfferRow.h"
#include "landlord/hud/TableTalk.h"
#include "landlord/table/Amounts.h"
#include "landlord/table/LastMoves.h"
#include "landlord/table/Round.h"
#include "landlord/table/TableTags.h"
#include "room/RoomMessage.pb.h"
#include "session/GameData.h"
#include "session/User.h"
#include "tables/Medal.h"
#include "tables/Occasion.h"
#include "tables/Voices.h"

#include <string>
#include <vector>

namespace engine {
class Menu;
class MenuItem;
class Sprite;
} // namespace engine

struct Character;
class CardColumn;
class GameBarLayer;
class OpenTurn;
class OtherPlayer;
class OwnHand;
class OwnPlayer;
class StartButtons;

class BaseGameLayer : public engine::Layer, public Round {
public:
    BaseGameLayer(Zone* zone, int roomId, int matchId);

    // --- The table (BaseGameLayer.cpp)
    Zone* const m_pZone;
    const int m_iRoomId;  // a friend room's, else below 1
    const int m_iMatchId; // below 1 outside a match
    tables::Occasion occasion() const { return {m_iRoomId, m_iMatchId}; }
    bool isLeaving = false; // the player goes: a lost connection needs no explanation any more

    // Opens the player card of the seat whose avatar was tapped, or without a sender the own profile.
    void avatarCallback(engine::MenuItem* sender);
    // The notice that the raised cards are no play goes when others are raised.
    void deleteNorules();
    void onRemoveMessage();
    GameBarLayer* topBar() const;
    // Takes away what belongs to the turn that is open: its clock, its buttons, and the notice that nothing beats.
    virtual void closeTurn();
    bool isMale(int seat) const;
    Character character(int seat, int landlord) const;
    // Says it with the voice of the player in that seat: "Order.mp3".
    void speak(int seat, const std::string& file);
    // The player, and who else sits there, as they are drawn.
    OwnPlayer self();
    OtherPlayer other(int seat);

    // --- Entering a table, and the other players (Seats.cpp)
    // Asks for a seat. A start with the cards shown is worth ShownCardsBet, any other 1.
    virtual void startGame(int dubo);
    // After a lost line. When the round is over the start buttons stay.
    void returnToRound();
    void askForSeat(int dubo);
    bool hasAskedForSeat = false;
    void removeLoading();
    void onRoomEnter(const protocol::REnterResult& result);
    void onPlayerEnter(const protocol::RPlayerJoin& join);
    void onPlayerLeave(const protocol::RPlayerLeave& leave);
    void createOtherPlayer(int seat, const protocol::RPlayerJoin& join);
    void deleteOtherPlayer(int seat);
    void updateOtherPlayerBeforeRob(int seat);
    void updateOtherPlayerAfterEnd(const protocol::RCardEndResult::RScoreEnd& entry);
    void onDuboResult(const protocol::RDuboResult& result);
    void changetable();

    // --- The deal, and the backs of the other seats' cards (Deal.cpp)
    void onBeginGame(const protocol::RBeginCardResult& deal);
    // Lays down whatever is still being dealt. Nobody's turn opens by this.
    void finishDeal();
    void clearCards();
    // Another seat has so many cards more, or less.
    void sortOtherCard(int seat, int delta);
    void onCardMoveDone(engine::Node* card);

    // --- Calling and robbing the landlord (Bidding.cpp)
    void doRobAction(int seat);
    void robCallback(engine::MenuItem* sender);
    void onRobResult(const protocol::RRobActionResult& result);

    // --- Doubling, and the landlord's lead (Doubling.cpp)
    void doubleCallback(engine::MenuItem* sender = nullptr);
    void nodoubleCallback(engine::MenuItem* sender = nullptr);
    void onDoubleResult(const protocol::RDoubleResult& result);
    void onDizhuchupai(const protocol::RDizhuChupai& lead);
    // The button that doubles comes where the player has just called or robbed, and a second tap there is not meant for
    // the stake: until he has had time to see it, it is dim and hears no finger.
    void keepFromDoubling();
    void wakeDouble();

    // --- The landlord is decided (LandlordDecided.cpp)
    virtual void onRobEndResult(const protocol::RRobEndResult& result);
    // Every figure becomes landlord or peasant. A restored round does without the cloud.
    void showRoles(bool isLive);
    void showBottomCards(const protocol::RCards& cards, int bonus);
    void doDraw();
    void dizhuMark(int kind, engine::Vec2 position);
    void removeLandlordMark();
    void onExcitingEnd();

    // --- What a play sounds and looks like, and passing (PlayEffects.cpp)
    void checkCardType(int seat, const std::vector<int>& cards, int cardType, bool isFirstCard);
    void showPass(int seat);
    virtual void passCallback(engine::MenuItem* sender);
    // Where the own cards lie.
    std::vector<engine::Rect> getCardVect() const;

    // --- A turn to play (PlayTurn.cpp)
    // Opens a seat's turn. Who leads need not beat anything, and may not pass.
    virtual void doCardAction(int seat, bool lead);
    virtual void onCardActionResult(const protocol::RCardActionResult& result);
    virtual void chuCallback(engine::MenuItem* sender);
    virtual void tishiCallback(engine::MenuItem* sender);
    // Puts the hand in order, highest first: 0 spread out after the deal, 1 in the middle, 2 spread out with the
    // wildcards in front. Cards that are raised in a spread hand are new, and sink after a while.
    virtual void sortAllCards(int layout);
    void sendPlay(const std::vector<int>& cards);

    // --- The rules, which the variants give
    // May these cards be played now?
    virtual bool isAllowed(const std::vector<int>& cards) const = 0;
    // Does anything in the hand beat what lies on the table?
    virtual bool canFollow() const = 0;
    // The slots of the next hint; none when nothing beats.
    virtual std::vector<int> nextHint() = 0;
    virtual int sortPoint(int card, int layout) const { return CardUtils::getCardCaclPoint(card); }
    // One rank is wild from here on.
    virtual void showWildcard(int card) {}
    // Which cards of the own hand a play has taken, in its order.
    virtual std::vector<int> ownCardsOf(const std::vector<int>& play) { return play; }

    // --- The settlement, and the next round (Settlement.cpp)
    virtual void onEndGame(const protocol::RCardEndResult& result);
    virtual void restart();
    // Takes away all that the last round has left on the table.
    void clearTable();

    // --- The server plays for the player (AutoPlay.cpp)
    void tuoguanCallback();
    void quxiaotuoguanCallback(engine::MenuItem* sender);
    void onRobotNotify(const protocol::RRobotNotify& notify);
    void enterTuoguan();
    void endTuoguan();

    // --- A round that goes on after the line was cut (Restoring.cpp)
    virtual void onReconnectResult(const protocol::RReconnectResult& result);

    // --- What stands round the cards (hud/TableHud.cpp)
    void onEnter() override;
    void onExit() override;
    virtual void onGameMessage(const protocol::RGameMessage& message);
    void refreshCoin(); // when a round has ended, only once all see what it has brought
    static constexpr const char* OwnCoins = "ownCoins";
    void refreshBet();
    // Where the multiple comes from.
    virtual void onRestBets();
    virtual void onGameBets();
    void refreshCoinData();
    void onNotice(const std::string& content, const std::string& action);
    void showAdMessage();

    // --- The own seat and the start buttons (hud/OwnSeat.cpp)
    virtual void createSelf();
    void updateSelfBeforeStart();
    void updateSelfBeforeRob();
    void updateSelfRestore();
    void createButton();
    void leadToPlaces(); // of a room or match that is over
    void updateButtonStart();
    void updateButtonNone();
    void updateButtonDubo(int level);
    void viewResultBtns();
    bool isBetweenRounds() const; // the start buttons are there
    void enableButton();
    void mingpaiCallback(engine::MenuItem* sender);
    void startCallback(engine::MenuItem* sender);
    void duboCallback(engine::MenuItem* sender);
    virtual void refreshTicket(bool active);
    void refreshMatchRank();
    virtual void initGameBar();
    void onUpdateSystemTimer();

    // --- After a round (hud/WinPopups.cpp)
    void showWins(int count);
    void showWeeklyWins(int multiple);
    void onContinueGame(engine::MenuItem* sender);

    // The parts of the table's picture. They are there from entering on.
    OwnHand* m_pSelfCardNode = nullptr;
    CardColumn* m_pPrevCardNode = nullptr; // the left seat's cards
    CardColumn* m_pNextCardNode = nullptr; // and the right one's
    engine::Menu* m_pButtonMenu = nullptr; // all buttons of the start and of a turn
    engine::Menu* m_pPlayerMenu = nullptr; // the other seats' avatars
    engine::Node* m_pPlayerNode = nullptr; // the other seats' labels and marks
    engine::Sprite* m_pTableSprite = nullptr;
    engine::Node* m_pTableMessageNode = nullptr; // where animations play in the middle of the table

private:
    void listenToBus();
    StartButtons startButtons() const;
    void hideNews();
    void showMedal(tables::Medal medal);
    void dealNext();
    CardColumn* column(int seat) const;
    OpenTurn turn();
    void showFeltTitle(bool isShown);
    void openOwnTurn(bool lead);
    void showAnswers();
    void takeBottomCards(const protocol::RRobEndResult& result);
    void restoreBet(const protocol::RReconnectResult& result);
    void restoreBids(const protocol::RReconnectResult& result);
    void restoreCards(const protocol::RReconnectResult& result);
    void restorePlays(const protocol::RReconnectResult& result);
    void showBid(int seat, bool rob);
    void answerDouble(bool doubled);
    void openDoubleChoice();
    void settleOwn(const protocol::RCardEndResult::RScoreEnd& own, int landlord);

    LastMoves lastMoves_{*this, *this};
    Amounts amounts_{*this};
    TableTalk talk_{*this};
    OfferRow offers_{*this};
    tables::Voices voices_;
    tables::Medal medal_;                     // that the last settlement has earned
    bool isOver_ = false;                     // all rounds of the room or the match are played
    bool m_bExciting = false;                 // the music of the robbing plays
    engine::Weak<engine::Node> m_pPlayerInfo; // the open player card
};
