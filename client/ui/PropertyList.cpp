// Emotes, items and red packets: their animations, and the strip from which the user spends one.
#include "ui/MainUtil.h"

#include "engine/draw/Sprite.h"
#include "engine/ui/ListView.h"
#include "framework/JsonUtil.h"
#include "framework/StringUtil.h"
#include "framework/animation/QELAnimation.h"
#include "framework/layout/QELReader.h"
#include "ui/CellPairs.h"
#include "ui/Load.h"
#include "wire/game2/shop.h"

namespace {

constexpr float ColumnWidth = 150;
constexpr float iconSize = 95;

// An entry of the strip. `icon` holds the animation's number as text, and the range of that
// number, not `id`, tells what kind of thing it is.
struct GameProperty {
    int id;
    int tag;
    int quantity;
    std::string icon;
    int price;

    int animation() const { return qel::StringUtil::stringToInt(icon); }
};

// The two numbers differ because a frame's name has only the last two digits, a layout's name the
// whole number with its sign. For -205 they are "prop5_01.png" and "anim/prop-205.qel".
struct AnimationKind {
    const char* name;
    int number;   // in the first frame's name
    int layoutId; // in the layout's name
};

bool isThrown(int id) { return id >= -299 && id <= -200; }

// The kind follows from the range of the number; all red packets look alike.
AnimationKind animationKind(int id) {
    // The remainder keeps the sign of the number: -205 % 100 is -5, hence the abs.
    const int number = std::abs(id % 100);
    if (MainUtil::isRedPacket(id)) return {"redpack", 1, -301};
    if (id >= -199 && id <= -100) return {"exp", number, id};
    if (isThrown(id)) return {"prop", number, id};
    return {"anim", number, id};
}

// What is handed to `spend` as the item. Most items are their number alone; a red packet adds its
// price and two more values that depend on the tag. Number -301 at price 50 gives "-301|50|3|-1"
// with the tag 11 and "-301|50|1|0" with any other.
std::string itemCode(const GameProperty& property) {
    const std::string id = std::to_string(property.animation());
    if (!MainUtil::isRedPacket(property.animation())) return id;
    constexpr int luckyTag = 11;
    return id + "|" + std::to_string(property.price) + (property.tag == luckyTag ? "|3|-1" : "|1|0");
}

// What the user owns goes before the price: quantity 2 at price 50 shows "x2", quantity 0 at price
// 50 shows the price. With neither, both are hidden and the picture stays where the layout has it.
void showAmount(qel::QELReader* row, const GameProperty& property) {
    const bool owned = property.quantity >= 1;
    const bool priced = !owned && property.price > 0;
    row->setNodeVisiable("money", priced);
    row->setNodeVisiable("bean", priced);
    row->setNodeVisiable("blank", owned || priced);
    if (auto* picture = row->find("picture"); picture && (owned || priced)) {
        constexpr float Scale = 0.76f;
        constexpr float Rise = 13;
        picture->setScale(Scale);
        // Added to the present position, so this must run only once for a row. Every cell is read
        // anew from its layout, which keeps that so.
        picture->setPositionY(picture->position().y + Rise);
    }
    row->setNodeVisiable("quantity", owned);
    row->setLabelString("quantity", "x" + std::to_string(property.quantity));
    row->setLabelString("money", std::to_string(property.price));
}

void fillCell(qel::QELReader* row, const GameProperty& property, bool inGame, engine::ListView* list,
              const MainUtil::Spend& spend) {
    showAmount(row, property);
    MainUtil::showTag(row, property.tag);
    auto* icon = row->find<engine::Sprite>("icon");
    // An entry without an icon gets neither a picture nor a click.
    if (!property.icon.empty()) {
        // The frame can be found here because showPropertyList has already read the animation's
        // layout, which brings the sheet.
        engine::SpriteFrame* first = engine::spriteFrames().find(MainUtil::getAnimFrame0(property.animation()));
        if (icon && first && isThrown(property.animation()))
            icon->setSpriteFrame(first); // all of them burst in the end, and look alike then
        else
            MainUtil::playFrameAnimation(icon, property.animation());
        // The list is held weakly, as the click may come after it is gone. The panel around it is
        // hidden before the item is spent; without a panel the item is spent all the same.
        row->addClickEventListener("btn", [list = engine::Weak(list), property, spend](engine::Widget*) {
            if (engine::Node* panel = list ? list->parent() : nullptr) panel->setVisible(false);
            spend(itemCode(property), property.id);
        });
        if (auto* button = row->find<engine::Node>("btn")) button->setOpacity(inGame ? 70 : 255);
    }
    // Comes last, since the scale is worked out from the picture that the sprite has by now.
    if (icon) icon->scaleToSize({iconSize, iconSize});
}

// Collects all cells before the list is touched. If the row's layout cannot be read, the list
// stays as it was.
void fillList(engine::ListView* list, const std::vector<GameProperty>& properties, bool inGame,
              const MainUtil::Spend& spend) {
    std::vector<engine::Node*> cells;
    for (const GameProperty& property : properties) {
        auto* row = qel::QELReader::create();
        auto* root = row->read("layout/property_item.qel");
        if (!root) return;
        fillCell(row, property, inGame, list, spend);
        cells.push_back(root);
    }
    ui::showInPairs(list, cells, ColumnWidth);
}

} // namespace

