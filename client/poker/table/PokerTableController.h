// A table of the poker family, from the search for players to the result of the last hand.
//
// The table's server keeps the rules: it says whose turn it is, what may be played and what was played, and the table
// shows it. So the class is a table of messages. Each has a handler that first changes what is known of the hand
// (PokerTable, PokerPlayerManager, PokerCardManager and the members below) and then lets the nodes follow. A message
// that names nobody at the table, or cards that do not exist, changes nothing.
//
// The games differ in what the classes of PokerTableVariants.h override. The class is told in one source file a topic;
// each heading below names its file. Nodes of the layout that are missing are skipped.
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

#include <memory>
#include <string>
#include <vector>

namespace engine {
class Button;
class Label;
class Sprite;
} // namespace engine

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
    void viewActionEffectBet(int value);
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
    // The cards are named by what they stand for.
    void viewActionEffectCard(const PokerPlayer& player, const Cards& cards, int cardType, bool lead);

    // --- What is said (Notices.cpp)
    void gameNotice(PokerMessageKind kind, const std::string& text);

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
    virtual void onAction(const Document& message);         // Turns.cpp
    virtual void onDiscard(const Document& message);        // Turns.cpp
    virtual void onInvalid(const Document& message);        // Turns.cpp
    virtual void onPass(const Document& message);           // Turns.cpp
    virtual void onMessage(const Document& message);        // Notices.cpp
    virtual void onChat(const PokerChatMessage& message);   // Notices.cpp
    virtual void onEnd(const Document& message);            // Results.cpp
    virtual void onResult(const Document& message);         // Results.cpp
    virtual void onPong(const Document& message);           // Messages.cpp
    virtual void onExitGame(const Document& message);       // PokerTableController.cpp
    virtual void onRecvMsg(const Document& message);        // Messages.cpp

    void onInitData();
    void onInitView();
    void buildTable();
    void bindLayout();
    void onInitEvent();
    void viewPlayerMatching();

    void onWebSocketInit();
    void dispatch(Document& message);
    void handle(const Document& message);

    static constexpr const char* SyncWindow = "syncNode";
    // The bar's clock has a timer of its own on the same label.
    static constexpr const char* KeepAliveTimer = "keepAlive";
    void leaveAfter(engine::Node* parent, const std::string& why);

    void takeSeat(const rapidjson::Value& join);
    void removeFromSeat(const PokerPlayer* player);
    void showTicket();
    void readTable(const rapidjson::Value& ownJoin);
    void restorePlay(const rapidjson::Value& join);
    void showLowScore();
    void closeHandNames();

    void takeBottomCards(const rapidjson::Value& message, const Cards& bottom);

    void onPlayTurn(const Document& message, PokerPlayer* player);
    void onPlayed(const Document& message, PokerPlayer* player);
    void closeSync();
    void checkHandSize(const PokerPlayer* player, int count);
    // The cards of a play as everybody sees them: a wildcard is what it stands for.
    Cards shownCards(const rapidjson::Value& play) const;
    int handSize(PokerSeat seat) const;

    void showResult(const rapidjson::Value& entry, const Cards& shown);
    void showOwnResult(const rapidjson::Value& entry, std::int64_t change, std::int64_t score);
    void setPanelVisible(const char* name, bool visible) { reader->setNodeVisiable(name, visible); }

    PokerCardManager* cards() const;
    PokerPlayerManager* players() const;
    static std::string text(const char* key); // of the poker tables
    // Who a message is about; null when he is not at the table.
    PokerPlayer* playerOf(const rapidjson::Value& message) const;

    // --- What is known of the hand
    std::shared_ptr<PokerTable> table_;
    poker::Bets bets_;
    poker::UnseenCards unseen_;
    bool isLastHand = false;    // all hands of the room are played
    std::string lastResultText; // the message that ended the last hand, with the names of its players

    // --- The line
    poker::Line line_;
    bool exitShown = false;

    // --- The picture. The action panel, the result panel and the rest of the layout are found through `reader`.
    engine::Node* sceneRoot = nullptr;
    engine::Node* tableNode = nullptr; // runs the delayed steps of a hand, and ends them
    engine::Node* cardNode = nullptr;  // the cards of all seats
    engine::Sprite* centerTitle = nullptr;
    PokerTableTopController* topBar = nullptr; // null where the layout has none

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
};
