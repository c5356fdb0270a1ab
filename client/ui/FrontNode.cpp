/*
 * Searches from the last child to the first and asks children before their parent, so the deepest
 * match in front wins; a hidden node shuts out all below it.
 */
#include "ui/FrontNode.h"

#include "engine/scene/Node.h"

#include <ranges>

engine::Node* ui::findFront(engine::Node* node, std::string_view name) {
    if (!node || !node->isVisible()) return nullptr;
    for (const auto& child : std::views::reverse(node->children()))
        if (engine::Node* found = findFront(child, name)) return found;
    return node->name() == name ? node : nullptr;
}
