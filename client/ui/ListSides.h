// The sides of a list that scrolls sideways: what is only partly in view is pale, the more so the less of it is seen.
// So the list ends softly, and tells that it goes on. A list with a colour lies in the dark: there it is tinted with
// that, and nothing shines through.
//
//     <ListView name="listView" direction="Horizontal" width="1122" height="260"><Component
//     name="ListSides"/></ListView>
#pragma once

#include "framework/QELComponent.h"

class ListSides : public QELComponent {
public:
    void update(float seconds) override;

    QEL_COMPONENT(ListSides)
};
