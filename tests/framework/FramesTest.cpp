// Frames that a layout brings for screens that come later.
#include "Screens.h"

#include "engine/draw/SpriteFrame.h"

// Follows sprite frames and their texture across changes of scene. An onEnter action loads them,
// three empty scenes leave them in place, and an onExit action drops them only when the scene that
// carries it is itself replaced, so one more empty scene has to follow.
TEST_F(Screens, FramesStayUntilAnActionRemovesThem) {
    openCanvas({16, 16});
    useResources();
    engine::files().setSearchPaths({"main_resources"});
    engine::spriteFrames().removeAll();
    const auto show = [this](const std::string& handler) {
        director()->replaceScene(layout("<Scene>" + handler + "</Scene>"));
        pass(2);
    };
    const auto isThere = [] { return engine::spriteFrames().find("wheel_face.png") != nullptr; };
    show("<EventHandler event='onEnter' action='addSpriteFramesWithFile' target='ui/wheel.plist'/>");
    for (int screen = 0; screen < 3; ++screen)
        show("");
    EXPECT_TRUE(isThere());
    EXPECT_TRUE(engine::textures().find("ui/wheel.png"));
    show("<EventHandler event='onExit' action='removeUnusedSpriteFrames'/>");
    show("");
    EXPECT_FALSE(isThere());
    EXPECT_FALSE(engine::textures().find("ui/wheel.png"));
}
