/*
 * Checks typing into an edit box and the measuring of plain and marked-up text. Keys, composed
 * text and entered text go to the shared input, which passes them to the field being edited; a tap
 * or beginEditing makes a field that target. The fixture's boxes log their events by name into the
 * same list as other widgets, so the order between fields and buttons can be checked. The tests
 * for read-only text mostly compare sizes, since a wrong reading of the markup changes the width.
 */
#include "WidgetTest.h"
#include "engine/ui/Button.h"
#include "engine/ui/EditBox.h"
#include "engine/ui/RichText.h"
#include "engine/ui/Text.h"
#include "engine/ui/WebView.h"

#include <ctime>

using namespace engine;
using testing::ElementsAre;
using testing::IsEmpty;

class TextInputTest : public WidgetTest {
protected:
    void SetUp() override {
        WidgetTest::SetUp();
        box = addBox("box", 100);
    }

    EditBox* addBox(const std::string& name, float y) {
        EditBox* added = EditBox::create({300, 60});
        added->setPosition(200, y);
        added->setName(name);
        // A test that sets its own event handler takes the place of this one, and the box then no
        // longer writes to the list.
        added->setOnEvent([this](TextInputWidget* sender, TextInputWidget::Event event) {
            // Indexed by the event's number, so the names must stand in the order of the enum.
            static const char* const names[] = {"began", "changed", "returned", "ended"};
            heard.push_back(sender->name() + " " + names[int(event)]);
        });
        scene->addChild(added);
        return added;
    }

    EditBox* box = nullptr;
};

TEST_F(TextInputTest, TakesWhatAnInputMethodComposes) {
    tap({200, 100});
    input().textComposing("ni");
    input().textComposing("ni hao");
    EXPECT_EQ(box->text(), "") << "nothing is confirmed yet";
    input().keyPressed(KeyCode::Backspace); // the input method's own, as is the next one
    input().keyPressed(KeyCode::Enter);
    // Replaces what was being composed. Backspace then takes the last character, Left puts the
    // caret between the other two, and the next entry lands there. Each of the three edits reports
    // a change; moving the caret and composing do not.
    input().textEntered("你好吗");
    input().keyPressed(KeyCode::Backspace);
    input().keyPressed(KeyCode::Left);
    input().textEntered("们");
    EXPECT_EQ(box->text(), "你们好");
    input().keyPressed(KeyCode::Enter);
    EXPECT_THAT(takeHeard(),
                ElementsAre("box began", "box changed", "box changed", "box changed", "box returned", "box ended"));
    EXPECT_EQ(input().textTarget(), nullptr);
    // Enter ended the editing, so there is no target left and the text goes nowhere.
    input().textEntered("x");
    EXPECT_EQ(box->text(), "你们好");
}

TEST_F(TextInputTest, TapElsewhereConfirmsBeforeItsOwnClick) {
    Button* send = addButton(scene, "send", {500, 0, 100, 100});
    std::string sent;
    send->setOnClick([&](Widget*) { sent = box->text(); });
    tap({200, 100});
    input().textEntered("你");
    input().textComposing("hao");
    takeHeard();
    // The field has to finish before the button hears the touch: the composed text is confirmed as
    // a change, the editing ends, and then the press begins. The click handler therefore reads the
    // complete text. Its click is missing in the list because that handler replaced the recording
    // one.
    tap({550, 50});
    EXPECT_THAT(takeHeard(), ElementsAre("box changed", "box ended", "send began", "send ended"));
    EXPECT_EQ(sent, "你hao") << "what the user saw is not lost";

    // From one field to another.
    addBox("other", 300);
    tap({200, 100});
    takeHeard();
    tap({200, 300});
    // Nothing was being composed this time, so the first field ends without a change.
    EXPECT_THAT(takeHeard(), ElementsAre("box ended", "other began"));
}

TEST_F(TextInputTest, AcceptsOnlyWhatFits) {
    struct Case {
        EditBox::InputMode mode;
        int maxLength;
        const char* typed;
        const char* text;
    };
    // The limit counts characters, not bytes: 3 keeps two Chinese characters and the space.
    // Characters that the mode refuses are dropped before counting, so of 12.34 and 567 the first
    // four digits stay. A line break never enters the field.
    for (const Case& c :
         {Case{EditBox::InputMode::Any, 0, "你好 😀\n", "你好 😀"}, Case{EditBox::InputMode::Any, 3, "你好 😀", "你好 "},
          Case{EditBox::InputMode::Numeric, 4, "房间12.34号567", "1234"},
          Case{EditBox::InputMode::Decimal, 0, "12.5元", "12.5"}}) {
        box->setText("");
        box->setInputMode(c.mode);
        box->setMaxLength(c.maxLength);
        box->beginEditing();
        input().textEntered(c.typed);
        box->endEditing();
        EXPECT_EQ(box->text(), c.text);
    }
    box->setMaxLength(2);
    // The box is still in the decimal mode of the last case. Text set by code is cut to the length
    // but not filtered by the mode.
    box->setText("四个汉字");
    EXPECT_EQ(box->text(), "四个");
}

