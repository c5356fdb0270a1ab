// The popups as a player meets them: their real layouts over the hall's evening lake, touched by a finger.
#pragma once

#include "app/GameApplication.h"
#include "engine/draw/Label.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/Input.h"
#include "engine/ui/Widget.h"
#include "framework/QELController.h"
#include "framework/QELDirector.h"
#include "session/UserManager.h"
#include "support/EngineTest.h"
#include "ui/Texts.h"

class PopupTest : public EngineTest {
protected:
    // With PICTURES set to a folder, look() leaves there what the test sees; else a quarter of the pixels will do.
    void SetUp() override { open(std::getenv("PICTURES") ? engine::Size{1334, 750} : engine::Size{334, 188}); }
    void TearDown() override {
        EngineTest::TearDown();
        UserManager::purgeDataManager();
    }

    void open(engine::Size pixels) {
        openCanvas(pixels);
        GameApplication::fitDesign();
        useResources();
        engine::files().setSearchPaths({"app_resources", "main_resources"});
        director()->loadResource("main", "layout/resource.qel");
        scene = runScene();
        auto* lake = engine::Sprite::create("bg/main.png");
        lake->setPosition(engine::Vec2(scene->contentSize()) / 2);
        scene->addChild(lake);
    }
    void look(const std::string& name) {
        frame();
        if (const char* folder = std::getenv("PICTURES"))
            engine::canvas().readPixels().save(std::string(folder) + "/" + name + ".png");
    }

    static qel::QELDirector* director() { return qel::QELDirector::getInstance(); }
    static std::string text(const std::string& key) { return ui::text(key); }

    // The popup that was opened last, and what it holds.
    engine::Node* popup() const { return scene->children().back(); }
    template <class T = engine::Node>
    T* find(const std::string& name) const {
        return engine::as<T>(find(popup(), name));
    }
    std::string textOf(const std::string& label) const {
        auto* found = find<engine::Label>(label);
        return found ? found->text() : "no label " + label;
    }

    // What a node covers of the window.
    static engine::Rect placeOf(const engine::Node* node) {
        const engine::Vec2 corner = node->toWorldSpace({});
        const engine::Vec2 size = node->toWorldSpace(engine::Vec2(node->contentSize())) - corner;
        return {corner.x, corner.y, size.x, size.y};
    }
    engine::Rect placeOf(const std::string& name) const {
        const engine::Node* node = find(name);
        return node ? placeOf(node) : engine::Rect();
    }

    // A finger on the middle of a node.
    static void tap(const engine::Node* node) {
        ASSERT_TRUE(node);
        tap(node->toWorldSpace(engine::Vec2(node->contentSize()) / 2));
    }
    static void tap(engine::Vec2 point) {
        engine::input().touchBegan(1, point);
        engine::input().touchEnded(1, point);
    }

    engine::Scene* scene = nullptr;

private:
    static engine::Node* find(engine::Node* node, const std::string& name) {
        if (node->name() == name) return node;
        for (const engine::Ref<engine::Node>& child : node->children())
            if (engine::Node* found = find(child, name)) return found;
        return nullptr;
    }
};
