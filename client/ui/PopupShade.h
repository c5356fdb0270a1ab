// Darkens what lies behind a popup. Of several popups above each other only the front one is drawn, over a screen that
// is darkened once: nothing of the others looks out behind it. Each of them comes back as the one before it begins to
// leave.
//
// It is told by its opacity whether it comes, stands or leaves. The popup's other parts lie right beside it.
#pragma once

#include "framework/QELComponent.h"

class PopupShade : public QELComponent {
public:
    void onEnter() override;
    void onExit() override;
    void update(float seconds) override;

    QEL_COMPONENT(PopupShade)

private:
    bool isFull() const;
    bool isStandingWith(const PopupShade* other) const;
    static void arrange();

    bool isLeaving_ = false;
    bool wasFull_ = false;
};
