// The whole program: the client with what the desktop supplies, and a hall.
#pragma once

#include "app/GameApplication.h"
#include "desktop/DemoPayment.h"
#include "desktop/Phone.h"
#include "hall/Server.h"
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

    hall::Server server;
};
