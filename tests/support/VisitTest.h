// A guest in the lobby: the whole client with its commands, the hall behind it, and the tables at which he may sit
// down.
#pragma once

#include "app/Commands.h"
#include "app/GameApplication.h"
#include "engine/ui/ListView.h"
#include "hall/Routes.h"
#include "landlord/TableTest.h"

class VisitTest : public TableTest {
protected:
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
    void settle() {
        ASSERT_TRUE(frameUntil([] { return !engine::http().isWaiting(); }));
        pass(1.2);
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
};
