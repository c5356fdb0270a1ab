// Turns a layout file into a tree of nodes, and keeps what the layout's controllers need of it.
//
// One reader serves one layout: its tables hold the nodes by name and by tag, the texts and lists, the controllers, the
// event handlers and the animations that the file declares. The tree built by read() holds its reader, so both live
// equally long; whoever reads a row or a popup keeps no reader of his own. The tables only watch their objects: a name
// whose node is gone gives null, and every setter then does nothing.
//
//     reader->setLabelString("score", "1200");
//     reader->addClickEventListener("close", [this] { close(); });
//     if (auto* list = reader->find<engine::ListView>("list")) ...
#pragma once

#include "engine/core/Color.h"
#include "engine/core/Geometry.h"
#include "engine/core/Object.h"
#include "engine/draw/Label.h"
#include "engine/draw/Sprite.h"
#include "engine/draw/SpriteFrame.h"
#include "engine/scene/Node.h"
#include "engine/ui/Widget.h"
#include "framework/Owner.h"
#include "framework/animation/QELAnimationManager.h"

#include <functional>
#include <map>
#include <set>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace engine {
class ImageView;
class PhysicsBody;
class Text;
} // namespace engine

namespace tinyxml2 {
class XMLAttribute;
class XMLElement;
} // namespace tinyxml2

class QELComponent;

namespace qel {

class QELEventHandler;

class QELReader : public engine::Object {
public:
    static QELReader* create() { return engine::make<QELReader>(); }
    QELReader();
    ~QELReader() override;

    // --- Reading

    // Reads the file and hangs its root under `parent`, if there is one. The root holds the reader from then on. Null
    // when the file is missing or builds nothing.
    engine::Object* read(engine::Object* parent, const std::string& file);
    // The same without a parent, for whoever wants the root as a certain kind: read<engine::Widget>("layout/row.qel").
    template <class T = engine::Node>
    T* read(const std::string& file) {
        return engine::as<T>(read(nullptr, file));
    }
    // The reader that such a root holds; null for any other node.
    static QELReader* of(const engine::Node* root);
    // Reads the file into this reader's tables, without the root holding the reader. The attributes of the element that
    // includes the file, all but its "src", are set on the root in the place of its own.
    engine::Object* load(engine::Object* parent, const std::string& file,
                         const tinyxml2::XMLElement* include = nullptr);
    // Reads the file for its texts and lists, also while it is being read as a layout: a screen may name itself as a
    // resource.
    void loadTexts(const std::string& file);

    // --- What the layout declared

    // The object of that name or tag as a T; null when there is none, when it is gone, or when it is of another kind.
    template <class T = engine::Node>
    T* find(std::string_view name) const {
        const auto entry = name.empty() ? names.end() : names.find(name); // a layout may write name=""
        return entry == names.end() ? nullptr : engine::as<T>(entry->second);
    }
    template <class T = engine::Node>
    T* find(int tag) const {
        const auto entry = tags.find(tag);
        return entry == tags.end() ? nullptr : engine::as<T>(entry->second);
    }
    // The text of a "Property", "" when the layout has none of that key; as a number the digits it begins with, else 0.
    const std::string& getProperty(const std::string& key) const;
    int getPropertyInt(const std::string& key) const;
    float getPropertyFloat(const std::string& key) const;
    // The texts of a "List", empty when the layout has none of that name.
    const std::vector<std::string>& getList(const std::string& name) const;

    using Names = std::map<std::string, engine::Weak<engine::Object>, std::less<>>;
    using Tags = std::map<int, engine::Weak<engine::Object>>;
    Names names;
    Tags tags;
    std::unordered_map<std::string, std::string> properties;
    std::unordered_map<std::string, std::vector<std::string>> lists;
    // The controller classes that the layout asks for, in the order of the file, each with the nodes that carry its
    // controller.
    std::vector<std::pair<std::string, std::vector<engine::Weak<engine::Node>>>> components;
    std::vector<engine::Ref<QELComponent>> controllers;
    std::vector<engine::Ref<QELReader>> readers; // of the layouts nested in this one
    std::vector<engine::Ref<QELEventHandler>> eventHandlers;
    std::set<engine::Ref<engine::SpriteSheet>> sheets; // that the layout has asked for: they stay as long as it does
    engine::Ref<QELAnimationManager> animationManager;
    bool focusRequested = false; // a button takes part in moving the keyboard focus

    // --- What controllers change. Each returns the named object, or null when the layout has none of that kind.

