// Posts from the lobby's button on: read, written, liked and talked about, with the hall that keeps them.
#include "desktop/Phone.h"
#include "desktop/PictureFolder.h"
#include "engine/draw/Texture.h"
#include "engine/ui/EditBox.h"
#include "engine/ui/ListView.h"
#include "hall/Routes.h"
#include "session/services/ServiceCall.h"
#include "support/ScreenTest.h"

#include <atomic>

using testing::AllOf;
using testing::Contains;
using testing::Each;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::SizeIs;
using testing::StartsWith;

namespace {

// A microphone that hears nothing, and every machine has.
[[maybe_unused]] const int microphone = setenv("SDL_AUDIODRIVER", "dummy", 1);

// Fixture for the screens of posts. A test seeds the hall's store directly, acts through touches
// and keys as a player would, and then compares what the widgets show with what the hall has kept
// or been asked. Both sides share the clock in now, so the hall can be moved on in time without
// waiting.
class PostsTest : public ScreenTest {
protected:
    PostsTest() {
        Phone::connect();
        // The hall calls this whenever it needs the time, so a later change of now takes effect at
        // once. Member initialisers run before this body, so now already has its value although it
        // is declared further down.
        server.visit([this](hall::Hall& hall) { hall.now = [this] { return now.load(); }; });
    }

    // Lets the screen settle before the addresses are set. They outlive the popup, so a test that
    // needs them for something else opens the posts and removes the popup again.
    void openPosts(const std::string& which = {}) {
        bus()->invoke("showShare", which);
        settle();
        for (const char* key : {"HOST_UPLOAD", "HOST_DNLOAD"})
            bus()->invoke("config", std::string("set ") + key + " " + server.url());
    }
    // What the rows of a list say under a label.
    static std::vector<std::string> rows(const char* list, const char* label) {
        // A missing list gives no texts, and a row without a label of that name is left out, so a
        // place in the result can differ from the place of the row: three rows with one unlabelled
        // give two texts. In sharesInfoList the post itself comes first and its comments follow.
        std::vector<std::string> texts;
        const auto* view = find<engine::ListView>(list);
        for (engine::Node* row : view ? view->items() : std::vector<engine::Node*>())
            if (const auto* node = engine::as<engine::Label>(findBelow(row, label))) texts.push_back(node->text());
        return texts;
    }
    static engine::Node* row(const char* list, std::size_t place) { return find<engine::ListView>(list)->item(place); }
    // As a player does who writes and presses the return key.
    void write(const char* edit, const std::string& text) {
        // The tap gives the field the focus, without which the text and the key would not reach
        // it. A frame lies between text and Enter, so the field has taken the text in before it is
        // sent. An empty text just presses Enter on what the field already holds.
        tap(edit);
        engine::input().textEntered(text);
        frame();
        engine::input().keyPressed(engine::KeyCode::Enter);
        engine::input().keyReleased(engine::KeyCode::Enter);
        frame();
    }
    // Drags from the middle of the list in ten steps with a frame after each, so the list sees a
    // moving finger and not one leap; -200 gives steps of 20. A negative way pulls the list down
    // and has it loaded anew, a large positive one runs to its end and brings the next page.
    void pull(const char* list, float way) {
        const engine::Vec2 from = middleOf(find(list));
        engine::input().touchBegan(0, from);
        for (int i = 1; i <= 10; ++i) {
            engine::input().touchMoved(0, from + engine::Vec2(0, way * float(i) / 10));
            frame();
        }
        look("pulled");
        engine::input().touchEnded(0, from + engine::Vec2(0, way));
        settle();
    }
    // Writes straight into the store, past the routes, so no request is made. Posts written one
    // after the other get the same time, and the tests still count on the latest standing first in
    // the feed.
    int post(int author, const std::string& text, int group = 1) {
        int id = 0;
        server.visit([&](hall::Hall& hall) {
            id = hall.posts.write({.group = group, .author = author, .time = now, .text = text});
        });
        return id;
    }
    // The hall's code for a request of this player; -1 when it knows no such thing.
    int ask(service::Method method, const std::string& path, const qel::QELDirector::Params& values = {}) {
        // Empty until one of the callbacks has fired. The -2 below means that none came before
        // frameUntil gave up, so silence is not mistaken for a refusal or a failure.
        std::optional<int> code;
        service::ask({.method = method,
                      .path = path,
                      .values = values,
                      .keys = service::Posts,
                      .onSuccess = [&](const service::Reply&) { code = 0; },
                      .onRefused = [&](const service::Reply& reply) { code = reply.code; },
                      .failureTip = nullptr,
                      .onFailed = [&] { code = -1; }});
        EXPECT_TRUE(frameUntil([&] { return code.has_value(); }));
        return code.value_or(-2);
    }

