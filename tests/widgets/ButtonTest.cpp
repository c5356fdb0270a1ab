/*
 * Checks how buttons, check boxes, sliders and menus answer to fingers and keys. The touch helpers
 * send input to the scene, and recorded widgets write what they hear into one shared list.
 * takeHeard hands that list over and empties it, so a check sees what came since the last call, in
 * order. Two tests read pixels from a canvas instead. The two keyboard tests switch on directional
 * navigation, a static setting of Widget, and switch it off again before they end.
 */
#include "engine/ui/Button.h"
#include "WidgetTest.h"
#include "engine/ui/CheckBox.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Menu.h"
#include "engine/ui/Slider.h"

using namespace engine;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

using ButtonTest = WidgetTest;

TEST_F(ButtonTest, ClicksWhenPressedAndReleasedInside) {
    Button* button = addButton(scene, "b", {100, 100, 200, 80});
    tap({150, 150});
    EXPECT_THAT(takeHeard(), ElementsAre("b began", "b ended", "b clicked"));

    press({150, 150});
    EXPECT_TRUE(button->isHighlighted());
    // Leaving the button takes the highlight away at once, but the press stays open until the
    // finger lifts. Lifted outside, it ends as cancelled and gives no click.
    moveTo({150, 150}, {500, 500});
    EXPECT_FALSE(button->isHighlighted());
    lift({500, 500});
    EXPECT_THAT(takeHeard(), ElementsAre("b began", "b cancelled"));

    // A touch belongs to the button only if it begins there, so sliding onto it does nothing. The
    // empty list further down covers this drag and the taps on the disabled and the hidden button
    // together.
    drag({500, 500}, {150, 150});
    button->setEnabled(false);
    tap({150, 150});
    button->setEnabled(true);
    button->setVisible(false);
    tap({150, 150});
    EXPECT_THAT(takeHeard(), IsEmpty());

    // Hidden by its own press.
    button->setVisible(true);
    // This takes the place of the recording touch handler, which is why record is called again
    // below. The empty list shows that no click follows once the press has hidden the button.
    button->setOnTouch([](Widget* sender, TouchPhase) { sender->setVisible(false); });
    tap({150, 150});
    EXPECT_THAT(takeHeard(), IsEmpty());

    // A flattened button shows nothing, so there is nothing to press.
    button->setVisible(true);
    record(button);
    // With a horizontal scale of 0 the transform has no inverse, so a touch cannot be mapped back
    // into the button. The taps try a point in its former area and one outside it.
    button->setScaleX(0);
    tap({150, 150});
    tap({0, 100});
    EXPECT_THAT(takeHeard(), IsEmpty());
}

TEST_F(ButtonTest, HidesWhatLiesBelowUnlessItLetsTouchesThrough) {
    addButton(scene, "low", {0, 0, 200, 200});
    Button* high = addButton(scene, "high", {100, 100, 200, 200});
    tap({150, 150});
    EXPECT_THAT(takeHeard(), ElementsAre("high began", "high ended", "high clicked"));
    high->setSwallowsTouches(false);
    // The point lies in both buttons, and the later one is on top. Each phase goes to the upper
    // button first, and its click comes right after its end, before the lower one hears that the
    // touch has ended.
    tap({150, 150});
    EXPECT_THAT(takeHeard(),
                ElementsAre("high began", "low began", "high ended", "high clicked", "low ended", "low clicked"));
}

TEST_F(ButtonTest, MayRemoveItselfItsParentOrTheScreenInItsOwnClick) {
    Node* dialog = Node::create();
    scene->addChild(dialog);
    Button* button = addButton(dialog, "b", {0, 0, 100, 100});
    // The callback below captures the dialog as a plain pointer and so does not keep it alive. The
    // weak reference must be empty at the end, or something still holds the dialog.
    Weak<Node> watched = dialog;
    const auto afterwards = std::make_shared<std::string>();
    button->setOnClick([dialog, afterwards](Widget* sender) {
        dialog->removeFromParent();
        sender->removeFromParent();
        director().replaceScene(Scene::create());
        // What the callback holds is still there.
        *afterwards = sender->name();
        sender->setEnabled(false);
        // Replaces the callback while it is running, so the call has to keep the function and its
        // captures alive until it returns.
        sender->setOnClick({});
    });
    tap({50, 50});
    frame();
    EXPECT_EQ(*afterwards, "b");
    EXPECT_FALSE(watched);
}

TEST_F(ButtonTest, HearsTouchesAgainAfterItWasCleanedUpAndAddedAnew) {
    Button* button = addButton(scene, "b", {0, 0, 100, 100});
    // Keeps the button alive while it has no parent.
    const Ref<Button> held = button;
    press({50, 50});
    // Taken away in the middle of a press. The highlight must not survive this, and the unfinished
    // touch must not block the tap that comes later.
    button->removeFromParent();
    lift({50, 50});
    takeHeard();
    scene->addChild(button);
    EXPECT_FALSE(button->isHighlighted());
    pass(0.3);
    tap({50, 50});
    EXPECT_THAT(takeHeard(), ElementsAre("b began", "b ended", "b clicked"));
}

