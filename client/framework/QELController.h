// Base of every controller: of a screen, a popup, a row or a panel of a table.
//
// It finds its nodes through `reader`, and passes `this` as the owner of its requests, downloads, bus handlers and
// timers. When its last node leaves the screen, all of these are dropped. A class that overrides onEnter or onExit
// calls the base's.
#pragma once

#include "framework/Owner.h"
#include "framework/QELComponent.h"
#include "framework/QELDirector.h"
#include "framework/layout/QELReader.h"

namespace qel {

class QELController : public QELComponent {
public:
    QELController();
    ~QELController() override;

    void onEnter() override;
    void onExit() override;
    void onCommand(const std::string& command) override;

private:
    friend class Owner;
    const Owner self_;
    int nodesOnScreen_ = 0;
};

// The controller of that class which `node` carries, or null. Whoever opens a popup hands it its callbacks this way.
template <class Controller>
Controller* findController(const engine::Node* node) {
    if (node)
        for (const auto& component : node->components())
            if (auto* controller = engine::as<Controller>(component)) return controller;
    return nullptr;
}

} // namespace qel