// Tag 3 shows "icon_tag_3.png"; zero and below hide the sprite.
void MainUtil::showTag(qel::QELReader* row, int tag) {
    row->setNodeVisiable("tag", tag > 0);
    if (tag > 0) row->setSpriteFrameName("tag", "icon_tag_" + std::to_string(tag) + ".png");
}

bool MainUtil::isRedPacket(int id) { return id >= -399 && id <= -300; }

// 7 gives "anim7_01.png", -112 gives "exp12_01.png", and every red packet "redpack1_01.png".
std::string MainUtil::getAnimFrame0(int id) {
    const AnimationKind kind = animationKind(id);
    return std::string(kind.name) + std::to_string(kind.number) + "_01.png";
}

// 7 gives "anim/anim7.qel", -112 gives "anim/exp-112.qel", and every red packet
// "anim/redpack-301.qel".
std::string MainUtil::getAnimUrl(int id) {
    const AnimationKind kind = animationKind(id);
    return std::string("anim/") + kind.name + std::to_string(kind.layoutId) + ".qel";
}

void MainUtil::playFrameAnimation(engine::Sprite* sprite, int id) {
    if (!sprite) return;
    constexpr int tag = 7301;
    sprite->setVisible(true);
    sprite->stopActionByTag(tag); // a new emote takes the place of the last one
    // Has to be read before the first frame is looked up below, because the frame comes with the
    // animation's sheet.
    auto* animation = qel::QELReader::create()->read<qel::QELAnimation>(getAnimUrl(id));
    engine::Action* action = animation ? animation->createActions() : nullptr;
    // The animation brings its sheet. Whoever scales the sprite now does so by the first picture.
    if (engine::SpriteFrame* frame = engine::spriteFrames().find(getAnimFrame0(id))) sprite->setSpriteFrame(frame);
    // Without an action the sprite stands still, on the first frame if that was found.
    if (!action) return;
    action->setTag(tag);
    sprite->runAction(action);
}

// Asks the hall for the items of this type, drops those that cannot be shown and fills the list
// with the rest. `type` is the end of the address, and "game" also chooses the look of the
// buttons.
void MainUtil::showPropertyList(const std::string& type, engine::ListView* list, qel::Owner owner, Spend spend) {
    const auto show = [type, list, spend = std::move(spend)](const rapidjson::Document& reply) {
        // Any other reply leaves the list untouched.
        if (!reply.IsArray()) return;
        std::vector<GameProperty> properties;
        for (const rapidjson::Value& element : reply.GetArray()) {
            GameProperty property{JsonUtil::getInt(element, game2::Id), JsonUtil::getInt(element, game2::Tag),
                                  JsonUtil::getInt(element, game2::property::Quantity),
                                  JsonUtil::getString(element, game2::Icon),
                                  JsonUtil::getInt(element, game2::property::Price)};
            // Items that this version has no animation for are left out.
            if (qel::QELReader::create()->read(nullptr, getAnimUrl(property.animation())))
                properties.push_back(std::move(property));
        }
        fillList(list, properties, type == "game", spend);
    };
    ui::load(list, {.url = "/rest/game2/properties/" + type, .onAnswered = show, .owner = owner});
}
