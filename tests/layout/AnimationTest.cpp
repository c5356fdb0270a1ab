/*
 * Plays animations written as layout text and checks what has become of their nodes after a given
 * time. The text is read into nodes that are found by name, the animation is started by hand, by
 * its manager or by being shown, and the tests let frames pass before they compare positions,
 * looks and the events told. Some tests go below that and look at the channels, or drive a single
 * action without any scene. A test with several cases takes a new reader for each, so that a name
 * leads to the nodes of that case.
 */
#include "engine/draw/Sprite.h"
#include "framework/QELDirector.h"
#include "framework/animation/QELChannel.h"
#include "framework/layout/Values.h"
#include "layout/LayoutTest.h"

#include <gmock/gmock.h>

using namespace engine;
using testing::ElementsAre;

namespace {

class AnimationTest : public LayoutTest {
protected:
    // Shows a sprite "s" at (0, 0) with an animation "a" of that content, and plays it.
    qel::QELAnimation* play(const std::string& attributes, const std::string& content = {}) {
        show("<Node><Sprite name='s'><Animation name='a' " + attributes + ">" + content + "</Animation></Sprite>" +
             "<Sprite name='t'><Animation name='second'><KeyFrame index='1' zorder='9'/></Animation></Sprite></Node>");
        auto* animation = reader->find<qel::QELAnimation>("a");
        animation->setCallback([this](Object*, const std::string& event) { events_.push_back(event); });
        animation->playAction();
        return animation;
    }
    Sprite* sprite() { return reader->find<Sprite>("s"); }
    std::vector<std::string> events_;
};

// An index counts steps of unitTime, by default a tenth of a second, so index 10 is reached after
// one second.
const char* const OneSecond = "<Channel type='MoveTo'><KeyFrame index='10' positionX='100'/></Channel>";

} // namespace

TEST_F(AnimationTest, ReachesEachValueAtItsIndex) {
    // The sprite moves 100 a second: 5 at the start, 105 after 1 second, 255 after 2.5. So 55 is
    // due after half a second and 180 after 1.75. Before the end some tolerance is needed, since
    // time goes by in whole frames, but the last value must be met exactly.
    play("", "<KeyFrame index='0' positionX='5' positionY='0'/><KeyFrame index='10' positionX='105' positionY='0'/>"
             "<KeyFrame index='25' positionX='255' positionY='0' opacity='0'/>");
    frame();
    EXPECT_NEAR(sprite()->position().x, 5, 2);
    pass(0.5);
    EXPECT_NEAR(sprite()->position().x, 55, 3);
    pass(1.25);
    EXPECT_NEAR(sprite()->position().x, 180, 3);
    pass(0.8);
    EXPECT_EQ(sprite()->position().x, 255);
    EXPECT_EQ(sprite()->opacity(), 0);
}

TEST_F(AnimationTest, MayBeStartedByWhoHearsThatItStarts) {
    // The handler starts the very animation that is telling its start. That must neither go round
    // in circles nor tell "Start" a second time.
    play("", std::string(OneSecond) + "<EventHandler event='onAnimationStart' action='startAnimation' target='a'/>");
    EXPECT_THAT(events_, ElementsAre("Start"));
}

TEST_F(AnimationTest, TellsItsEventsOnceAPlay) {
    struct Case {
        const char* attributes;
        double seconds;
        std::vector<std::string> events;
    };
    // The motion takes one second. A delay moves "End" back, and loops put it after the last
    // round. A duration overrules the motion: with 2 seconds "End" waits although the sprite has
    // long arrived, while 0.5 cuts the motion short and adds "Stop" after "End", even for an
    // endless loop. A duration equal to the motion adds no "Stop".
    const Case cases[] = {
        {"", 0.9, {"Start"}},
        {"", 1.1, {"Start", "End"}},
        {"delay='1'", 1.9, {"Start"}},
        {"delay='1'", 2.1, {"Start", "End"}},
        {"loop='3'", 2.9, {"Start"}},
        {"loop='3'", 3.1, {"Start", "End"}},
        {"duration='1'", 3, {"Start", "End"}},
        {"duration='2'", 1.9, {"Start"}},
        {"duration='2'", 3, {"Start", "End"}},
        {"duration='0.5'", 0.6, {"Start", "End", "Stop"}},
        {"duration='0.5' loop='-1'", 3, {"Start", "End", "Stop"}},
    };
    for (const Case& c : cases) {
        events_.clear();
        reader = qel::QELReader::create();
        play(c.attributes, OneSecond);
        pass(c.seconds);
        EXPECT_EQ(events_, c.events) << c.attributes << " after " << c.seconds;
    }
}

