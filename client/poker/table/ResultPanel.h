// What stands over a poker table when a hand has ended: what each seat has won or lost, how it has ended for the player
// himself, and what he can do next.
//
// A win is for sharing, and one offer of the hall stands beside it. After a loss there may be two, and no sharing.
#pragma once

#include "framework/QELController.h"
#include "poker/kit/PokerPlayer.h"
#include "tables/Medal.h"
#include "tables/Offers.h"
#include "tables/Verdict.h"

#include <cstdint>
#include <functional>

namespace poker {

class ResultPanel {
public:
    // What the player does.
    struct Listener {
        std::function<void()> onContinue;
        std::function<void()> onShare;
        std::function<void()> onTaken; // an offer, for which he has got his coins
    };
    // In the table's layout. Without the panel nothing is shown.
    ResultPanel(const qel::QELController& table, Listener listener)
        : table_(table)
        , listener_(std::move(listener)) {}

    bool open(); // false when there is none
    void close();

    // --- Of a seat
    void showChange(const PokerPlayer& player, std::int64_t change);
    void removeChange(int position);
    bool isNamed(const PokerPlayer& player) const; // beside what he has won or lost

    // --- Of the player himself
    void showOutcome(tables::Outcome outcome);
    void showMedal(tables::Medal medal); // takes the place of the outcome as soon as all amounts are there
    void showMatchRank(int rank);        // until the next hand it has the place of what a hand costs
    void removeMatchRank();

    // Said at the end of the hand. They come with the medal, which nobody leaves behind unseen.
    float secondsUntilButtons() const;
    void showButtons(bool hasWon);

private:
    engine::Node* panel() const;
    static void placeTips(engine::Node* panel);
    // Of four players not every hand lies just before its figure.
    void nameHand(const PokerPlayer& player, const engine::Rect& cards);
    void showOffers(const std::vector<tables::Offer>& found, bool hasWon);

    const qel::QELController& table_;
    const Listener listener_;
    tables::Offers offers_{"btn_over_%s.png"};
};

} // namespace poker
