#include "desktop/PlayerPlace.h"
#include "engine/store/Secrets.h"
#include "engine/store/Settings.h"
#include "support/EngineTest.h"

// Every open window has a player of its own, who is found again, and who plays alone is always the first.
TEST(PlayerPlaceTest, EachWindowHasAPlayerWhoIsFoundAgain) {
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / "cardhall-players-XXXXXX";
    std::string home = folder.string();
    ASSERT_TRUE(mkdtemp(home.data()));
    home += "/";
    const auto comeIn = [&](PlayerPlace& window) {
        window.take(home);
        return engine::secrets().get("name") + engine::settings().getString("name");
    };
    const auto callYourself = [](const char* name) {
        engine::secrets().set("name", name);
        engine::settings().setString("name", name);
    };

    PlayerPlace first, second, third;
    EXPECT_EQ(comeIn(first), "");
    callYourself("li");
    EXPECT_EQ(engine::files().writablePath(), home) << "where he always was";
    EXPECT_EQ(comeIn(second), "");
    callYourself("wang");
    EXPECT_EQ(comeIn(third), "");

    first.leave(); // his window has closed
    second.leave();
    PlayerPlace fourth, fifth;
    EXPECT_EQ(comeIn(fourth), "lili");
    EXPECT_EQ(comeIn(fifth), "wangwang");
    engine::files().setWritablePath(std::filesystem::temp_directory_path().string() + "/");
    std::filesystem::remove_all(home);
}
