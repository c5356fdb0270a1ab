// Menus and their items.
#include "engine/ui/Menu.h"
#include "framework/layout/ElementAttributes.h"

using namespace engine;

namespace qel {

// Builds menus and the items in them. Most items go through readNode with a small table of their
// own attributes, and are attached to the parent that parse hands them. A toggle is the exception:
// it reads its child elements itself, calling the item readers directly with no parent, and takes
// the results as its states.
Object* QELReader::parseMenu(Object* parent, Element element) {
    return readNode(this, parent, Menu::create(), element, {}, &QELReader::parseLayerAttribute);
}

// Starts from an empty item; the pictures are set as their attributes come up, so one that is
// absent is never asked for.
Object* QELReader::parseMenuItemImage(Object* parent, Element element) {
    static const AttributeTable<MenuItemSprite> own{
        {"normalTexture", [](auto& item, auto& value) { item.setNormal(createSprite(value.Value())); }},
        {"selectedTexture", [](auto& item, auto& value) { item.setSelectedPicture(createSprite(value.Value())); }},
        {"disabledTexture", [](auto& item, auto& value) { item.setDisabledPicture(createSprite(value.Value())); }},
    };
    return readNode(this, parent, MenuItemSprite::create(), element, own);
}

Object* QELReader::parseMenuItemSprite(Object*, Element) { return nullptr; }

Object* QELReader::parseMenuItemFont(Object* parent, Element element) {
    static const AttributeTable<MenuItemFont> own{
        {"fontName", [](auto& item, auto& value) { item.setFontName(value.Value()); }},
        {"fontSize", [](auto& item, auto& value) { item.setFontSize(float(value.IntValue())); }},
    };
    // The item is created from the text itself, so the check has to come before the creation.
    if (!hasAttributes(element, {"text"})) return nullptr;
    return readNode(this, parent, MenuItemFont::create(element.Attribute("text")), element, own);
}

Object* QELReader::parseMenuItemAtlasFont(Object* parent, Element element) {
    if (!hasAttributes(element, {"text", "texture"})) return nullptr;
    Label* label = Label::createWithCharacterMap(
        element.Attribute("texture"), element.IntAttribute("charWidth"), element.IntAttribute("charHeight"),
        char32_t(element.IntAttribute("firstChar")), element.Attribute("text"));
    return readNode(this, parent, MenuItemLabel::create(label), element);
}

Object* QELReader::parseMenuItemLabel(Object* parent, Element element) {
    return readNode(this, parent, MenuItemLabel::create(createLabel(element)), element);
}

Object* QELReader::parseMenuItemToggle(Object* parent, Element element) {
    // The child elements that may be a state of a toggle. Others are skipped, a nested toggle
    // among them. As these readers are called without parse, the child elements of an item are not
    // read either.
    static const std::unordered_map<std::string_view, Object* (QELReader::*)(Object*, Element)> Items{
        {"MenuItemImage", &QELReader::parseMenuItemImage},
        {"MenuItemFont", &QELReader::parseMenuItemFont},
        {"MenuItemAtlasFont", &QELReader::parseMenuItemAtlasFont},
        {"MenuItemLabel", &QELReader::parseMenuItemLabel},
    };
    MenuItemToggle* toggle = MenuItemToggle::create();
    applyAttributes(this, parent, toggle, element, {});
    // Items get a null parent because the toggle takes them through addItem. A reader that gives
    // null, such as a font item without text, adds no state.
    for (const auto* child = element.FirstChildElement(); child; child = child->NextSiblingElement())
        if (const auto row = Items.find(child->Name()); row != Items.end())
            if (auto* item = as<MenuItem>((this->*row->second)(nullptr, *child))) toggle->addItem(item);
    // Attached last, when the toggle already has its attributes and its items.
    addChildNode(parent, toggle, element);
    return toggle;
}

} // namespace qel
