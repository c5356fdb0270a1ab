// The whole program: the client with what the desktop supplies, and a hall.
#pragma once

#include "app/GameApplication.h"
#include "desktop/DemoPayment.h"
#include "desktop/Phone.h"
#include "hall/Rehearsal.h"
#include "session/UserManager.h"
#include "support/EngineTest.h"

#include <gmock/gmock.h>

class ProgramTest : public EngineTest {
protected:
    ProgramTest() {
        useResources();
        useOwnPictures(); // some buttons save one
        UserManager::purgeDataManager();
    }

    void launch() {
        Phone::connect();
        DemoPayment::connect();
        startUp({.game = server.url(), .upload = server.url(), .download = server.url()});
        ASSERT_TRUE(engine::Application::instance()->onLaunch());
    }

    void frame(float seconds = 1 / 60.f, bool draws = true) override {
        server.letPass([=, this] { EngineTest::frame(seconds, draws); });
    }

    hall::Rehearsal server;
};
