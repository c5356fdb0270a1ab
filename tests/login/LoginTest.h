// The first screens, from the launch to the lobby's door. What would open the lobby is written down.
#pragma once

#include "engine/store/Settings.h"
#include "engine/ui/TextInput.h"
#include "session/services/GameServices.h"
#include "support/ScreenTest.h"

class LoginTest : public ScreenTest {
protected:
    void SetUp() override {
        openWindow();
        config("HOST", server.url());
        config("HOST_DL", server.url());
        config("APPID", "3");
        config("LOGIN_TYPE", "guest;mobile;account");
        config("LOGIN_AUTO", "true");
        // Tests that share a process share what it remembers.
        director()->httpStatusHandlers.clear();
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

    static void config(const std::string& key, const std::string& value) {
        bus()->invoke("config", "set " + key + " " + value);
    }

    void type(const std::string& field, const std::string& text) {
        tap(field);
        while (!find<engine::TextInputWidget>(field)->text().empty())
            engine::input().keyPressed(engine::KeyCode::Backspace);
        engine::input().textEntered(text);
    }

    void press(engine::KeyCode key) {
        engine::input().keyPressed(key);
        engine::input().keyReleased(key);
        frame();
    }

    // From here on a player who has signed in waits for a hall that cannot be loaded.
    void breakHall() {
        server.answer("/rest/game2/data", [](const hall::Request&) { return hall::Reply{.status = 500}; });
        bus()->addHandler("user", [](const std::string& argument) {
            if (argument == "logined") services.onLoginSuccess();
            return std::string();
        });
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
    // The files that the program has written and that hold this text as it is.
    std::vector<std::string> filesWith(const std::string& text) const {
        std::vector<std::string> found;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(folder()))
            if (entry.is_regular_file() && engine::files().readText(entry.path().string()).find(text) != text.npos)
                found.push_back(entry.path().filename().string());
        return found;
    }

    std::vector<std::string> userCommands;

private:
    inline static GameServices services;
};
