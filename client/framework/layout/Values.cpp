#include "framework/layout/Values.h"

#include "engine/draw/Label.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/Screen.h"
#include "framework/layout/QELReader.h"

#include <algorithm>
#include <cmath>
#include <tinyxml2.h>

using namespace engine;

namespace qel {

namespace {

constexpr std::string_view SheetEnding = ".plist";

// Where the frame's name begins in "ui/common.plist/ok.png"; npos when the reference names no sheet.
std::size_t frameNameStart(std::string_view reference) {
    const std::size_t end = reference.find(".plist/", 1);
    return end == reference.npos ? end : end + SheetEnding.size() + 1;
}

// From which side of the parent, or from its middle, a coordinate counts.
enum class From { Start, Middle, End };

struct PositionType {
    std::string_view name;
    From x;
    From y;
};
constexpr PositionType PositionTypes[] = {
    {"LeftTop", From::Start, From::End},      {"LeftCenter", From::Start, From::Middle},
    {"LeftBottom", From::Start, From::Start}, {"CenterTop", From::Middle, From::End},
    {"Center", From::Middle, From::Middle},   {"CenterBottom", From::Middle, From::Start},
    {"RightTop", From::End, From::End},       {"RightCenter", From::End, From::Middle},
    {"RightBottom", From::End, From::Start},
};

Size sizeOf(const Node* parent) { return parent ? parent->contentSize() : screen().windowSize(); }

float placeValue(float extent, float visibleOrigin, From PositionType::*axis, const tinyxml2::XMLElement& element,
                 float value) {
    const char* type = element.Attribute("positionType");
    const char* unit = element.Attribute("positionUnit");
    const int whole = wholeNumber(extent);
    const float way = unit && std::string_view(unit) == "Percent" ? float(whole) * value : value;
    if (!type) return way;
    if (std::string_view(type) == "VisibleOrigin") return visibleOrigin + value;
    const auto* found = std::ranges::find(PositionTypes, std::string_view(type), &PositionType::name);
    if (found == std::end(PositionTypes)) return value;
    switch (found->*axis) {
    case From::Start:
        return way;
    case From::Middle:
        return float(whole / 2) + way;
    case From::End:
        break;
    }
    return float(whole) - way;
}

int sizeValue(float extent, float visibleExtent, const tinyxml2::XMLElement& element, float value) {
    const char* type = element.Attribute("sizeType");
    const std::string_view name = type ? type : "";
    return wholeNumber(name == "Percent" ? extent * value : name == "VisiblePercent" ? visibleExtent * value : value);
}

template <class T, std::size_t N>
T choose(const std::pair<std::string_view, T> (&choices)[N], std::string_view name, T otherwise) {
    for (const auto& [choice, value] : choices)
        if (choice == name) return value;
    return otherwise;
}

} // namespace

std::string textOf(const tinyxml2::XMLElement& element, const char* attribute) {
    const char* text = element.Attribute(attribute);
    return text ? text : "";
}

int wholeNumber(float value) {
    if (std::isnan(value)) return 0;
    constexpr float Largest = 2147483520; // the largest float that an int holds
    return int(std::clamp(value, -Largest, Largest));
}

bool isPlist(std::string_view reference) { return frameNameStart(reference) != reference.npos; }

PictureSource sourceOf(std::string_view reference) {
    return isPlist(reference) ? PictureSource::Frame : PictureSource::File;
}

std::string getTextureName(const std::string& reference) {
    const std::size_t name = frameNameStart(reference);
    if (name == reference.npos) return reference;
    spriteFrames().addSheet(reference.substr(0, name - 1));
    return reference.substr(name);
}

Sprite* createSprite(const std::string& reference) {
    const std::string name = getTextureName(reference);
    return isPlist(reference) ? Sprite::createWithFrameName(name) : Sprite::create(name);
}

SpriteFrame* getSpriteFrame(const std::string& reference) {
    if (SpriteFrame* frame = spriteFrames().find(getTextureName(reference)); frame || isPlist(reference)) return frame;
    Texture* texture = textures().load(reference);
    return texture ? SpriteFrame::create(texture) : nullptr;
}

float getPositionXValue(const Node* parent, const tinyxml2::XMLElement& element, float value) {
    return placeValue(sizeOf(parent).width, screen().visibleOrigin().x, &PositionType::x, element, value);
}

float getPositionYValue(const Node* parent, const tinyxml2::XMLElement& element, float value) {
    return placeValue(sizeOf(parent).height, screen().visibleOrigin().y, &PositionType::y, element, value);
}

int getSizeWidth(const Node* parent, const tinyxml2::XMLElement& element, float value) {
    return sizeValue(sizeOf(parent).width, screen().visibleSize().width, element, value);
}

int getSizeHeight(const Node* parent, const tinyxml2::XMLElement& element, float value) {
    return sizeValue(sizeOf(parent).height, screen().visibleSize().height, element, value);
}

void parseColor3B(Node* node, std::string_view color) {
    node->setColor(QELReader::getColor3B(color));
    if (color.size() == 9) node->setOpacity(QELReader::getColor4B(color).a);
}

Label* createLabel(const tinyxml2::XMLElement& element) {
    constexpr std::pair<std::string_view, HorizontalAlign> Horizontal[] = {{"Center", HorizontalAlign::Center},
                                                                           {"Right", HorizontalAlign::Right}};
    constexpr std::pair<std::string_view, VerticalAlign> Vertical[] = {{"Top", VerticalAlign::Top},
                                                                       {"Bottom", VerticalAlign::Bottom}};
    const HorizontalAlign horizontal = choose(Horizontal, textOf(element, "hAlign"), HorizontalAlign::Left);
    const VerticalAlign vertical = choose(Vertical, textOf(element, "vAlign"), VerticalAlign::Center);
    const std::string texture = textOf(element, "texture");
    const std::string text = textOf(element, "text");
    const float fontSize = element.FloatAttribute("fontSize");
    const auto is = [&](const char* ending) { return texture.find(ending, 1) != texture.npos; };

    if (texture.empty()) {
        const char* fontName = element.Attribute("fontName");
        const Size box{float(element.IntAttribute("width")), float(element.IntAttribute("height"))};
        return Label::create(text, fontName ? fontName : QELReader::getFontName(), fontSize, box, horizontal, vertical);
    }
    if (is(".png")) {
        const std::string first = textOf(element, "firstChar");
        if (first.empty()) return nullptr;
        Label* label = Label::createWithCharacterMap(texture, element.IntAttribute("charWidth"),
                                                     element.IntAttribute("charHeight"),
                                                     static_cast<unsigned char>(first.front()), text);
        if (label) label->setAnchorPoint({0.5f, 0.5f});
        return label;
    }
    Label* label = is(".ttf")   ? Label::createWithTrueType(texture, fontSize, text)
                   : is(".fnt") ? Label::createWithBitmapFont(texture, text)
                                : nullptr;
    if (label) label->setAlign(horizontal, VerticalAlign::Top);
    return label;
}

} // namespace qel
