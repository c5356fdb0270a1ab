/*
 * Plays the program from outside: it looks up nodes by name in the running scene, sends touches
 * and keys to their places and writes pictures of what is drawn. Walk time passes in step(), which
 * moves the scene and then the tables of both services by one frame; the other methods wait by
 * calling it until a condition holds or a time is over. What goes wrong is thrown and caught in
 * goOn(), so run() ends at the first part that cannot go on. Every touch() and pressBack() first
 * clears away news that may lie on top.
 */
#include "desktop/walk/Walk.h"

#include "desktop/Interruption.h"
#include "desktop/walk/Parts.h"
#include "engine/core/Loop.h"
#include "engine/draw/Canvas.h"
#include "engine/net/HttpClient.h"
#include "engine/scene/Director.h"
#include "engine/scene/Input.h"
#include "engine/scene/Scene.h"
#include "framework/QELVisibleRect.h"
#include "hall/Rehearsal.h"
#include "hall/landlord/Service.h"
#include "hall/poker/Service.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <filesystem>
#include <stdexcept>

using namespace engine;

namespace {

constexpr float Frame = 1 / 60.f;

// Not derived from std::runtime_error, so that goOn() can tell it from a screen that did not come.
struct Interrupted {};

// The visible node at the end of the path, after so many others that are skipped.
Node* findVisible(Node* node, std::string_view path, int& skipped) {
    // A hidden node hides all below it, so its children are not searched either.
    if (!node || !node->isVisible()) return nullptr;
    const std::size_t end = std::min(path.find('/'), path.size());
    const bool isHere = node->name() == path.substr(0, end);
    // The count goes down just at a full match, as the tests before it stop the evaluation. For
    // "btn#2" it starts at 1: the first match lowers it to 0 and the search goes on, the second is
    // returned.
    if (isHere && end == path.size() && skipped-- == 0) return node;
    if (isHere && end < path.size())
        for (const Ref<Node>& child : node->children())
            if (Node* found = findVisible(child, path.substr(end + 1), skipped)) return found;
    // The rest of a path may match at any depth, not just among direct children, and the whole
    // path is tried again further down.
    for (const Ref<Node>& child : node->children())
        if (Node* found = findVisible(child, path, skipped)) return found;
    return nullptr;
}

} // namespace

Walk::Walk(hall::Rehearsal& server, std::string folder)
    : server(server)
    , folder_(std::move(folder)) {
    // From here on the tables' time comes from step().
    server.landlord().holdClock();
    server.poker().holdClock();
}

bool Walk::run() {
    std::error_code error;
    std::filesystem::create_directories(folder_, error);
    if (error) {
        std::fprintf(stderr, "No pictures can be written to %s: %s\n", folder_.c_str(), error.message().c_str());
        return false;
    }
    const auto goThrough = [this] {
        for (const auto& part : walkParts)
            part(*this);
    };
    if (goOn(goThrough)) return true;
    // save() may throw as well, so it gets a goOn() of its own. After an interruption the next
    // step() would throw again at once.
    if (!interruption::hasCome()) goOn([this] { save("stuck"); }); // there
    return false;
}

bool Walk::goOn(const std::function<void()>& steps) {
    try {
        steps();
        return true;
    } catch (const std::runtime_error& error) {
        std::fprintf(stderr, "%s\n", error.what());
    } catch (Interrupted) {
        std::fprintf(stderr, "The walk was interrupted.\n");
    }
    return false;
}

void Walk::take(std::initializer_list<Step> steps) {
    for (const Step& step : steps) {
        if (step.touch == Back)
            pressBack();
        else if (step.touch) {
            const Node* node = find(step.touch);
            if (!node) throw std::runtime_error("There is no " + std::string(step.touch) + " to touch");
            touch(node);
        }
        // Asked before the first frame passes: a name that the old screen shows too would end the
        // wait at once. A step has to name something that only the next screen has.
        waitUntil(step.shows, [&] { return find(step.shows) != nullptr; });
        pass(1); // what appears in turn stands by then
        if (!step.picture) continue;
        // Both loops have a limit, so that a screen that keeps asking for more cannot hold the
        // walk. The second ends early when nothing is posted within 30 milliseconds.
        for (int most = 4; most > 0 && http().isWaiting(); --most)
            waitForAnswers(); // an answer may ask for a picture
        for (int most = 10; most > 0 && waitForPosted(0.03); --most)
            this->step(); // pictures are read beside the loop
        save(step.picture);
    }
}

Node* Walk::find(std::string_view path) {
    int skipped = 0;
    if (const std::size_t number = path.find('#'); number != path.npos) {
        // One digit is read, counted from 1: '2' - '1' skips one node.
        skipped = path[number + 1] - '1';
        path = path.substr(0, number);
    }
    return findVisible(director().runningScene(), path, skipped);
}

