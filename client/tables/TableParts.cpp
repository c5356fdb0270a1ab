/*
 * Builds the sprites, labels and buttons that card tables share, sets them in place and hands them
 * back; adding them to a scene is left to the caller, and only inner pieces such as a seal, a
 * caption or a title are added here. What differs between looks is decided by asking whether a
 * frame or font file is there, so the frames have to be loaded before a piece is made. Nothing is
 * remembered between calls. Buttons get their handler through withClick, which plays the click
 * before the handler runs.
 */
#include "tables/TableParts.h"

#include "engine/device/Device.h"
#include "engine/scene/Action.h"
#include "engine/store/Files.h"
#include "framework/QELDirector.h"
#include "framework/QELVisibleRect.h"
#include "framework/layout/QELReader.h"
#include "tables/Plate.h"
#include "ui/MainUtil.h"

#include <algorithm>

using engine::Label;
using engine::Sprite;
using engine::Vec2;

namespace tables {

namespace {
constexpr float DesignHeight = 750;
}

Sprite* picture(const std::string& frame, Vec2 place) {
    Sprite* sprite = Sprite::createWithFrameName(frame);
    sprite->setPosition(place);
    return sprite;
}

Sprite* decoration(const std::string& frame, Vec2 place) {
    // Going through find() is what sets it apart from picture(), which asks for the frame by its
    // name.
    Sprite* sprite = Sprite::create(engine::spriteFrames().find(frame));
    sprite->setPosition(place);
    return sprite;
}

std::string frameOr(const std::string& frame, const std::string& usual) {
    return engine::spriteFrames().find(frame) ? frame : usual;
}

const char* nothingRaised() {
    // Both names are literals, so the pointer given back stays valid for as long as the program
    // runs.
    constexpr const char* OwnWords = "no_cards.png"; // that only some looks have
    return engine::spriteFrames().find(OwnWords) ? OwnWords : NoSuchPlay;
}

int weightInPlay(const std::vector<int>& ranks, int rank) {
    // Counts the cards of one rank, and serves below as a projection too.
    const auto alike = [&](int one) { return int(std::ranges::count(ranks, one)); };
    constexpr int Triples = 2 * 3;
    // This counts cards, not ranks: each card whose rank is there three times adds one, so two
    // triples make 6. In 5 5 5 6 6 6 9 9 9 9 the nines therefore weigh 2 and lie after the
    // triples. In 5 5 5 9 9 9 9 there are only 3 such cards, and the nines keep their 4.
    const bool hasTriples = std::ranges::count(ranks, 3, alike) >= Triples;
    return hasTriples && alike(rank) == 4 ? 2 : alike(rank);
}

namespace {

// The cards' rectangle is given by its lower left corner, in the coordinates of the node that the
// frame is added to. The margin counts on both sides: cards 100 wide with a margin of 2 get a
// frame of 104, around the same centre.
engine::NineSliceSprite* around(const char* frame, const engine::Rect& cards, float margin, engine::Rect middle = {}) {
    auto* sprite = engine::NineSliceSprite::create(engine::spriteFrames().find(frame), middle);
    sprite->setContentSize({cards.width + 2 * margin, cards.height + 2 * margin});
    sprite->setPosition(cards.x + cards.width / 2, cards.y + cards.height / 2);
    return sprite;
}

} // namespace

engine::NineSliceSprite* tray(const engine::Rect& cards, float margin) {
    return around("strip_dark.png", cards, margin);
}

engine::NineSliceSprite* rim(const engine::Rect& cards) {
    // Around what is smaller than its picture it leaves the middle out: squeezed, its lines would be thinner there.
    constexpr engine::Size Picture{151, 196};
    constexpr float Corner = 20;
    constexpr float Margin = 2;
    // Where the frame is shorter than its picture, the corners take half of it each and nothing is
    // left to squeeze. Cards 100 wide make a length of 104, so x is 52 and the middle of the
    // picture, 151 - 104 = 47 wide, gets no room. From 151 on the corners are 20 and the middle,
    // 111 wide, is stretched.
    const auto corner = [](float length, float whole) { return length < whole ? length / 2 : Corner; };
    const float x = corner(cards.width + 2 * Margin, Picture.width);
    const float y = corner(cards.height + 2 * Margin, Picture.height);
    return around("card_rim.png", cards, Margin, {x, y, Picture.width - 2 * x, Picture.height - 2 * y});
}

engine::NineSliceSprite* sealed(const engine::Rect& cards) {
    engine::NineSliceSprite* frame = rim(cards);
    const engine::Size size = frame->contentSize();
    // Measured from the upper right corner of the rim, whose size has the margins in it already:
    // around cards of 200 by 196 the rim is 204 by 200, and the seal's centre lies at 192, 179.
    frame->addChild(decoration("card_done.png", {size.width - 12, size.height - 21}));
    return frame;
}

// Half the growth is enough, as the place is that of the picture's centre: on a screen 900 high,
// 150 above the design, it moves up by 75.
Sprite* background() {
    Sprite* lake = Sprite::create("image/game_bg.jpg");
    MainUtil::setBackgroundImage(lake);
    // On a high screen it is the table that grows: the shore stays above it.
    lake->setPosition(qel::QELVisibleRect::center() + Vec2(0, growth() / 2));
    return lake;
}

namespace {

bool isLongScreen() {
    const auto [width, height] = qel::QELVisibleRect::getVisibleSize();
    // 1334 by 750 is 1.78 and not long; 1624 by 750 is 2.17 and long.
    return width / height > 1.8f;
}

} // namespace

// A screen lower than the design gives 0, never less, so callers may add it without asking.
float growth() { return std::max(0.f, qel::QELVisibleRect::getVisibleSize().height - DesignHeight); }

float riseOfSides() { return isLongScreen() ? 24 : 0; }

Sprite* felt(float height) {
    const engine::Size visible = qel::QELVisibleRect::getVisibleSize();
    Sprite* felt = picture("game_table_center_base.png", qel::QELVisibleRect::bottom());
    // The size before scaling. Children are placed in these units, whatever scale the felt gets
    // below.
    const engine::Size size = felt->contentSize();
    // It stands on the lower edge of the screen, so a greater height moves only its upper edge.
    felt->setAnchorPoint({0.5f, 0});
    if (height <= 0) height = visible.height * 2 / 3;
    // It is wider than a long or a high screen, so that its edge passes before those who sit at the sides.
    const bool isHigh = growth() > DesignHeight / 10;
    // Long is asked first: a screen of 1800 by 900 is both long and high, and takes 1.05.
    const float wider = isLongScreen() ? 1.05f : isHigh ? 1.015f : 1;
    felt->scaleToSize({visible.width * wider, height});
    Sprite* title = picture("game_table_center_title.png", {size.width / 2, size.height / 2 + 70});
    title->setScale(1 / felt->scaleX(), 1 / felt->scaleY()); // the letters keep their shape
    title->setOpacity(100);
    felt->addChild(title, 0, FeltTitle);
    // Short tips stand so far from the upper edge of the screen, below the hall's notices.
    constexpr float BelowTheNotices = 105;
    auto* tipPlace = engine::make<engine::Node>();
    // The felt's scale is divided out, so that the distance holds on the screen: at a height of
    // 750 the place is 645 above the lower edge, which is 516 in the felt's own units when its
    // scale is 1.25. This needs the felt to stand at the bottom and to be scaled already.
    tipPlace->setPosition(size.width / 2, (visible.height - BelowTheNotices) / felt->scaleY());
    tipPlace->setScale(0.76f); // where it covers no cards
    felt->addChild(tipPlace, 0, "tipPlace");
    return felt;
}

Label* text(const std::string& text, float size, engine::Color3 color, Vec2 place, engine::Size box) {
    Label* label = Label::create(text, qel::QELReader::getFontName(), size, box, engine::HorizontalAlign::Center);
    label->setColor(color);
    label->setPosition(place);
    return label;
}

Label* plateText(const std::string& words, float size, Vec2 place) {
    constexpr engine::Color3 Cream{255, 243, 218};
    Label* label = text(words, size, Cream, place);
    label->setFontName("arial bold");
    Plate::under(label, Plate::Lake);
    return label;
}

Label* number(const std::string& file, int width, int height, char32_t first, const std::string& text) {
    // `first` is the character in the first cell of the picture; the others follow in the order of
    // their codes, each in a cell of `width` by `height`.
    Label* label = Label::createWithCharacterMap(file, width, height, first, text);
    return label ? label : Label::create();
}

void showCardsLeft(Label* label, int count, bool isNearTheEnd) {
    constexpr float BeatSeconds = 0.4f;
    label->setText(std::to_string(count));
    label->setVisible(count > 0);
    Plate::under(label, isNearTheEnd ? Plate::Alarm : Plate::Cards);
    // A beat that still runs from an earlier call has to end first, or two would pull at the same
    // scale. It may end halfway, at 1.1 for instance, which is why the scale is set back too.
    label->stopAllActions();
    label->setScale(1);
    if (isNearTheEnd)
        label->runAction(engine::repeatForever(
            engine::sequence({engine::scaleTo(BeatSeconds, 1.2f), engine::scaleTo(BeatSeconds, 1)})));
}

namespace {

// In the fonts of a hall that has landlord tables only: pictures of the characters from "+" on.
Label* plainChange(std::int64_t coins) {
    // The font's cells are all 44 wide, so "+1,200" is drawn as "+1200".
    std::string text = MainUtil::formatChange(coins);
    std::erase(text, ','); // as wide as a digit there
    Label* label = number(coins > 0 ? "font/wintext.png" : "font/losetext.png", 44, 60, U'+', text);
    label->setAnchorPoint({0.5f, 0.5f});
    return label;
}

} // namespace

Label* changeLabel(std::int64_t coins) {
    constexpr const char* Won = "font/font_over_score.fnt";
    constexpr const char* Lost = "font/font_over_lost.fnt"; // where there is one
    // The first font decides for both: without it, losses too are drawn from the pictures.
    if (!engine::files().exists(Won)) return plainChange(coins);
    // Nothing won counts as a loss here. Where the grey font is missing, losses are written in the
    // other one.
    const bool isGrey = coins <= 0 && engine::files().exists(Lost);
    Label* label = Label::createWithBitmapFont(isGrey ? Lost : Won, MainUtil::formatChange(coins));
    return label ? label : Label::create();
}

engine::MenuItemSprite* button(const std::string& name, Vec2 place, engine::MenuItem::Handler handler) {
    // The disabled picture is the only one that may be missing; the other two are asked for
    // without a test.
    const std::string disabled = name + "_disable.png";
    auto* item = engine::MenuItemSprite::create(
        Sprite::createWithFrameName(name + ".png"), Sprite::createWithFrameName(name + "_hover.png"),
        engine::spriteFrames().find(disabled) ? Sprite::createWithFrameName(disabled) : nullptr,
        withClick(std::move(handler)));
    item->setPosition(place);
    return item;
}

engine::MenuItemSprite* button(const std::string& name, const std::string& caption, Vec2 place,
                               engine::MenuItem::Handler handler) {
    engine::MenuItemSprite* item = button(name, place, std::move(handler));
    // The caption is the full name of a frame, ending included, while `name` has none. It lies in
    // the middle of the button, above its pictures.
    item->addChild(picture(caption, Vec2(item->contentSize()) * 0.5f), 1);
    return item;
}

std::string buttonOr(const std::string& name, const std::string& usual) {
    // Only the plain picture is looked for. A look that has it needs the "_hover" one as well,
    // since the buttons ask for both.
    return engine::spriteFrames().find(name + ".png") ? name : usual;
}

std::string answerButton(bool isYes) {
    constexpr const char* Yes = "game_s_button";
    return isYes ? Yes : buttonOr("game_s_button_no", Yes);
}

engine::Button* touchButton(const std::string& name, Vec2 place, std::function<void()> onClick) {
    const std::string disabled = name + "_disable.png";
    auto* button =
        engine::Button::create(name + ".png", name + "_hover.png",
                               engine::spriteFrames().find(disabled) ? disabled : "", engine::PictureSource::Frame);
    button->setPosition(place);
    button->setOnClick(withClick([onClick = std::move(onClick)](engine::Widget*) { onClick(); }));
    return button;
}

void setVisible(const engine::Node* parent, std::initializer_list<int> tags, bool visible) {
    // A null parent and tags without a child are passed over, so callers need not know what a
    // table has.
    for (int tag : tags)
        if (engine::Node* child = parent ? parent->childByTag(tag) : nullptr) child->setVisible(visible);
}

void passSoon(engine::Node* button, std::function<void()> pass) {
    // The delay is a whole number of seconds, drawn anew for each turn.
    button->scheduleOnce(
        "pass", [pass = std::move(pass)](float) { pass(); }, float(engine::randomInt(1, 5)));
}

void restAtFirst(engine::Widget* button) {
    constexpr float Seconds = 1.5f;
    // The timer turns touches on again whatever has happened in between, so it decides over any
    // other change made in the first 1.5 seconds.
    button->setTouchEnabled(false);
    button->scheduleOnce(
        "rest", [button](float) { button->setTouchEnabled(true); }, Seconds);
}

void sound(const char* file) { qel::QELDirector::getInstance()->playEffect(file); }

} // namespace tables