TEST_F(ButtonTest, KeepsItsOwnScaleAndPlaceWhileItIsDrawnLarger) {
    openCanvas({400, 400});
    screen().setDesignResolution({400, 400}, ResolutionPolicy::ExactFit);
    Button* button = addButton(scene, "b", {100, 100, 200, 100});
    button->setPressedZoom(0.2f);
    // Four opaque white pixels of four bytes each, so a lit spot on the canvas is the button.
    Image white{2, 2, std::vector<std::uint8_t>(16, 255)};
    textures().add("white", white);
    button->setNormalPicture("white");
    button->setContentSize({200, 100});
    // Rows of the image count from the top and positions from the bottom, hence 399 - y. Canvas
    // and design are both 400 x 400, so one unit is one pixel.
    const auto isLit = [](int x, int y) { return canvas().readPixels().at(x, 399 - y)[0] > 128; };
    // The button reaches from 100 to 300 across. 110 is inside, while 85 and 315 are 15 outside
    // and light up only when it is drawn larger.
    frame();
    EXPECT_TRUE(isLit(110, 150));
    EXPECT_FALSE(isLit(85, 150));
    EXPECT_FALSE(isLit(315, 150));

    press({150, 150});
    pass(0.2);
    // Grown by 20 on each side, around its middle.
    EXPECT_TRUE(isLit(85, 150));
    EXPECT_TRUE(isLit(315, 150));
    // The zoom belongs to the drawing alone. Code that reads or animates the button's own scale
    // and position must not notice a press.
    EXPECT_EQ(button->scaleX(), 1);
    EXPECT_EQ(button->position(), Vec2(100, 100));
}

TEST_F(ButtonTest, ShowsThePictureOfItsState) {
    openCanvas({100, 100});
    screen().setDesignResolution({100, 100}, ResolutionPolicy::ExactFit);
    // One pixel each, named after its red value, so the red in the middle of the canvas tells
    // which picture is shown.
    for (int shade : {50, 100, 200})
        textures().add(std::to_string(shade), Image{1, 1, {std::uint8_t(shade), 0, 0, 255}});
    Button* button = addButton(scene, "b", {0, 0, 100, 100});
    button->setNormalPicture("50");
    button->setContentSize({100, 100});
    const auto shade = [this] {
        frame();
        return int(canvas().readPixels().at(50, 50)[0]);
    };
    // Gives the shades for normal, pressed and disabled, in this order, and leaves the button
    // enabled and not highlighted, so that it can be called again.
    const auto shades = [&] {
        std::vector<int> seen{shade()};
        button->setHighlighted(true);
        seen.push_back(shade());
        button->setHighlighted(false);
        button->setEnabled(false);
        seen.push_back(shade());
        button->setEnabled(true);
        return seen;
    };
    EXPECT_THAT(shades(), ElementsAre(50, 50, 50)) << "without a picture for a state the normal one stays";
    button->setPressedPicture("100");
    button->setDisabledPicture("200");
    EXPECT_THAT(shades(), ElementsAre(50, 100, 200));
    // Colours multiply: 128 of 255 is about a half, so 50, 100 and 200 become 25, 50 and 100.
    button->setColor({128, 0, 0});
    EXPECT_THAT(shades(), ElementsAre(25, 50, 100)) << "pictures follow the button's colour";
    button->setPressedPicture("");
    EXPECT_THAT(shades(), ElementsAre(25, 25, 100));
}

TEST_F(ButtonTest, CheckBoxTellsItsStateBeforeTheClick) {
    CheckBox* box = CheckBox::create();
    box->setContentSize({50, 50});
    box->setPosition(50, 50);
    box->setName("box");
    record(box);
    box->setOnChange([this](CheckBox*, bool selected) { heard.push_back(selected ? "on" : "off"); });
    scene->addChild(box);
    // A change made by code is not reported; only the tap below calls the change handler. Because
    // the box is selected here, that tap switches it off.
    box->setSelected(true);
    EXPECT_THAT(takeHeard(), IsEmpty());
    tap({50, 50});
    EXPECT_THAT(takeHeard(), ElementsAre("box began", "box ended", "off", "box clicked"));
    EXPECT_FALSE(box->isSelected());
}

TEST_F(ButtonTest, SliderFollowsTheFingerWhereverItGoes) {
    Slider* slider = Slider::create();
    slider->setContentSize({200, 20});
    slider->setPosition(200, 100);
    std::vector<int> values;
    slider->setOnChange([&](Slider*, int percent) { values.push_back(percent); });
    scene->addChild(slider);
    slider->setPercent(10);
    // The track runs from 100 to 300 across, so x = 150 gives (150 - 100) / 200 = 25 percent, 200
    // gives 50, and 900 is held at 100. The height of the finger does not matter once it has the
    // slider. Neither setPercent nor the lift adds a value.
    press({150, 100});
    input().touchMoved(0, {200, 300});
    input().touchMoved(0, {900, 300});
    lift({900, 300});
    EXPECT_THAT(values, ElementsAre(25, 50, 100));
}

