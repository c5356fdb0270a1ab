// What the attributes of a layout file mean: pictures, positions, sizes and colours.
#pragma once

#include "engine/core/Geometry.h"

#include <string>
#include <string_view>

namespace engine {
class Label;
class Node;
class Sprite;
class SpriteFrame;
enum class PictureSource;
} // namespace engine

namespace tinyxml2 {
class XMLElement;
}

namespace qel {

// The text of an attribute, "" when the element has none of that name.
std::string textOf(const tinyxml2::XMLElement& element, const char* attribute);
// The value's whole part; numbers that no int can hold, and what is none, count as the nearest or 0.
int wholeNumber(float value);

// --- Pictures: "ui/common.plist/ok.png" is the frame ok.png of the sheet ui/common.plist; any other text is a file, or
// a frame that some sheet brought, where the function says so.

bool isPlist(std::string_view reference);
// Where a widget finds the picture of that reference.
engine::PictureSource sourceOf(std::string_view reference);
// Loads the sheet, if it is one, and gives the frame's name; otherwise the reference as it stands.
std::string getTextureName(const std::string& reference);
engine::Sprite* createSprite(const std::string& reference);
// A frame of a sheet, a cached frame of that name, or the whole of an image file; null when there is none.
engine::SpriteFrame* getSpriteFrame(const std::string& reference);

// --- Positions and sizes, by the element's "positionType", "positionUnit" and "sizeType": measured against `parent`,
// or against the window when there is none.

float getPositionXValue(const engine::Node* parent, const tinyxml2::XMLElement& element, float value);
float getPositionYValue(const engine::Node* parent, const tinyxml2::XMLElement& element, float value);
int getSizeWidth(const engine::Node* parent, const tinyxml2::XMLElement& element, float value);
int getSizeHeight(const engine::Node* parent, const tinyxml2::XMLElement& element, float value);

// The colour of "#RRGGBB"; with "#AARRGGBB" the opacity too; white for any other text.
void parseColor3B(engine::Node* node, std::string_view color);

// The label that the element describes: in a system font, or from the ".ttf", ".fnt" or ".png" file in "texture". Null
// when the file is none of these.
engine::Label* createLabel(const tinyxml2::XMLElement& element);

} // namespace qel