TEST_F(AnimationTest, TheNextOneFollowsAlsoWhenItIsTheSame) {
    // The second animation starts after one second and needs another tenth for its key frame, so
    // the z-order is still 0 after 0.9 seconds and 9 after 1.3.
    play("next='second'", OneSecond);
    pass(0.9);
    EXPECT_EQ(reader->find("t")->zOrder(), 0);
    pass(0.4);
    EXPECT_EQ(reader->find("t")->zOrder(), 9);

    // An animation that is its own successor starts again at each end, so there is always one
    // "Start" more than "End". In 2.6 seconds a play of one second ends twice, one cut to 0.5
    // seconds five times.
    for (const char* attributes : {"next='a'", "next='a' duration='0.5'"}) {
        events_.clear();
        reader = qel::QELReader::create();
        play(attributes, OneSecond);
        pass(2.6);
        EXPECT_EQ(std::ranges::count(events_, "Start"), std::ranges::count(events_, "End") + 1) << attributes;
        EXPECT_EQ(std::ranges::count(events_, "End"), std::string(attributes).ends_with("'0.5'") ? 5 : 2);
    }
}

TEST_F(AnimationTest, StopsByNameAndTagAndStartsOver) {
    auto* animation = play("tag='4'", OneSecond);
    pass(0.5);
    // Neither this name nor the tag 5 belongs to an animation here, so nothing may stop and no
    // event may be told. Only tag 4 matches.
    reader->animationManager->stop("nobody");
    reader->animationManager->stop(5);
    EXPECT_THAT(events_, ElementsAre("Start"));
    reader->animationManager->stop(4);
    const float stopped = sprite()->position().x;
    pass(0.5);
    EXPECT_EQ(sprite()->position().x, stopped);
    reader->animationManager->play("a");
    pass(0.9);
    EXPECT_FALSE(animation->isActionDoneOnce());
    // Playing it while it runs begins again from the start. The 0.9 seconds before do not count,
    // so it is done only 1.1 seconds after this call. The list of events shows a second "Start"
    // without a "Stop" between.
    animation->playAction();
    pass(0.9);
    EXPECT_FALSE(animation->isActionDoneOnce());
    pass(0.2);
    EXPECT_TRUE(animation->isActionDoneOnce());
    EXPECT_THAT(events_, ElementsAre("Start", "Stop", "Start", "Start", "End"));
    // This one was never played, and stopping it must be possible all the same.
    reader->find<qel::QELAnimation>("second")->stopAction();
}

TEST_F(AnimationTest, MayStopEverythingWhenItIsStopped) {
    auto* animation =
        play("", std::string(OneSecond) + "<EventHandler event='onAnimationStop' action='stopAllAnimation'/>");
    pass(0.5);
    // The handler stops all animations, this one included, while it is being stopped, yet "Stop"
    // may be told only once. Being stopped halfway counts as done, too.
    animation->stopAction();
    EXPECT_TRUE(animation->isActionDoneOnce());
    EXPECT_THAT(events_, ElementsAre("Start", "Stop"));
}

TEST_F(AnimationTest, RepeatsWhatHasNoLengthOnlyAsOftenAsItSays) {
    struct Case {
        const char* loop;
        int calls;
    };
    // The only key frame is at index 0, so a round takes no time, and an endless loop would never
    // come out of one frame. It is therefore called once for -1, as for 0, while 3 gives three
    // calls.
    for (const Case& c : {Case{"-1", 1}, {"0", 1}, {"3", 3}}) {
        int calls = 0;
        reader = qel::QELReader::create();
        play("", std::string("<Channel type='Callback' loop='") + c.loop + "'><KeyFrame callback='ring'/></Channel>");
        // Stored only after the start, which works because the name is looked up when the key
        // frame is reached.
        reader->animationManager->callbacks["ring"] = [&](Object*, const std::string&) { ++calls; };
        pass(0.5);
        EXPECT_EQ(calls, c.calls) << c.loop;
    }
}

