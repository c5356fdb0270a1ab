// The elements that speak to the reader itself, and what all nodes have in common.
#include "engine/draw/ParallaxNode.h"
#include "engine/draw/ProgressTimer.h"
#include "engine/scene/Scene.h"
#include "engine/store/Files.h"
#include "framework/QELDirector.h"
#include "framework/StringUtil.h"
#include "framework/layout/ElementAttributes.h"

#include <algorithm>

using namespace engine;

namespace qel {

namespace {

// An element and the node that it builds, under `parent` or under none.
struct Place {
    QELReader* reader;
    Node* parent;
    Node* node;
    QELReader::Element element;
};

using NodeAttribute = void (*)(const Place& place, QELReader::Attribute value);

const std::unordered_map<std::string_view, NodeAttribute> NodeAttributes{
    {"tag",
     [](auto& place, auto& value) {
         place.node->setTag(value.IntValue());
         place.reader->tags[value.IntValue()] = place.node;
     }},
    {"name",
     [](auto& place, auto& value) {
         place.node->setName(value.Value());
         place.reader->names[value.Value()] = place.node;
     }},
    {"visible", [](auto& place, auto& value) { place.node->setVisible(value.BoolValue()); }},
    {"zorder", [](auto& place, auto& value) { place.node->setZOrder(value.IntValue()); }},
    {"scaleX", [](auto& place, auto& value) { place.node->setScaleX(value.FloatValue()); }},
    {"scaleY", [](auto& place, auto& value) { place.node->setScaleY(value.FloatValue()); }},
    {"rotation", [](auto& place, auto& value) { place.node->setRotation(value.FloatValue()); }},
    {"positionX",
     [](auto& place, auto& value) {
         place.node->setPositionX(getPositionXValue(place.parent, place.element, value.FloatValue()));
     }},
    {"positionY",
     [](auto& place, auto& value) {
         place.node->setPositionY(getPositionYValue(place.parent, place.element, value.FloatValue()));
     }},
    {"opacity",
     [](auto& place, auto& value) { place.node->setOpacity(std::max(0, wholeNumber(value.FloatValue())) & 255); }},
    {"anchorPointX",
     [](auto& place, auto& value) {
         place.node->setAnchorPoint({value.FloatValue(), place.node->anchorPoint().y});
     }},
    {"anchorPointY",
     [](auto& place, auto& value) {
         place.node->setAnchorPoint({place.node->anchorPoint().x, value.FloatValue()});
     }},
    {"color", [](auto& place, auto& value) { parseColor3B(place.node, value.Value()); }},
    {"width",
     [](auto& place, auto& value) {
         if (const float width = value.FloatValue(); width > 0)
             place.node->setContentSize(
                 {float(getSizeWidth(place.parent, place.element, width)), place.node->contentSize().height});
     }},
    {"height",
     [](auto& place, auto& value) {
         if (const float height = value.FloatValue(); height > 0)
             place.node->setContentSize(
                 {place.node->contentSize().width, float(getSizeHeight(place.parent, place.element, height))});
     }},
};

} // namespace

void QELReader::parseNodeAttribute(Node* parent, Node* node, Element element, Attribute attribute) {
    if (const auto entry = NodeAttributes.find(attribute.Name()); entry != NodeAttributes.end())
        entry->second({this, parent, node, element}, attribute);
}

void QELReader::parseLayerAttribute(Node* parent, Node* node, Element element, Attribute attribute) {
    if (!node) return;
    const std::string_view name = attribute.Name();
    auto* layer = as<Layer>(node);
    if (layer && name == "touchEnabled")
        layer->setTouchEnabled(attribute.BoolValue());
    else if (layer && name == "keyboardEnabled")
        layer->setKeyboardEnabled(attribute.BoolValue());
    else if (layer && name == "accelerometerEnabled")
        layer->setAccelerometerEnabled(attribute.BoolValue());
    else
        parseNodeAttribute(parent, node, element, attribute);
}

void QELReader::addChildNode(Object* parent, Node* node, Element element) {
    if (auto* parallax = as<ParallaxNode>(parent)) {
        const Vec2 ratio{element.FloatAttribute("xRatio"), element.FloatAttribute("yRatio")};
        parallax->addParallaxChild(node, int(parallax->childCount()) + 1, ratio, node->position());
        return;
    }
    if (auto* timer = as<ProgressTimer>(parent))
        if (auto* sprite = as<Sprite>(node)) return timer->setSprite(sprite);
    if (auto* parentNode = as<Node>(parent)) parentNode->addChild(node);
}

Object* QELReader::parseComponent(Object* parent, Element element) {
    const std::string name = textOf(element, "name");
    auto* node = as<Node>(parent);
    if (!node || name.empty()) return nullptr;
    auto entry = std::ranges::find(components, name, [](const auto& component) { return component.first; });
    if (entry == components.end()) entry = components.insert(entry, {name, {}});
    entry->second.push_back(node);
    return nullptr;
}

Object* QELReader::parseQELReader(Object* parent, Element element) {
    const char* source = element.Attribute("src");
    if (!source) return nullptr;
    QELReader* nested = QELReader::create();
    readers.push_back(nested);
    auto* root = as<Node>(nested->read(nullptr, source));
    if (!root) return nullptr;
    return readNode(this, parent, root, element);
}

Object* QELReader::parseIncludeNode(Object* parent, Element element) {
    Node* node = Node::create();
    applyAttributes(this, parent, node, element, {});
    const char* source = element.Attribute("src");
    if (const auto* parentNode = as<Node>(parent); parentNode && source) {
        node->setContentSize(parentNode->contentSize());
        load(node, source);
    }
    addChildNode(parent, node, element);
    return node;
}

Object* QELReader::parseInclude(Object* parent, Element element) {
    const char* source = element.Attribute("src");
    return source ? load(parent, source, &element) : nullptr;
}

Object* QELReader::parseProperty(Object* parent, Element element) {
    properties[textOf(element, "key")] = textOf(element, "value");
    return parent;
}

Object* QELReader::parseResource(Object* parent, Element element) {
    const std::string name = textOf(element, "name");
    const std::string path = textOf(element, "path");
    if (!name.empty() && !path.empty()) QELDirector::getInstance()->loadResource(name, path);
    return parent;
}

Object* QELReader::parsePath(Object* parent, Element element) {
    if (const std::string paths = textOf(element, "value"); !paths.empty())
        files().setSearchPaths(StringUtil::splitString(paths, ";"));
    return parent;
}

Object* QELReader::parseList(Object* parent, Element element) {
    std::vector<std::string> items;
    for (const auto* item = element.FirstChildElement(); item; item = item->NextSiblingElement())
        items.emplace_back(item->GetText() ? item->GetText() : "");
    if (const std::string name = textOf(element, "name"); !name.empty()) lists[name] = std::move(items);
    return parent;
}

} // namespace qel
