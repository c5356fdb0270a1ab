// How the director makes dialogs of nodes: what a touch outside does.
#include "framework/QELDirector.h"

#include "engine/scene/Action.h"
#include "engine/scene/Input.h"
#include "engine/scene/Node.h"

namespace qel {

namespace {

constexpr float SecondsToClose = 0.1f;

// A panel inside a background closes with it.
engine::Node* nodeToClose(engine::Node* node, const char* panelName) {
    return node->name() == panelName && node->parent() ? node->parent() : node;
}

// Claims every touch, and runs `close` soon after one that lies outside the rectangle in the node's space.
engine::TouchListener listener(engine::Node* node, engine::Rect rect, std::function<void()> close) {
    engine::TouchListener listener;
    listener.onBegan = [node, rect, close = std::move(close)](const engine::Touch& touch) {
        if (close && !rect.contains(node->toNodeSpace(touch.location))) {
            engine::log("enableDialogMode node name == %s", node->name().c_str());
            node->runAction(engine::sequence({engine::wait(SecondsToClose), engine::call(close)}));
        }
        return true;
    };
    return listener;
}

engine::Rect ownRect(const engine::Node* node) { return {{}, node->contentSize()}; }

} // namespace

void QELDirector::enableDialogMode(engine::Node* node, engine::Rect rect, bool closeOutside) {
    if (!node) return;
    if (rect.maxX() == 0 && rect.maxY() == 0) rect = ownRect(node);
    std::function<void()> close;
    if (closeOutside) close = [node] { nodeToClose(node, "chatBg")->removeFromParent(); };
    engine::TouchListener touches = listener(node, rect, std::move(close));
    touches.swallows = true;
    engine::input().removeTouchListeners(node);
    engine::input().addListener(node, std::move(touches));
}

void QELDirector::enableDialogHide(engine::Node* node, bool hideOutside) {
    if (!node) return;
    std::function<void()> hide;
    if (hideOutside) hide = [node] { nodeToClose(node, "chatBg1")->setVisible(false); };
    engine::input().addListener(node, listener(node, ownRect(node), std::move(hide)));
}

} // namespace qel
