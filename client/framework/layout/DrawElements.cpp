// Lines, outlines and dots, drawn into the draw node that they stand under.
#include "engine/core/Log.h"
#include "engine/draw/DrawNode.h"
#include "framework/layout/ElementAttributes.h"

using namespace engine;

namespace qel {

namespace {

// Set once for the whole draw node; the lines in it are given no width of their own.
constexpr float LineWidth = 2;

// The coordinates are taken as plain numbers. Unlike the positions of keyframes, they are not
// measured against a parent.
Vec2 pointOf(QELReader::Element element, const char* x, const char* y) {
    return {element.FloatAttribute(x), element.FloatAttribute(y)};
}
Vec2 from(QELReader::Element element) { return pointOf(element, "fromX", "fromY"); }
Vec2 to(QELReader::Element element) { return pointOf(element, "toX", "toY"); }
Vec2 position(QELReader::Element element) { return pointOf(element, "positionX", "positionY"); }

ColorF colorOf(QELReader::Element element) {
    const char* color = element.Attribute("color");
    // Black if the element names no colour. The test comes first, so that getColor4F is not handed
    // a null pointer.
    return color ? QELReader::getColor4F(color) : ColorF(0, 0, 0);
}

} // namespace

Object* QELReader::parseDrawNode(Object* parent, Element element) {
    engine::log("parseDrawNode");
    return readNode(this, parent, DrawNode::create(LineWidth), element);
}

// Under any parent but a draw node nothing is drawn and the result is null. Otherwise the draw
// node itself is returned, because a line is no node of its own. The other shapes below work in
// the same way.
Object* QELReader::parseDrawLine(Object* parent, Element element) {
    auto* node = as<DrawNode>(parent);
    if (node) node->drawLine(from(element), to(element), colorOf(element));
    return node;
}

Object* QELReader::parseDrawRect(Object* parent, Element element) {
    auto* node = as<DrawNode>(parent);
    if (node) node->drawRect(from(element), to(element), colorOf(element));
    return node;
}

Object* QELReader::parseDrawSegment(Object* parent, Element element) {
    auto* node = as<DrawNode>(parent);
    if (node) node->drawSegment(from(element), to(element), element.FloatAttribute("radius"), colorOf(element));
    return node;
}

Object* QELReader::parseDrawPoint(Object* parent, Element element) {
    auto* node = as<DrawNode>(parent);
    // A point takes its size from "pointSize", a dot from "radius", so turning one into the other
    // in a layout means renaming the attribute too.
    if (node) node->drawPoint(position(element), element.FloatAttribute("pointSize"), colorOf(element));
    return node;
}

Object* QELReader::parseDrawDot(Object* parent, Element element) {
    auto* node = as<DrawNode>(parent);
    if (node) node->drawDot(position(element), element.FloatAttribute("radius"), colorOf(element));
    return node;
}

Object* QELReader::parseDrawCircle(Object* parent, Element element) {
    auto* node = as<DrawNode>(parent);
    // The attribute names are matched exactly as they stand, "linceToCenter" included, so a change
    // here has to be made in the layouts as well. The angle is handed on as it was read, without
    // conversion.
    if (node)
        node->drawCircle(position(element), element.FloatAttribute("radius"), element.FloatAttribute("angle"),
                         element.IntAttribute("segments"), element.BoolAttribute("linceToCenter"),
                         element.FloatAttribute("scaleX"), element.FloatAttribute("scaleY"), colorOf(element));
    return node;
}

} // namespace qel
