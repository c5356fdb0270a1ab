// What a player spends at a table, from his touch until everybody there has seen it.
//
// The hall takes the item first. A red packet takes two steps: the hall makes a gift of it, whose number travels with
// the message. What the hall refuses it explains itself, and nothing is shown.
//
// On a poor line the hall may answer late, when the popup in which the item was chosen has long gone, or when the table
// has lost its own line; and a friend who waits for the next deal is not heard yet. So what is paid waits here, and
// goes out again whenever the player is given a seat or cards, until the table has shown it.
#pragma once

#include "engine/core/Object.h"
#include "framework/Owner.h"
#include "tables/TableGame.h"

#include <memory>
#include <vector>

namespace engine {
class Node;
}

namespace tables {

struct SpentItem {
    std::string code; // as MainUtil::showPropertyList() has it
    int id = 0;
    TableMessage message = {}; // what the table is to see
    std::string gift = {};     // what a red packet holds, and for whom: "<amount> <portions> <user>"
};

class SpentItems {
public:
    // All that stand at a table share them. They are gone with the last one.
    static std::shared_ptr<SpentItems> ofTheTable();

    SpentItems();
    ~SpentItems();

    // The popup is hidden until the hall has answered. After a refusal the player may choose something else there.
    void spend(const TableGame& game, SpentItem item, engine::Node* popup);
    // He is given a seat or cards: from now on the room hears him.
    void onSeated();
    // The table shows what the player himself has sent.
    void onShown(const TableMessage& message);

private:
    enum class Step { Item, Gift, Paid };
    struct Entry {
        const TableGame* game;
        SpentItem item;
        std::string tag; // comes back with the hall's answer; the same thing may be thrown twice
        engine::Weak<engine::Node> popup;
        Step step = Step::Item;
    };

    void hearItem(const std::string& answer);
    void hearGift(const std::string& answer);
    static void show(Entry& entry);

    std::vector<Entry> entries_;
    int lastNumber_ = 0;
    const qel::Owner answers_ = qel::Owner::makeNew();
};

} // namespace tables
