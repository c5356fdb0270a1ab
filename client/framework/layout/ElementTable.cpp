// The vocabulary of layout files.
#include "framework/layout/QELReader.h"

#include <tinyxml2.h>

using namespace engine;

namespace qel {

namespace {

// Turns the elements of a layout into engine objects by looking up each element's name in one
// table of member pointers. The parse method calls the row's reader for an element, then itself
// for the child elements, handing them the object just built as their parent, so the tree grows
// depth first in the order of the file. A row can claim its child elements for its own reader, and
// parse then leaves them alone. The table is filled before main runs, so no static object of
// another source file may read a layout while it is being constructed.
struct ElementRow {
    // Called with the object built for the enclosing element, which is null when that element's
    // reader gave null. What it returns becomes the parent of the child elements.
    Object* (QELReader::*read)(Object* parent, QELReader::Element element);
    // Set for a reader that walks its child elements itself. Without it the items of a toggle
    // would be read twice, once by the toggle and once by parse.
    bool readsOwnChildren = false;
};

// An element that is not here builds nothing; its child elements are read in its place.
const std::unordered_map<std::string_view, ElementRow> Elements{
    {"Node", {&QELReader::parseNode}},
    {"Layer", {&QELReader::parseLayer}},
    {"LayerColor", {&QELReader::parseLayerColor}},
    {"LayerGradient", {&QELReader::parseLayerGradient}},
    {"Scene", {&QELReader::parseScene}},
    {"Sprite", {&QELReader::parseSprite}},
    {"Scale9Sprite", {&QELReader::parseScale9Sprite}},
    {"Particles", {&QELReader::parseParticleSystem}},
    {"ParallaxNode", {&QELReader::parseParallaxNode}},
    {"ClippingNode", {&QELReader::parseClippingNode}},
    {"ClippingStencil", {&QELReader::parseClippingStencil}},
    {"ProgressTimer", {&QELReader::parseProgressTimer}},

    {"Label", {&QELReader::parseLabel}},
    {"LabelAtlas", {&QELReader::parseLabelAtlas}},
    {"RichText", {&QELReader::parseRichText}},
    {"RichTextElement", {&QELReader::parseRichTextElement}},

    {"Menu", {&QELReader::parseMenu}},
    {"MenuItemToggle", {&QELReader::parseMenuItemToggle, true}},
    {"MenuItemImage", {&QELReader::parseMenuItemImage}},
    {"MenuItemSprite", {&QELReader::parseMenuItemSprite}},
    {"MenuItemFont", {&QELReader::parseMenuItemFont}},
    {"MenuItemAtlasFont", {&QELReader::parseMenuItemAtlasFont}},
    {"MenuItemLabel", {&QELReader::parseMenuItemLabel}},

    {"DrawNode", {&QELReader::parseDrawNode}},
    {"DrawLine", {&QELReader::parseDrawLine}},
    {"DrawPoint", {&QELReader::parseDrawPoint}},
    {"DrawRect", {&QELReader::parseDrawRect}},
    {"DrawCircle", {&QELReader::parseDrawCircle}},
    {"DrawDot", {&QELReader::parseDrawDot}},
    {"DrawSegment", {&QELReader::parseDrawSegment}},

    {"Layout", {&QELReader::parseLayout}},
    {"Button", {&QELReader::parseButton}},
    {"ScrollView", {&QELReader::parseScrollView}},
    {"ListView", {&QELReader::parseListView}},
    {"PageView", {&QELReader::parsePageView}},
    {"WebView", {&QELReader::parseWebView}},
    {"TextField", {&QELReader::parseTextField}},
    {"EditBox", {&QELReader::parseEditBox}},
    {"TextBMFont", {&QELReader::parseTextBMFont}},
    {"TextAtlas", {&QELReader::parseTextAtlas}},
    {"Text", {&QELReader::parseText}},
    {"LoadingBar", {&QELReader::parseLoadingBar}},
    {"Slider", {&QELReader::parseSlider}},
    {"ImageView", {&QELReader::parseImageView}},
    {"CheckBox", {&QELReader::parseCheckBox}},
    {"UI", {&QELReader::parseUI}},
    {"Armature", {&QELReader::parseArmature}},

    {"Animation", {&QELReader::parseAnimation}},
    {"Channel", {&QELReader::parseChannel}},
    {"KeyFrame", {&QELReader::parseKeyFrame}},

    {"PhysicsBody", {&QELReader::parsePhysicsBody}},
    {"CircleShape", {&QELReader::parseCircleShape}},
    {"BoxShape", {&QELReader::parseBoxShape}},
    {"PolygonShape", {&QELReader::parsePolygonShape}},
    {"EdgeSegmentShape", {&QELReader::parseEdgeSegmentShape}},
    {"EdgeBoxShape", {&QELReader::parseEdgeBoxShape}},
    {"EdgePolygonShape", {&QELReader::parseEdgePolygonShape}},
    {"EdgeChainShape", {&QELReader::parseEdgeChainShape}},
    {"JointDistance", {&QELReader::parseJointDistance}},
    {"JointFixed", {&QELReader::parseJointFixed}},
    {"JointGear", {&QELReader::parseJointGear}},
    {"JointGroove", {&QELReader::parseJointGroove}},
    {"JointLimit", {&QELReader::parseJointLimit}},
    {"JointMotor", {&QELReader::parseJointMotor}},
    {"JointPin", {&QELReader::parseJointPin}},
    {"JointRatchet", {&QELReader::parseJointRatchet}},
    {"JointRotaryLimit", {&QELReader::parseJointRotaryLimit}},
    {"JointRotarySpring", {&QELReader::parseJointRotarySpring}},
    {"JointSpring", {&QELReader::parseJointSpring}},

    {"EventHandler", {&QELReader::parseEventHandler}},
    {"KeyboardEvent", {&QELReader::parseKeyboardEvent}},
    {"Action", {&QELReader::parseEventAction}},
    {"ActionScene", {&QELReader::parseEventActionScene}},

    {"Component", {&QELReader::parseComponent}},
    {"QELReader", {&QELReader::parseQELReader}},
    {"IncludeNode", {&QELReader::parseIncludeNode}},
    {"Include", {&QELReader::parseInclude}},
    {"Property", {&QELReader::parseProperty}},
    {"Resource", {&QELReader::parseResource}},
    {"Path", {&QELReader::parsePath}},
    {"List", {&QELReader::parseList}},
};

} // namespace

// With a Label inside an unlisted element inside a Node, the unlisted one yields the Node itself,
// so the Label is read with the Node as its parent.
Object* QELReader::parse(Object* parent, Element element) {
    const auto row = Elements.find(element.Name());
    // An unlisted name keeps the parent, so at the top of a file the caller gets back the very
    // object it passed in.
    Object* built = row == Elements.end() ? parent : (this->*row->second.read)(parent, element);
    // Leaves before the loop; the row is tested again because an unlisted element has none to ask.
    if (row != Elements.end() && row->second.readsOwnChildren) return built;
    // Text and comments between elements are skipped by tinyxml2. The loop runs even when the
    // reader gave null, so a reader must be able to take a null parent.
    for (const auto* child = element.FirstChildElement(); child; child = child->NextSiblingElement())
        parse(built, *child);
    return built;
}

} // namespace qel
