// The sides of a list that scrolls sideways. It comes to rest where no item is cut, and while it moves, what is only
// partly in view is pale, the more so the less of it is seen. A list with a colour lies in the dark: there it is tinted
// with that, and nothing shines through. A node "more" beside the list shows as long as it goes on to the right.
//
//     <ListView name="listView" direction="Horizontal" width="1122" height="260"><Component
//     name="ListSides"/></ListView>
#pragma once

#include "framework/QELComponent.h"

class ListSides : public QELComponent {
public:
    void onEnter() override;
    void update(float seconds) override;

    QEL_COMPONENT(ListSides)
};
