/*
 * Checks the popups that speak to the player: tips that pass by themselves, messages and questions
 * that wait, news at the upper edge, and the notice of waiting. A test opens them through their
 * controllers, lets time pass, and asks the scene what is there. At rest the scene has one child,
 * the lake, so each popup beside it adds one to the count. A search by name finds the topmost
 * node, so what belongs to an older popup must be fetched before the next one opens.
 */
#include "PopupTest.h"

#include "engine/ui/ScrollView.h"
#include "ui/ConfirmController.h"
#include "ui/MessageController.h"
#include "ui/WaitingController.h"

#include <gmock/gmock.h>

using namespace engine;

TEST_F(PopupTest, ResourcesHaveTheLastWord) {
    // This text comes without a resource that sets the key. Below, a resource loaded under the
    // name "words" has the key and its own value is used.
    MessageController::tipRes("main", "group_nobody_chosen");
    EXPECT_EQ(textOf("msg"), "没有选择数据") << "none has to know this key";
    std::filesystem::create_directories(folder() / "layout");
    std::ofstream(folder() / "layout/words.qel") << "<Node><Property key='group_nobody_chosen' value='Nobody'/></Node>";
    // The layout just written lies in the test's folder, so this has to be searched before the
    // resource is loaded.
    engine::files().setSearchPaths({folder().string(), "main_resources"});
    director()->loadResource("words", "layout/words.qel");
    EXPECT_EQ(ui::text("words", "group_nobody_chosen"), "Nobody");
}

TEST_F(PopupTest, TipsShowTheirTextsAndTakeThemselvesAway) {
    // Counts the calls of the second tip's callback; the first tip has none.
    int closed = 0;
    MessageController::tip(std::string("保存") + "成功");
    // Weak, because a tip removes itself. A plain pointer could not be asked later whether it is
    // gone.
    const Weak<Node> first = popup();
    EXPECT_EQ(textOf("msg"), "保存成功");
    MessageController::tipRes("main", "msg3", [&](Node*) { ++closed; });
    const Weak<Node> second = popup();
    EXPECT_EQ(textOf("msg"), text("msg3"));
    EXPECT_GT(second->zOrder(), first->zOrder());
    pass(0.5);
    look("tips");

    // Another screen covers this one for a while.
    engine::director().pushScene(Scene::create());
    frame();
    // The callback is heard as soon as the other screen covers the tip, although the tip itself is
    // still there when the screen comes back.
    EXPECT_EQ(closed, 1);
    engine::director().popScene();
    frame();
    ASSERT_TRUE(second);
    EXPECT_EQ(textOf("msg"), text("msg3"));

    pass(3);
    EXPECT_FALSE(first);
    EXPECT_FALSE(second);
    // Called once more at the real end, so a callback for a tip has to bear being called twice.
    EXPECT_EQ(closed, 2);
}

TEST_F(PopupTest, MessagesStayUntilTheyAreClosed) {
    const struct {
        void (*open)(Node*, const std::string&, MessageController::Closed);
        const char* name;
    } cases[] = {{MessageController::show, "message"}, {MessageController::detail, "detail"}};
    for (const auto& [open, name] : cases) {
        std::vector<Node*> closed;
        open(nullptr, "活动今晚十点结束。\n请在结束前领完所有奖励。", [&](Node* root) { closed.push_back(root); });
        // Holds the popup beyond its closing, so that its address can be compared and its parent
        // asked for afterwards.
        const Ref<Node> shown = popup();
        // Longer than the tips of the test before lasted, so what stays now does not go by time.
        pass(5);
        look(name);
        EXPECT_THAT(closed, testing::IsEmpty()) << name;
        pressBack();
        pass(0.5);
        // Called exactly once, with the root of the popup that was closed.
        EXPECT_THAT(closed, testing::ElementsAre(shown.get())) << name;
        EXPECT_FALSE(shown->parent()) << name;
    }
}

TEST_F(PopupTest, AQuestionGoesBeforeItsAnswerIsHeard) {
    const struct {
        const char* button; // null: the back key
        std::string heard;
    } cases[] = {{"ok", "ok"}, {"cancel", "cancel"}, {nullptr, "cancel"}};
    for (const auto& [button, expected] : cases) {
        // Names are appended, so an answer given twice would read "okok" and fail.
        std::string heard;
        // The pressed button has no scene any more when the answer is heard: the question has left
        // it by then. An answer can thus open another popup without this one in the way.
        const auto answer = [&](Widget* pressed) {
            heard += pressed->name();
            EXPECT_FALSE(pressed->scene());
        };
        ConfirmController::confirm(nullptr, "要退出登录吗？", answer, answer);
        // Kept alive for the check of its parent once the question is gone.
        const Ref<Node> shown = popup();
        pass(0.5);
        look("confirm");
        if (button)
            tap(find(button));
        else
            pressBack();
        EXPECT_EQ(heard, expected);
        EXPECT_FALSE(shown->parent());
    }
}

