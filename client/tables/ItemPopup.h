// Base of the popups from which a player spends an item of his.
//
// The hall takes the item first, and the table sees it once that is done. A red packet takes two steps: the hall makes
// a gift of it, whose number travels with the message. What the hall refuses it explains itself, and nothing is sent.
//
// A popup is hidden from the touch on an item until it goes, or the item is refused. Another one may be opened and used
// meanwhile: an answer reaches the one that has asked, whichever of them hears the bus.
#pragma once

#include "tables/TablePopup.h"

class ItemPopup : public TablePopup {
public:
    void onEnter() override;
    void onExit() override;

protected:
    using TablePopup::TablePopup;

    // Whether an item of this name can be the one that the player has chosen here.
    virtual bool isMine(const std::string& item) const { return true; }
    // The hall has taken the item.
    virtual void onSpent(const std::string& item) = 0;
    static bool isRedPacket(int code) { return std::abs(code) >= 300 && std::abs(code) <= 399; }
    // "<amount> <portions> <user>"
    void give(const std::string& gift);

    TableMessage message_; // what the table is to see

private:
    enum class Step { Item, Gift, Done };

    template <class Fits>
    static ItemPopup* findWaiting(Step step, Fits fits);

    Step next_ = Step::Item; // what it waits for
};