    std::atomic<std::time_t> now = 1'800'000'000;
};

} // namespace

TEST_F(PostsTest, APostIsWrittenLikedTalkedAboutAndTakenBack) {
    openLobby();
    tap("shareBtn");
    settle();
    look("feed");
    EXPECT_EQ(textOf("groupName"), "牌友广场");
    EXPECT_THAT(rows("shareslist", "name"), SizeIs(testing::Ge(7u))) << "the house has written";
    // The feed may show less of a text than the post does, so the beginnings are compared. Twelve
    // bytes are four Chinese characters of three bytes each in UTF-8, which cuts none in half.
    EXPECT_THAT(rows("shareslist", "content")[0], StartsWith(rows("sharesInfoList", "content")[0].substr(0, 12)))
        << "the first one is chosen";

    tap("addShare");
    settle();
    look("composer");
    tap("btn_sendshare");
    EXPECT_THAT(server.requests("/rest/sns2/share"), IsEmpty()) << "there is nothing to send yet";
    pass(3);
    // The text holds what form encoding gives a meaning to. Sent unescaped, & would end the value,
    // + would come back as a blank and % would begin an escape, and the comparison below would
    // fail.
    write("editBox", "赢了 100% & 还想再来+一局");
    // While the visit holds the hall, no answer can come between the two taps, so the second meets
    // a request still under way and must not send another.
    const engine::Node* send = find("btn_sendshare");
    server.visit([&](hall::Hall&) { // which cannot answer meanwhile
        tap(send);
        tap(send);
    });
    settle();
    EXPECT_THAT(server.requests("/rest/sns2/share"), SizeIs(1));
    EXPECT_FALSE(find("btn_sendshare"));
    ASSERT_EQ(rows("sharesInfoList", "content")[0], "赢了 100% & 还想再来+一局");

    tap("btn_zan");
    settle();
    EXPECT_EQ(textOf("zanName"), session()->user.realName);
    write("editBox", "自己先顶一下");
    settle();
    EXPECT_THAT(rows("sharesInfoList", "content"), ElementsAre(HasSubstr("再来+一局"), "自己先顶一下"));
    pass(3);

    now += 60; // somebody of the house has seen it
    // Both lists are loaded anew, as the hall alone knows of the reaction until then. Three rows
    // are the post, the player's comment and one from the house; the mark 、 between names shows
    // that a second one has liked it.
    pull("sharesInfoList", -200);
    pull("shareslist", -200);
    look("own-post");
    EXPECT_THAT(rows("sharesInfoList", "content"), SizeIs(3));
    EXPECT_THAT(textOf("zanName"), AllOf(HasSubstr(session()->user.realName), HasSubstr("、")));

    tap(findBelow(row("sharesInfoList", 0), "deleteShareBtn"));
    pass(0.5);
    tap("ok");
    settle();
    EXPECT_THAT(rows("shareslist", "content"), Not(Contains(HasSubstr("再来"))));
    EXPECT_THAT(server.complaints(), IsEmpty());
}

