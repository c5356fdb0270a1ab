// The program as a player meets it, from the first start to the second.
#include "desktop/walk/Walk.h"
#include "app/GameApplication.h"
#include "desktop/Phone.h"
#include "hall/Server.h"
#include "session/UserManager.h"
#include "support/EngineTest.h"

#include <gmock/gmock.h>

class WalkTest : public EngineTest, public testing::WithParamInterface<engine::Size> {
protected:
    WalkTest() {
        useResources();
        UserManager::purgeDataManager();
    }

    void launch() {
        Phone::connect();
        startUp({.game = server.url(), .upload = server.url(), .download = server.url()});
        ASSERT_TRUE(engine::Application::instance()->onLaunch());
    }

    hall::Server server;
};

TEST_P(WalkTest, AGuestSeesEveryScreenAndIsKnownTheNextTime) {
    openCanvas(GetParam());
    ASSERT_TRUE(server.start());
    launch();
    ASSERT_TRUE(Walk(server, (folder() / "pictures").string()).run());
    EXPECT_THAT(server.complaints(), testing::IsEmpty());

    const int guest = UserManager::getInstance()->user.id;
    engine::director().reset();
    UserManager::purgeDataManager();
    launch();
    EXPECT_TRUE(frameUntil([&] { return UserManager::getInstance()->user.id == guest; }));
}

INSTANTIATE_TEST_SUITE_P(Phones, WalkTest, testing::Values(engine::Size{1334, 750}, engine::Size{2340, 1080}),
                         [](const auto& info) { return "Of" + std::to_string(int(info.param.width)) + "Pixels"; });
