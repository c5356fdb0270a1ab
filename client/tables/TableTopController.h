// The strip of controls along the top of a card table: title, clock, card counter, chat panels, rules, voice, ranking
// and the way out.
//
// The controls of a running round stand in a row that begins at the option button and goes to the left; hidden ones
// leave no gap. A panel is closed by its button, by a touch beside it, or by itself once something was sent.
//
// The table's own controller gives it the game and the place, and adds what only that game has.
#pragma once

#include "engine/ui/Button.h"
#include "framework/PlayerWindows.h"
#include "framework/QELController.h"
#include "tables/Place.h"
#include "tables/SpentItems.h"
#include "tables/TableGame.h"

#include <array>
#include <functional>
#include <vector>

class TableTopController : public qel::QELController, public windows::CardTable {
public:
    static constexpr int Ranks = 15;

    // For what leads to another table. Who is in the middle of a round is asked first whether he means it; at the
    // tables of the same kind nobody lets him in before it has ended.
    static void leaveRound(const TableGame& next, std::function<void()> goOn);

    void onEnter() override;
    void onExit() override;

    void showClock();
    // How many cards of each rank are still out: ace, two, 3 .. king, small joker, big joker.
    void showCount(const int* counts);
    // The controls of a running round.
    void showHideBtns(bool show);
    // Closes the panels and hides their buttons.
    void hideChat();
    // The round has ended: nobody is asked any more whether he wants to leave it.
    void forgetQuestion();

    // --- Voice (TableVoice.cpp)
    void setVoiceCallEnable();
    void setVoiceMessageEnable();

protected:
    explicit TableTopController(const TableGame& game)
        : game_(game) {}

    // False when it stands already, as another scene has only covered the table.
    bool build(tables::Place place);
    void setTitle(int gameType, int level);
    // A button that opens the layout at the place of the named node, or where the layout stands by itself.
    // One for the chat goes with its button when the round ends.
    void addPanel(const char* button, const char* part, const char* place, bool isForChat);
    virtual void everySecond() { showClock(); }
    virtual bool isInRound() const = 0;
    // Whether he means it, as the round goes on without him.
    void askToLeave(engine::Node* parent, std::function<void()> leave);

    engine::Button* button(const char* name) const { return reader->find<engine::Button>(name); }

    const TableGame& game_;
    tables::Place place_;
    bool canCount_ = true; // whether a running round offers the card counter

private:
    struct Panel {
        engine::Weak<engine::Button> button;
        std::string layout;
        engine::Weak<engine::Node> place;
        bool isForChat = false;
        engine::Weak<engine::Node> root; // while it is open
    };

    void buildCounter();
    void offerRanking();
    void togglePanel(std::size_t index);
    void layOutRow();

    void offerVoice();
    void toggleVoiceCall();
    void endVoiceCall();
    std::string voiceCallAddress() const;
    void showVoiceNote(const char* key);
    void showRecorder();

    std::array<engine::Weak<engine::Label>, Ranks> countLabels_;
    std::vector<engine::Weak<engine::Button>> row_;
    std::vector<Panel> panels_;
    engine::Weak<engine::Node> question_; // whether he wants to leave
    bool buttonsShown_ = false;
    const std::shared_ptr<tables::SpentItems> spent_ = tables::SpentItems::ofTheTable();

    engine::Weak<engine::Button> rankButton_;      // null where there is no ranking
    engine::Weak<engine::Button> voiceCallButton_; // null where no call is offered
    engine::Weak<engine::Node> voiceRecorder_;     // null where nothing can be recorded
    bool voiceCallRunning_ = false;

    static inline std::vector<TableTopController*> open_;
};