// Twelve posts are written, latest first, and the first page takes ten of them, 12 down to 3. Row
// 4 is therefore 第 8 条, which is chosen while the deletion of 第 12 条 is still unanswered; that
// answer must not carry the reader away to another post.
TEST_F(PostsTest, WhoTakesAPostBackReadsOnWhereHeIs) {
    openLobby();
    for (int i = 1; i <= 12; ++i)
        post(session()->user.id, "第 " + std::to_string(i) + " 条");
    openPosts();
    const auto deleteShown = [this] {
        tap(findBelow(row("sharesInfoList", 0), "deleteShareBtn"));
        pass(0.5);
    };
    deleteShown();
    server.visit([this](hall::Hall&) { // which is slow
        tap("ok");
        tap(findBelow(row("shareslist", 4), "btn"));
    });
    settle();
    const std::string read = rows("sharesInfoList", "content")[0];
    EXPECT_EQ(read, "第 8 条");
    EXPECT_THAT(rows("shareslist", "content"), SizeIs(9));
    deleteShown();
    tap("ok");
    settle();
    EXPECT_EQ(rows("sharesInfoList", "content")[0], "第 7 条") << "its neighbour takes its place";
    // Two deletions have left eight rows: 11, 10, 9, 7, 6, 5, 4 and 3. In the hall the rest has
    // moved up by two meanwhile, so a next page counted from ten would begin behind 2 and 1; place
    // 8 has to be 2.
    pull("shareslist", 1500);
    EXPECT_EQ(rows("shareslist", "content")[8], "第 2 条") << "none is left out";
}

TEST_F(PostsTest, PagesFollowEachOtherAndGroupsChange) {
    openLobby();
    for (int i = 1; i <= 17; ++i)
        post(session()->user.id, "第 " + std::to_string(i) + " 条");
    openPosts();
    EXPECT_THAT(rows("shareslist", "content"), SizeIs(10));
    // The fault hits a single request, so the next pull is answered properly without a reset.
    server.misbehave("/rest/sns2/shares", hall::Fault::refuse(500));
    pull("shareslist", 1500);
    EXPECT_THAT(rows("shareslist", "content"), SizeIs(10));
    post(session()->user.id, "刚写的"); // moves the others on by one
    pull("shareslist", 1500);
    // With the new post on top, the second page begins with 第 8 条, which the first page already
    // ended with. That one is dropped: ten rows and nine more make 19, and place 10 is 第 7 条, the
    // first of the new rows, which is then being read.
    const std::vector<std::string> both = rows("shareslist", "content");
    ASSERT_THAT(both, SizeIs(19)) << "a page that failed is asked for again";
    EXPECT_EQ(std::set<std::string>(both.begin(), both.end()).size(), 19u);
    EXPECT_EQ(rows("sharesInfoList", "content")[0], both[10]);

    tap("btn_fenzu");
    look("groups");
    EXPECT_THAT(rows("shareslist", "name"), ElementsAre("牌友广场", "牌厅公告", "玩法攻略"));
    server.misbehave("/rest/sns2/shares", hall::Fault::refuse(500));
    tap(findBelow(row("shareslist", 1), "btn"));
    settle();
    EXPECT_EQ(textOf("groupName"), text("sharemsg6")) << "nobody writes into one group under the name of another";
    tap("btn_fenzu");
    settle();
    EXPECT_EQ(textOf("groupName"), "牌友广场");
    tap("btn_fenzu");
    server.misbehave("/rest/sns2/shares", hall::Fault::refuse(500));
    tap(findBelow(row("shareslist", 1), "btn"));
    settle();
    pull("shareslist", -200); // asks for the chosen one again
    look("read-only");
    EXPECT_EQ(textOf("groupName"), "牌厅公告");
    for (const char* part : {"btn_zan", "editBox", "editBoxTip", "line1", "addShare"})
        EXPECT_FALSE(isShown(part)) << part;
    EXPECT_EQ(find("sharesInfoList")->contentSize().height, 620);

    find("popup")->removeFromParent();
    openPosts("13 3"); // as the rules of a game open it
    look("article");
    EXPECT_THAT(rows("sharesInfoList", "content"), ElementsAre(StartsWith("癞子怎么用")));
    EXPECT_FALSE(isShown("addShare"));
    EXPECT_TRUE(isShown("btn_zan"));
}