TEST_F(TextInputTest, WhatIsMarkedAsAWholeGivesWayToWhatIsTyped) {
    box->beginEditing();
    const auto press = [](KeyCode key) { input().keyPressed(key); };
    const auto type = [](const char* text) { input().textEntered(text); };
    const struct {
        std::function<void()> then;
        const char* text;
    } cases[] = {
        {[&] { type("新"); }, "新"},
        {[&] { type("新"), type("名字"); }, "新名字"},
        {[&] { press(KeyCode::Backspace); }, ""},
        {[&] { press(KeyCode::Delete); }, ""},
        {[&] { press(KeyCode::Left), type("新"); }, "旧名新字"},
        {[&] { press(KeyCode::End), press(KeyCode::Backspace); }, "旧名"},
        {[&] { type("\n"); }, "旧名字"},
        {[&] { input().textComposing("x"), type("新"); }, "新"},
    };
    for (const auto& [then, text] : cases) {
        box->setText("旧名字");
        // Moves the caret away from the end before the marking, so that the case with End has to
        // bring it back there.
        press(KeyCode::Left);
        press(KeyCode::SelectAll);
        takeHeard();
        then();
        EXPECT_EQ(box->text(), text);
    }
    box->setMaxLength(3);
    box->setText("旧名字");
    press(KeyCode::SelectAll);
    // The marked characters make room before the limit is applied: 3 - 3 + 3 fits into 3.
    type("三个字");
    EXPECT_EQ(box->text(), "三个字") << "there is room for it";
}

TEST_F(TextInputTest, WhereReturnSendsOneGoesOnTyping) {
    std::vector<std::string> sent;
    box->setReturnKey(EditBox::ReturnKey::Send);
    box->setOnEvent([&](TextInputWidget* sender, TextInputWidget::Event event) {
        if (event != TextInputWidget::Event::Returned) return;
        sent.push_back(sender->text());
        // Without this the second message would contain the first, because the field stays in use.
        sender->setText("");
    });
    box->beginEditing();
    for (const char* text : {"一", "二"}) {
        input().textEntered(text);
        // With the Send key Enter reports the return and keeps the editing open. The second text
        // arrives although beginEditing was called once.
        input().keyPressed(KeyCode::Enter);
    }
    EXPECT_THAT(sent, ElementsAre("一", "二"));
}

TEST_F(TextInputTest, EventsMayChangeTheTextOrRemoveTheField) {
    box->setOnEvent([](TextInputWidget* sender, TextInputWidget::Event event) {
        if (event == TextInputWidget::Event::Returned) sender->setText("");
        // Enter leads to both events in turn, so the field is emptied and then removed while it is
        // still working through the key.
        if (event == TextInputWidget::Event::EditingEnded) sender->removeFromParent();
    });
    box->beginEditing();
    input().textEntered("你好");
    input().keyPressed(KeyCode::Enter);
    EXPECT_EQ(box->text(), "");
    EXPECT_EQ(box->parent(), nullptr);

    EditBox* next = addBox("next", 100);
    next->beginEditing();
    takeHeard();
    // Removing a field during editing gives up the input without an event; its handler hears
    // nothing of a change or an end.
    next->removeFromParent();
    frame();
    EXPECT_EQ(input().textTarget(), nullptr);
    EXPECT_THAT(takeHeard(), IsEmpty());
}

TEST_F(TextInputTest, BackKeyEndsTheEditingAndNothingElse) {
    input().addListener(scene, KeyListener{.onPressed = [this](KeyEvent&) { heard.push_back("pressed"); },
                                           .onReleased = [this](KeyEvent&) { heard.push_back("released"); }});
    box->beginEditing();
    takeHeard();
    // The field uses up the release as well as the press. If the release got through, the screen
    // would hear half a key. The next Back finds no field and reaches the listener.
    input().keyPressed(KeyCode::Back);
    input().keyReleased(KeyCode::Back);
    EXPECT_THAT(takeHeard(), ElementsAre("box ended"));
    input().keyPressed(KeyCode::Back);
    EXPECT_THAT(takeHeard(), ElementsAre("pressed"));
}

// --- Texts that are only read

