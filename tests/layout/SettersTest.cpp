/*
 * Checks the reader's shortcuts that find a node or controller by name and act on it: filling in
 * texts, delaying clicks, changing pictures and sending commands. Mostly a layout is read first,
 * then the shortcut is called on the same reader and the node is inspected. A name that is missing
 * or belongs to another kind of node must change nothing.
 */
#include "engine/ui/Text.h"
#include "engine/ui/Widget.h"
#include "framework/QELComponent.h"
#include "layout/LayoutTest.h"

#include <gmock/gmock.h>

using namespace engine;

TEST_F(LayoutTest, FillsInFormatsWithoutTrustingThem) {
    struct Case {
        const char* text;
        const char* argument;
        const char* expected;
    };
    // Only the first %s is filled in, and the argument goes in as it is, percent signs included.
    // %% becomes % when something is filled in; without a placeholder the text stays as it was.
    const Case cases[] = {
        {"%s coins", "12", "12 coins"},
        {"12 coins", "5", "12 coins"},
        {"100%% of %s", "%s%n", "100% of %s%n"},
        {"%s and %s, %d, 5%", "a", "a and %s, %d, 5%"},
        {"100%%", "a", "100%%"},
    };
    read("<Node><Label name='label'/><Text name='text'/></Node>");
    for (const Case& c : cases) {
        // The node's present text is the pattern, and filling it in overwrites it, so each round
        // has to set it anew.
        reader->setLabelString("label", c.text);
        reader->find<Text>("text")->setText(c.text);
        EXPECT_EQ(reader->setLabelFormatString("label", c.argument)->text(), c.expected);
        EXPECT_EQ(reader->setTextFormatString("text", c.argument)->text(), c.expected);
    }
}

TEST_F(LayoutTest, SettersIgnoreWhatTheLayoutLacks) {
    read("<Node><Node name='node'/><Label name=''/><Text name=''/></Node>"); // "" names nothing
    for (const char* name : {"", "missing", "node"}) {
        EXPECT_EQ(reader->setLabelString(name, "x"), nullptr);
        EXPECT_EQ(reader->setTextFormatString(name, "x"), nullptr);
        EXPECT_EQ(reader->addClickEventListener(name, [] {}), nullptr);
        EXPECT_EQ(reader->setSpriteFrameName(name, "x"), nullptr);
        reader->setBtnEnableDelay(name, 1);
        reader->setSpriteURL(name, "/a.png", {10, 10}, {});
        reader->setImageViewURL(name, "/a.png", {10, 10}, {});
    }
    reader->setNodeVisiable("node", false);
    EXPECT_FALSE(reader->find("node")->isVisible());
}

TEST_F(LayoutTest, AClickDisablesTheButtonForAWhile) {
    show("<Node><Button name='b' width='50' height='50' positionX='100' positionY='100'/></Node>");
    auto* button = reader->find<Widget>("b");
    button->setSizeFollowsContent(false);
    int clicks = 0;
    reader->addClickDelayEventListener("b", 2, [&] { ++clicks; });
    const auto tap = [] {
        input().touchBegan(1, {100, 100});
        input().touchEnded(1, {100, 100});
    };
    tap();
    tap();
    EXPECT_EQ(clicks, 1);
    // 1.9 seconds are still within the delay of 2; another 0.2 makes 2.1 and ends it.
    pass(1.9);
    EXPECT_FALSE(button->isEnabled());
    pass(0.2);
    tap();
    EXPECT_EQ(clicks, 2);

    reader->setBtnEnableDelay("b", 0);
    EXPECT_FALSE(button->isEnabled());
    frame();
    EXPECT_TRUE(button->isEnabled());

    // The callback may take the button away.
    reader->addClickDelayEventListener("b", 0, [](Widget* sender) { sender->removeFromParent(); });
    tap();
    frames(2);
    EXPECT_FALSE(reader->find("b"));
}

TEST_F(LayoutTest, ShowsCachedFramesInAGivenSize) {
    openCanvas({64, 64});
    const Image image{10, 20, std::vector<std::uint8_t>(10 * 20 * 4, 255)};
    spriteFrames().add("face.png", SpriteFrame::create(Texture::create(image)));
    read("<Node><Sprite name='s' anchorPointX='0'/></Node>");
    auto* sprite = reader->find<Sprite>("s");

    // An empty sprite has no size to divide 40 by, so no scale can be worked out.
    reader->setSpriteURL("s", "none.png", {40, 40}, {});
    EXPECT_EQ(sprite->scaleX(), 1) << "a sprite without a size keeps its scale";
    reader->setSpriteURL("s", "face.png", {40, 40}, {});
    EXPECT_EQ(sprite->contentSize(), (Size{10, 20}));
    EXPECT_EQ(sprite->anchorPoint(), Vec2(0.5f, 0.5f));
    // The scale brings the picture to the wanted size, 40 / 10 = 4 and 40 / 20 = 2, while its
    // content size stays.
    EXPECT_EQ(Vec2(sprite->scaleX(), sprite->scaleY()), Vec2(4, 2));
    spriteFrames().removeAll();
}

namespace {

struct Recorder : QELComponent {
    void onCommand(const std::string& command) override { commands.push_back(command); }
    std::vector<std::string> commands;
};

} // namespace

TEST_F(LayoutTest, CommandsReachControllersByName) {
    auto* first = make<Recorder>();
    auto* second = make<Recorder>();
    first->setName("First");
    second->setName("Second");
    // The controllers are put in directly, without a layout. An empty name reaches both of them,
    // an unknown one neither.
    reader->controllers = {first, second};
    reader->sendCommand("Second", "a");
    reader->sendCommand("", "b");
    reader->sendCommand("Third", "c");
    EXPECT_THAT(first->commands, testing::ElementsAre("b"));
    EXPECT_THAT(second->commands, testing::ElementsAre("a", "b"));
}
