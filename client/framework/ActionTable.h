// What the actions of a layout do, by name.
#pragma once

namespace engine {
class Object;
}

namespace qel {

class QELEventAction;

// `sender` is the object whose event runs the action; it may be gone, and null, after a delay.
void runAction(const QELEventAction& action, engine::Object* sender);

} // namespace qel