TEST_F(PopupTest, ATouchBesideASpecialQuestionClosesIt) {
    for (const char* kind : {"vip", "package", "charge", "poor"}) {
        int answers = 0;
        ConfirmController::special(kind, "", [&](Widget*) { ++answers; });
        pass(0.5);
        look(std::string("confirm_") + kind);
        // The middle of 1334 x 750 lies on the question, which stays: the lake and the question
        // make two children. The touch at 50, 50 lies beside it.
        tap({667, 375});
        pass(0.2);
        EXPECT_EQ(scene->childCount(), 2) << kind;
        tap({50, 50});
        pass(0.2);
        EXPECT_EQ(scene->childCount(), 1) << kind;

        // Something to close lies below, to show that one press of the back key takes one popup:
        // three children become two, then one.
        MessageController::show(nullptr, "below");
        ConfirmController::special(kind, "", [&](Widget*) { ++answers; });
        pressBack();
        pass(0.5);
        EXPECT_EQ(scene->childCount(), 2) << kind << ": the back key closes the question alone";
        pressBack();
        pass(0.5);
        EXPECT_EQ(scene->childCount(), 1) << kind;
        // Neither a touch beside it nor the back key counts as an answer.
        EXPECT_EQ(answers, 0) << kind;

        ConfirmController::special(kind, "", [&](Widget*) { ++answers; });
        pass(0.5);
        tap(find("ok"));
        // The question goes with its answer too: the next round starts counting from the lake
        // alone.
        EXPECT_EQ(answers, 1) << kind;
    }
    // A kind that has no layout opens nothing, and the answer is not called.
    ConfirmController::special("unknown", "", [](Widget*) { FAIL(); });
    EXPECT_EQ(scene->childCount(), 1);
}

TEST_F(PopupTest, TipsStandBeneathEachOther) {
    MessageController::tip("购买成功");
    // Taken before the second tip opens, since a search for "panel" finds the newer one from then
    // on.
    const Node* older = find("panel");
    pass(0.5);
    MessageController::tip("金币已更新，\n快去看看吧");
    pass(0.5);
    look("two_tips");
    // Heights grow upwards, so the older tip has moved below the newer one, with a gap of less
    // than 20.
    EXPECT_LE(placeOf(older).maxY(), placeOf("panel").y);
    EXPECT_GT(placeOf(older).maxY(), placeOf("panel").y - 20);

    MessageController::tip("金币已更新，\n快去看看吧");
    EXPECT_EQ(scene->childCount(), 3) << "the lake, and no text twice";
}

// Saying "again" anew takes the old tip of that text away, and its callback removes yet another
// tip meanwhile. Whoever goes through the open tips must expect some of them to vanish on the way.
TEST_F(PopupTest, ATipMayTakeAnotherAlongWhenItIsSaidAgain) {
    Weak<Node> other;
    MessageController::tip(nullptr, "again", [&](Node*) {
        if (other) other->removeFromParent();
    });
    MessageController::tip("other");
    other = popup();
    // The callback looks at the variable itself, so it finds the tip that was stored there just
    // before.
    MessageController::tip("again");
    frame();
    EXPECT_FALSE(other);
    EXPECT_EQ(textOf("msg"), "again");
}

