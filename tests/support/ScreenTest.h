// Screens as a player meets them: the real layouts, touched at real places, and a hall that answers.
//
// PICTURES names a folder for what the tests see. Without it nobody looks at the pixels, and a few of them do.
#pragma once

#include "app/Commands.h"
#include "app/GameApplication.h"
#include "engine/draw/Label.h"
#include "engine/scene/Input.h"
#include "engine/ui/ListView.h"
#include "support/ClientTest.h"
#include "ui/Texts.h"

class ScreenTest : public ClientTest {
protected:
    ScreenTest() {
        useResources();
        engine::files().setSearchPaths({folder().string(), "app_resources", "main_resources"});
        director()->loadResource("main", "layout/resource.qel");
    }

    // A window of that many pixels, which shows the design as on a phone.
    void openWindow(engine::Size pixels = {1334, 750}) {
        openCanvas(pictures() ? pixels : engine::Size{16, 16});
        engine::screen().setFrameSize(pixels);
        GameApplication::fitDesign();
    }
    void show(const std::string& layout) {
        director()->replaceScene("layout/" + layout + ".qel");
        frame();
    }
    // A guest in the lobby: the whole client with its commands, and the hall behind it.
    void openLobby(engine::Size pixels = {1334, 750}) {
        openWindow(pixels);
        startUp({.game = server.url()});
        registerCommands(*GameApplication::getInstance(), true);
        signIn();
        loadGameData();
        show("main");
        pass(1);
        tap("close"); // the notice of the day
        pass(1);
    }
    void look(const std::string& name) {
        if (!pictures()) return;
        frame();
        engine::canvas().readPixels().save(std::string(pictures()) + "/" + name + ".png");
    }

    // For as long as the condition needs. A table's clock that is held in the hall stands meanwhile.
    bool passHere(const std::function<bool()>& condition, double seconds = Patience) {
        const auto end = std::chrono::steady_clock::now() + std::chrono::duration<double>(seconds);
        while (!condition()) {
            if (std::chrono::steady_clock::now() > end) return false;
            frame();
            engine::waitForPosted(0.0005);
        }
        return true;
    }

    // Until everything is answered, and what came has come to rest.
    void settle() {
        do {
            waitForPictures();
            ClientTest::settle(1.2);
        } while (engine::isAnythingAside() || engine::waitForPosted(0));
    }
    // They take their own time, and none passes here meanwhile.
    void waitForPictures() {
        while (engine::isAnythingAside()) {
            engine::waitForPosted(0.01);
            frame(0, false);
        }
    }
    // In few frames: while nobody answers, or nothing is looked at.
    void passQuickly(double seconds) {
        for (int i = 0; i < int(seconds * 10 + 0.5); ++i)
            frame(0.1f);
    }

    // --- What is on screen

    static engine::Node* findBelow(engine::Node* node, const std::string& name) {
        if (!node || node->name() == name) return node;
        for (auto child = node->children().rbegin(); child != node->children().rend(); ++child)
            if (engine::Node* found = findBelow(*child, name)) return found;
        return nullptr;
    }
    // The topmost node of that name in the running scene, or null.
    template <class T = engine::Node>
    static T* find(const std::string& name) {
        return engine::as<T>(findBelow(engine::director().runningScene(), name));
    }
    static bool isShown(const std::string& name) {
        const engine::Node* node = find(name);
        return node && node->isVisibleInTree();
    }
    static std::string textOf(const std::string& label) {
        const auto* node = find<engine::Label>(label);
        return node ? node->text() : "(none)";
    }
    // The entry of the topmost list, and what a label of it says.
    static engine::Node* entry(std::size_t place) {
        auto* list = find<engine::ListView>("listView");
        return list ? list->item(place) : nullptr;
    }
    static std::string said(std::size_t place, const char* label) {
        const auto* node = engine::as<engine::Label>(findBelow(entry(place), label));
        return node ? node->text() : "(none)";
    }
    // What the hall calls it.
    static std::string text(const std::string& key) { return ui::text(key); }

    // --- What a player does

    static engine::Vec2 middleOf(const engine::Node* node) {
        return node->toWorldSpace(engine::Vec2(node->contentSize()) * 0.5f);
    }
    void tap(const engine::Node* node) {
        ASSERT_TRUE(node);
        const engine::Weak<engine::Node> target(const_cast<engine::Node*>(node));
        seeWhatCame();
        if (!target) return; // it went before the finger came
        const engine::Vec2 point = middleOf(node);
        if (engine::input().isTooNew(node, point)) frame(0.3f);
        if (!target) return;
        engine::input().touchBegan(0, point);
        frame();
        engine::input().touchEnded(0, point);
        frame();
    }
    void tap(const std::string& name) {
        ASSERT_TRUE(isShown(name)) << name;
        tap(find(name));
    }
    // Faster than any answer of the hall.
    void tapTwice(const engine::Node* node) {
        const engine::Weak<engine::Node> target(const_cast<engine::Node*>(node));
        server.visit([&](hall::Hall&) {
            tap(node);
            if (target) tap(node); // the first tap may have closed its page
        });
    }
    void tapTwice(const std::string& name) { tapTwice(find(name)); }

private:
    // A player sees a screen or a popup before he touches it.
    void seeWhatCame() {
        const auto top = [] {
            engine::Node* popup = find("popup");
            return popup ? popup : engine::director().runningScene();
        };
        if (top() != seen_.get()) frame(0.3f);
        seen_ = top();
    }
    engine::Weak<engine::Node> seen_;

    static const char* pictures() { return std::getenv("PICTURES"); }
};
