// Event handlers and their actions. An "EventHandler" stands inside the element of the object whose event it answers,
// its "KeyboardEvent", "Action" and "ActionScene" elements inside itself.
#include "framework/QELEventHandler.h"
#include "framework/layout/ElementAttributes.h"

using namespace engine;

namespace qel {

namespace {

// An action without a name is none.
QELEventAction* addAction(QELReader* reader, Object* parent, const char* name, std::string target, std::string params,
                          float delay) {
    auto* handler = as<QELEventHandler>(parent);
    if (!handler || !name) return nullptr;
    QELEventAction* action = QELEventAction::create(name, std::move(target), std::move(params), delay);
    action->reader = reader;
    handler->actions.emplace_back(action);
    return action;
}

// "TransitionFade 0.3", as the actions that change scenes read it.
std::string sceneChange(QELReader::Element element) {
    std::string change = textOf(element, "transition");
    if (!change.empty() && element.FloatAttribute("duration") > 0) change += ' ' + textOf(element, "duration");
    return change;
}

} // namespace

Object* QELReader::parseEventHandler(Object* parent, Element element) {
    QELEventHandler* handler = QELEventHandler::create();
    handler->handleNodeEvent(parent, textOf(element, "event"));
    addAction(this, handler, element.Attribute("action"), textOf(element, "target"), textOf(element, "params"),
              element.FloatAttribute("delay"));
    eventHandlers.emplace_back(handler);
    return handler;
}

Object* QELReader::parseKeyboardEvent(Object* parent, Element element) {
    auto* handler = as<QELEventHandler>(parent);
    if (handler && element.Attribute("name") && element.Attribute("keyCode")) {
        handler->keyName = element.Attribute("keyCode");
        handler->handleNodeEvent(handler->node.get(), element.Attribute("name"));
    }
    return handler;
}

Object* QELReader::parseEventAction(Object* parent, Element element) {
    return addAction(this, parent, element.Attribute("name"), textOf(element, "target"), textOf(element, "params"),
                     element.FloatAttribute("delay"));
}

Object* QELReader::parseEventActionScene(Object* parent, Element element) {
    return addAction(this, parent, element.Attribute("name"), textOf(element, "target"), sceneChange(element),
                     element.FloatAttribute("delay"));
}

} // namespace qel