// Whoever shows a layout from a reply or in a new scene does it after the frame's actions were stepped.
TEST_F(AnimationTest, IsAtItsBeginningBeforeTheLayoutIsDrawn) {
    Scene* scene = runScene();
    Node* root = qel::QELDirector::load(file(
        "<Node>"
        "<Sprite positionX='9'><Animation auto='true'><KeyFrame index='0' positionX='50' positionY='0' opacity='0'/>"
        "<KeyFrame index='10' positionX='150' positionY='0'/></Animation></Sprite>"
        "<Sprite positionX='9'><Animation auto='true'><Channel type='MoveBy'><KeyFrame positionX='5'/></Channel>"
        "</Animation></Sprite>"
        "<Sprite positionX='9'><Animation auto='true' delay='1'><KeyFrame positionX='50' positionY='0'/></Animation>"
        "</Sprite></Node>"));
    const auto x = [&](int child) { return root->children()[std::size_t(child)]->position().x; };
    scene->addChild(root);
    // No frame has passed since the nodes were added, yet the values of index 0 are in place, or
    // the layout would be drawn once at its old position. The relative move has already gone from
    // 9 to 14, while the delayed animation leaves its sprite at 9.
    EXPECT_EQ(x(0), 50);
    EXPECT_EQ(root->children()[0]->opacity(), 0);
    EXPECT_EQ(x(1), 14);
    EXPECT_EQ(x(2), 9);
    pass(0.5);
    // Halfway between 50 and 150. The move by 5 must not be applied a second time when the actions
    // are stepped.
    EXPECT_NEAR(x(0), 100, 3);
    EXPECT_EQ(x(1), 14);
}

TEST_F(AnimationTest, PlacesTheNodesOfAScrollViewAsTheFileDoes) {
    show("<ScrollView width='100' height='50' innerWidth='400' innerHeight='200'>"
         "<Node name='n' positionType='Center' positionX='0' positionY='0'><Animation name='a'>"
         "<KeyFrame positionType='Center' positionX='0' positionY='0'/></Animation></Node></ScrollView>");
    // The key frame repeats the placement of the node, so playing it may not move anything. That
    // holds only if both are reckoned from the same parent, the inner area of 400 by 200 and not
    // the visible 100 by 50.
    const Vec2 before = reader->find("n")->position();
    reader->find<qel::QELAnimation>("a")->playAction();
    frame();
    frame();
    EXPECT_EQ(reader->find("n")->position(), before);
    EXPECT_GT(reader->find("n")->parent()->contentSize().width, 100);
}

