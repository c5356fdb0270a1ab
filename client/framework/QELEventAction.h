// One thing that a layout does when an event comes: play an animation, show a node, open a screen, call the bus.
//
// ActionTable.cpp has the names that layouts can use. A name that is not there is asked of the bus.
#pragma once

#include "engine/core/Object.h"
#include "engine/scene/Node.h"

#include <string>

namespace qel {

class QELReader;

class QELEventAction : public engine::Object {
public:
    static QELEventAction* create(std::string name, std::string target, std::string params, float delay);
    QELEventAction(std::string name, std::string target, std::string params, float delay);
    ~QELEventAction() override;

    // After the delay, if there is one. Triggered again meanwhile, it starts to wait anew, for the new sender.
    void doDelayAction(engine::Object* sender);
    void doAction(engine::Object* sender);

    engine::Weak<QELReader> reader; // of the layout that declares the action
    const std::string name;
    const std::string target;
    const std::string params;
    const float delay; // in seconds

private:
    engine::Weak<engine::Object> sender_;
};

} // namespace qel
