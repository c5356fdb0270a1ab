// Base of the popups from which a player spends an item of his.
//
// The hall takes the item first, and the table sees it once that is done. A red packet takes two steps: the hall makes
// a gift of it, whose number travels with the message. What the hall refuses it explains itself, and nothing is sent.
#pragma once

#include "tables/TablePopup.h"

class ItemPopup : public TablePopup {
public:
    void onEnter() override;

protected:
    using TablePopup::TablePopup;

    // From now on the answers about items come here. There is one that hears them: the last who asked.
    void hearAnswers();
    // The hall has taken the item.
    virtual void onSpent(const std::string& item) = 0;
    static bool isRedPacket(int code) { return std::abs(code) >= 300 && std::abs(code) <= 399; }
    // "<amount> <portions> <user>"
    void give(const std::string& gift);

    TableMessage message_; // what the table is to see
};
