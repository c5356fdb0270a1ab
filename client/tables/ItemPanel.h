// The emotes, animations and red packets that a player can show to the whole table.
#pragma once

#include "tables/SpentItems.h"
#include "tables/TablePopup.h"

class ItemPanel : public TablePopup {
public:
    void onEnter() override;

protected:
    using TablePopup::TablePopup;

private:
    void spend(const std::string& code, int id);

    const std::shared_ptr<tables::SpentItems> spent_ = tables::SpentItems::ofTheTable();
};
