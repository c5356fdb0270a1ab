// Labels and rich text.
#include "engine/ui/RichText.h"
#include "framework/layout/ElementAttributes.h"

using namespace engine;

namespace qel {

// Builds labels, character-map labels and rich text from their elements. Labels go through
// readNode, which applies the attributes and attaches them, and give null when they can't be made.
// A piece of rich text is no node: it is built whole from its attributes and appended to the
// RichText it stands in, so the pieces follow the order of the file.
Object* QELReader::parseLabel(Object* parent, Element element) {
    Label* label = createLabel(element);
    return label ? readNode(this, parent, label, element) : nullptr;
}

Object* QELReader::parseLabelAtlas(Object* parent, Element element) {
    // Checked first because the texture and the text go to the label as raw pointers, null when
    // absent.
    if (!hasAttributes(element, {"texture", "text", "charHeight", "firstChar"})) return nullptr;
    Label* label = Label::createWithCharacterMap(
        element.Attribute("texture"), element.IntAttribute("charWidth"), element.IntAttribute("charHeight"),
        char32_t(element.IntAttribute("firstChar")), element.Attribute("text"));
    return label ? readNode(this, parent, label, element) : nullptr;
}

Object* QELReader::parseRichText(Object* parent, Element element) {
    static const AttributeTable<RichText> own{
        {"ignoreContentAdaptWithSize", [](auto& text, auto& value) { text.setSizeFollowsContent(value.BoolValue()); }},
    };
    return readNode(this, parent, RichText::create(), element, own);
}

Object* QELReader::parseRichTextElement(Object* parent, Element element) {
    auto* richText = as<RichText>(parent);
    const char* text = element.Attribute("text");
    // The text is required of a picture too, though only a text piece uses it.
    if (!richText || !text) return nullptr;

    constexpr float DefaultSize = 10;
    const int tag = element.IntAttribute("tag");
    const char* font = element.Attribute("fontName");
    const int size = element.IntAttribute("fontSize");
    const char* image = element.Attribute("image");
    // Text is black unless it says so; a picture has its own colours.
    const char* color = element.Attribute("color");
    const Color3 tint = getColor3B(color ? color : image ? "#FFFFFF" : "#000000");
    // A font size that is absent, zero or negative becomes 10.
    RichElement* piece = image ? RichElement::createPicture(tag, tint, 255, image)
                               : RichElement::createText(tag, tint, 255, text, font ? font : "Marker Felt",
                                                         size > 0 ? float(size) : DefaultSize);
    // An absent tag reads as 0 and is not entered; a later piece with the same tag takes the entry
    // over.
    if (tag > 0) tags[tag] = piece;
    if (const char* name = element.Attribute("name")) names[name] = piece;
    richText->pushBack(piece);
    return piece;
}

} // namespace qel
