/*
 * Builds a post on the screen and sends it. A picture enters the list through showImagePicker,
 * with an empty path unless it is already on the file server; finishUpload later fills in the path
 * or drops the tile. Both then call placeTiles, which works out the row, the button and the hint
 * afresh from that list. An empty path is thus the sign of an unfinished upload, and sendShares
 * refuses to send while it finds one. The group is not a field here: it is read from the
 * "regionId" entry of UserManager, which beginWith may set.
 */
#include "social/posts/SocialShareCreateController.h"

#include "engine/core/Log.h"
#include "engine/draw/ClippingNode.h"
#include "engine/scene/Action.h"
#include "framework/StringUtil.h"
#include "session/UserManager.h"
#include "session/services/ServiceCall.h"
#include "session/services/Uploads.h"
#include "social/posts/PostPicture.h"
#include "social/posts/SocialShareListController.h"
#include "ui/MessageController.h"
#include "ui/ShortText.h"
#include "ui/Texts.h"
#include "wire/sns2.h"

#include <algorithm>

using qel::StringUtil;

namespace {

constexpr engine::Size TileSize{148, 145};
constexpr float TileStep = 170;
constexpr std::size_t MostPictures = 4;
constexpr int FirstGroup = 1;
constexpr const char* Folder = "share"; // of the file server
constexpr const char* PostDraft = "post_draft";

// A node that shows the tile between round corners, as posts do, where there is a shape for them.
engine::Node* roundCorners(engine::Sprite* tile) {
    // Either way the tile gets a frame of its own as parent. placeTiles and finishUpload move and
    // remove tile->parent(), so without a frame they would act on the node that also holds the
    // button.
    engine::SpriteFrame* corners = engine::spriteFrames().find("row.png");
    if (!corners) {
        auto* frame = engine::Node::create();
        frame->addChild(tile);
        return frame;
    }
    auto* shape = engine::NineSliceSprite::create(corners);
    shape->setPreferredSize(TileSize);
    auto* frame = engine::ClippingNode::create(shape);
    frame->setAlphaThreshold(0.5f);
    frame->addChild(tile);
    return frame;
}

// Breathes while it is on its way.
void showWaiting(engine::Sprite* tile) {
    // One breath takes 1.2 seconds, half of it down to 90 and half back to 255. It repeats until
    // finishUpload stops it.
    constexpr float HalfBreath = 0.6f;
    constexpr int Pale = 90;
    tile->runAction(
        engine::repeatForever(engine::sequence({engine::fadeTo(HalfBreath, Pale), engine::fadeTo(HalfBreath, 255)})));
}

} // namespace

void SocialShareCreateController::onEnter() {
    SocialBaseController::onEnter();
    // The button's place in the layout is where the row starts. It has to be read before
    // beginWith, whose first tile makes placeTiles move the button.
    if (const engine::Node* next = reader->find("btnAddImagePicker")) firstPlace_ = next->position();
    if (const auto* hint = reader->find<engine::Label>("addtupianLabel")) pictureHint_ = hint->text();
    reader->addClickEventListener("btnAddImagePicker", [this] { pickPicture(); });
    reader->addClickEventListener("btn_sendshare", [this] { sendShares(); });
    listenToEditBox();
    if (!owner()->userText().empty()) return beginWith(owner()->userText());
    if (editBox) editBox->setText(service::takeDraft(PostDraft));
    reader->setNodeVisiable("editBoxTip", text().empty());
}

void SocialShareCreateController::beginWith(const std::string& given) {
    openedFromFeed = false;
    // "3 hello a.png" gives group 3, the text "hello" and one picture. What follows the second
    // blank is taken for pictures, so the text is a single word.
    const std::vector<std::string> words = StringUtil::splitString(given, " ");
    const int group = words.empty() || words[0].empty() ? FirstGroup : StringUtil::stringToInt(words[0]);
    UserManager::getInstance()->setIntegerForKey("regionId", group);
    if (words.size() < 2) return;
    givenText_ = words[1];
    // The text goes into the tip and not into the box, so the box stays empty and text() falls
    // back to givenText_.
    ui::setShortText(reader->find<engine::Label>("editBoxTip"), givenText_);
    for (std::size_t i = 2; i < words.size(); ++i) {
        const engine::Sprite* tile = showImagePicker(words[i]);
        if (isOnServer(words[i])) continue;
        // The callback knows its picture by the tile and not by an index: uploads may end in
        // another order, and a failed one shifts those behind it.
        uploads::sendFile(owner(), words[i], Folder,
                          [this, tile](const std::string& path) { finishUpload(tile, path); });
    }
}

void SocialShareCreateController::listenToEditBox() {
    editBox = reader->find<engine::EditBox>("editBox");
    if (!editBox) return;
    editBox->setInputMode(engine::EditBox::InputMode::SingleLine);
    editBox->setOnEvent([this](engine::TextInputWidget* box, engine::TextInputWidget::Event event) {
        using Event = engine::TextInputWidget::Event;
        if (event == Event::EditingBegan) reader->setNodeVisiable("editBoxTip", false);
        if (event == Event::EditingEnded) reader->setNodeVisiable("editBoxTip", box->text().empty());
    });
}

