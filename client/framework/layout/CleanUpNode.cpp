#include "framework/layout/CleanUpNode.h"

#include "framework/QELEventHandler.h"

namespace qel {

CleanUpNode::CleanUpNode(QELReader* reader)
    : reader_(reader) {}

void CleanUpNode::onEnter() {
    Node::onEnter();
    const engine::Ref<QELReader> reader = reader_; // a handler may take the layout away
    runHandlers("onEnter");
    const auto animations = reader->animationManager->animations; // a copy: one may add another
    for (const engine::Ref<QELAnimation>& animation : animations)
        animation->showBeginning();
}

void CleanUpNode::onExit() {
    runHandlers("onExit");
    Node::onExit();
}

void CleanUpNode::runHandlers(std::string_view eventName) {
    // By index: a handler may add another one, which runs too.
    const auto& handlers = reader_->eventHandlers;
    for (std::size_t i = 0; i < handlers.size(); ++i)
        if (handlers[i]->eventName == eventName) handlers[i]->handleActions();
}

} // namespace qel
