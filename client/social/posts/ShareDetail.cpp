// The chosen post: its text and pictures, who likes it, and what others say about it.
#include "engine/draw/Sprite.h"
#include "engine/ui/Text.h"
#include "framework/JsonUtil.h"
#include "framework/StringUtil.h"
#include "session/UserManager.h"
#include "session/services/ServiceCall.h"
#include "social/PicturePreview.h"
#include "social/posts/PostPicture.h"
#include "social/posts/SocialShareListController.h"
#include "ui/ConfirmController.h"
#include "ui/MainUtil.h"
#include "ui/MessageController.h"
#include "ui/ShortText.h"
#include "ui/Texts.h"
#include "ui/WaitingController.h"
#include "wire/sns2.h"

using qel::StringUtil;
using ui::text;

namespace {

constexpr engine::Size AvatarSize{60, 60};
constexpr engine::Size PictureSize{120, 130};
constexpr float PictureStep = 140;        // from one to the next
constexpr float TapSize = 150;            // at least
constexpr float LineHeight = 33;          // of a text that needs no more room than the layout has
constexpr float PostHeight = 300;         // and that of its text
constexpr std::size_t LongestText = 3000; // bytes; the hall takes less

// Where the layout has room for large ones. Five fit in a row, which is as many as posts have.
constexpr float LargePictureGap = 10;
// The sizes keep a full row about equally wide: four take 4 * 184 + 3 * 10 = 766, and five take 5
// * 144 + 4 * 10 = 760.
engine::Size largePictureSize(std::size_t count) {
    if (count == 1) return {280, 172};
    return count <= 4 ? engine::Size{184, 160} : engine::Size{144, 125};
}

// A positive y moves up. Layouts may lack the node, which is then passed over.
void moveBy(engine::Node* node, float y) {
    if (node) node->setPosition(node->position() + engine::Vec2(0, y));
}

// Where words wait that did not become a comment of that post.
std::string draftOf(int post) { return "comment_draft_" + std::to_string(post); }

// Sets the text and tells how high it has become.
float fillText(engine::Label* label, const std::string& content) {
    if (!label) return 0;
    // The height can be measured only after the text is set, since it depends on how the lines
    // break.
    label->setText(std::string(ui::firstBytes(content, LongestText)));
    return label->boundingBox().height;
}

// While it is being filled a row hangs nowhere.
engine::Node* rootOf(const qel::QELReader* row) {
    // Climbs from the content to the topmost parent, which is the row's own root only as long as
    // the row is not in the list. Without a "content" node there is no root.
    engine::Node* node = row->find("content");
    while (node && node->parent())
        node = node->parent();
    return node;
}

// The holder's children are placed for the standard height, counted from below. Raising the holder
// by the difference keeps them at the same distance from the upper edge when the row grows.
void resize(qel::QELReader* row, float height, float standard) {
    engine::Node* root = rootOf(row);
    engine::Node* holder = row->find("node");
    if (root) root->setContentSize({root->contentSize().width, height});
    if (holder) holder->setPosition(holder->position().x, height - standard);
}

} // namespace

// A post and its comments share this form. Pictures and actions stay joined by ";" until a row is
// filled, and the like is kept as text, to be compared with "true".
ShareSession::ShareSession(const rapidjson::Value& record)
    : id(JsonUtil::getInt(record, sns2::Id))
    , userId(JsonUtil::getInt(record, sns2::Author))
    , name(JsonUtil::getString(record, sns2::AuthorName))
    , avatar(JsonUtil::getString(record, sns2::AuthorAvatar))
    , gender(JsonUtil::getInt(record, sns2::AuthorGender))
    , level(JsonUtil::getInt(record, sns2::AuthorLevel))
    , time(JsonUtil::getString(record, sns2::Time))
    , content(JsonUtil::getString(record, sns2::Text))
    , pictures(JsonUtil::getString(record, sns2::Pictures))
    , liked(JsonUtil::getString(record, sns2::IsLiked))
    , likers(JsonUtil::getString(record, sns2::Likers))
    , actions(JsonUtil::getString(record, sns2::Actions))
    , count(JsonUtil::getInt(record, sns2::Comments)) {}

