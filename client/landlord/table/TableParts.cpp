/*
 * Builds the small nodes of the table and gives short ways to texts, sounds and the room
 * connection. The builders set the place of a node but give it no parent, so the caller has to add
 * it. The captioned button is made from the plain one, and resultText from number.
 */
#include "landlord/table/TableParts.h"

#include "framework/QELDirector.h"
#include "landlord/table/GameConfig.h"
#include "room/NetworkManager.h"

#include <cstdlib>

using engine::Label;
using engine::Sprite;
using engine::Vec2;

namespace table {

Sprite* picture(const std::string& frame, Vec2 place) {
    Sprite* sprite = Sprite::createWithFrameName(frame);
    sprite->setPosition(place);
    return sprite;
}

Label* text(const std::string& text, float size, engine::Color3 color, Vec2 place, engine::Size box) {
    Label* label = Label::create(text, GameConfig::g_sFontChinese, size, box, engine::HorizontalAlign::Center);
    label->setColor(color);
    label->setPosition(place);
    return label;
}

Label* number(const std::string& file, int width, int height, char32_t first, const std::string& text) {
    Label* label = Label::createWithCharacterMap(file, width, height, first, text);
    return label ? label : Label::create();
}

Label* resultText(int change) {
    // Widened before abs, because the lowest int has no positive counterpart in int. The sign is
    // then put in front by hand: -300 becomes "300" and then "-300". The character map starts at
    // '+', which comes before '-' and the digits in ASCII, so one picture holds them all.
    const std::string digits = std::to_string(std::abs(static_cast<long long>(change)));
    return number(change > 0 ? "font/wintext.png" : "font/losetext.png", 44, 60, U'+',
                  (change > 0 ? "+" : "-") + digits);
}

engine::MenuItemSprite* button(const std::string& name, Vec2 place, engine::MenuItem::Handler handler) {
    const std::string disabled = name + "_disable.png";
    auto* item = engine::MenuItemSprite::create(
        Sprite::createWithFrameName(name + ".png"), Sprite::createWithFrameName(name + "_hover.png"),
        engine::spriteFrames().find(disabled) ? Sprite::createWithFrameName(disabled) : nullptr, std::move(handler));
    item->setPosition(place);
    return item;
}

engine::MenuItemSprite* button(const std::string& name, const std::string& caption, Vec2 place,
                               engine::MenuItem::Handler handler) {
    engine::MenuItemSprite* item = button(name, place, std::move(handler));
    // The caption is the name of a frame, not a text. Half the item's size is its middle, since a
    // child is placed in its parent's coordinates.
    item->addChild(picture(caption, Vec2(item->contentSize()) * 0.5f), 1);
    return item;
}

void setVisible(const engine::Node* parent, std::initializer_list<int> tags, bool visible) {
    // A null parent or a missing tag is passed over, so callers need not check what is on the
    // table.
    for (int tag : tags)
        if (engine::Node* child = parent ? parent->childByTag(tag) : nullptr) child->setVisible(visible);
}

std::string resource(const char* key) { return qel::QELDirector::getInstance()->getResource("ddz", key); }

void sound(const char* file) { qel::QELDirector::getInstance()->playEffect(file); }

void send(const protocol::RMessageWrapper& message) { NetworkManager::sharedNetworkManager()->sendRoom(message); }

int numberOf(const engine::Node* node) {
    const int* number = node ? node->userData<int>() : nullptr;
    // A result of 0 does not tell a node that carries 0 from one that carries nothing, or from
    // null.
    return number ? *number : 0;
}

} // namespace table
