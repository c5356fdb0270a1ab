// A table of the poker family, from the search for players to the result of the last hand.
//
// The table's server keeps the rules: it says whose turn it is, what may be played and what was played, and the table
// shows it. So the class is a table of messages. Each has a handler that first changes what is known of the hand
// (PokerTable, PokerPlayerManager, PokerCardManager and the members below) and then lets the nodes follow. A message
// that names nobody at the table, or cards that do not exist, changes nothing.
//
// What stands on its own has a room of its own in namespace poker: the line to the server, the bets, and each panel of
// the screen. The games differ in what the classes of PokerTableVariants.h override. The class is told in one source
// file a topic; each heading below names its file. Nodes of the layout that are missing are skipped.
#pragma once

#include "framework/QELController.h"
#include "poker/kit/PokerChatMessage.h"
#include "poker/kit/PokerPlayer.h"
#include "poker/table/Bets.h"
#include "poker/table/Line.h"
#include "poker/table/NoticeStrip.h"
#include "poker/table/PokerMessage.h"
#include "poker/table/PokerTable.h"
#include "poker/table/ResultPanel.h"
#include "poker/table/Speech.h"
#include "poker/table/TurnPanel.h"
#include "poker/table/UnseenCards.h"
#include "tables/Occasion.h"
#include "tables/Voices.h"

#include <memory>
#include <string>
#include <vector>

namespace engine {
class Sprite;
}

class PokerCardManager;
class PokerPlayerManager;
class PokerTableTopController;

class PokerTableController : public qel::QELController {
public:
    using Cards = std::vector<int>;
    using Document = rapidjson::Document;

    // --- Entering and leaving (PokerTableController.cpp)
    void onEnter() override;
    void onExit() override;
    PokerTable* table() const { return table_.get(); }
    tables::Occasion occasion() const { return {table_->tableId, table_->matchId}; }

    // --- What goes to the server (Messages.cpp)
    void onWebSocketSendJoinMsg();
    void onWebSocketSendReadyMsg();
    void onWebSocketSendActionMsg(int value);
    // Both are numbers in a row, with commas: the cards, and how many each position holds.
    void onWebSocketSendDiscardMsg(const std::string& cards, const std::string& counts);
    void onWebSocketSendPassMsg();
    void onWebSocketSendAutoMsg(bool on);
    void onWebSocketSendChatMsg(const PokerChatMessage& message);
    void onWebSocketSendConfirmMsg(int answer); // 1 yes, 2 no
    // An own ping, or the answer to the server's, which gives its number back.
    void onWebSocketSendPingMsg(int number, bool own);
    void onWebSocketSendDataMsg();
    void onWebSocketSendRecvMsg();
    void onWebSocketSendSyncMsg(const std::string& cards, int count, int position);

    // --- What the server says over the table (Messages.cpp)
    void gameNotice(PokerMessageKind kind, const std::string& text);

    // --- The way out (PokerTableController.cpp)
    void gameReconnect(int step); // poker::Line::Step
    // The line was lost outside a hand.
    void gameException();
    // The server ends the table, or has been silent for too long.
    void gameExit(const std::string& text);
    void leaveTable();
    // Back to the zones, or to the lobby. Needs nothing of the table, which may be gone.
    static void sceneExit();

    // --- The screen and its panels (Screen.cpp)
    void refreshData();
    void betReset();
    void viewBeginBtnShow();
    void viewInviteShow();
    void viewAutoBtnShow();
    void viewAutoBtnClose();

    // --- Who sits where (Seating.cpp)
    void refreshPlayerScore();

    // --- From one hand to the next (HandStart.cpp)
    virtual void viewClearAll();
    // A card that was seen leaves the counter of those still out. -1 begins to count anew.
    void refreshCardsCount(int card);
    void gameContinue();

    // --- The landlord and the bets (Banker.cpp)
    // Sets one factor of the hand's multiple; below 1 takes it out.
    void refreshBet(int type, int value, bool animate = true);
    void viewActionEffectBet(int value); // as soon as the middle of the table is free
    virtual void viewShowBetDetail();

    // --- Whose turn it is (Turns.cpp)
    void viewActionTabShow(const std::vector<PokerAction>& actions);
    void viewDiscardTabShow(const std::vector<Cards>& hints, bool lead, bool canPass);
    void viewActionTabClose();
    void viewThinkingClockShow(PokerSeat seat);
    void viewThinkingClockClose(PokerSeat seat);
    void playerDiscard();
    void cardRelate(); // a card was raised by hand
    void cardRelateReset(bool restart);

    // --- What a seat has done: the words or the sign beside it, and its voice (PlayEffects.cpp)
    void viewActionEffectText(PokerSeat seat, int kind, int gender);
    void silence(PokerSeat seat); // takes the words away: it is to act anew
    void silenceAll();
    // The cards are named by what they stand for.
    void viewActionEffectCard(const PokerPlayer& player, const Cards& cards, int cardType, bool lead);

    // --- After a hand (Results.cpp)
    void viewResultWinKeep(int count);
    void viewResultWinWeekly(int multiple);
    void viewResultBtns(bool localWin);
    void viewResultHistory(); // how the last hand has ended
    void viewResultMatchRank();
    void viewResultClose();
    void captureScreen();

