// The program as a player meets it, from the first start to the second.
#include "desktop/walk/Walk.h"
#include "Program.h"

class WalkTest : public ProgramTest, public testing::WithParamInterface<engine::Size> {};

TEST_P(WalkTest, AGuestSeesEveryScreenAndIsKnownTheNextTime) {
    openCanvas(GetParam());
    ASSERT_TRUE(server.start());
    launch();
    ASSERT_TRUE(Walk(server, (folder() / "pictures").string()).run());
    EXPECT_THAT(server.complaints(), testing::IsEmpty());

    // Copied as a number before the purge below, which drops the manager it is read from.
    const int guest = UserManager::getInstance()->user.id;
    engine::director().reset();
    UserManager::purgeDataManager();
    launch();
    // The hall server has kept running since the first launch, so it can recognise the guest. That
    // takes some frames, hence the waiting.
    EXPECT_TRUE(frameUntil([&] { return UserManager::getInstance()->user.id == guest; }));
}

INSTANTIATE_TEST_SUITE_P(Phones, WalkTest, testing::Values(engine::Size{1334, 750}, engine::Size{2340, 1080}),
                         [](const auto& info) { return "Of" + std::to_string(int(info.param.width)) + "Pixels"; });
