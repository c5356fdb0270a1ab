/*
 * Stores what stands in a closed window's fields in one map and returns it when a window with the
 * same key opens over the same scene. keepWords fills the map, emptying it first if the scene has
 * changed; bringWords takes entries out. Both must get the same key from keyOf.
 */
#include "framework/HalfWritten.h"

#include "engine/scene/Scene.h"
#include "engine/ui/TextInput.h"
#include "framework/QELComponent.h"
#include "framework/layout/QELReader.h"

#include <functional>
#include <map>
#include <string>

using engine::Node;

namespace {

engine::Weak<engine::Scene> writtenOver;
std::map<std::string, std::string> written; // by the window and the field

void eachField(Node* node, const std::function<void(engine::TextInputWidget*)>& visit) {
    if (auto* field = engine::as<engine::TextInputWidget>(node); field && !field->isPassword()) visit(field);
    for (const auto& child : node->children())
        eachField(child, visit);
}

// Its screen, what it shows, and the field.
std::string keyOf(const Node* window, const Node* field) {
    // Class name "Report", user text "42" and field "words" give "Report 42/words".
    std::string key;
    for (const auto& component : window->components())
        if (const auto* screen = engine::as<QELComponent>(component)) key += screen->GetClassInfo()->className + ' ';
    return key + window->userText() + '/' + field->name();
}

} // namespace

void windows::keepWords(Node* window, engine::Scene* scene) {
    if (writtenOver.get() != scene) written.clear();
    writtenOver = scene;
    eachField(window, [&](engine::TextInputWidget* field) {
        if (!field->text().empty()) written[keyOf(window, field)] = field->text();
    });
}

void windows::bringWords(Node* window) {
    if (written.empty() || writtenOver.get() != window->scene()) return;
    // Leaves before anything is extracted, so the words stay in the map.
    if (!qel::QELReader::of(window)) return;
    eachField(window, [&](engine::TextInputWidget* field) {
        // Removes the entry even when the field already holds text, so words come back at most
        // once.
        const auto words = written.extract(keyOf(window, field));
        if (!words || !field->text().empty()) return;
        field->setText(words.mapped());
        qel::QELReader::of(window)->setNodeVisiable(field->name() + "Tip", false); // what to write there
    });
}