    QEL_COMPONENT(PokerTableController)

protected:
    // --- The messages, each in the file of its topic
    virtual void onInfo(const Document& message);           // Seating.cpp
    virtual void onJoin(const rapidjson::Value& player);    // Seating.cpp
    virtual void onReconnect(const rapidjson::Value& join); // Seating.cpp
    virtual void onLeave(const Document& message);          // Seating.cpp
    virtual void onData(const Document& message);           // Seating.cpp
    virtual void onReady(const Document& message);          // HandStart.cpp
    virtual void onBegin(const Document& message);          // HandStart.cpp
    virtual void onDeal(const Document& message);           // HandStart.cpp
    virtual void onSync(const Document& message);           // HandStart.cpp
    virtual void onAuto(const Document& message);           // HandStart.cpp
    virtual void onBanker(const rapidjson::Value& message); // Banker.cpp
    void showRoles(const PokerPlayer* landlord);            // null in a game without one
    virtual void onAction(const Document& message);         // Turns.cpp
    virtual void onDiscard(const Document& message);        // Turns.cpp
    virtual void onInvalid(const Document& message);        // Turns.cpp
    virtual void onPass(const Document& message);           // Turns.cpp
    virtual void onMessage(const Document& message);        // Messages.cpp
    virtual void onChat(const PokerChatMessage& message);   // Messages.cpp
    virtual void onEnd(const Document& message);            // Results.cpp
    virtual void onResult(const Document& message);         // Results.cpp
    virtual void onPong(const Document& message);           // Messages.cpp
    virtual void onExitGame(const Document& message);       // PokerTableController.cpp
    virtual void onRecvMsg(const Document& message);        // Messages.cpp

    // --- For what the games change
    PokerPlayerManager* players() const;
    // Who a message is about; null when he is not at the table.
    PokerPlayer* playerOf(const rapidjson::Value& message) const;
    int handSize(PokerSeat seat) const;
    void setPanelVisible(const char* name, bool visible) { reader->setNodeVisiable(name, visible); }
    engine::Sprite* centerTitle_ = nullptr;

private:
    // --- Entering and leaving (PokerTableController.cpp)
    void onInitData();
    void leaveAfter(engine::Node* parent, const std::string& why);
    static std::string text(const char* key); // of the poker tables
    PokerCardManager* cards() const;

    // --- The screen (Screen.cpp)
    static constexpr const char* SyncWindow = "syncNode"; // while the server tells the own cards
    static constexpr const char* LowScorePopup = "minScoreNode";
    static constexpr const char* BetMark = "betMark";          // by how much the stake has just grown
    static constexpr const char* NamesTimer = "names";         // until the others' are shown, after a hand
    static constexpr const char* ButtonsTimer = "buttons";     // until he can go on, when the last play is over
    static constexpr const char* CoinsTimer = "coins";         // until one sees what everybody has now
    static constexpr const char* KeepAliveTimer = "keepAlive"; // the bar's clock has another on the same label
    void onInitView();
    void buildTable();
    void bindLayout();
    void onInitEvent();
    void removeFromScene(const char* name);

    // --- What comes in (Messages.cpp)
    void onWebSocketInit();
    void dispatch(Document& message);
    void handle(const Document& message);

    // --- Who sits where (Seating.cpp)
    void viewPlayerMatching();
    void sitAndWait();
    void showTicket();
    void readTable(const rapidjson::Value& ownJoin);
    void takeSeat(const rapidjson::Value& join);
    void removeFromSeat(const PokerPlayer* player);
    void restorePlay(const rapidjson::Value& join);

    // --- From one hand to the next (HandStart.cpp, Banker.cpp)
    void closeHandNames();
    void closeSync();
    void showLowScore();
    void takeBottomCards(const rapidjson::Value& message, const Cards& bottom);
    void keepMiddleFree(float seconds); // of growing stakes: something else is seen there

    // --- Plays (Turns.cpp)
    void onPlayTurn(const Document& message, PokerPlayer* player);
    void onPlayed(const Document& message, PokerPlayer* player);
    // The cards of a play as everybody sees them: a wildcard is what it stands for.
    Cards shownCards(const rapidjson::Value& play) const;
    void checkHandSize(const PokerPlayer* player, int count);
    void replaceHand(PokerSeat seat, const Cards& hand, const Cards& fresh = {});

    // --- After a hand (Results.cpp)
    int openHand(PokerSeat seat, const rapidjson::Value& entry, const Cards& shown); // with how many cards
    void showResult(PokerPlayer& player, const rapidjson::Value& entry, int left);
    void showOwnResult(const rapidjson::Value& entry, std::int64_t change, std::int64_t score);
    void showNames();
    void showCoins();

    // --- What is known of the hand
    std::shared_ptr<PokerTable> table_;
    poker::Bets bets_;
    poker::UnseenCards unseen_;
    double middleIsFreeAt_ = 0;
    bool isLastHand_ = false;   // all hands of the room are played
    std::string lastResultText; // the message that ended the last hand, with the names of its players

    // --- The line
    poker::Line line_;
    bool exitShown = false;

    // --- The picture. What the layout brings is found through `reader`.
    engine::Node* scene_ = nullptr;
    engine::Node* tableNode_ = nullptr;         // runs the delayed steps of a hand, and ends them
    engine::Node* cardNode_ = nullptr;          // the cards of all seats
    PokerTableTopController* topBar_ = nullptr; // null where the layout has none

    // --- The panels
    poker::NoticeStrip notices_{*this, [this] { onWebSocketSendDataMsg(); }};
    poker::TurnPanel turn_{*this,
                           {.onAction = [this](int value) { onWebSocketSendActionMsg(value); },
                            .onPlay = [this] { playerDiscard(); },
                            .onPass = [this] { onWebSocketSendPassMsg(); }}};
    poker::ResultPanel result_{*this,
                               {.onContinue = [this] { gameContinue(); },
                                .onShare = [this] { captureScreen(); },
                                .onTaken = [this] { refreshPlayerScore(); }}};
    poker::Speech speech_{*this};
    tables::Voices voices_;
};
