// A screen that is higher than the design, such as a tablet's, shows more rows of a list. A layout names this before
// its controller, so that this one finds all in place:
//
//     <Include src="layout/popup.qel">
//         <Component name="TallWindow"/>
//         <Component name="RankController"/>
//
// It cuts the window across the middle of its list and pulls both parts from each other: what stands above moves up,
// what stands below moves down, and lists, dialogs and panels between them grow. Places keep counting as the layout
// says. Without a list it is cut across its own middle. On screens of the usual height nothing happens.
#pragma once

#include "framework/QELComponent.h"

class TallWindow : public QELComponent {
public:
    // What the screen is higher than the design.
    static float spareHeight();
    // The same for what a screen places itself: 0 where its layout doesn't ask for a tall window.
    static float spareHeightOf(const engine::Node* screen);

    void onEnter() override;

    QEL_COMPONENT(TallWindow)

private:
    bool isDone_ = false; // a window may enter again
};
