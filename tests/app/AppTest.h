// The application as it runs once it was launched, with a hall of its own and a user who is signed in.
#pragma once

#include "app/GameApplication.h"
#include "support/HallTest.h"

class AppTest : public HallTest {
protected:
    AppTest() {
        for (const char* scene : {"loading", "main", "login", "zone"})
            addLayout(scene, "<Scene name='" + std::string(scene) + "'/>");
        for (const char* popup :
             {"charge", "activity", "social", "socialsharelist", "socialfriendlist", "socialsharecreate",
              "zonematchresult", "invitetype", "notification", "charge_qrcode", "browser", "waiting_global"})
            addLayout(popup, "<Node name='" + std::string(popup) + "'/>");
        bus()->removeFunction("push_callback");
    }
    ~AppTest() override { engine::scheduler().unscheduleAll(static_cast<GameServices*>(application())); }

    void launch() {
        startUp({.game = server.url()});
        bus()->removeFunction("game_ddz"); // these tests stay in the hall: no table opens
        ASSERT_TRUE(engine::Application::instance()->onLaunch());
        frame();
    }
    static GameApplication* application() { return GameApplication::getInstance(); }
    static std::string scene() { return engine::director().runningScene()->name(); }
    static std::string config(const std::string& key) { return bus()->invoke("config", "get " + key); }
};