TEST_F(AnimationTest, EveryKindOfChannelReachesItsEnd) {
    struct Case {
        const char* type;
        const char* frames;
        bool (*reached)(const Sprite& sprite);
    };
    const auto isAt = [](const Sprite& sprite) { return sprite.position().distance({100, 50}) < 0.01f; };
    // Some rows show how values are read. Moves by 60 and 40 add up to 100, a missing scaleY
    // counts as 0, an opacity of 127.9 is cut to 127, and a rotation of 720 is not brought back to
    // 0. "Visible" without a value hides the sprite, and an unknown type changes nothing.
    const Case cases[] = {
        {"MoveTo", "<KeyFrame index='2' positionX='100' positionY='50'/>", isAt},
        {"MoveBy", "<KeyFrame index='1' positionX='60' positionY='50'/><KeyFrame index='2' positionX='40'/>", isAt},
        {"BezierTo", "<KeyFrame/><KeyFrame/><KeyFrame positionX='1'/><KeyFrame positionX='100' positionY='50'/>", isAt},
        {"BezierBy", "<KeyFrame/><KeyFrame/><KeyFrame positionX='100' positionY='50'/>", isAt},
        {"SplineTo", "<KeyFrame/><KeyFrame positionX='7'/><KeyFrame positionX='100' positionY='50'/>", isAt},
        {"SplineBy", "<KeyFrame/><KeyFrame positionX='7'/><KeyFrame positionX='100' positionY='50'/>", isAt},
        {"Scale", "<KeyFrame scaleX='2'/>", [](const Sprite& s) { return s.scaleX() == 2 && s.scaleY() == 0; }},
        {"Rotation", "<KeyFrame/><KeyFrame rotation='720'/>", [](const Sprite& s) { return s.rotation() == 720; }},
        {"Opacity", "<KeyFrame opacity='127.9'/>", [](const Sprite& s) { return s.opacity() == 127; }},
        {"Color", "<KeyFrame color='#102030'/>",
         [](const Sprite& s) {
             return s.color() == Color3{16, 32, 48};
         }},
        {"Visible", "<KeyFrame index='2'/>", [](const Sprite& s) { return !s.isVisible(); }},
        {"Flip", "<KeyFrame flipY='true'/>", [](const Sprite& s) { return !s.isFlipX() && s.isFlipY(); }},
        {"ZOrder", "<KeyFrame zorder='-3'/>", [](const Sprite& s) { return s.zOrder() == -3; }},
        {"Nothing", "<KeyFrame zorder='-3'/>", [](const Sprite& s) { return s.zOrder() == 0; }},
    };
    for (const Case& c : cases) {
        reader = qel::QELReader::create();
        play("", std::string("<Channel type='") + c.type + "'>" + c.frames + "</Channel>");
        // Key frames without an index count from 0 by their place, so the longest row, with four
        // of them, is over after 0.3 seconds.
        pass(0.5);
        EXPECT_TRUE(c.reached(*sprite())) << c.type;
    }
}

TEST_F(AnimationTest, OneKeyFrameServesSeveralChannels) {
    // Key frames outside a channel are shared out by their attributes. The first serves MoveTo and
    // Opacity, the second only Opacity, as it has no positionY. Written channels stay separate,
    // even with the same type, and the one without a type is dropped. Loop and unitTime come from
    // the animation unless the channel has its own, as the 7 of Scale.
    auto* animation = play(
        "loop='2' unitTime='0.5'",
        "<KeyFrame positionX='1' positionY='1' opacity='1'/><KeyFrame opacity='2' positionX='3'/>"
        "<Channel type='Opacity'/><Channel/><Channel type='Scale' loop='7'><KeyFrame index='4'/><KeyFrame/></Channel>");
    std::vector<std::string> found;
    for (const auto& channel : animation->channels)
        found.push_back(channel->type + " " + std::to_string(channel->frames.size()) + " x" +
                        std::to_string(channel->loop));
    EXPECT_THAT(found, ElementsAre("MoveTo 1 x2", "Opacity 2 x2", "Opacity 0 x2", "Scale 2 x7"));
    EXPECT_EQ(animation->channels[1]->frames[1]->frameIndex, 1);
    // A missing index is the place in the list, not one more than the index before: after 4 comes
    // 1.
    EXPECT_EQ(animation->channels[3]->frames[1]->frameIndex, 1);
    EXPECT_EQ(animation->channels[3]->unitTime, 0.5f);
}

TEST_F(AnimationTest, ShowsPicturesOneAfterTheOther) {
    openCanvas({64, 64});
    for (int i = 1; i <= 3; ++i) {
        // Each picture is as wide as its number, so the width of the sprite tells which one is
        // shown.
        const Image image{i, 1, std::vector<std::uint8_t>(std::size_t(i) * 4, 255)};
        spriteFrames().add(std::to_string(i) + ".png", SpriteFrame::create(Texture::create(image)));
    }
    play("", "<KeyFrame index='5' texture='1.png'/><KeyFrame index='6' texture='none.png'/>"
             "<KeyFrame index='7' texture='2.png'/><KeyFrame index='20' texture='3.png'/>");
    std::string widths;
    for (int i = 0; i < 9; ++i) {
        // The first step is half as long, so the looks fall at 0.05, 0.15 and so on, in the middle
        // between two changes.
        frame(i ? 0.1f : 0.05f);
        frame(0);
        widths += std::to_string(int(sprite()->contentSize().width));
    }
    // The first picture waits for its index 5, and the others follow a tenth of a second apart
    // whatever their index says. The one that is not found takes no time, so 2 is seen at 0.65
    // seconds and 3 already at 0.75.
    EXPECT_EQ(widths, "000001233");
    // The pictures are stored outside the layout, so they are removed before another test can find
    // them.
    spriteFrames().removeAll();
}