TEST_F(PopupTest, TipsCoverNeitherTheFieldsOfAFormNorCards) {
    const struct {
        const char* form;
        std::vector<std::string> fields;
    } cases[] = {{"login_account", {"usernameTF", "passwordTF"}},
                 {"login_register", {"usernameTF", "passwordTF", "passwordTF1"}},
                 {"login_phone", {"zonecodeFocus", "usernameFocus", "passwordFocus"}}};
    for (const auto& [form, fields] : cases) {
        const auto reader = Ref(qel::QELReader::create());
        Node* root = reader->read(std::string("layout/") + form + ".qel");
        scene->addChild(root);
        reader->animationManager->play(""); // it comes
        MessageController::tip("请输入正确的手机号码");
        pass(0.5);
        look(std::string("tip_") + form);
        const Rect tip = placeOf("panel");
        for (const std::string& field : fields)
            EXPECT_FALSE(tip.intersects(placeOf(reader->find(field)))) << form << ' ' << field;
        // The same text follows for the next form, and a text that is still shown does not get a
        // second tip.
        popup()->removeFromParent();
        root->removeFromParent();
    }
    MessageController::tip("请输入正确的手机号码");
    pass(0.5);
    // The height without a special place, to compare with the one at half scale below.
    const float usual = placeOf("panel").height;
    popup()->removeFromParent();
    const Vec2 top(scene->contentSize().width / 2, scene->contentSize().height);
    Node* place = Node::create(); // at a table there are cards everywhere
    place->setPosition(top);
    place->setScale(0.5f);
    // A child of the scene with this name tells tips where to stand: the upper edge of the panel
    // comes to its position, and the panel takes its scale.
    scene->addChild(place, 0, "tipPlace");
    MessageController::tip("请输入正确的手机号码");
    pass(0.5);
    look("tip_table");
    EXPECT_NEAR(placeOf("panel").maxY(), top.y, 1);
    EXPECT_NEAR(placeOf("panel").height, usual / 2, 1);
}

TEST_F(PopupTest, NewsOfAMessageCoversNoTitle) {
    const float middle = scene->contentSize().width / 2, top = scene->contentSize().height;
    const auto reader = Ref(qel::QELReader::create());
    Node* dialog = reader->read("layout/dialog_board.qel");
    scene->addChild(dialog);
    // The distance from the upper edge of the window to that of the dialog. 250 leaves room for
    // the news above the title, 90 does not.
    for (const float fromTop : {250.f, 90.f}) {
        dialog->setPosition(middle, top - fromTop - dialog->contentSize().height / 2);
        director()->addNode("layout/notification.qel", "[小鱼]一起打牌吗");
        pass(0.5);
        look("news_" + std::to_string(int(fromTop)));
        const Rect news = placeOf(popup());
        EXPECT_FALSE(news.intersects(placeOf(dialog->childByName("titlePlate")))) << fromTop;
        EXPECT_GE(news.x, 0);
        // Both sides are yes or no: at 90 the news lies wholly in the left half, at 250 it does
        // not.
        EXPECT_EQ(news.maxX() < middle, fromTop < 100) << "it stands in the middle where it can";
        popup()->removeFromParent();
    }
}

TEST_F(PopupTest, ALaterMessageLiesOnTheEarlierOne) {
    const engine::Size window = scene->contentSize();
    // Half a second lets the news arrive before its place is read. The earlier ones must still be
    // there at the third, as their places are compared.
    const auto tell = [this](const std::string& message) {
        Node* news = director()->addNode("layout/notification.qel", message);
        pass(0.5);
        return news;
    };
    const Node* first = tell("[小鱼]一起打牌吗");
    const auto reader = Ref(qel::QELReader::create());
    Node* dialog = reader->read("layout/dialog_board.qel");
    dialog->setPosition(window.width / 2, window.height - 90 - dialog->contentSize().height / 2);
    scene->addChild(dialog); // opens below the first
    const Node* second = tell("[老周]三缺一，就等你了");
    look("news_two");
    // The first came while the middle was free. It has moved aside together with the second, and
    // so lies under it and off the title.
    EXPECT_EQ(placeOf(first), placeOf(second));
    EXPECT_FALSE(placeOf(first).intersects(placeOf(dialog->childByName("titlePlate"))));

    dialog->removeFromParent();
    const Node* third = tell("[小李]明天见");
    // The earlier news follows back to the middle as well.
    EXPECT_EQ(placeOf(first), placeOf(third));
    EXPECT_NEAR(placeOf(third).center().x, window.width / 2, 1) << "in the middle again";
}

