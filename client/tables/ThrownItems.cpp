/*
 * Turns the code of a table message into a sprite that moves, plays and removes itself. The
 * hundreds of the negative code choose between emote, thrown thing and red packet, and the last
 * two digits choose the picture. showItem makes that choice, place puts the sprite on the layer,
 * and the branch for its kind adds movement and sound before leaveAfter sets its end. A packet for
 * the player also gets a button, through which open plays the opening and hands the command to
 * openGift. showAnimation uses the same helpers on a stage that it empties first.
 */
#include "tables/ThrownItems.h"

#include "engine/core/Log.h"
#include "engine/scene/Action.h"
#include "engine/ui/Button.h"
#include "framework/QELDirector.h"
#include "framework/QELVisibleRect.h"
#include "framework/animation/QELAnimation.h"
#include "framework/layout/QELReader.h"
#include "ui/MainUtil.h"

#include <algorithm>

using engine::Sprite;
using engine::Vec2;

namespace tables {

namespace {

constexpr int ItemZ = 10000;
// showItem gives this name to emotes, and removeEmotes finds them by it.
constexpr const char* Emote = "emote";
constexpr engine::Size ItemSize{130, 130};
constexpr const char* PacketFrame = "redpack1_01.png";
constexpr const char* PacketSound = "sound/mf_dianzan.mp3";

// What players throw at each other, by the number of its picture. A new thing is a new row.
struct Thing {
    int number;
    const char* sound;
    // The flight of one second is part of it: 2 leaves one second at the target, 3 leaves two, and
    // then the fade begins.
    float stay = 2; // seconds from the throw on
};
// The first row also serves numbers that are not listed, so it has to stay first.
constexpr Thing Things[] = {
    {1, "sound/mf_dianzan.mp3"},  {2, "sound/mf_xihongshi.mp3"}, {3, "sound/mf_meigui.mp3"},
    {4, "sound/mf_lengjing.mp3"}, {5, "sound/mf_love.mp3"},      {6, "sound/mf_flash.mp3", 3},
};

// One that the hall has and this game does not know yet sounds like a thumb up.
const Thing& thing(int number) {
    // Looks for the number itself, not for a position in the table. The result refers to a
    // constant that lives as long as the program, so throwAt may keep the reference until the
    // thing lands.
    const Thing* found = std::ranges::find(Things, number, &Thing::number);
    return found == std::end(Things) ? Things[0] : *found;
}

void sound(const char* file) { qel::QELDirector::getInstance()->playEffect(file); }

// "-203" is the third of its kind; the full hundreds are nothing.
int numberOf(int code) { return -(code % 100); }

// Runs beside the node's other actions. The fade takes another second, so a node given 4 is
// removed after 5.
void leaveAfter(engine::Node* node, float seconds) {
    node->runAction(engine::sequence({engine::wait(seconds), engine::fadeOut(1), engine::removeSelf()}));
}

Sprite* place(engine::Node* layer, Vec2 position, int code) {
    Sprite* sprite = Sprite::create();
    sprite->setPosition(position);
    sprite->setPassesOpacity(true);
    // Without a first frame the sprite still joins the layer, only with no picture yet.
    if (engine::SpriteFrame* first = engine::spriteFrames().find(MainUtil::getAnimFrame0(code)))
        sprite->setSpriteFrame(first);
    layer->addChild(sprite, ItemZ);
    return sprite;
}

void throwAt(Sprite* sprite, int code, Vec2 target) {
    // The remainder keeps its sign in C++: -203 % 100 is -3, which makes number 3.
    const Thing& thrown = thing(numberOf(code));
    sprite->scaleToSize(ItemSize);
    // Animation and sound wait for the landing, one second after the throw.
    sprite->runAction(engine::sequence({engine::moveTo(1, target), engine::call([sprite, code, &thrown] {
                                            MainUtil::playFrameAnimation(sprite, code);
                                            sound(thrown.sound);
                                        })}));
    leaveAfter(sprite, thrown.stay);
}

// --- Red packets

// The packet comes from another player: it may open a gift, and nothing else.
void openGift(const std::string& command) {
    constexpr std::string_view Action = "doAction:";
    // substr throws when it starts beyond the end. For a command as short as "do" the start is
    // therefore cut to 2, which gives an empty gift.
    const std::string_view gift = std::string_view(command).substr(std::min(Action.size(), command.size()));
    // "doAction:12" passes; "doAction:" has no digits and "doAction:1a" has a letter, so both are
    // only logged.
    const bool isGift = command.starts_with(Action) && !gift.empty() &&
                        std::all_of(gift.begin(), gift.end(), [](char digit) { return digit >= '0' && digit <= '9'; });
    if (isGift)
        fn::FunctionFactory::getInstance()->invoke(command, fn::Source::Player);
    else
        engine::log("a red packet holds no gift");
}

engine::FiniteAction* pulse(float small, float large, float seconds) {
    return engine::sequence({engine::scaleTo(seconds, small), engine::scaleTo(seconds, large)});
}

void open(Sprite* packet, const std::string& command) {
    // This ends the flight and the pulse, and also the timed removal from sendPacket. The sequence
    // below therefore has to end with a removal of its own.
    packet->stopAllActions();
    packet->removeAllChildren();
    auto* animation = qel::QELReader::create()->read<qel::QELAnimation>("anim/redpack_open.qel");
    packet->runAction(engine::sequence({animation ? animation->createActions() : nullptr, engine::call([command] {
                                            sound(PacketSound);
                                            openGift(command);
                                        }),
                                        engine::removeSelf()}));
    // Runs beside the opening: two pulses of 0.2 seconds each, ending at full size.
    packet->runAction(engine::repeat(pulse(0.8f, 1, 0.1f), 2));
}

// The taker can touch it, and a finger shows him so.
void offer(Sprite* packet, const std::string& command) {
    auto* button = engine::Button::create(PacketFrame, "", "", engine::PictureSource::Frame);
    button->setAnchorPoint({0, 0});
    // The frame gives the button its size. At opacity 0 it takes the touch without being seen over
    // the packet.
    button->setOpacity(0);
    button->setOnClick([packet, command](engine::Widget*) { open(packet, command); });
    packet->addChild(button);

    Sprite* finger = Sprite::createWithFrameName("icon_finger.png");
    finger->setAnchorPoint({0, 1});
    finger->setPosition(50, 55);
    finger->setVisible(false);
    finger->runAction(
        engine::repeatForever(engine::sequence({engine::moveTo(0.2f, {45, 60}), engine::moveTo(0.2f, {50, 55})})));
    // Runs together with the endless movement above. The finger appears after 1.5 seconds, when
    // the packet's flight of one second is over.
    finger->runAction(engine::sequence({engine::wait(1.5f), engine::show()}));
    packet->addChild(finger);
}

void sendPacket(Sprite* packet, const TableMessage& message, const Way& way) {
    packet->setScale(0.8f);
    if (way.isForMe) offer(packet, message.text);
    sound(PacketSound);
    // Without a taker the packet goes to a point 100 above the middle of the view.
    packet->runAction(engine::moveTo(1, way.to.value_or(qel::QELVisibleRect::center() + Vec2(0, 100))));
    packet->runAction(engine::repeatForever(pulse(0.8f, 0.95f, 0.2f)));
    // Who may open it has ten seconds to do so; for the others it fades after four.
    leaveAfter(packet, way.isForMe ? 10 : 4);
}

} // namespace

void showAnimation(engine::Node* stage, Vec2 position, int code) {
    sound("sound/exp.mp3");
    // Sound and clearing come before the check of the number, so a full hundred such as -100
    // empties the stage and shows nothing new.
    stage->removeAllChildren();
    if (numberOf(code) == 0) return;
    Sprite* sprite = place(stage, position, code);
    MainUtil::playFrameAnimation(sprite, code);
    leaveAfter(sprite, 4);
}

void showItem(engine::Node* layer, const TableMessage& message, const Way& way) {
    const int code = message.code;
    if (numberOf(code) == 0) return;
    // The order of the tests makes the ranges: above -200 an emote, -201 to -299 a thing, -301 to
    // -399 a packet. Full hundreds have left above, and anything below -400 shows nothing.
    if (code > -200) {
        Sprite* emote = place(layer, way.from, code);
        MainUtil::playFrameAnimation(emote, code);
        emote->setName(Emote);
        emote->scaleToSize(ItemSize);
        leaveAfter(emote, 3);
    } else if (code > -300) {
        // A thing with nobody to fly to is not shown at all.
        if (way.to) throwAt(place(layer, way.from, code), code, *way.to);
    } else if (code > -400) {
        sendPacket(place(layer, way.from, code), message, way);
    }
}

void removeEmotes(engine::Node* layer) {
    // childByName gives one child at a time, so this repeats until no emote is left.
    while (engine::Node* emote = layer->childByName(Emote))
        emote->removeFromParent();
}

} // namespace tables