// What is seen, marked and answered is one post: the one before goes at once.
void SocialShareListController::refreshGameShareInformation() {
    if (!shareSessions.empty() && shareSessions.front()->id != curShareId) {
        shareSessions.clear();
        showShareInfo();
    }
    // Takes back the hiding that showShareInfo does when it has no entries, as just above.
    reader->setNodeVisiable("sharesInfoList", true);
    shareInfoList.load(
        "/rest/sns2/share/" + std::to_string(curShareId), {},
        [this](const rapidjson::Document& reply) {
            // The order of the reply matters: the front entry is taken for the post and all later
            // ones for its comments.
            shareSessions.clear();
            for (const rapidjson::Value& record : JsonUtil::getArray(reply, sns2::Posts))
                shareSessions.push_back(std::make_shared<const ShareSession>(record));
            showShareInfo();
        },
        [this](int status) {
            // 404 means that the post no longer exists, so it is forgotten here too. Any other
            // status leaves the choice as it is.
            if (status != 404) return;
            MessageController::tipRes("main", "sharemsg14");
            forgetShare(curShareId);
        });
}

void SocialShareListController::showShareInfo() {
    reader->setNodeVisiable("pullToRefreshNode", false);
    reader->setNodeVisiable("sharesInfoList", !shareSessions.empty());
    // Compares pointers and not ids, so exactly the front entry of the present list counts as the
    // post. An empty list has no rows, and front() is then not reached.
    const auto isPost = [this](const Entry& entry) { return entry == shareSessions.front(); };
    shareInfoList.show(
        shareSessions,
        [this, isPost](qel::QELReader* row, const Entry& entry) {
            isPost(entry) ? fillPost(row, entry) : fillComment(row, entry);
        },
        [isPost](const Entry& entry) {
            return isPost(entry) ? "layout/socialsharelist_item1.qel" : "layout/socialsharelist_item2.qel";
        });
    // After a comment of the player's own the list moves to the last row. The exchange clears the
    // flag, so later refreshes leave the list where it is.
    if (std::exchange(hasCommented_, false)) shareInfoList.reveal(shareSessions.size() - 1);
    auto* like = reader->find<engine::Button>("btn_zan");
    if (like) like->setOnClick({}); // the post before is no longer seen
    if (!like || shareSessions.empty()) return;
    takeDraft();
    const Entry post = shareSessions.front();
    setZanBtn(post->liked, like);
    zanReady = true;
    // The click holds the very post that was shown, so whether it likes or unlikes follows what
    // the player saw. The first tap takes zanReady away, and further ones do nothing until the
    // post is shown anew or the request fails.
    like->setOnClick([this, post](engine::Widget*) {
        if (!std::exchange(zanReady, false)) return;
        post->liked == "true" ? deleteZan(post->id) : postZan(post->id);
    });
}

// --- The post

void SocialShareListController::fillPost(qel::QELReader* row, const Entry& post) {
    offerDelete(row, "deleteShareBtn", "deleteShareContent", post);
    if (auto* avatar = row->find<engine::Sprite>("infoavatar"))
        MainUtil::showAvatar(avatar, post->avatar, post->gender, post->level, AvatarSize, this);
    ui::setShortText(row->find<engine::Label>("infoname"), post->name.empty() ? text("name_unkown") : post->name);
    row->setLabelString("infodatetime", post->time);
    row->setLabelString("123", std::to_string(post->count));
    ui::setShortText(row->find<engine::Label>("zanName"), post->likers);
    row->setNodeVisiable("zan", !post->likers.empty());

    // What stands below the text makes room for it, and without pictures it moves up.
    const float height = fillText(row->find<engine::Label>("content"), post->content);
    // Only the height beyond one line counts: a text 99 high without actions gives 99 - 33 = 66,
    // and a single line gives 0. The text has to be set before this, because addActions measures
    // it to place the links.
    const float shift = std::max(0.f, height - LineHeight) + addActions(row, post->actions);
    const std::vector<std::string> pictures = StringUtil::splitString(post->pictures, ";");
    const bool areLarge = !row->getProperty("largePictures").empty();
    const engine::Size size = areLarge ? largePictureSize(pictures.size()) : PictureSize;
    const float step = areLarge ? size.width + LargePictureGap : PictureStep;
    // Room that is saved and not needed: 140 when there are no pictures, 60 when there are
    // pictures but no text.
    const float up = pictures.empty() ? 140 : post->content.empty() ? 60 : 0;
    // How much higher the pictures are than the standard 130. One large picture gives 172 - 130 =
    // 42, and five give 125 - 130 = -5, which makes the row a little lower.
    const float more = pictures.empty() ? 0 : size.height - PictureSize.height;
    moveBy(row->find("zanbg"), up - shift - more);
    // The node of the layout only marks where the first picture goes. It is hidden, and the real
    // pictures are added beside it under the same parent.
    if (engine::Node* place = row->find("shareimage")) {
        place->setVisible(false);
        const engine::Vec2 first = place->position() + engine::Vec2(0, up - shift - more);
        for (std::size_t i = 0; i < pictures.size(); ++i)
            showImagePicker(place->parent(), pictures[i], first + engine::Vec2(step * float(i), 0), size);
    }
    // A text 99 high with one large picture gives 300 + 33 + 66 + 42 = 441. One line without
    // pictures or actions gives 333 - 140 = 193.
    resize(row, PostHeight + LineHeight + shift + more - up, PostHeight);
}

