// The pieces that every part of the table is put together from.
#pragma once

#include "engine/draw/Label.h"
#include "engine/draw/Sprite.h"
#include "engine/ui/Menu.h"
#include "room/RoomMessage.pb.h"

#include <initializer_list>
#include <string>

namespace table {

constexpr engine::Color3 Brown{135, 63, 15};
constexpr engine::Color3 DarkBrown{88, 23, 7};
constexpr engine::Color3 LevelColor{250, 250, 200};
inline const engine::Color4 LevelEdge{22, 62, 58, 255}; // it stands on the pale felt as well as before the lake

engine::Sprite* picture(const std::string& frame, engine::Vec2 place);
// In the table's font, centred, with its first line at the top of the box.
engine::Label* text(const std::string& text, float size, engine::Color3 color, engine::Vec2 place,
                    engine::Size box = {});
// Numbers cut from one picture. Never null: without the picture it is an empty label.
engine::Label* number(const std::string& file, int width, int height, char32_t first, const std::string& text);
// What a round has brought a seat: "+120" in gold, "-300" in grey.
engine::Label* resultText(int change);
// "name.png", "name_hover.png" while it is pressed, and "name_disable.png" where there is one.
engine::MenuItemSprite* button(const std::string& name, engine::Vec2 place, engine::MenuItem::Handler handler);
// A button of the turn with words on it.
engine::MenuItemSprite* button(const std::string& name, const std::string& caption, engine::Vec2 place,
                               engine::MenuItem::Handler handler);

// Removes the first child of each tag that is a T.
template <class T = engine::Node>
void remove(const engine::Node* parent, std::initializer_list<int> tags) {
    for (int tag : tags)
        if (engine::Node* child = parent ? parent->childByTag<T>(tag) : nullptr) child->removeFromParent();
}
// Shows or hides the children of these tags that are there.
void setVisible(const engine::Node* parent, std::initializer_list<int> tags, bool visible);

std::string resource(const char* key);
void sound(const char* file);
// Sends a request of the table; `fill` writes its payload.
template <class Fill>
void send(protocol::RMessageWrapper::RMessageType type, Fill fill);
void send(const protocol::RMessageWrapper& message);

template <class Fill>
void send(protocol::RMessageWrapper::RMessageType type, Fill fill) {
    protocol::RMessageWrapper message;
    message.set_messagetype(type);
    fill(message);
    send(message);
}

// The number that a node carries, and 0 when it carries none.
int numberOf(const engine::Node* node);

} // namespace table
