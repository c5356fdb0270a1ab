// A poker table as a player has it: opened by the launcher, the hall's real room at the other end of a WebSocket, and
// fingers that touch what is on the screen. The hall's clock moves with the client's frames.
#pragma once

#include "engine/ui/Button.h"
#include "hall/poker/Service.h"
#include "poker/kit/PokerCardManager.h"
#include "poker/kit/PokerPlayerManager.h"
#include "poker/table/PokerGameLauncher.h"
#include "poker/table/PokerTableController.h"
#include "support/ScreenTest.h"

class PokerTest : public ScreenTest {
public:
    static constexpr int ThreePlayers = 321; // zones, with two wildcards
    static constexpr int TwoPlayers = 331;
    static constexpr int FourPlayers = 341;
    static constexpr int FastGame = 351;

protected:
    PokerTest() {
        server.poker().holdClock();
        server.poker().seed(7);
    }

    void openTable(int zone, engine::Size pixels = {1334, 750}) {
        openWindow(pixels);
        signIn();
        loadGameData();
        launch(zone);
    }
    void launch(int zone) {
        PokerGameLauncher().invoke(std::to_string(zone) + " -1 " + session()->getZone(zone)->address);
        ASSERT_TRUE(playUntil([this] { return find("startBtn"); }));
    }

    // A frame here, and as much time there.
    void tick() {
        frame(1 / 60.f, ++ticks_ % drawnFrames_ == 0);
        server.poker().advance(1 / 60.);
    }
    bool playUntil(const std::function<bool()>& condition, double seconds = 600) {
        for (int i = 0; i < seconds * 60; ++i) {
            if (condition()) return true;
            tick();
        }
        return condition();
    }
    void pass(double seconds) {
        playUntil([] { return false; }, seconds);
    }

    static PokerTableController* table() {
        engine::Scene* scene = engine::director().runningScene();
        for (engine::Node* node = scene; node; node = node->children().empty() ? nullptr : node->children()[0].get())
            if (auto* controller = qel::findController<PokerTableController>(node)) return controller;
        return nullptr;
    }
    static engine::Node* actions() { return find("nodeActionTab"); }
    // A button of the turn, by the picture that it was made of.
    static engine::Node* button(const std::string& name) {
        engine::Node* panel = actions();
        engine::Node* node = panel ? panel->childByName(name) : nullptr;
        return node && node->isVisibleInTree() ? node : nullptr;
    }

    // Plays on as a person does who always takes the first hint.
    void act() {
        if (engine::Node* panel = actions(); !panel || panel->children().empty()) return;
        if (button("gameb_buchu") && !button("gameb_chupai")) return tap(button("gameb_buchu"));
        if (button("gameb_chupai")) {
            tap(button("gameb_tishi"));
            if (button("gameb_chupai")) tap(button("gameb_chupai"));
            return;
        }
        for (const auto& child : actions()->children())
            if (engine::as<engine::Button>(child.get())) return tap(child.get());
    }

    int drawnFrames_ = std::getenv("PICTURES") ? 20 : 1;

private:
    int ticks_ = 0;
};