TEST_F(PostsTest, AFirstPageThatFailedIsAskedForAgain) {
    openLobby();
    const std::string detail = "/rest/sns2/share/" + std::to_string(post(session()->user.id, "一条短短的"));
    // Two ways out of a failed first page: pulling the list, or just waiting five seconds. The
    // second round leaves its popup open, as the checks behind the loop go on with it.
    for (const bool isPulled : {true, false}) {
        server.misbehave("/rest/sns2/shares", hall::Fault::refuse(500));
        openPosts();
        EXPECT_THAT(rows("shareslist", "content"), IsEmpty());
        look("no-first-page");
        isPulled ? pull("shareslist", -200) : pass(5);
        settle();
        EXPECT_THAT(rows("shareslist", "content"), Not(IsEmpty()));
        EXPECT_EQ(textOf("groupName"), "牌友广场");
        if (isPulled) find("popup")->removeFromParent();
    }
    const std::size_t before = server.requests(detail).size();
    pull("sharesInfoList", -200);
    EXPECT_EQ(server.requests(detail).size(), before + 1) << "a short post is loaded anew too";
}

TEST_F(PostsTest, APictureGoesWithTheLastThatShowsIt) {
    openLobby();
    std::string path;
    std::vector<int> posts;
    server.visit([&](hall::Hall& hall) {
        // Both posts name one stored file. Deleting the first has to leave the file alone, as the
        // second still shows it; deleting the second takes the file along.
        path = hall.files.keep(engine::files().readText("posts/cards.jpg"));
        for (int i = 0; i < 2; ++i)
            posts.push_back(
                hall.posts.write({.group = 1, .author = session()->user.id, .time = now, .pictures = path}));
    });
    ASSERT_FALSE(path.empty());
    for (const bool isLast : {false, true}) {
        EXPECT_EQ(ask(service::Method::Delete, "/rest/sns2/share/" + std::to_string(posts[isLast])), 0);
        server.visit([&](hall::Hall& hall) { EXPECT_EQ(hall.files.hasPicture(path), !isLast); });
    }
}

