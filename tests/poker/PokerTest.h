// A poker table as a player has it: opened by the launcher, the hall's real room at the other end of a WebSocket, and
// fingers that touch what is on the screen.
#pragma once

#include "engine/ui/Button.h"
#include "hall/poker/Service.h"
#include "poker/kit/PokerCardManager.h"
#include "poker/kit/PokerPlayerManager.h"
#include "poker/table/PokerGameLauncher.h"
#include "poker/table/PokerTableController.h"
#include "support/AtTable.h"

class PokerTest : public AtTable<hall::poker::Service> {
public:
    static constexpr int ThreePlayers = 321; // zones, with two wildcards
    static constexpr int TwoPlayers = 331;
    static constexpr int FourPlayers = 341;
    static constexpr int FastGame = 351;

protected:
    PokerTest()
        : AtTable(&hall::Server::poker) {}

    void openTable(int zone, engine::Size pixels = {1334, 750}) {
        openWindow(pixels);
        signIn();
        loadGameData();
        launch(zone);
    }
    void launch(int zone) {
        PokerGameLauncher().invoke(std::to_string(zone) + " -1 " + session()->getZone(zone)->address);
        ASSERT_TRUE(passHere([] { return find("startBtn"); }));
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
};