TEST_F(AnimationTest, CallsWhatIsStoredUnderAName) {
    std::vector<std::string> calls;
    const char* calling =
        "<Channel type='Callback' loop='3'><KeyFrame index='1' callback='ring'/><KeyFrame/></Channel>";
    play("", calling);
    reader->animationManager->callbacks["ring"] = [&](Object* sender, const std::string& name) {
        EXPECT_EQ(sender, sprite());
        // On the third and last call the function removes itself from the map and then still uses
        // what it has captured. Whoever calls it must keep it alive until it returns.
        if (calls.size() == 2) reader->animationManager->callbacks.clear(); // itself among them
        calls.push_back(name);
    };
    pass(0.5);
    EXPECT_THAT(calls, ElementsAre("ring", "ring", "ring"));

    // The action may run on, on a node of somebody else, when the layout is long gone.
    Scene* scene = runScene();
    Sprite* other = Sprite::create();
    scene->addChild(other);
    reader = qel::QELReader::create();
    auto* animation = as<qel::QELAnimation>(
        reader->load(nullptr, file("<Animation>" + std::string(calling) + OneSecond + "</Animation>")));
    // The actions are run without playAction(), on a node outside the layout. When the reader
    // goes, the callback's name can no longer be looked up there, but the move beside it must
    // still arrive at 100.
    other->runAction(animation->createActions());
    reader = nullptr;
    pass(1.1);
    EXPECT_EQ(other->position().x, 100);
}

TEST_F(AnimationTest, BendsTheTimeByName) {
    struct Case {
        const char* easing;
        // For example, QUAD_EASEOUT has done 0.75 of the way at half of the time, and BACK_EASEIN
        // is at -0.088, a little behind its start.
        float half; // of the way at half of the time
    };
    // Names are told apart by case: sine_easein in small letters moves evenly, unlike SINE_EASEIN.
    // INSTANT stays where it is until the end and then jumps.
    const Case cases[] = {
        {"LINERAR", 0.5f},           {"LINEAR", 0.5f},        {"sine_easein", 0.5f},    {"INSTANT", 0},
        {"SINE_EASEIN", 0.293f},     {"QUAD_EASEOUT", 0.75f}, {"CUBIC_EASEIN", 0.125f}, {"QUINT_EASEIN", 0.031f},
        {"EXPO_EASEOUT", 0.969f},    {"CIRC_EASEIN", 0.134f}, {"BACK_EASEIN", -0.088f}, {"BOUNCE_EASEOUT", 0.766f},
        {"ELASTIC_EASEINOUT", 0.5f},
    };
    for (const Case& c : cases) {
        auto* keyFrame = make<qel::ActionMoveFrame>();
        keyFrame->position = {100, 0};
        keyFrame->easingType = qel::geteasingType(c.easing);
        Node* node = Node::create();
        // The action is driven by hand with start, update and stop, so the share of time is
        // exactly one half and no frame rate blurs the result.
        FiniteAction* action = keyFrame->getAction("MoveTo", 1, nullptr);
        action->start(node);
        action->update(0.5f);
        // The shares are rounded to three digits, so the tolerance has to cover that: 0.031 gives
        // 3.1 where the curve gives 3.125.
        EXPECT_NEAR(node->position().x, c.half * 100, 0.2f) << c.easing;
        action->update(1);
        EXPECT_NEAR(node->position().x, 100, 0.01f) << c.easing;
        action->stop();
    }
}
