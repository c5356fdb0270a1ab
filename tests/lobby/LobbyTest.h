// The lobby as a player meets it: the real layouts, touched at real places, and a hall that answers.
#pragma once

#include "engine/draw/Label.h"
#include "engine/draw/Texture.h"
#include "engine/scene/Input.h"
#include "framework/FunctionFactory.h"
#include "framework/JsonUtil.h"
#include "framework/QELController.h"
#include "hall/Server.h"
#include "session/UserManager.h"
#include "support/EngineTest.h"

#include <gmock/gmock.h>

#include <fstream>

class LobbyTest : public EngineTest {
protected:
    LobbyTest() {
        const auto program = std::filesystem::read_symlink("/proc/self/exe");
        engine::files().setRoot((program.parent_path().parent_path() / "resources").string());
        std::filesystem::create_directories(folder() / "layout");
        engine::files().setSearchPaths({folder().string(), "app_resources", "main_resources"});
        director()->loadResource("main", "layout/resource.qel");
        EXPECT_TRUE(hall.start());
        director()->httpBaseUrl = hall.url();
        director()->clearHttpCache();
        session()->emptyUser();
        session()->dataDay = -1;
        // The rest of the program: whatever the lobby asks of it is written down.
        for (const char* name : {"show", "showZones", "showMarket", "showChat", "replaceScene", "doActivity", "user"})
            bus()->addHandler(name, [this, name](const std::string& argument) {
                calls.push_back(std::string(name) + ":" + argument);
                return std::string();
            });
    }

    static qel::QELDirector* director() { return qel::QELDirector::getInstance(); }
    static fn::FunctionFactory* bus() { return fn::FunctionFactory::getInstance(); }
    static UserManager* session() { return UserManager::getInstance(); }

    // A window of that many pixels, which shows the design as on a phone.
    void openWindow(engine::Size pixels) {
        // Nobody looks at the pixels, unless PICTURES names a folder for what the tests see.
        openCanvas(std::getenv("PICTURES") ? pixels : engine::Size{16, 16});
        engine::screen().setFrameSize(pixels);
        const bool isWide = pixels.width / pixels.height > 1.8f;
        engine::screen().setDesignResolution({1334, 750}, isWide ? engine::ResolutionPolicy::FixedHeight
                                                                 : engine::ResolutionPolicy::FixedWidth);
    }

    // --- What the hall knows

    // A player nobody has seen before; `more` adds to the record: R"("U": 500, "T": {"g": 1})".
    static void signIn(const std::string& more = R"("U": 5000)") {
        static int lastId = 100300;
        session()->readUser(
            JsonUtil::getDocument("{" + more + R"(, "P": 3, "C": "s", "b": )" + std::to_string(++lastId) + "}"));
    }
    // The game data of today. It is there when the lobby opens.
    void offer(const std::string& data) {
        hall.answer("/rest/game2/dailydata", [data](const hall::Request&) { return hall::Reply{200, data}; });
        session()->dataDay = -1;
        session()->loadDailyData("/rest/game2/dailydata", {}, [] {});
        EXPECT_TRUE(frameUntil([] { return !session()->isNextDay(); }));
    }
    void offerActivities(const std::string& activities) {
        hall.answer("/rest/game2/activities", [activities](const hall::Request&) {
            return hall::Reply{200, activities};
        });
    }

    // --- What is on screen

    void openLobby() {
        director()->replaceScene("layout/main.qel");
        pass(0.9); // the tiles have come forward
    }
    // A screen that the lobby leads to, for tests that only ask whether it was opened.
    void standIn(const std::string& screen) {
        std::ofstream(folder() / "layout" / (screen + ".qel")) << "<Node name=\"to " << screen << "\"/>";
    }
    static bool isOpen(const std::string& screen) { return find("to " + screen) != nullptr; }
    static void close(const std::string& screen) { find("to " + screen)->removeFromParent(); }
    static engine::Node* findBelow(engine::Node* node, const std::string& name) {
        if (!node || node->name() == name) return node;
        for (auto child = node->children().rbegin(); child != node->children().rend(); ++child)
            if (engine::Node* found = findBelow(*child, name)) return found;
        return nullptr;
    }
    // The topmost node of that name, or null.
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

    // --- What a player does

    static engine::Vec2 middleOf(const engine::Node* node) {
        return node->toWorldSpace(engine::Vec2(node->contentSize()) * 0.5f);
    }
    void tap(const engine::Node* node) {
        ASSERT_TRUE(node);
        const engine::Vec2 point = middleOf(node);
        engine::input().touchBegan(0, point);
        frame();
        engine::input().touchEnded(0, point);
        frame();
    }
    void tap(const std::string& name) {
        ASSERT_TRUE(isShown(name)) << name;
        tap(find(name));
    }
    void drag(engine::Vec2 from, engine::Vec2 way) {
        engine::input().touchBegan(0, from);
        for (int step = 1; step <= 10; ++step) {
            frame();
            engine::input().touchMoved(0, from + way * (float(step) / 10));
        }
        pass(0.3); // the finger rests: nothing glides on
        engine::input().touchEnded(0, from + way);
        frame();
    }

    static void look(const std::string& name) {
        if (const char* folder = std::getenv("PICTURES"))
            engine::canvas().readPixels().save(std::string(folder) + "/" + name + ".png");
    }

    hall::Server hall;
    std::vector<std::string> calls; // "showZones:1"
};