// What the hall offers below a post of its own. Returns the room that it takes. Who reads the rules at a table is not
// led away from his hand.
float SocialShareListController::addActions(qel::QELReader* row, const std::string& actions) {
    constexpr float Gap = 50;
    constexpr float Room = 20;
    engine::Node* board = row->find("shareActions");
    const engine::Node* content = row->find("content");
    if (actions.empty() || !board || !content || windows::areAtTable()) return 0;
    // Measured from the text's height, so the text must already be in place.
    board->setPosition(content->position() + engine::Vec2(10, -content->boundingBox().height - Room));
    board->setVisible(true);
    float x = Room;
    for (const std::string& action : StringUtil::splitString(actions, ";")) {
        const std::vector<std::string> parts = StringUtil::splitString(action, "|");
        // An action is written as "words|command"; one without both parts gets no link.
        if (parts.size() < 2) continue;
        auto* link = engine::Text::create(parts[0], qel::QELReader::getFontName(), 36);
        link->setTextColor(qel::QELReader::getColor3B("#6e2700"));
        link->setTouchEnabled(true);
        link->setAnchorPoint({0, 0.5f});
        link->setPosition(x, 0);
        link->setOnClick([command = parts[1]](engine::Widget*) {
            fn::FunctionFactory::getInstance()->invoke(command, fn::Source::Server);
        });
        board->addChild(link);
        // The next link starts where this one really ends, since the width depends on its words.
        x = link->boundingBox().maxX() + Gap;
    }
    // The links stand in a single row, so the room is the same however many there are.
    return Room;
}

void SocialShareListController::showImagePicker(engine::Node* parent, const std::string& picture, engine::Vec2 position,
                                                engine::Size size) {
    auto* cell = qel::QELReader::create();
    auto* root = cell->read("layout/socialshareimage.qel");
    auto* sprite = cell->find<engine::Sprite>("sprite");
    if (!root || !sprite) return;
    parent->addChild(root);
    // Moves the cell by half of what it is larger than the standard size: 280 by 172 instead of
    // 120 by 130 gives 80 and 21. A cell of the standard size stays where it is.
    root->setPosition(position + engine::Vec2(size.width - PictureSize.width, size.height - PictureSize.height) / 2);
    // The place stays without a picture until one has been loaded.
    sprite->setVisible(false);
    if (auto* shape = cell->find<engine::NineSliceSprite>("shape")) shape->setPreferredSize(size);
    if (auto* button = cell->find("bt")) {
        button->setScale(1);
        // Small pictures get a larger area for the finger: 120 by 130 becomes 150 by 150, while
        // 280 by 172 stays as it is.
        button->setContentSize({std::max(size.width, TapSize), std::max(size.height, TapSize)});
        button->setAnchorPoint({0.5f, 0.5f});
        button->setPosition(sprite->position());
    }
    cell->addClickEventListener("bt", [this, picture] { showPreviewImageDialog(picture); });
    if (picture.starts_with("/upload")) showPostPicture(sprite, picture, size);
}

void SocialShareListController::showPreviewImageDialog(const std::string& picture) {
    showPicturePreview(owner(), picture);
}

// --- Comments