// What the player sees: his own words, or else those that the hint shows.
std::string SocialShareCreateController::text() const {
    return editBox && !editBox->text().empty() ? editBox->text() : givenText_;
}

// --- Pictures

void SocialShareCreateController::pickPicture() {
    // Both callbacks share this pointer: onChosen puts the tile there and finish reads it later.
    // If it is still null and the path is empty too, finishUpload finds no such tile and changes
    // nothing.
    const auto tile = std::make_shared<engine::Sprite*>(nullptr);
    const auto finish = [this, tile](const std::string& path) {
        if (!*tile && !path.empty()) *tile = showImagePicker(""); // the phone has not told that it was chosen
        finishUpload(*tile, path);
        if (!path.empty()) showPostPicture(*tile, path, TileSize);
    };
    uploads::pickPicture(owner(), {.folder = Folder,
                                   .onChosen = [this, tile](const std::string&) { *tile = showImagePicker(""); },
                                   .onArrived = finish});
}

engine::Sprite* SocialShareCreateController::showImagePicker(const std::string& path) {
    const engine::Node* next = reader->find("btnAddImagePicker");
    if (!next) return nullptr;
    auto* tile = engine::Sprite::createWithFrameName("icon_image_index.png");
    tile->scaleToSize(TileSize);
    next->parent()->addChild(roundCorners(tile));
    // Stored before placeTiles, which counts it. A path of this machine is stored as "", so that
    // sendShares cannot take it for one of the file server.
    pictures.push_back({tile, isOnServer(path) ? path : ""});
    placeTiles();
    if (isOnServer(path)) {
        showPostPicture(tile, path, TileSize);
    } else {
        if (!path.empty()) showLocalPicture(tile, path, TileSize);
        showWaiting(tile);
    }
    return tile;
}

// A picture that did not get there goes, so that nobody believes that it is in the post.
void SocialShareCreateController::finishUpload(const engine::Sprite* tile, const std::string& path) {
    const auto picture = std::ranges::find(pictures, tile, [](const Picture& each) { return each.tile.get(); });
    if (picture == pictures.end()) return;
    engine::log("image=%s", path.c_str());
    picture->path = path;
    // The breath may be stopped half way, so the opacity has to be set back by hand.
    picture->tile->stopAllActions();
    picture->tile->setOpacity(255);
    if (path.empty()) {
        picture->tile->parent()->removeFromParent();
        pictures.erase(picture);
    }
    placeTiles();
}

// In a row, with the button for the next one at its end while there is room.
void SocialShareCreateController::placeTiles() {
    // With two pictures the tiles stand 0 and 170 from firstPlace_ and the button 340. With four
    // the button is hidden, and a failed upload brings it back.
    const auto place = [this](std::size_t i) { return firstPlace_ + engine::Vec2(TileStep * float(i), 0); };
    for (std::size_t i = 0; i < pictures.size(); ++i)
        pictures[i].tile->parent()->setPosition(place(i));
    const bool isFull = pictures.size() >= MostPictures;
    if (engine::Node* next = reader->find("btnAddImagePicker")) {
        next->setPosition(place(pictures.size()));
        next->setVisible(!isFull);
    }
    const bool isWaiting = std::ranges::any_of(pictures, &std::string::empty, &Picture::path);
    reader->setLabelString("addtupianLabel", isWaiting ? ui::text("picture_uploading")
                                             : isFull  ? ui::text("sharemsg5")
                                                       : pictureHint_);
}

// --- The post

void SocialShareCreateController::sendShares() {
    std::string paths;
    for (const Picture& picture : pictures) {
        if (picture.path.empty()) return MessageController::tipRes("main", "sharemsg11");
        paths += (paths.empty() ? "" : ";") + picture.path;
    }
    if (text().empty() && paths.empty()) return MessageController::tipRes("main", "sharemsg4");
    const int group = UserManager::getInstance()->getIntegerForKey("regionId");
    service::ask({.path = "/rest/sns2/share",
                  .texts = {{sns2::Text, text()}, {sns2::Pictures, paths}, {sns2::Group, std::to_string(group)}},
                  .keys = service::Posts,
                  .onSuccess = [this](const service::Reply&) { close(); },
                  .failureTip = "sharemsg2",
                  .owner = this,
                  .wish = service::newWish(),
                  .outlivesProgram = true,
                  .draft = {PostDraft, text()}});
}

void SocialShareCreateController::close() {
    // The feed is looked for through the owner's parent, so this has to come before the owner is
    // removed. A post begun elsewhere gets a message in place of the reload.
    if (!openedFromFeed)
        MessageController::tipRes("main", "sharemsg1");
    else if (auto* feed = qel::findController<SocialShareListController>(owner()->parent()))
        feed->loadShareList(std::to_string(UserManager::getInstance()->getIntegerForKey("regionId", FirstGroup)));
    owner()->removeFromParent();
}
