// The first screens as a player meets them: the real layouts, touched at real places, and a hall that answers.
#pragma once

#include "engine/draw/Label.h"
#include "engine/draw/Texture.h"
#include "engine/scene/Input.h"
#include "engine/store/Settings.h"
#include "engine/ui/TextInput.h"
#include "framework/FunctionFactory.h"
#include "framework/QELDirector.h"
#include "hall/Server.h"
#include "session/UserManager.h"
#include "support/EngineTest.h"

#include <gmock/gmock.h>

class LoginTest : public EngineTest {
protected:
    LoginTest() {
        const auto program = std::filesystem::read_symlink("/proc/self/exe");
        engine::files().setRoot((program.parent_path().parent_path() / "resources").string());
        engine::files().setSearchPaths({"app_resources", "main_resources"});
    }

    void SetUp() override {
        // Nobody looks at the pixels, unless PICTURES names a folder for what the tests see.
        openCanvas(pictures() ? engine::Size{1334, 750} : engine::Size{16, 16});
        engine::screen().setFrameSize({1334, 750});
        director()->loadResource("main", "layout/resource.qel");
        ASSERT_TRUE(hall.start());
        config("HOST", hall.url());
        config("HOST_DL", hall.url());
        config("APPID", "3");
        config("LOGIN_TYPE", "guest;mobile;account");
        config("LOGIN_AUTO", "true");
        director()->httpBaseUrl = hall.url();
        // Tests that share a process share what it remembers.
        session()->emptyUser();
        for (const char* key :
             {"last_login_type_0", "login_mobile_0", "login_phone_username_0", "login_phone_zonecode_0"})
            engine::settings().remove(key);
        // What the rest of the program answers to.
        bus()->addHandler("platform", [](const std::string& argument) { return "my " + argument; });
        bus()->addHandler("user", [this](const std::string& argument) {
            userCommands.push_back(argument);
            return std::string();
        });
    }

    static qel::QELDirector* director() { return qel::QELDirector::getInstance(); }
    static fn::FunctionFactory* bus() { return fn::FunctionFactory::getInstance(); }
    static UserManager* session() { return UserManager::getInstance(); }
    static std::string text(const std::string& key) { return director()->getResource("main", key); }
    static void config(const std::string& key, const std::string& value) {
        bus()->invoke("config", "set " + key + " " + value);
    }

    // --- What is on screen

    void show(const std::string& layout) {
        director()->replaceScene("layout/" + layout + ".qel");
        frame();
    }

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

    // --- What a player does

    void tap(const std::string& name) {
        const engine::Node* node = find(name);
        ASSERT_TRUE(node) << name;
        tap(node);
    }
    void tap(const engine::Node* node) {
        const engine::Vec2 point = node->toWorldSpace(engine::Vec2(node->contentSize()) * 0.5f);
        engine::input().touchBegan(0, point);
        frame();
        engine::input().touchEnded(0, point);
        frame();
    }
    void type(const std::string& field, const std::string& text) {
        tap(field);
        while (!find<engine::TextInputWidget>(field)->text().empty())
            engine::input().keyPressed(engine::KeyCode::Backspace);
        engine::input().textEntered(text);
    }

    bool awaitSignIn() {
        return frameUntil([&] { return !userCommands.empty(); }) && userCommands.back() == "logined";
    }
    // Posts are sent one after the other: once this one is answered, all that were asked for have been sent.
    bool awaitPosts() {
        bool answered = false;
        director()->httpPostGetJson("/rest/user2/logout", [&](int, auto&) { answered = true; });
        return frameUntil([&] { return answered; });
    }
    // A popup, or else the notice of the screen, says that text of the hall.
    bool awaitMessage(const std::string& key) {
        return frameUntil([&] { return textOf("msg") == text(key); });
    }
    // Time passes in larger steps than on a real screen.
    void wait(double seconds) {
        for (int i = 0; i < int(seconds * 10 + 0.5); ++i)
            frame(0.1f);
    }

    // The files that the program has written and that hold this text as it is.
    std::vector<std::string> filesWith(const std::string& text) const {
        std::vector<std::string> found;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(folder()))
            if (entry.is_regular_file() && engine::files().readText(entry.path().string()).find(text) != text.npos)
                found.push_back(entry.path().filename().string());
        return found;
    }

    static const char* pictures() { return std::getenv("PICTURES"); }
    void look(const std::string& name) {
        if (!pictures()) return;
        frame();
        engine::canvas().readPixels().save(std::string(pictures()) + "/" + name + ".png");
    }

    hall::Server hall;
    std::vector<std::string> userCommands;
};
