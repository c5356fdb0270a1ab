// The panel of the turn at a poker table: the clocks of those who are to act, and the player's own buttons.
//
// The server alone knows the rules. For the player's turn it sends all that he can play, his hints: a button raises one
// after the other, and a card that he raises himself brings the rest of the first hint that holds it. What he plays may
// still be none, so the buttons only hide until the server has answered.
#pragma once

#include "engine/scene/Node.h"
#include "framework/QELController.h"
#include "poker/kit/PokerSeat.h"
#include "poker/table/PokerMessage.h"

#include <functional>
#include <string>
#include <vector>

namespace poker {

class TurnPanel {
public:
    using Cards = std::vector<int>;
    // What the player does.
    struct Listener {
        std::function<void(int value)> onAction; // one of those that were offered
        std::function<void()> onPlay;            // what he has raised
        std::function<void()> onPass;
    };
    // In the table's layout. Without the panel nothing is offered.
    TurnPanel(const qel::QELController& table, Listener listener)
        : table_(table)
        , listener_(std::move(listener)) {}

    // Where the clock of a seat stands, and what the seat has answered.
    static engine::Vec2 placeOf(PokerSeat seat);
    static engine::Vec2 placeOfWords(PokerSeat seat);

    // --- To think, in the turn that is open. Below 1 no clock is shown.
    void setSeconds(int seconds) { turnSeconds = seconds; }
    int seconds() const { return turnSeconds; }
    void showClock(PokerSeat seat);
    void hideClock(PokerSeat seat);

    // --- The player's own turn
    void offerActions(const std::vector<PokerAction>& actions);
    void offerPlay(const std::vector<Cards>& hints, bool isLead, bool canPass);
    void close();

    void waitForAnswer(); // to a play
    void refusePlay();
    void tell(const char* frame); // for a moment, over the buttons
    // While the server plays for him the player has nothing to choose; the choice comes back with his hand.
    void setAutoPlay(bool isOn);

    // The first hint that holds all raised cards is raised whole.
    void completeRaised() const;
    void forgetHints(bool beginsAnew = false);

private:
    engine::Node* panel() const;
    // Adds it to the panel, and lights up the figure of that seat as long as it runs.
    void addClock(PokerSeat seat, engine::Vec2 place, int z, const std::string& name);
    void raiseNext(const std::vector<Cards>& hints);
    void hideChoice();
    void showChoice();

    const qel::QELController& table_;
    const Listener listener_;
    int turnSeconds = 0;
    std::vector<Cards> relateLists; // the hints, while he may follow
    int hintIndex = 0;              // the next to be raised by the button
    bool hintRestart = false;
    bool isAutoPlay_ = false;
    std::vector<engine::Weak<engine::Node>> hiddenButtons_; // while there is nothing to choose
    engine::Vec2 savedClockPosition;                        // and where the clock stood
};

} // namespace poker
