// The posts: what others have written, a post of one's own with a picture, and a group where one only reads.
#include "desktop/PicturePicker.h"
#include "desktop/walk/Parts.h"
#include "engine/scene/Input.h"
#include "engine/store/Files.h"
#include "engine/ui/ListView.h"
#include "framework/FunctionFactory.h"
#include "hall/Rehearsal.h"
#include "hall/Routes.h"

#include <string>

namespace {

// The touch comes first, so that the field is there to take the text; Enter then ends the input as
// a player would.
void type(Walk& walk, const engine::Node* edit, const std::string& text) {
    walk.touch(edit);
    engine::input().textEntered(text);
    walk.pass(0.2);
    engine::input().keyPressed(engine::KeyCode::Enter);
    engine::input().keyReleased(engine::KeyCode::Enter);
    walk.waitForAnswers();
}

// The guest has brought pictures that everybody may see.
void pickPicture(Walk& walk) {
    // The folder is what stands before the last slash: "x/posts/cards.jpg" gives "x/posts". The
    // picker registered below under "imagePicker" is given that folder, so this must happen before
    // the button is touched.
    const std::string picture = engine::files().find("posts/cards.jpg");
    const std::string folder = picture.substr(0, picture.rfind('/'));
    fn::FunctionFactory::getInstance()->addFunction("imagePicker", std::make_shared<PicturePicker>(false, folder));
    walk.take({{"btnAddImagePicker", "picture"}});
    // The fourth visible "picture" within the list; the walk waits for this one alone.
    const engine::Node* last = Walk::find("listView/picture#4");
    const auto isThumbnail = [last] {
        return last->boundingBox().width > last->boundingBox().height;
    }; // no sign for one
    walk.waitUntil("the last thumbnail", isThumbnail);
    walk.save("own-pictures");
    walk.touch(Walk::find("picture")->parent()->childByName("btn"));
    walk.pass(0.3);
    // The tile is found by its place, as the last child of the button's last sibling. Its user
    // text stays empty until a picture has been picked.
    const engine::Node* tile = Walk::find("btn_sendshare")->parent()->children().back()->children().back();
    walk.waitUntil("the picked picture", [tile] { return !tile->userText().empty(); });
    walk.pass(0.2);
}

void waitForPicture(Walk& walk) {
    walk.waitUntil("the picture of a post", [] { return Walk::find("sprite") != nullptr; });
    walk.pass(0.5);
}

// Somebody who never comes to an end.
void talkAtLength(hall::Hall& hall) {
    std::string text;
    for (int i = 0; i < 6; ++i)
        text += "昨晚在湖心亭打到半夜，茶凉了三回，灯也换了一盏；";
    const int author = hall.accounts.create("talker", "住在湖对岸爱讲故事的老船长和他的猫").id;
    const int post = hall.posts.write({.group = 1, .author = author, .time = hall.now(), .text = text});
    // substr() counts bytes. The sentence has 24 characters of three bytes in UTF-8, which makes
    // 72, so 216 bytes are exactly three sentences and no character is cut in two.
    for (int i = 0; i < 4; ++i)
        hall.posts.write(
            {.group = 1, .parent = post, .author = author, .time = hall.now(), .text = text.substr(0, 216)});
}

void touchAndWait(Walk& walk, const char* button) {
    walk.touch(Walk::find(button));
    walk.waitForAnswers();
}

} // namespace

// Goes in from the lobby twice: first to read and to write a post, then again after talkAtLength()
// has put its long post straight into the hall.
void walkPosts(Walk& walk) {
    walk.take({{"shareBtn", "sharesInfoList"}});
    walk.waitForAnswers();
    // Asked first, because a wait for a picture that no post has would end the walk after thirty
    // seconds.
    if (Walk::find("bt")) waitForPicture(walk);
    walk.save("posts");
    walk.take({{"addShare", "btn_sendshare", "new-post"}});
    type(walk, Walk::find("btn_sendshare")->parent()->childByName("editBox"), "第一次来牌厅，就抓到这样一手牌！");
    pickPicture(walk);
    walk.save("new-post-with-picture");
    touchAndWait(walk, "btn_sendshare");
    touchAndWait(walk, "btn_zan");
    type(walk, Walk::find("editBox"), "大家好，请多关照");
    waitForPicture(walk);
    walk.pass(3); // the tip goes
    walk.save("own-post");
    walk.take({{"bt", "preview"}});
    // The node is there before its picture is; the width tells when the picture has come.
    walk.waitUntil("the picture", [] { return Walk::find("preview")->contentSize().width > 200; });
    walk.save("picture");
    walk.take({{Walk::Back, "sharesInfoList"}, {Walk::Back, "settingBtn"}});

    // Done while the lobby is shown, so that the list opened next asks the hall anew.
    walk.server.visit(talkAtLength);
    walk.take({{"shareBtn", "sharesInfoList"}});
    walk.waitForAnswers();
    walk.save("long-post");
    walk.take({{"btn_fenzu", "shareslist/btn", "post-groups"}});
    walk.touch(engine::as<engine::ListView>(Walk::find("shareslist"))->item(1));
    walk.waitForAnswers();
    walk.save("notices-of-the-hall");
    walk.take({
        {Walk::Back, "settingBtn"},
        {"roomBtn", "room_menu_create.png"},
        {"room_menu_list.png", "invite"},
        {"invite", "board", "ways-to-invite"},
        {"board/btn", "levelNameLabel"},
    });
    walk.waitForAnswers();
    walk.save("whom-to-invite");
    // Many nodes may be called "btn", and find() would give the first. Going through the label's
    // parent gives the one in the same row.
    walk.touch(Walk::find("levelNameLabel")->parent()->childByName("btn"));
    walk.waitForAnswers();
    walk.save("invited");
    walk.take({{Walk::Back, "room_menu_create.png"}, {Walk::Back, "settingBtn"}});
}