void SocialShareListController::fillComment(qel::QELReader* row, const Entry& comment) {
    offerDelete(row, "deleteCommentBtn", "deleteCommentContent", comment);
    if (auto* avatar = row->find<engine::Sprite>("avatar"))
        MainUtil::showAvatar(avatar, comment->avatar, comment->gender, comment->level, AvatarSize, this);
    ui::setShortText(row->find<engine::Label>("username"), comment->name.empty() ? text("name_unkown") : comment->name);
    row->setLabelString("datetime", comment->time);
    // A comment 66 high is 33 more than the layout allows for, so the line moves down by 33 and
    // the row grows by the same. A single line changes nothing.
    const float more = fillText(row->find<engine::Label>("content"), comment->content) - LineHeight;
    moveBy(row->find("line"), -more);
    const engine::Node* root = rootOf(row);
    // The root still has the height of the layout here; it serves as the standard and is read
    // before resize changes it.
    if (root) resize(row, root->contentSize().height + more, root->contentSize().height);
}

void SocialShareListController::listenToEditBox() {
    editBox = reader->find<engine::EditBox>("editBox");
    if (!editBox) return;
    editBox->setInputMode(engine::EditBox::InputMode::SingleLine);
    // Where no post is shown the words wait for one.
    const auto send = [this] {
        // Checked before the box is emptied, or the words would be lost.
        if (shareSessions.empty()) return;
        const std::string written = editBox->text();
        // Emptied before the request, so that words which come back after a failure are not joined
        // to a second copy of themselves.
        editBox->setText("");
        sendcomments(written);
        // The hint is shown by hand, since the box has just been emptied by code and not by
        // typing.
        reader->setNodeVisiable("editBoxTip", true);
    };
    reader->addClickEventListener("sendBtn", send);
    editBox->setOnEvent([this, send](engine::TextInputWidget* box, engine::TextInputWidget::Event event) {
        using Event = engine::TextInputWidget::Event;
        if (event == Event::Returned && !box->text().empty()) send();
        // The hint hides as soon as editing begins, even in an empty box, and returns on a change
        // or at the end if nothing is written.
        if (event == Event::EditingBegan || event == Event::EditingEnded || event == Event::TextChanged)
            reader->setNodeVisiable("editBoxTip", event != Event::EditingBegan && box->text().empty());
    });
}

void SocialShareListController::sendcomments(const std::string& written) {
    if (written.empty()) return MessageController::tipRes("main", "sharemsg4");
    if (shareSessions.empty()) return;
    // The number is kept for the answer, by which time the player may be reading another post.
    const int post = shareSessions.front()->id;
    const service::Draft draft{draftOf(post), written};
    // Storing comes first, because takeDraft asks only for the draft of the post now in view. If
    // that is another one, these words stay stored under their own post.
    const auto giveBack = [this, draft] {
        service::keepDraft(draft);
        takeDraft();
    };
    // An answer about a post that is no longer chosen must not reload the present one.
    const auto look = [this, post] {
        if (post == curShareId) refreshGameShareInformation();
    };
    // Comments go to the same path as posts; the field Commented, with the number of the post,
    // makes the difference.
    service::ask({.path = "/rest/sns2/share",
                  .texts = {{sns2::Text, written}, {sns2::Commented, std::to_string(post)}},
                  .keys = service::Posts,
                  .onSuccess =
                      [this, look](const service::Reply&) {
                          MessageController::tipRes("main", "sharemsg8");
                          // Set before look(), whose refresh ends in showShareInfo, where the flag
                          // moves the list to the new comment.
                          hasCommented_ = true;
                          look();
                      },
                  .onRefused =
                      [giveBack, look](const service::Reply& reply) {
                          giveBack();
                          reply.runMessage();
                          look(); // it may have gone
                      },
                  .failureTip = "sharemsg9",
                  .onFailed = giveBack,
                  .owner = this,
                  .wish = service::newWish(),
                  .outlivesProgram = true,
                  .draft = draft});
}

// Nobody types anything twice, also when he has gone on typing or has read another post meanwhile.
void SocialShareListController::takeDraft() {
    // The store is not asked until there is a box and a post, so words that have no place yet
    // remain in it.
    if (!editBox || shareSessions.empty()) return;
    const std::string written = service::takeDraft(draftOf(shareSessions.front()->id));
    if (written.empty()) return;
    // What has been typed meanwhile stays in front: "yes" in the box and a draft "thanks" become
    // "yes thanks".
    editBox->setText(editBox->text().empty() ? written : editBox->text() + ' ' + written);
    reader->setNodeVisiable("editBoxTip", false);
}

