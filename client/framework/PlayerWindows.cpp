/*
 * Remembers the windows a player has opened and closes them when the table calls. ofPlayer enters
 * a window in the list, notes the time and brings back its words; callPlayer removes the listed
 * windows of the running scene and has their words kept. The list holds weak references, so a
 * window closed elsewhere just expires.
 */
#include "framework/PlayerWindows.h"

#include "engine/scene/Director.h"
#include "engine/scene/Input.h"
#include "engine/scene/Scene.h"
#include "framework/HalfWritten.h"
#include "framework/QELController.h"
#include "framework/QELDirector.h"

#include <algorithm>
#include <vector>

using engine::Node;

namespace {

constexpr double SecondsWithoutFinger = 0.8;
constexpr double SecondsToAnswer = 3; // a question, say whether to leave the table

std::vector<engine::Weak<Node>> opened;
// Makes hasJustOpened false at time 0, as 0 is not less than -3 + 3.
double lastOpening = -SecondsToAnswer; // by the director's time

void forgetClosed() {
    std::erase_if(opened, [](const engine::Weak<Node>& window) { return !window; });
}

bool holdsTable(const Node* node) {
    return qel::findController<windows::CardTable>(node) ||
           std::ranges::any_of(node->children(), [](const auto& child) { return holdsTable(child); });
}

} // namespace

bool windows::areAtTable() {
    const engine::Scene* scene = engine::director().runningScene();
    return scene && holdsTable(scene);
}

Node* windows::ofPlayer(Node* window) {
    // Takes out an older entry first, so a window marked twice is listed once.
    ofOthers(window);
    if (!window) return nullptr;
    opened.emplace_back(window);
    lastOpening = engine::director().time();
    bringWords(window);
    return window;
}

Node* windows::ofOthers(Node* window) {
    std::erase_if(opened, [window](const engine::Weak<Node>& old) { return !old || old.get() == window; });
    return window;
}

bool windows::hasJustOpened() { return engine::director().time() < lastOpening + SecondsToAnswer; }

void windows::callPlayer() {
    engine::Scene* scene = engine::director().runningScene();
    bool hasSeenOneGo = false;
    // Goes through a copy, because removing a window may change the list.
    for (const engine::Weak<Node>& each : std::vector(opened)) {
        // Holds the window after its removal, so that keepWords can still read its fields.
        const engine::Ref<Node> window = each.get(); // one may take others along
        if (!window || !window->isRunning() || window->scene() != scene) continue;
        // Asked before the removal, while the window still hangs in the tree.
        hasSeenOneGo |= window->isVisibleInTree();
        window->removeFromParent();
        // Comes after the removal, so that a field its screen empties on leaving is not kept.
        keepWords(window, scene);
    }
    forgetClosed();
    if (hasSeenOneGo) engine::input().ignoreTouches(SecondsWithoutFinger);
}

void windows::putBefore(Node* window) {
    // Only windows under the same parent count. The result is the highest z among them, but at
    // least BelowOverlays.
    int z = qel::QELDirector::BelowOverlays;
    for (const engine::Weak<Node>& each : opened)
        if (each && each->parent() == window->parent()) z = std::max(z, each->zOrder());
    window->setZOrder(z); // of equal ones the newest is in front
}
