// The lobby, for users and days as a test makes them up. Whatever the lobby asks of the rest of the program is written
// down.
#pragma once

#include "engine/net/HttpClient.h"
#include "framework/JsonUtil.h"
#include "support/ScreenTest.h"

#include <fstream>

class LobbyTest : public ScreenTest {
protected:
    LobbyTest() {
        std::filesystem::create_directories(folder() / "layout");
        for (const char* name : {"show", "showZones", "showMarket", "showChat", "replaceScene", "doActivity", "user"})
            bus()->addHandler(name, [this, name](const std::string& argument) {
                calls.push_back(std::string(name) + ":" + argument);
                return std::string();
            });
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
        answer("/rest/game2/dailydata", data);
        session()->dataDay = -1;
        session()->loadDailyData("/rest/game2/dailydata", {}, [] {});
        EXPECT_TRUE(frameUntil([] { return !session()->isNextDay(); }));
    }
    void offerActivities(const std::string& activities) { answer("/rest/game2/activities", activities); }

    // --- What is on screen

    void showLobby() {
        show("main");
        pass(0.9); // the tiles have come forward
    }
    // A screen that the lobby leads to, for tests that only ask whether it was opened.
    void standIn(const std::string& screen) {
        std::ofstream(folder() / "layout" / (screen + ".qel")) << "<Node name=\"to " << screen << "\"/>";
    }
    static bool isOpen(const std::string& screen) { return find("to " + screen) != nullptr; }
    static void close(const std::string& screen) { find("to " + screen)->removeFromParent(); }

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

    std::vector<std::string> calls; // "showZones:1"
};
