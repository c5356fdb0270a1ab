#include "tables/TableParts.h"

#include "engine/scene/Action.h"
#include "framework/ConfigFunction.h"
#include "framework/QELDirector.h"
#include "framework/StringUtil.h"
#include "framework/layout/QELReader.h"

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
    Label* label = Label::create(text, qel::QELReader::getFontName(), size, box, engine::HorizontalAlign::Center);
    label->setColor(color);
    label->setPosition(place);
    return label;
}

Label* number(const std::string& file, int width, int height, char32_t first, const std::string& text) {
    Label* label = Label::createWithCharacterMap(file, width, height, first, text);
    return label ? label : Label::create();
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
    item->addChild(picture(caption, Vec2(item->contentSize()) * 0.5f), 1);
    return item;
}

engine::Button* touchButton(const std::string& name, Vec2 place, std::function<void()> onClick) {
    const std::string disabled = name + "_disable.png";
    auto* button =
        engine::Button::create(name + ".png", name + "_hover.png",
                               engine::spriteFrames().find(disabled) ? disabled : "", engine::PictureSource::Frame);
    button->setPosition(place);
    button->setOnClick([onClick = std::move(onClick)](engine::Widget*) { onClick(); });
    return button;
}

void setVisible(const engine::Node* parent, std::initializer_list<int> tags, bool visible) {
    for (int tag : tags)
        if (engine::Node* child = parent ? parent->childByTag(tag) : nullptr) child->setVisible(visible);
}

Sprite* medal(const std::string& frame, Vec2 place, float raysX, float numberY, int number) {
    Sprite* medal = picture(frame, place);
    const engine::Size size = medal->contentSize();
    Sprite* rays = picture("guang.png", {size.width / 2 + raysX, size.height / 2});
    rays->runAction(engine::repeatForever(engine::rotateBy(5, 360)));
    medal->addChild(rays, -1);
    medal->addChild(picture("start.png", {size.width / 2, size.height - 20}), 1);
    if (Label* label = Label::createWithBitmapFont("font/winnumber.fnt", std::to_string(number))) {
        label->setAnchorPoint({0.5f, 0});
        label->setPosition(size.width / 2, size.height + numberY);
        medal->addChild(label, 0, 126);
    }
    return medal;
}

void sound(const char* file) { qel::QELDirector::getInstance()->playEffect(file); }

void share(engine::Node* parent, const std::string& text, const std::string& picture) {
    const std::string site = fn::config("WEB_SITE");
    qel::QELDirector::getInstance()->addNode(parent, "layout/invitetype.qel",
                                             qel::StringUtil::fill("game %s %s %s", text, site, picture));
}

} // namespace table
