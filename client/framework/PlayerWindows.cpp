#include "framework/PlayerWindows.h"

#include "engine/scene/Director.h"
#include "engine/scene/Input.h"
#include "engine/scene/Scene.h"
#include "engine/ui/TextInput.h"
#include "framework/QELComponent.h"
#include "framework/QELDirector.h"
#include "framework/layout/QELReader.h"

#include <algorithm>
#include <functional>
#include <map>
#include <string>
#include <vector>

using engine::Node;

namespace {

constexpr double SecondsWithoutFinger = 0.8;
constexpr double SecondsToAnswer = 3; // a question, say whether to leave the table

std::vector<engine::Weak<Node>> opened;
double lastOpening = -SecondsToAnswer; // by the director's time

void forgetClosed() {
    std::erase_if(opened, [](const engine::Weak<Node>& window) { return !window; });
}

// --- What was half written in the windows that have gone, for as long as the scene runs. Secrets are not kept, nor is
// what a screen has kept by itself as it left: it empties its field then.

engine::Weak<engine::Scene> writtenOver;
std::map<std::string, std::string> written; // by the window and the field

void eachField(Node* node, const std::function<void(engine::TextInputWidget*)>& visit) {
    if (auto* field = engine::as<engine::TextInputWidget>(node); field && !field->isPassword()) visit(field);
    for (const auto& child : node->children())
        eachField(child, visit);
}

// Its screen, what it shows, and the field: a report on one player is not one on another.
std::string keyOf(const Node* window, const Node* field) {
    std::string key;
    for (const auto& component : window->components())
        if (const auto* screen = engine::as<QELComponent>(component)) key += screen->GetClassInfo()->className + ' ';
    return key + window->userText() + '/' + field->name();
}

void keepWords(Node* window) {
    eachField(window, [&](engine::TextInputWidget* field) {
        if (!field->text().empty()) written[keyOf(window, field)] = field->text();
    });
}

void bringWords(Node* window) {
    if (written.empty() || writtenOver.get() != window->scene()) return;
    if (!qel::QELReader::of(window)) return;
    eachField(window, [&](engine::TextInputWidget* field) {
        const auto words = written.extract(keyOf(window, field));
        if (!words || !field->text().empty()) return;
        field->setText(words.mapped());
        qel::QELReader::of(window)->setNodeVisiable(field->name() + "Tip", false); // what to write there
    });
}

} // namespace

Node* windows::ofPlayer(Node* window) {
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
    if (writtenOver.get() != scene) written.clear();
    writtenOver = scene;
    bool hasSeenOneGo = false;
    for (const engine::Weak<Node>& each : std::vector(opened)) {
        const engine::Ref<Node> window = each.get(); // one may take others along
        if (!window || !window->isRunning() || window->scene() != scene) continue;
        hasSeenOneGo |= window->isVisibleInTree();
        window->removeFromParent();
        keepWords(window);
    }
    forgetClosed();
    if (hasSeenOneGo) engine::input().ignoreTouches(SecondsWithoutFinger);
}

void windows::putBefore(Node* window) {
    int z = qel::QELDirector::BelowOverlays;
    for (const engine::Weak<Node>& each : opened)
        if (each && each->parent() == window->parent()) z = std::max(z, each->zOrder());
    window->setZOrder(z); // of equal ones the newest is in front
}