TEST_F(PostsTest, TheHallLetsNobodyMeddle) {
    openLobby();
    const int other = post(100'001, "别人的");
    const int own = post(session()->user.id, "自己的");
    int comment = 0;
    server.visit([&](hall::Hall& hall) {
        comment = hall.posts.write({.group = 1, .parent = own, .author = 100'001, .time = now, .text = "评论"});
    });
    using service::Method;
    const std::string place = "/rest/sns2/share";
    const auto share = [&](int id) { return place + "/" + std::to_string(id); };
    struct Case {
        Method method;
        std::string path;
        qel::QELDirector::Params values;
        int code;
    };
    // The order of the rows counts. The player's own post is deleted near the end, so the rows
    // before still find the post and its comment; the two after it show that the comment has gone
    // with its post.
    const Case cases[] = {
        {Method::Delete, share(other), {}, 1},
        {Method::Delete, share(comment), {}, 1},
        {Method::Delete, share(21), {}, 1},
        {Method::Post, share(21) + "/praise", {}, 1},
        {Method::Post, share(comment) + "/praise", {}, 1},
        {Method::Post, place, {{"v", "a"}, {"z", "2"}}, 1},
        {Method::Post, place, {{"v", "a"}, {"z", "77"}}, 1},
        {Method::Post, place, {{"v", "a"}, {"y", "21"}}, 1},
        {Method::Post, place, {{"v", "a"}, {"y", std::to_string(comment)}}, 1},
        {Method::Post, place, {{"v", "+++"}, {"z", "1"}}, 1},
        {Method::Post, place, {{"v", std::string(601, 'a')}, {"z", "1"}}, 1},
        {Method::Post, place, {{"v", "a"}, {"z", "1"}, {"w", "http://spy.example/a.jpg"}}, 1},
        {Method::Post, place, {{"v", "a"}, {"z", "1"}, {"w", "/upload/../hall.db"}}, 1},
        {Method::Post, place, {{"v", "a"}, {"z", "1"}}, 0},
        {Method::Delete, share(own), {}, 0},
        {Method::Get, share(own), {}, -1},
        {Method::Get, share(comment), {}, -1},
    };
    for (const Case& wanted : cases)
        EXPECT_EQ(ask(wanted.method, wanted.path, wanted.values), wanted.code)
            << wanted.path << " " << testing::PrintToString(wanted.values).substr(0, 80);
}

TEST_F(PostsTest, WhatWasWrittenIsNotLostAndReachesWhatOneSees) {
    openLobby();
    const int second = post(session()->user.id, "在下面的");
    const int first = post(session()->user.id, "在上面的");
    openPosts();
    server.misbehave("/rest/sns2/share", hall::Fault::refuse(500));
    write("editBox", "一句好话");
    settle();
    EXPECT_EQ(find<engine::EditBox>("editBox")->text(), "一句好话");
    pass(3);
    server.misbehave("/rest/sns2/share", hall::Fault::refuse(500));
    server.visit([&](hall::Hall&) { // which cannot answer before he goes on typing
        find<engine::EditBox>("editBox")->setText("");
        write("editBox", "又一句");
        tap("editBox");
    });
    settle();
    EXPECT_EQ(find<engine::EditBox>("editBox")->text(), "又一句");
    find<engine::EditBox>("editBox")->endEditing();
    pass(3);

    // The second post is chosen, but does not come yet: what one writes waits for it.
    find<engine::EditBox>("editBox")->setText("");
    server.misbehave("/rest/sns2/share/" + std::to_string(second), hall::Fault::refuse(500));
    tap(findBelow(row("shareslist", 1), "btn"));
    settle();
    look("on-its-way");
    EXPECT_THAT(rows("sharesInfoList", "content"), IsEmpty());
    // Nothing of the second post has come yet, so Enter must neither send these words to the first
    // post nor lose them.
    write("editBox", "说给第二条");
    EXPECT_EQ(find<engine::EditBox>("editBox")->text(), "说给第二条");
    pass(5);
    settle();
    // No new text, just Enter once more, now that the post has had five seconds to arrive. The
    // hall must then have the comment once, under the second post.
    write("editBox", "");
    settle();
    const auto commentsOn = [this](int post) {
        std::vector<std::string> comments;
        server.visit([&](hall::Hall& hall) {
            for (const hall::Post& comment : hall.posts.comments(post))
                comments.push_back(comment.text);
        });
        return comments;
    };
    EXPECT_THAT(commentsOn(second), ElementsAre("说给第二条"));
    EXPECT_THAT(commentsOn(first), Not(Contains("说给第二条")));
}

TEST_F(PostsTest, WordsForAPostThatHasGoneDoNotWaitForTheNext) {
    openLobby();
    post(session()->user.id, "在下面的");
    const int first = post(session()->user.id, "在上面的");
    openPosts();
    // The post vanishes while the screen still shows it, so the comment meets a post that is gone.
    // The neighbour is shown then, and the field has to be empty, or the next Enter would put the
    // words under the wrong post.
    server.visit([&](hall::Hall& hall) { hall.posts.remove(first); });
    write("editBox", "说给第一条");
    settle();
    EXPECT_THAT(rows("sharesInfoList", "content"), ElementsAre("在下面的"));
    EXPECT_EQ(find<engine::EditBox>("editBox")->text(), "");
}

TEST_F(PostsTest, ACommentWhoseAnswerIsLostIsThereOnceAndSeen) {
    openLobby();
    post(session()->user.id, "在下面的");
    const int busy = post(session()->user.id, "大家都说说");
    server.visit([&](hall::Hall& hall) {
        for (int i = 1; i <= 12; ++i)
            hall.posts.write({.group = 1, .parent = busy, .author = 100'001, .time = now, .text = "评论"});
    });
    openPosts();
    // With cut the hall carries out the request but its answer does not arrive. The comment is
    // written all the same, so a second copy would show as a row too many: twelve comments, this
    // one and the post make 14.
    server.misbehave("/rest/sns2/share", hall::Fault::cut());
    write("editBox", "我也说一句");
    ASSERT_TRUE(frameUntil([&] { return rows("sharesInfoList", "content").size() > 13; }));
    pass(1);
    look("commented");
    EXPECT_THAT(rows("sharesInfoList", "content"), SizeIs(14)) << "with the post";
    const auto* list = find<engine::ListView>("sharesInfoList");
    // The inner position is 0 when the list stands at its end, and content height minus inner
    // height when it stands at its top: a list 440 high with 1000 inside begins at -560.
    EXPECT_EQ(list->innerPosition().y, 0) << "one sees what one has said";

    tap(findBelow(row("shareslist", 1), "btn"));
    settle();
    EXPECT_EQ(list->innerPosition().y, list->contentSize().height - list->innerSize().height) << "another begins above";

    server.visit([&](hall::Hall& hall) { hall.posts.remove(busy); });
    tap(findBelow(row("shareslist", 0), "btn"));
    settle();
    look("gone");
    EXPECT_THAT(rows("shareslist", "content"), Not(Contains("大家都说说")));
    EXPECT_THAT(rows("sharesInfoList", "content"), ElementsAre("在下面的")) << "its neighbour takes its place";
}

TEST_F(PostsTest, WhatIsPromisedIsWrittenThoughTheProgramEndsFirst) {
    openLobby();
    const int id = post(session()->user.id, "大家都说说");
    openPosts();
    const auto comments = [&] {
        std::vector<std::string> texts;
        server.visit([&](hall::Hall& hall) {
            for (const hall::Post& comment : hall.posts.comments(id))
                texts.push_back(comment.text);
        });
        return texts;
    };
    // Plays the end of the program and a new start: the user is emptied, the screen goes, and the
    // same player is back and asks for what was kept. He is copied first, as emptyUser clears the
    // session's own.
    const auto comeBackLater = [this] {
        const User player = session()->user;
        session()->emptyUser();
        find("popup")->removeFromParent();
        session()->user = player;
        session()->hallKnowsWishes = true;
        service::askForKept();
        settle();
    };
    // A 502 says nothing about the comment itself, so it is kept and sent later. The answer with r
    // 1 further down does judge it: there the words are handed back to the player.
    server.misbehave("/rest/sns2/share", hall::Fault::refuse(502));
    write("editBox", "100% 说好了 & 算数");
    ASSERT_TRUE(frameUntil([&] { return !engine::http().isWaiting(); }));
    comeBackLater();
    EXPECT_THAT(comments(), ElementsAre("100% 说好了 & 算数"));

    // Refused when nobody looks any more: he hears of it, and finds his words again.
    openPosts();
    server.misbehave("/rest/sns2/share", hall::Fault::answer(R"({"r":1,"C":"tip:歇一会儿再来吧"})"));
    server.visit([&](hall::Hall&) { // which is slow
        write("editBox", "再说 一句");
        find("popup")->removeFromParent();
        frame();
    });
    ASSERT_TRUE(frameUntil([&] { return textOf("msg") == "歇一会儿再来吧"; }));
    openPosts();
    EXPECT_EQ(find<engine::EditBox>("editBox")->text(), "再说 一句");
}

TEST_F(PostsTest, HalfACommentStaysWithItsPost) {
    openLobby();
    for (int i = 1; i <= 12; ++i)
        post(session()->user.id, "第 " + std::to_string(i) + " 条");
    openPosts();
    find<engine::EditBox>("editBox")->setText("说到一半");
    pull("shareslist", 200);
    post(session()->user.id, "最新的");
    pull("shareslist", -200);
    EXPECT_THAT(rows("sharesInfoList", "content"), ElementsAre("第 12 条"));
}

TEST_F(PostsTest, AnotherGroupBeginsWithItsOwnFirstPost) {
    openLobby();
    post(session()->user.id, "广场上的");
    openPosts();
    find<engine::EditBox>("editBox")->setText("说到一半");
    // The tap on btn_fenzu turns the list into the groups at once, so the row is taken without
    // settling in between; group is the place in that list, counted from 0.
    const auto choose = [this](std::size_t group) {
        tap("btn_fenzu");
        tap(findBelow(row("shareslist", group), "btn"));
        settle();
    };
    choose(2);
    EXPECT_EQ(textOf("groupName"), "玩法攻略");
    EXPECT_THAT(rows("shareslist", "content")[0], StartsWith(rows("sharesInfoList", "content")[0].substr(0, 12)));
    EXPECT_EQ(find<engine::EditBox>("editBox")->text(), "") << "it was not meant for this one";
    choose(0);
    EXPECT_EQ(rows("sharesInfoList", "content")[0], "广场上的");
    EXPECT_EQ(find<engine::EditBox>("editBox")->text(), "说到一半");
}

TEST_F(PostsTest, FivePicturesFit) {
    openLobby();
    answer("/rest/sns2/shares", R"({"z":{"n":1,"A":"广场","B":2},"p":[],"o":[{"n":5,"h":"a","v":"b"}]})");
    // Five paths separated by semicolons, with the lake twice, which still counts as two pictures.
    // The bracket before the quote closes the first raw string and is not part of the answer.
    answer("/rest/sns2/share/5", R"({"o":[{"n":5,"v":"b","w":"/upload/lake.jpg;/upload/tea.jpg;/upload/cards.jpg;)"
                                 R"(/upload/moon.jpg;/upload/lake.jpg"}]})");
    openPosts();
    pull("sharesInfoList", -200); // from where the pictures are
    look("five-pictures");
    const engine::Node* last = find("bt");
    ASSERT_TRUE(last);
    const auto* list = find("sharesInfoList");
    EXPECT_LE(last->toWorldSpace({last->contentSize().width, 0}).x, list->toWorldSpace({810, 0}).x);
}

// A screen with a feed, a post with its comments 440 high, and the line to write below it.
TEST_F(PostsTest, APlainLayoutKeepsItsPlaces) {
    // The layout has to lie in the folder before the screen is opened. ofstream makes no
    // directories, so they come first, and the unnamed stream closes at the end of its statement,
    // which writes the text out.
    std::filesystem::create_directories(folder() / "layout");
    std::ofstream(folder() / "layout/socialsharelist.qel")
        << R"(<Node name="popup" width="1334" height="750"><Component name="SocialShareListController"/>
              <Node name="dialog"/><Label name="groupName" text=""/><Button name="btn_fenzu"/>
              <ListView name="shareslist" direction="Vertical" width="300" height="500" positionX="20" positionY="100"/>
              <ListView name="sharesInfoList" direction="Vertical" width="810" height="440" positionX="400" positionY="200"/>
              <EditBox name="editBox" width="516" height="70" positionX="700" positionY="120"/></Node>)";
    openLobby();
    const int busy = post(session()->user.id, "大家都说说");
    server.visit([&](hall::Hall& hall) {
        for (int i = 1; i <= 12; ++i)
            hall.posts.write({.group = 1, .parent = busy, .author = 100'001, .time = now, .text = "评论"});
    });
    openPosts();
    EXPECT_EQ(find("shareslist")->contentSize(), (engine::Size{300, 500}));
    auto* list = find<engine::ListView>("sharesInfoList");
    EXPECT_EQ(list->contentSize(), (engine::Size{810, 440}));
    list->jumpToBottom();
    frame();
    look("plain-posts");
    const engine::Node* last = list->item(list->itemCount() - 1);
    // The list stands at 200, so the last row may reach one unit below its edge. If it lay lower,
    // the end of the comments would be cut off.
    EXPECT_GE(last->toWorldSpace({}).y, 199) << "it can be read";
}

TEST_F(PostsTest, ALikeWhoseAnswerIsLostIsSeen) {
    openLobby();
    const int id = post(session()->user.id, "大家都说说");
    openPosts();
    server.misbehave("/rest/sns2/share/" + std::to_string(id) + "/praise", hall::Fault::cut());
    tap("btn_zan");
    settle();
    EXPECT_EQ(textOf("zanName"), session()->user.realName);
}

TEST_F(PostsTest, AnEmptyPictureFolderSaysWherePicturesBelong) {
    openLobby({2340, 1080});
    const std::string pictures = folder() / "Pictures";
    PictureFolder::show(pictures, {});
    pass(1);
    look("no-pictures");
    EXPECT_THAT(textOf("nothingHere"), HasSubstr(pictures));
    EXPECT_TRUE(isShown("nothingHere"));
}

TEST_F(PostsTest, APictureOfAResultBecomesAPost) {
    openLobby();
    const std::string picture = folder() / "result.png";
    engine::Image{400, 200, std::vector<std::uint8_t>(400 * 200 * 4, 200)}.save(picture);
    openPosts(); // sets the addresses
    find("popup")->removeFromParent();
    server.visit([&](hall::Hall&) { // which cannot take the picture meanwhile
        // The order reads group, text, picture, separated by blanks. The request at the end
        // carries them as z, v and w, with the hall's own path in place of the local file.
        bus()->invoke("createShare", "1 连赢三局 " + picture);
        frame();
        tap("btn_sendshare");
    });
    settle();
    EXPECT_THAT(server.requests("/rest/sns2/share"), IsEmpty()) << "the picture was still on its way";
    pass(3);
    look("given");
    tap("btn_sendshare");
    settle();
    ASSERT_THAT(server.requests("/rest/sns2/share"), SizeIs(1));
    const hall::Request sent = server.requests("/rest/sns2/share").front();
    EXPECT_EQ(sent.text("v") + sent.text("z"), "连赢三局1");
    EXPECT_THAT(sent.text("w"), StartsWith("/upload/"));
    openPosts();
    ASSERT_TRUE(frameUntil([] { return isShown("sprite"); }));
    look("with-picture");
    tap("bt");
    settle();
    look("preview");
    EXPECT_TRUE(isShown("preview"));
}

TEST_F(PostsTest, WhatIsSaidIsHeardInTheChat) {
    openLobby();
    openPosts(); // sets the addresses
    find("popup")->removeFromParent();
    const std::string other = "u:" + std::to_string(hall::housePlayers().front().id);
    server.visit([&](hall::Hall& hall) {
        hall.chats.onWritten = nullptr; // a slow test would hear the answer
        hall.chats.write(session()->user.id, other, {.text = "你好"});
    });
    bus()->invoke("showChat", other);
    settle();
    ASSERT_TRUE(passHere([] { return isShown("voiceChatBtn"); }));
    tap("voiceChatBtn");
    ASSERT_TRUE(passHere([] { return isShown("voiceListenerNode"); }));
    pass(0.5);
    const engine::Vec2 place = middleOf(find("voiceListenerNode"));
    // The finger stays down until touchEnded, as one talks while holding it. The condition given
    // to passHere below is false throughout, so it runs for its full time instead of stopping
    // early.
    engine::input().touchBegan(0, place);
    pass(2.2);
    look("talking");
    passHere([] { return false; }, 1); // a microphone has a clock of its own
    engine::input().touchEnded(0, place);
    const auto isVoice = [](const std::string& line) { return line.ends_with("'"); }; // so many seconds
    EXPECT_TRUE(frameUntil([&] { return std::ranges::any_of(rows("chatList", "content"), isVoice); }));
    look("said");
}

TEST_F(PostsTest, SurvivesWhatAHallShouldNotSay) {
    openLobby();
    const std::string endless(1 << 20, 'x');
    // Four entries stand in o: a number, null, one whose h is a number, and one without an n. Each
    // still gets a row, hence the four names expected below.
    answer("/rest/sns2/shares", R"({"z":{"n":1,"A":")" + endless +
                                    R"(","B":2},"p":[1,{"n":"x"}],"o":[7,null,{"n":5,"h":)" + R"(3,"v":")" + endless +
                                    R"("},{"v":"user:logout"}]})");
    // Laid under number 0, for an entry that brings none of its own.
    answer("/rest/sns2/share/0",
           R"({"o":[{"w":";;a;http://x","v":")" + endless + R"(","e":"x;|;a|tip:b|c","d":[]},5]})");
    openPosts("x y z");
    EXPECT_THAT(rows("shareslist", "name"), SizeIs(4));
    look("nonsense");
    answer("/rest/sns2/shares", "[]");
    pull("shareslist", -200);
    look("empty-feed");
    EXPECT_THAT(rows("shareslist", "name"), IsEmpty());
    for (const char* part : {"btn_zan", "editBox", "editBoxTip", "sendBtn"})
        EXPECT_FALSE(isShown(part)) << "there is nothing to like, nor to comment on: " << part;
    // The text user:logout came as the words of a post. Had it been taken for an order, the player
    // would be signed out and his id 0.
    EXPECT_GT(session()->user.id, 0);
}