void Walk::touch(const Node* node) {
    waitUntil("an answer", [] { return !find("node_waiting_global"); }); // nothing can be touched before
    ignoreNews();
    // Worked out after the waits, as the node may have moved meanwhile. The caller's node must
    // live through them.
    const Vec2 middle = node->toWorldSpace(Vec2(node->contentSize()) / 2);
    slide(middle, middle);
}

// They may come at any moment, and lie over what is to be touched next. Those below a popup that has opened since are
// in nobody's way, and cannot be touched.
void Walk::ignoreNews() {
    const auto isOver = [](const Ref<Node>& node) { return node->name() == "news" || node->name() == "popup"; };
    for (int most = 10; most > 0; --most) {
        // A copy that holds references, since the frames passed below may change the scene's
        // children.
        const std::vector<Ref<Node>> shown = director().runningScene()->children();
        const auto top = std::find_if(shown.rbegin(), shown.rend(), isOver);
        if (top == shown.rend() || (*top)->name() != "news") return;
        pass(0.5); // until they rest
        const Node* ignore = (*top)->childByName("delete");
        if (!ignore) return;
        const Vec2 middle = ignore->toWorldSpace(Vec2(ignore->contentSize()) / 2);
        // Not touch(), which would call this method again.
        slide(middle, middle);
    }
}

// Even a tap lasts six frames, a tenth of a second, so the scene sees the finger down before it
// goes up.
void Walk::slide(Vec2 from, Vec2 to) {
    constexpr int Steps = 6;
    input().touchBegan(0, from);
    for (int i = 1; i <= Steps; ++i) {
        step();
        if (to != from) input().touchMoved(0, from + (to - from) * (float(i) / Steps));
    }
    input().touchEnded(0, to);
}

void Walk::reveal(const Node* node) {
    const Rect visible = qel::QELVisibleRect::getVisibleRect();
    for (int pull = 0; pull < 10; ++pull) {
        const Vec2 place = node->toWorldSpace(Vec2(node->contentSize()) / 2);
        // Where the node's middle lies across the visible width, 0 at the left edge and 1 at the
        // right. At 1.2 the finger pulls 250 units to the left; after ten pulls the method gives
        // up without a word.
        const float share = (place.x - visible.x) / visible.width;
        if (share > 0.3f && share < 0.85f) return;
        const Vec2 from(visible.x + visible.width / 2, place.y);
        const Vec2 way(share < 0.5f ? 250.f : -250.f, 0);
        input().touchBegan(0, from);
        for (int i = 1; i <= 10; ++i) {
            input().touchMoved(0, from + way * (float(i) / 10));
            step();
        }
        pass(0.3); // a finger that rests throws nothing
        input().touchEnded(0, from + way);
        pass(0.5);
    }
}

void Walk::pressBack() {
    ignoreNews();
    input().keyPressed(KeyCode::Back);
    input().keyReleased(KeyCode::Back);
}

void Walk::leaveTable() {
    take({{"quitBtn", "cellBtn"}, {Back, "settingBtn"}});
    waitForAnswers();
    pass(1.5);
    // Several popups may follow one another; each is saved and closed before the next is looked
    // for.
    while (find("popup")) {
        const Node* gift = find("onGainClicked");
        save(gift ? "daily-gift" : "new-level");
        gift ? touch(gift) : pressBack();
        waitForAnswers();
    }
}

// The limit is thirty seconds of real time, however much walk time the frames add up to. The
// condition is tested before each frame and may let frames pass itself.
void Walk::waitUntil(const std::string& what, const std::function<bool()>& isThere) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(30);
    for (int frame = 0; !isThere(); ++frame) {
        if (std::chrono::steady_clock::now() > end || director().isEnded())
            throw std::runtime_error(what + " did not come");
        if (frame % 8 == 0) waitForPosted(0.002); // what is drawn aside takes its own time
        step();
    }
}

void Walk::waitForAnswers() {
    waitUntil("an answer", [] { return !http().isWaiting(); });
    pass(1);
}

// Seconds of the director's clock, which may go by much faster than real ones.
void Walk::pass(double seconds) {
    for (double end = director().time() + seconds; director().time() < end;)
        step();
}

void Walk::save(const std::string& name) {
    const std::string number = std::to_string(++pictures_);
    const std::string path = folder_ + (number.size() < 2 ? "/0" : "/") + number + "-" + name + ".png";
    // Other frames are not drawn, so the canvas is current only after this one.
    step(true);
    if (!canvas().validate()) throw std::runtime_error(name + " does not look as it was drawn");
    if (!canvas().readPixels().save(path)) throw std::runtime_error(path + " cannot be written");
    std::printf("%s\n", path.c_str());
    std::fflush(stdout); // for whoever reads along
}

// Sixty calls make one second for the scene and for both services alike. The interruption is asked
// for first, so every wait can be broken off at its next frame.
void Walk::step(bool draws) {
    if (interruption::hasCome()) throw Interrupted();
    server.letPass([draws] { director().step(Frame, draws); });
    server.landlord().advance(Frame);
    server.poker().advance(Frame);
}