// He reads something else now, and finds the words when he comes back to the post that they are meant for.
void SocialShareListController::putDraftAside() {
    // The draft is filed under curShareId, so this has to run before another post is chosen. Zero
    // stands for no post, and the words then stay in the box.
    if (!editBox || editBox->text().empty() || curShareId == 0) return;
    service::keepDraft({draftOf(curShareId), editBox->text()});
    editBox->setText("");
}

// --- Likes, and what the player takes back

void SocialShareListController::setZanBtn(const std::string& liked, engine::Button* button) {
    if (button)
        button->setNormalPicture(liked == "true" ? "btn_zan2.png" : "btn_zan1.png", engine::PictureSource::Frame);
}

void SocialShareListController::postZan(int post) { changeZan(post, service::Method::Post, nullptr); }
void SocialShareListController::deleteZan(int post) { changeZan(post, service::Method::Delete, "msg3"); }

// Liking and unliking differ only in the method and the tip on failure. The picture of the button
// is not changed here: it follows from the reloaded post, so it shows what the server counts.
void SocialShareListController::changeZan(int post, service::Method method, const char* failureTip) {
    service::ask({.method = method,
                  .path = "/rest/sns2/share/{id}/praise",
                  .id = std::to_string(post),
                  .keys = service::Posts,
                  .onSuccess =
                      [this](const service::Reply&) {
                          // This also makes the button ready again, by way of showShareInfo once
                          // the post has arrived.
                          refreshGameShareInformation(); // until then a tap would mean what he sees no more
                      },
                  .onRefused =
                      [this](const service::Reply& reply) {
                          reply.runMessage();
                          refreshGameShareInformation(); // it may have gone
                      },
                  .failureTip = failureTip,
                  .onFailed =
                      [this] {
                          // Made ready here as well, since the refresh may fail like the request
                          // did, and the button would then stay dead.
                          zanReady = true;
                          refreshGameShareInformation(); // it may count, though its answer is lost
                      },
                  .owner = this});
}

// Both the button and its label appear only on entries that the player has written, be it the post
// or a comment.
void SocialShareListController::offerDelete(qel::QELReader* row, const char* button, const char* label,
                                            const Entry& entry) {
    const bool isOwn = entry->userId == UserManager::getInstance()->getUser()->id;
    row->setNodeVisiable(button, isOwn);
    row->setNodeVisiable(label, isOwn);
    row->addClickEventListener(button, [this, entry] {
        ConfirmController::confirm(text("sharemsg12"),
                                   [screen = engine::Weak<SocialShareListController>(this), entry](engine::Widget*) {
                                       // The question can outlast the screen, so the lambda holds
                                       // it weakly and checks before it reads the list.
                                       if (!screen) return;
                                       const auto& shown = screen->shareSessions;
                                       // Decided when the answer comes, by comparing with the post
                                       // in view at that moment. The entry itself is held by the
                                       // lambda and stays valid even if the list has been
                                       // replaced.
                                       const bool isPost = !shown.empty() && entry->id == shown.front()->id;
                                       isPost ? screen->deleteShare(entry->id) : screen->deleteComment(entry->id);
                                   });
    });
}

void SocialShareListController::deleteShare(int post) {
    // With the post its comments leave the view too, so there is nothing to reload; the post is
    // forgotten instead.
    remove(post, [this, post] { forgetShare(post); });
}

void SocialShareListController::deleteComment(int comment) {
    // The post stays, and a reload brings its remaining comments and the new count.
    remove(comment, [this] { refreshGameShareInformation(); });
}

// Posts and comments are deleted by the same request, as both are entries with a number. What
// differs is what follows, and onRemoved runs only after success, so a refused deletion changes
// nothing on the screen.
void SocialShareListController::remove(int entry, std::function<void()> onRemoved) {
    service::ask({.method = service::Method::Delete,
                  .path = "/rest/sns2/share/{id}",
                  .id = std::to_string(entry),
                  .keys = service::Posts,
                  .onSuccess =
                      [onRemoved = std::move(onRemoved)](const service::Reply&) {
                          MessageController::tipRes("main", "sharemsg13");
                          onRemoved();
                      },
                  .owner = this});
}
