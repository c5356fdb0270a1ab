/*
 * Walks through the screens by itself, touching nodes by name, and saves numbered pictures on the
 * way. run() goes through the table of steps; take() touches, waits until the expected node is
 * visible, lets the screen settle and saves. The walk drives the director's frames itself and ends
 * at the first step that fails, since later steps start from the screen it should have reached.
 */
#include "desktop/Walk.h"

#include "engine/core/Loop.h"
#include "engine/draw/Canvas.h"
#include "engine/scene/Director.h"
#include "engine/scene/Input.h"
#include "engine/scene/Scene.h"

#include <chrono>
#include <cstdio>
#include <filesystem>

using namespace engine;

// What is touched, the node that shows that the next screen is there, and the picture's name.
struct Walk::Step {
    const char* touch; // a node's name; BackKey; null: nothing, the screen comes by itself
    const char* shows;
    const char* picture; // null: none
};

namespace {

constexpr char BackKey[] = "back";

// Measured in the director's time, not by the clock as in waitFor().
void frames(double seconds) {
    for (double end = director().time() + seconds; director().time() < end;)
        director().step(1 / 60.f, false);
}

// Depth first, and the first match wins. A hidden node hides all below it, so a screen that is
// there but not shown does not count.
Node* findVisible(Node* node, std::string_view name) {
    if (!node || !node->isVisible()) return nullptr;
    if (node->name() == name) return node;
    for (const Ref<Node>& child : node->children())
        if (Node* found = findVisible(child, name)) return found;
    return nullptr;
}

bool touch(const char* name) {
    // Compares addresses, not letters: steps have to use the constant BackKey itself, and a "back"
    // written out would be looked up as a node's name.
    if (name == BackKey) {
        input().keyPressed(KeyCode::Back);
        input().keyReleased(KeyCode::Back);
        return true;
    }
    const Node* node = findVisible(director().runningScene(), name);
    if (!node) return false;
    const Vec2 place = node->toWorldSpace(Vec2(node->contentSize()) / 2);
    input().touchBegan(0, place);
    // Frames pass between press and release, so the scene runs while the finger is down.
    frames(0.1);
    input().touchEnded(0, place);
    return true;
}

} // namespace

// The order matters: each step touches something on the screen that the one before has left open.
// Steps with BackKey lead back and mostly take no picture, so a new branch also needs its way
// back.
const Walk::Step Walk::steps[] = {
    {nullptr, "msg", "loading"},
    {nullptr, "btnPos0", "login"},
    {"btnPos1", "zonecode", "login-phone"},
    {BackKey, "btnPos0", nullptr}, // the keypad
    {BackKey, "btnPos0", nullptr}, // the form
    {"btnPos2", "usernameTF", "login-account"},
    {"register", "registerBegin", "register"},
    {BackKey, "usernameTF", nullptr},
    {BackKey, "btnPos0", nullptr},
    {"btnPos0", "close", "notice"},
    {"close", "settingBtn", "lobby"},
    {"roomBtn", "room_menu_create.png", "rooms"},
    {"quick", "btn_game_type_21.png", "room-in-one-tap"},
    {BackKey, "room_menu_create.png", nullptr},
    {"room_menu_join.png", "numBtn", "room-number"},
    {BackKey, "room_menu_create.png", nullptr},
    {"room_menu_list.png", "node_waiting_datanone", "no-rooms"},
    {BackKey, "room_menu_create.png", nullptr},
    {"room_menu_create.png", "input", "room-form"},
    {"create", "ok", "room-question"},
    {BackKey, "input", nullptr}, // the question
    {BackKey, "room_menu_create.png", nullptr},
    {BackKey, "settingBtn", nullptr},
    {"settingBtn", "music_value", "settings"},
    {BackKey, "settingBtn", nullptr},
    {"exitButton", "ok", "sign-out"},
};

bool Walk::run() {
    std::filesystem::create_directories(folder_);
    for (const Step& step : steps)
        if (!take(step)) return false;
    return true;
}

bool Walk::take(const Step& step) {
    // The node has to be visible already: touch() does not wait for it, as the step before has
    // waited for its own.
    if (step.touch && !touch(step.touch)) {
        std::fprintf(stderr, "There is no %s to touch before %s\n", step.touch, step.shows);
        return false;
    }
    if (!waitFor(step.shows)) {
        std::fprintf(stderr, "%s did not come\n", step.shows);
        return false;
    }
    frames(1); // what appears in turn stands by then
    return !step.picture || save(step.picture);
}

// The hall answers in its own time: frames go on meanwhile, slowly enough for it.
bool Walk::waitFor(const char* node) {
    // Thirty seconds by the steady clock, however fast the frames go. The node is looked for
    // before the first frame, so one that is already visible is found at once.
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(30);
    while (!findVisible(director().runningScene(), node)) {
        if (std::chrono::steady_clock::now() > end || director().isEnded()) return false;
        waitForPosted(0.002);
        director().step(1 / 60.f, false);
    }
    return true;
}

bool Walk::save(const char* name) {
    // Counts pictures, not steps: the third one, of the phone login, becomes "/03-login-phone.png"
    // in the folder. The leading zero keeps files sorted by name up to 99.
    const std::string number = std::to_string(++pictures_);
    const std::string path = folder_ + (number.size() < 2 ? "/0" : "/") + number + "-" + name + ".png";
    // One more frame right before the pixels are read, this time without the `false` that the
    // other frames pass.
    director().step(1 / 60.f);
    if (!canvas().readPixels().save(path)) return false;
    std::printf("%s\n", path.c_str());
    return true;
}