    engine::Label* setLabelString(std::string_view name, const std::string& text);
    // The first "%s" of the current text becomes `argument`, "%%" becomes "%"; a text without "%s" stays as it is.
    engine::Label* setLabelFormatString(std::string_view name, const std::string& argument);
    engine::Text* setTextFormatString(std::string_view name, const std::string& argument);
    // The text that the named resource has for `key`.
    void setLabelRes(std::string_view name, const std::string& resourceName, const std::string& key);
    void setNodeVisiable(std::string_view name, bool visible);

    using ClickCallback = std::function<void(engine::Widget* sender)>;
    engine::Widget* addClickEventListener(std::string_view name, ClickCallback callback);
    engine::Widget* addClickEventListener(std::string_view name, std::function<void()> callback);
    // After each click the widget is disabled for some seconds, so that a request is not sent twice.
    engine::Widget* addClickDelayEventListener(std::string_view name, int delaySeconds, ClickCallback callback);
    engine::Widget* addClickDelayEventListener(std::string_view name, int delaySeconds, std::function<void()> callback);
    void setBtnEnableDelay(std::string_view name, int seconds);

    // A frame that no sheet brought leaves the sprite as it is.
    engine::Sprite* setSpriteFrameName(std::string_view name, const std::string& frameName);
    // The picture at an address ("http://", "https://" or "/"), or for a sprite a cached frame, scaled to `size`. The
    // download belongs to `target`: it is dropped when the target leaves.
    void setSpriteURL(std::string_view name, const std::string& url, engine::Size size, Owner target);
    void setImageViewURL(std::string_view name, const std::string& url, engine::Size size, Owner target);

    // --- Controllers

    std::vector<std::string> getComponentNames() const;
    // To the controllers of that class name, or to all of this layout when `target` is empty.
    void sendCommand(const std::string& target, const std::string& command);

    // --- Values as layout files write them

    // The font of labels that name none.
    static const std::string& getFontName();
    static void setFontName(const std::string& name);
    // "#RRGGBB" or "#AARRGGBB"; white for any other text.
    static engine::Color3 getColor3B(std::string_view text);
    static engine::Color4 getColor4B(std::string_view text);
    static engine::ColorF getColor4F(std::string_view text);

    // --- Reading elements
    //
    // Each operation reads one element: it builds the object, applies the attributes in the order of the file, attaches
    // the object to `parent` and returns what the element's child elements are read under. Null: they are read without
    // a parent. ElementTable.cpp says which operation reads which element.

    using Element = const tinyxml2::XMLElement&;
    using Attribute = const tinyxml2::XMLAttribute&;

    engine::Object* parse(engine::Object* parent, Element element);

    // The attributes that every node has. What other attributes mean is up to the element's own operation.
    void parseNodeAttribute(engine::Node* parent, engine::Node* node, Element element, Attribute attribute);
    void parseLayerAttribute(engine::Node* parent, engine::Node* node, Element element, Attribute attribute);
    // A sprite under a progress timer becomes its picture, a node under a parallax node one of its layers.
    void addChildNode(engine::Object* parent, engine::Node* node, Element element);

    // The reader's own (ReaderElements.cpp)
    engine::Object* parseComponent(engine::Object* parent, Element element);
    engine::Object* parseQELReader(engine::Object* parent, Element element);
    engine::Object* parseIncludeNode(engine::Object* parent, Element element);
    engine::Object* parseInclude(engine::Object* parent, Element element);
    engine::Object* parseProperty(engine::Object* parent, Element element);
    engine::Object* parseResource(engine::Object* parent, Element element);
    engine::Object* parsePath(engine::Object* parent, Element element);
    engine::Object* parseList(engine::Object* parent, Element element);

    // Nodes, pictures, texts, menus, drawing (NodeElements.cpp, LabelElements.cpp, MenuElements.cpp, DrawElements.cpp)
    engine::Object* parseNode(engine::Object* parent, Element element);
    engine::Object* parseLayer(engine::Object* parent, Element element);
    engine::Object* parseLayerColor(engine::Object* parent, Element element);
    engine::Object* parseLayerGradient(engine::Object* parent, Element element);
    engine::Object* parseScene(engine::Object* parent, Element element);
    engine::Object* parseSprite(engine::Object* parent, Element element);
    engine::Object* parseScale9Sprite(engine::Object* parent, Element element);
    engine::Object* parseParticleSystem(engine::Object* parent, Element element);
    engine::Object* parseParallaxNode(engine::Object* parent, Element element);
    engine::Object* parseClippingNode(engine::Object* parent, Element element);
    engine::Object* parseClippingStencil(engine::Object* parent, Element element);
    engine::Object* parseProgressTimer(engine::Object* parent, Element element);
    engine::Object* parseLabel(engine::Object* parent, Element element);
    engine::Object* parseLabelAtlas(engine::Object* parent, Element element);
    engine::Object* parseRichText(engine::Object* parent, Element element);
    engine::Object* parseRichTextElement(engine::Object* parent, Element element);
    engine::Object* parseMenu(engine::Object* parent, Element element);
    engine::Object* parseMenuItemToggle(engine::Object* parent, Element element);
    engine::Object* parseMenuItemImage(engine::Object* parent, Element element);
    engine::Object* parseMenuItemSprite(engine::Object* parent, Element element);
    engine::Object* parseMenuItemFont(engine::Object* parent, Element element);
    engine::Object* parseMenuItemAtlasFont(engine::Object* parent, Element element);
    engine::Object* parseMenuItemLabel(engine::Object* parent, Element element);
    engine::Object* parseDrawNode(engine::Object* parent, Element element);
    engine::Object* parseDrawLine(engine::Object* parent, Element element);
    engine::Object* parseDrawPoint(engine::Object* parent, Element element);
    engine::Object* parseDrawRect(engine::Object* parent, Element element);
    engine::Object* parseDrawCircle(engine::Object* parent, Element element);
    engine::Object* parseDrawDot(engine::Object* parent, Element element);
    engine::Object* parseDrawSegment(engine::Object* parent, Element element);

