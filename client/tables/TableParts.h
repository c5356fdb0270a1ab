// The pieces that every card table is put together from.
#pragma once

#include "engine/draw/Label.h"
#include "engine/draw/Sprite.h"
#include "engine/ui/Button.h"
#include "engine/ui/Menu.h"
#include "tables/WholePixels.h"

#include <cstdint>
#include <initializer_list>
#include <string>

namespace tables {

constexpr engine::Color3 Brown{135, 63, 15};
constexpr engine::Color3 DarkBrown{88, 23, 7};

// What the player is asked stands so far above the lower edge of the screen, clear of raised cards, and what he is told
// about it over that.
constexpr float OverTheHand = 294;
constexpr float OverTheAnswers = 352;
// From the middle of the only answer to the notice that says why there is no other.
constexpr float BesideTheAnswer = 176;
// Why the cards that he has raised are no play.
const char* nothingRaised();
constexpr const char* NoSuchPlay = "norules.png";
constexpr int FeesInPlay = 240; // the opacity of what a round costs, while it runs

engine::Sprite* picture(const std::string& frame, engine::Vec2 place);
// The same for what a look may do without: nobody is told that it is missing.
engine::Sprite* decoration(const std::string& frame, engine::Vec2 place);
// The name of a frame that only some looks have, or else of the one that takes its place.
std::string frameOr(const std::string& frame, const std::string& usual);
// What makes a play lies before what goes with it: the cards whose rank is there most often. But four of a rank beside
// two triples go with these, as two pairs.
int weightInPlay(const std::vector<int>& ranks, int rank);
// Before the lake cards lie on a tray, which shows so much of itself around them.
engine::NineSliceSprite* tray(const engine::Rect& cards, float margin);
// What lies behind the table: the lake, or what the player has chosen.
engine::Sprite* background();
// The table itself, which the players sit behind, with its name on it. It takes so much of the screen's height; 0: the
// lower two thirds.
engine::Sprite* felt(float height = 0);
constexpr const char* FeltTitle = "title";
// In the table's font, centred, with its first line at the top of the box.
engine::Label* text(const std::string& text, float size, engine::Color3 color, engine::Vec2 place,
                    engine::Size box = {});
// A player's title or name, on its plate.
engine::Label* plateText(const std::string& words, float size, engine::Vec2 place);
// Numbers cut from one picture. Never null: without the picture it is an empty label.
engine::Label* number(const std::string& file, int width, int height, char32_t first, const std::string& text);
// A golden rim around cards that matter, and one with a seal around those that have ended a round.
engine::NineSliceSprite* rim(const engine::Rect& cards);
engine::NineSliceSprite* sealed(const engine::Rect& cards);
// On a long screen the table hides more of those who sit at its sides: so much higher they sit there.
float riseOfSides();
// By how much the screen is higher than the design, as a tablet's: there the table grows.
float growth();
constexpr engine::Color3 Beaten{230, 228, 221}; // tints plays under a higher one, and cards left at the end
// How many cards another player still holds, on a plate. It turns red and beats when he is about to end the round.
constexpr int FewCards = 2;
void showCardsLeft(engine::Label* label, int count, bool isNearTheEnd);
// What a round has brought a seat, "+1,200" in gold, or cost it, "-300" in grey, as is "0". Never null.
engine::Label* changeLabel(std::int64_t coins);
constexpr float OthersAmount = 0.75f; // its scale beside another player
// "name.png", "name_hover.png" while it is pressed, and "name_disable.png" where there is one.
engine::MenuItemSprite* button(const std::string& name, engine::Vec2 place, engine::MenuItem::Handler handler);
// A button of the turn with words on it.
engine::MenuItemSprite* button(const std::string& name, const std::string& caption, engine::Vec2 place,
                               engine::MenuItem::Handler handler);
// The same for buttons, which have several frames: "name" stands for all of them.
std::string buttonOr(const std::string& name, const std::string& usual);
// The button for an answer: "no" has a colour of its own.
std::string answerButton(bool isYes);
// The same as a widget, for layers without a menu.
engine::Button* touchButton(const std::string& name, engine::Vec2 place, std::function<void()> onClick);

// Removes the first child of each tag that is a T.
template <class T = engine::Node>
void remove(const engine::Node* parent, std::initializer_list<int> tags) {
    for (int tag : tags)
        if (engine::Node* child = parent ? parent->childByTag<T>(tag) : nullptr) child->removeFromParent();
}
// Shows or hides the children of these tags that are there.
void setVisible(const engine::Node* parent, std::initializer_list<int> tags, bool visible);

// For a turn in which nothing beats: it passes after a moment, unless the player does so first. The timer belongs to
// the button, and ends with the turn.
void passSoon(engine::Node* button, std::function<void()> pass);

// Such a button appears where the player has just tapped another, perhaps twice: at first it takes no taps.
void restAtFirst(engine::Widget* button);

void sound(const char* file);
// What a button does, and its click.
template <typename Act>
auto withClick(Act act) {
    return [act = std::move(act)](auto* button) {
        sound("sound/SpecOk.mp3");
        act(button);
    };
}

} // namespace tables
