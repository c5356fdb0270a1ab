// The phrases that can be said at a table with one touch, in columns of four. What does not fill a column is not shown.
#pragma once

#include "tables/TablePopup.h"

namespace engine {
class ListView;
}

class PhrasePanel : public TablePopup {
public:
    void onEnter() override;
    void refreshListView();

protected:
    using TablePopup::TablePopup;
};