TEST_F(PopupTest, EveryTextHasRoom) {
    const struct {
        void (*open)(Node*, const std::string&, MessageController::Closed);
        const char* name;
        int room; // lines
    } cases[] = {{MessageController::show, "message", 5}, {MessageController::detail, "detail", 8}};
    // Both sides of each limit: 5 and 6 for the message, 8 and 9 for the detail, besides no text
    // at all and one far too long.
    for (int lines : {0, 1, 5, 6, 8, 9, 30}) {
        std::string text;
        for (int i = 0; i < lines; ++i)
            text += i > 0 ? "\n好" : "好";
        for (const auto& [open, name, room] : cases) {
            open(nullptr, text, {});
            pass(0.5);
            look(name + ("_" + std::to_string(lines)));
            const auto* page = find<ScrollView>("page");
            ASSERT_TRUE(page);
            const Rect label = find("msg")->boundingBox();
            // The inner part is higher than the page just when there is something to scroll. With
            // 6 lines the message scrolls and the detail does not.
            EXPECT_EQ(page->innerSize().height > page->contentSize().height, lines > room) << name << " " << lines;
            EXPECT_LE(label.maxY(), page->innerSize().height) << "nothing is out of reach";
            EXPECT_GE(label.y, 0);
            popup()->removeFromParent();
        }
        MessageController::tip(text);
        // Holds for the empty text too: the panel keeps a margin around its words.
        EXPECT_GT(find("panel")->contentSize().width, find("msg")->contentSize().width);
        EXPECT_GT(find("panel")->contentSize().height, find("msg")->contentSize().height);
        popup()->removeFromParent();
    }
}

// Where a text cannot scroll, it ends before it covers anything.
TEST_F(PopupTest, ATextTooLongForItsPlaceIsCut) {
    // Nine characters forty times, 360 in a row without a line break, so it is the popup that has
    // to wrap and cut them.
    std::string text;
    for (int i = 0; i < 40; ++i)
        text += "活动今晚十点结束。";

    MessageController::tip(text);
    pass(0.5);
    look("long_tip");
    EXPECT_THAT(textOf("msg"), testing::EndsWith("…"));
    EXPECT_LE(placeOf("panel").maxY(), scene->contentSize().height);
    EXPECT_GT(placeOf("msg").y, placeOf("panel").y);
    popup()->removeFromParent();

    ConfirmController::special("vip", text, {});
    pass(0.5);
    look("long_offer");
    EXPECT_THAT(textOf("msg"), testing::EndsWith("…"));
    // Cut early enough to end above the button.
    EXPECT_GT(placeOf("msg").y, placeOf("ok").maxY());

    WaitingController::showGlobalWaitting(text);
    pass(0.5);
    look("long_waiting");
    EXPECT_THAT(textOf("msg"), testing::EndsWith("…"));
    EXPECT_GT(placeOf("msg").y, placeOf("panel").y);
    // Here the text has the spinner above it and the edge of the panel below.
    EXPECT_LT(placeOf("msg").maxY(), placeOf("spinner").y);
}

// Only the front popup is drawn, and the lake is no darker for those behind it. A question leaves them in sight.
TEST_F(PopupTest, NothingLooksOutBehindAPopup) {
    // Compares whole pictures, so popups need the half second to come to rest first.
    const auto seen = [this] {
        pass(0.5);
        return canvas().readPixels().pixels;
    };
    MessageController::show(nullptr, "front");
    // The picture with nothing behind it, against which the two ways of lying over another are
    // measured.
    const auto front = seen();
    pressBack();
    pass(0.5);

    MessageController::detail("behind");
    const auto behind = seen();
    // Opened as a child of the popup behind it. Further down the same message opens beside it, as
    // a child of the scene, and both must look alike.
    MessageController::show(popup(), "front");
    EXPECT_EQ(seen(), front) << "inside the one behind it";
    pressBack();
    // What was hidden has to be drawn again, exactly as before.
    EXPECT_EQ(seen(), behind);
    MessageController::show(nullptr, "front");
    EXPECT_EQ(seen(), front) << "beside it";
    pressBack();
    EXPECT_EQ(seen(), behind);

    // Nor does the lake flicker as one comes and goes over another.
    const auto lake = [] { return *reinterpret_cast<const std::uint32_t*>(canvas().readPixels().at(2, 100)); };
    // The colour is taken here, once, while the detail still lies open and at rest. Later frames
    // are held against it.
    const auto expectCalm = [&, before = lake()](const char* moment) {
        // Looks first and then lets a frame pass, so the very first moment is checked as well.
        for (int i = 0; i < 30; ++i, frame())
            ASSERT_EQ(lake(), before) << moment << ", frame " << i;
    };
    MessageController::show(nullptr, "front");
    frame();
    expectCalm("it comes");
    pressBack();
    frame();
    expectCalm("it leaves");

    ConfirmController::confirm(nullptr, "question", {});
    const auto overAnother = seen();
    // Child 0 is the lake and child 1 the detail behind the question. If its removal changes the
    // picture, it was in sight.
    scene->children()[1]->removeFromParent();
    EXPECT_NE(seen(), overAnother);
}