TEST_F(TextInputTest, TextIsAsLargeAsItsContentOnTheSidesThatWereNotSet) {
    Text* text = Text::create("你好", {}, 20);
    const Size small = text->contentSize();
    EXPECT_EQ(small, text->label()->contentSize());
    // The height equals that of the content and so still counts as not set, while the width of 100
    // is now fixed. Twelve characters of 20 fit five to a line, which makes three lines.
    text->setContentSize({100, small.height});
    text->setText("今天晚上大家一起来打牌吧");
    EXPECT_EQ(text->contentSize().width, 100);
    EXPECT_EQ(text->contentSize().height, small.height * 3);
}

TEST_F(TextInputTest, RichTextWrapsBothScripts) {
    RichText* text = RichText::createWithMarkup("<font size='20'>你好，</font><b>hello</b> world<br/>再见", {}, 20);
    const Size wide = text->contentSize();
    EXPECT_GT(wide.width, 120);
    text->setContentSize({70, 200});
    // From here 70 is the width to wrap at and the size stays as set, whatever the text needs.
    // Following the content again lifts that limit, and the first size returns.
    text->setSizeFollowsContent(false);
    text->formatText();
    EXPECT_EQ(text->contentSize(), (Size{70, 200}));
    text->setSizeFollowsContent(true);
    text->formatText();
    EXPECT_EQ(text->contentSize(), wide);
}

TEST_F(TextInputTest, BrokenMarkupIsShownAsItStands) {
    const auto width = [](const std::string& markup) {
        return RichText::createWithMarkup(markup, {}, 20)->contentSize().width;
    };
    const auto plain = [](const std::string& text) { return Label::create(text, {}, 20)->contentSize().width; };
    // One mistake turns the whole string into plain text, tags included, so it must be as wide as
    // a label with the same characters. Tags left open or closed in the wrong order, values
    // without quotes and unknown entities count as mistakes.
    for (const char* broken : {"1 < 2", "<b>bold", "a & b", "</b>", "<b></i></b>", "<font size=3>x</font>", "<", "&#0;",
                               "<a href='x>y</a>", "&bogus;"})
        EXPECT_NEAR(width(broken), plain(broken), 0.5) << broken;
    EXPECT_NEAR(width("1 &lt; 2 &amp; &#20320;"), plain("1 < 2 & 你"), 0.5);
    EXPECT_NEAR(width("<font color='red' size='20'>ok</font>"), plain("ok"), 0.5);
    // A size that is no usable number is not such a mistake: the tags are still taken away and the
    // text keeps the default 20.
    EXPECT_NEAR(width("<font size='nan'>ok</font>"), plain("ok"), 0.5);
}

// Texts come from other people, as long as they like.
TEST_F(TextInputTest, ALongTextDoesNotHoldUpTheFrames) {
    std::string markup = "<b>";
    // 120000 characters with a space after every second one, so there are very many places to
    // break at. Work that grows with the square of the length would show here.
    for (int i = 0; i < 40000; ++i)
        markup += "牌局 ";
    // clock counts the processor time of this process, so other load on the machine hardly
    // matters.
    const std::clock_t begin = std::clock();
    RichText::createWithMarkup(markup + "</b>", {}, 20);
    EXPECT_LT(double(std::clock() - begin) / CLOCKS_PER_SEC, 1); // a tenth in a quick build
}

TEST_F(TextInputTest, PicturesInMarkupAreFramesAndOwnFiles) {
    const std::string outside = (folder() / "outside.png").string();
    std::filesystem::create_directories(folder() / "own");
    const Image picture{6, 4, std::vector<std::uint8_t>(6 * 4 * 4, 255)};
    ASSERT_TRUE(picture.save(outside));
    ASSERT_TRUE(picture.save((folder() / "own/inside.png").string()));
    files().setSearchPaths({(folder() / "own").string()});
    files().setWritablePath((folder() / "own").string() + "/");
    // The name looks like an absolute path, but a registered frame is found by its name.
    spriteFrames().add("/frame", SpriteFrame::create(textures().load("inside.png")));
    const auto width = [](const std::string& source) {
        return RichText::createWithMarkup("<img src='" + source + "'/>")->contentSize().width;
    };
    EXPECT_EQ(width("inside.png"), 6);
    EXPECT_EQ(width("/frame"), 6);
    // The file exists and could be loaded; it gives no picture because it lies outside the own
    // folder. The two relative names lead to the same file, the second by way of a folder in
    // between.
    EXPECT_EQ(width(outside), 0);
    EXPECT_EQ(width("../outside.png"), 0);
    EXPECT_EQ(width("x/../../outside.png"), 0);
    // The frames are shared by the whole process, so the entry must not stay for later tests.
    spriteFrames().remove("/frame");
}
