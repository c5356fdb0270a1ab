// The emotes, animations and red packets that a player can show to the whole table.
#pragma once

#include "tables/ItemPopup.h"

class ItemPanel : public ItemPopup {
public:
    void onEnter() override;

protected:
    using ItemPopup::ItemPopup;
    void onSpent(const std::string& item) override;
};