// --- The keyboard

TEST_F(ButtonTest, ArrowKeysMoveTheFocusAndReturnPresses) {
    Button* left = addButton(scene, "left", {0, 0, 100, 100});
    Button* right = addButton(scene, "right", {200, 0, 100, 100});
    for (Button* button : {left, right})
        button->setFocusEnabled(true);
    left->setNextFocus([=](FocusDirection to) { return to == FocusDirection::Right ? right : nullptr; });
    // Moves the highlight along with the focus. Either pointer may be null, when nothing had the
    // focus before or nothing gets it.
    Widget::addFocusListener(scene, [](Widget* lost, Widget* gained) {
        if (lost) lost->setHighlighted(false);
        if (gained) gained->setHighlighted(true);
    });
    // Hears the keys as the scene does. Enter reaches it after the focused button has had its
    // whole press, as 164.
    input().addListener(scene, KeyListener{.onPressed = [this](KeyEvent& event) {
                            heard.push_back("key " + std::to_string(int(event.key)));
                        }});

    Widget::setDirectionalNavigation(true);
    left->requestFocus();
    input().keyPressed(KeyCode::Up); // leads nowhere
    EXPECT_EQ(Widget::focused(), left);
    input().keyPressed(KeyCode::Right);
    EXPECT_TRUE(right->isHighlighted());
    EXPECT_FALSE(left->isHighlighted());
    takeHeard();
    input().keyPressed(KeyCode::Enter);
    EXPECT_THAT(takeHeard(), ElementsAre("right began", "right ended", "right clicked", "key 164"));

    // Without navigation Enter no longer presses the focused button, but the scene's listener
    // still hears it.
    Widget::setDirectionalNavigation(false);
    input().keyPressed(KeyCode::Enter);
    EXPECT_THAT(takeHeard(), ElementsAre("key 164"));
    right->removeFromParent();
    EXPECT_EQ(Widget::focused(), nullptr);
}

TEST_F(ButtonTest, TheFocusStaysOnTheUppermostScreenAndComesBack) {
    Button* below = addButton(scene, "below", {0, 0, 100, 100});
    below->setFocusEnabled(true);
    Widget::setDirectionalNavigation(true);
    below->requestFocus();

    Layout* popup = Layout::create();
    popup->setContentSize({800, 600});
    popup->setTouchEnabled(true);
    scene->addChild(popup);
    Button* above = addButton(popup, "above", {200, 200, 100, 100});
    const auto press = [this](KeyCode key) {
        input().keyPressed(key);
        input().keyReleased(key);
        return takeHeard();
    };
    // The popup covers the focused button and has nothing to focus yet, so Enter must not reach
    // through to what lies below.
    EXPECT_THAT(press(KeyCode::Enter), IsEmpty());
    above->setFocusEnabled(true);
    above->setNextFocus([=](FocusDirection) { return below; });
    press(KeyCode::Down); // shows where the focus is now
    EXPECT_EQ(Widget::focused(), above);
    // The first Down only brought the focus up to the popup. This one follows setNextFocus to the
    // button below, which is covered, so the focus stays.
    press(KeyCode::Down);
    EXPECT_EQ(Widget::focused(), above);
    EXPECT_THAT(press(KeyCode::Enter), Contains("above clicked"));

    popup->removeFromParent();
    frame();
    EXPECT_EQ(Widget::focused(), below);
    EXPECT_THAT(press(KeyCode::Enter), Contains("below clicked"));
    // The next test would otherwise start with navigation switched on.
    Widget::setDirectionalNavigation(false);
}

// --- Menus

TEST_F(ButtonTest, FingerSlidesFromOneMenuItemToTheNext) {
    const auto item = [this](const char* text) {
        return MenuItemFont::create(text, [this, text](MenuItem*) { heard.push_back(text); });
    };
    MenuItem* start = item("start");
    MenuItem* quit = item("quit");
    auto* toggle = MenuItemToggle::create([this](MenuItem*) { heard.push_back("toggled"); });
    toggle->addItem(MenuItemFont::create("on"));
    toggle->addItem(MenuItemFont::create("off"));
    Menu* menu = Menu::create({start, toggle, quit});
    start->setPosition(200, 300);
    toggle->setPosition(200, 200);
    quit->setPosition(200, 100);
    scene->addChild(menu);

    // The item under the finger when it lifts is the one that acts. The way leads past the toggle
    // at 200, which must not switch.
    drag(start->position(), quit->position());
    EXPECT_THAT(takeHeard(), ElementsAre("quit"));
    drag(start->position(), {5, 5});
    EXPECT_FALSE(start->isSelected());
    quit->setEnabled(false);
    tap(quit->position());
    EXPECT_THAT(takeHeard(), IsEmpty());
    // Two entries and three taps: the index goes from 0 to 1, to 0 and to 1 again.
    tap(toggle->position());
    tap(toggle->position());
    tap(toggle->position());
    EXPECT_THAT(takeHeard(), ElementsAre("toggled", "toggled", "toggled"));
    EXPECT_EQ(toggle->selectedIndex(), 1u);
}
