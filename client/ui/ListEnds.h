// The ends of a list fade where it goes on, instead of being cut. A layout takes them in right behind the list, or
// behind any other view that scrolls up and down:
//
//     <ListView name="listView" direction="Vertical" width="980" height="424"/>
//     <Include src="layout/list_ends.qel"/>
//
// They find their place by themselves, and fade no more than the row that the list cuts. Where the first or the last
// row stands in full, that end is clear. Where a list opens with hardly anything of the next row, an arrow tells of it.
// They have the colour that a dialog's paper has there; of another ground the layout names it.
//
// A layout has one of these for all its lists, so it keeps nothing.
#pragma once

#include "framework/QELComponent.h"

class ListEnds : public QELComponent {
public:
    void onEnter() override;
    void update(float seconds) override;

    QEL_COMPONENT(ListEnds)
};