    // Widgets (WidgetElements.cpp)
    engine::Object* parseLayout(engine::Object* parent, Element element);
    engine::Object* parseButton(engine::Object* parent, Element element);
    engine::Object* parseScrollView(engine::Object* parent, Element element);
    engine::Object* parseListView(engine::Object* parent, Element element);
    engine::Object* parsePageView(engine::Object* parent, Element element);
    engine::Object* parseWebView(engine::Object* parent, Element element);
    engine::Object* parseTextField(engine::Object* parent, Element element);
    engine::Object* parseEditBox(engine::Object* parent, Element element);
    engine::Object* parseTextBMFont(engine::Object* parent, Element element);
    engine::Object* parseTextAtlas(engine::Object* parent, Element element);
    engine::Object* parseText(engine::Object* parent, Element element);
    engine::Object* parseLoadingBar(engine::Object* parent, Element element);
    engine::Object* parseSlider(engine::Object* parent, Element element);
    engine::Object* parseImageView(engine::Object* parent, Element element);
    engine::Object* parseCheckBox(engine::Object* parent, Element element);
    engine::Object* parseUI(engine::Object* parent, Element element);
    engine::Object* parseArmature(engine::Object* parent, Element element);

    // Animations (AnimationElements.cpp)
    engine::Object* parseAnimation(engine::Object* parent, Element element);
    engine::Object* parseChannel(engine::Object* parent, Element element);
    engine::Object* parseKeyFrame(engine::Object* parent, Element element);

    // Bodies, shapes and joints (PhysicsElements.cpp)
    engine::Object* parsePhysicsBody(engine::Object* parent, Element element);
    engine::Object* parseCircleShape(engine::Object* parent, Element element);
    engine::Object* parseBoxShape(engine::Object* parent, Element element);
    engine::Object* parsePolygonShape(engine::Object* parent, Element element);
    engine::Object* parseEdgeSegmentShape(engine::Object* parent, Element element);
    engine::Object* parseEdgeBoxShape(engine::Object* parent, Element element);
    engine::Object* parseEdgePolygonShape(engine::Object* parent, Element element);
    engine::Object* parseEdgeChainShape(engine::Object* parent, Element element);
    engine::Object* parseJointDistance(engine::Object* parent, Element element);
    engine::Object* parseJointFixed(engine::Object* parent, Element element);
    engine::Object* parseJointGear(engine::Object* parent, Element element);
    engine::Object* parseJointGroove(engine::Object* parent, Element element);
    engine::Object* parseJointLimit(engine::Object* parent, Element element);
    engine::Object* parseJointMotor(engine::Object* parent, Element element);
    engine::Object* parseJointPin(engine::Object* parent, Element element);
    engine::Object* parseJointRatchet(engine::Object* parent, Element element);
    engine::Object* parseJointRotaryLimit(engine::Object* parent, Element element);
    engine::Object* parseJointRotarySpring(engine::Object* parent, Element element);
    engine::Object* parseJointSpring(engine::Object* parent, Element element);
    engine::PhysicsBody* getBodyA(engine::Object* parent, int tagA) const;
    engine::PhysicsBody* getBodyB(int tagB) const;

    // Events and their actions (EventElements.cpp)
    engine::Object* parseEventHandler(engine::Object* parent, Element element);
    engine::Object* parseKeyboardEvent(engine::Object* parent, Element element);
    engine::Object* parseEventAction(engine::Object* parent, Element element);
    engine::Object* parseEventActionScene(engine::Object* parent, Element element);
};

} // namespace qel
