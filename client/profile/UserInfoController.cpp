/*
 * Shows the signed-in user's profile and sends his edits of picture, gender and name to the hall.
 * The session's one User object is the source for everything shown: an edit is written to it when
 * the hall accepts, and the screen is then painted from it again. onEnter paints first, then opens
 * the bindings and listens for "refreshData", which repaints what may have changed elsewhere. On
 * leaving, the same notification tells other screens to do so.
 */
#include "profile/UserInfoController.h"

#include "engine/scene/Notifications.h"
#include "engine/ui/EditBox.h"
#include "framework/JsonUtil.h"
#include "framework/StringUtil.h"
#include "session/UserManager.h"
#include "session/services/ServiceCall.h"
#include "session/services/Uploads.h"
#include "ui/MainUtil.h"
#include "ui/MessageController.h"
#include "ui/QrPicture.h"
#include "ui/ShortText.h"
#include "ui/Texts.h"
#include "ui/WaitingController.h"
#include "wire/user2.h"

using qel::StringUtil;

namespace {

constexpr engine::Size AvatarSize{120, 120};
constexpr int AvatarHeight = 150; // of the picture that others see
constexpr int Female = 1;

// Fetched anew at each use instead of being kept, so callbacks that run late work on the session's
// present user.
User* user() { return UserManager::getInstance()->getUser(); }

std::string call(const char* module, const std::string& argument) {
    return fn::FunctionFactory::getInstance()->invoke(module, argument);
}

// A share of all rounds in percent.
std::string rate(std::int64_t count) {
    const std::int64_t rounds = user()->playCount;
    // Guards the division and rejects counts that cannot be a share: 37 of 120 rounds gives
    // 30.83%, while no rounds at all, or 5 of 3, gives 0.00%.
    const bool isKnown = count >= 1 && count <= rounds;
    return StringUtil::fill("%.2f%%", isKnown ? double(count) / double(rounds) * 100 : 0.0);
}

} // namespace

void UserInfoController::onEnter() {
    QELController::onEnter();
    refreshUserAvatar();
    editAvatar();
    editGender();
    editName();
    showFigures();
    showId();
    openBindings();
    engine::notifications().observe(
        "refreshData", [this](const std::any&) { showWhoHeIs(); }, this);
}

void UserInfoController::onExit() {
    QELController::onExit();
    // Stops listening before it posts, so that its own observer does not repaint a screen that is
    // being left.
    engine::notifications().removeAll(this);
    engine::notifications().post("refreshData");
}

void UserInfoController::tip(const char* key) { MessageController::tip(owner(), ui::text(key)); }

void UserInfoController::post(const std::string& path, const qel::QELDirector::Params& texts,
                              std::function<void(const rapidjson::Value& reply)> onSuccess,
                              std::function<void()> onAnswered) {
    // Success and answer are separate callbacks: the first stores what was accepted, the second
    // puts the controls right again.
    service::ask(
        {.path = "/rest/user2/user/" + path,
         .texts = texts,
         .keys = service::Account,
         .onAnswered = std::move(onAnswered),
         .onSuccess = [onSuccess = std::move(onSuccess)](const service::Reply& reply) { onSuccess(reply.body); },
         .owner = this,
         .changesCoins = true}); // what is known of him is asked for anew with them
}

// --- The picture

void UserInfoController::refreshUserAvatar() {
    if (auto* avatar = reader->find<engine::Sprite>("avatar")) MainUtil::showSelfAvatar(avatar, AvatarSize, this);
    if (auto* frame = reader->find("avatarBg")) frame->scaleToSize(AvatarSize);
}

void UserInfoController::editAvatar() {
    // Both must agree: the platform's picker has to answer "yes", and the preference, taken as 1
    // when it is not set, must not be 0.
    const bool isAllowed = call("imagePicker", "check pick") == "yes" &&
                           UserManager::getInstance()->getIntegerForKey(preference::OwnAvatar, 1) != 0;
    reader->setNodeVisiable("editAvatarBtn", isAllowed);
    reader->setNodeVisiable("editAvatarLabel", isAllowed);
    reader->addClickEventListener("editAvatarBtn", [this] {
        const auto wait = [profile = engine::Weak(owner())](const std::string&) {
            if (profile) WaitingController::showDataWaiting(profile.get());
        };
        // Picking and uploading can outlast this screen, so the closure holds it weakly and does
        // not capture this. postUserAvatar has to stay static to be callable from here.
        const auto take = [profile = engine::Weak(this)](const std::string& path) {
            // The waiting sign goes first in either case; an empty path then means that there is
            // no picture to send.
            if (profile) WaitingController::hideDataWaiting(profile->owner());
            if (!path.empty()) postUserAvatar(MainUtil::getDownloadThumbnailUrl(path, AvatarHeight), profile);
        };
        uploads::pickPicture(nullptr, {.way = "pickAvatar", .folder = "avatar", .onChosen = wait, .onArrived = take});
    });
}

// The picture may have taken longer than the user has looked at his profile.
void UserInfoController::postUserAvatar(const std::string& url, engine::Weak<UserInfoController> profile) {
    // Names no owner, unlike post, and holds the profile weakly: the new picture is stored in the
    // session even when the screen has closed, and just the repainting is left out.
    service::ask({.path = "/rest/user2/user/avatar",
                  .texts = {{user2::Avatar, url}},
                  .keys = service::Account,
                  .onSuccess =
                      [profile, url](const service::Reply& reply) {
                          // The address that was sent is the default if the reply does not name
                          // one.
                          user()->avatar = JsonUtil::getString(reply.body, user2::Avatar, url);
                          if (profile) profile->refreshUserAvatar();
                          MessageController::tipRes("main", "edit_avatar_ok");
                      },
                  .changesCoins = true}); // and whoever shows him hears of it with them
}

// --- Gender and name

void UserInfoController::showGender(int gender) {
    // Every value other than 1 shows the boy, so exactly one of the two is visible.
    reader->setNodeVisiable("genderGirl", gender == Female);
    reader->setNodeVisiable("genderBoy", gender != Female);
}

void UserInfoController::editGender() {
    showGender(user()->gender);
    for (const auto& [button, gender] : {std::pair{"girl", Female}, {"boy", 0}})
        reader->addClickEventListener(button, [this, gender = gender] {
            // Shown at once, before the hall has agreed; postUserGender takes it back if need be.
            showGender(gender);
            postUserGender(gender);
        });
}

void UserInfoController::postUserGender(int gender) {
    const auto accepted = [this, gender](const rapidjson::Value&) {
        user()->gender = gender;
        showGender(gender);
        refreshUserAvatar(); // who has no picture is shown by level and gender
    };
    // Paints from the stored gender, which changes just on acceptance, so a refused choice falls
    // back to the old one. The result is the same whichever of the two callbacks comes first.
    post("gender", {{user2::Gender, std::to_string(gender)}}, accepted, [this] { showGender(user()->gender); });
}

void UserInfoController::editName() {
    auto* edit = reader->find<engine::EditBox>("userNameEdit");
    if (!edit) return;
    edit->setFontName(qel::QELReader::getFontName());
    showName();
    // The text is read when the button is tapped, not when the handler is set. An empty name is
    // turned down here without asking the hall.
    reader->addClickEventListener(
        "submit", [this, edit] { edit->text().empty() ? tip("nickname_null") : postUserRealName(edit->text()); });
}

void UserInfoController::showName() {
    // Remembers what was put into the box, apart from what the user types there; showWhoHeIs
    // compares with it.
    shownName_ = user()->realName;
    if (auto* edit = reader->find<engine::EditBox>("userNameEdit")) edit->setText(shownName_);
}

void UserInfoController::postUserRealName(const std::string& name) {
    const auto enable = [this](bool isEnabled) {
        if (auto* button = reader->find<engine::Widget>("submit")) button->setEnabled(isEnabled);
    };
    // Disabled until the answer, so that a second tap cannot send the name twice.
    enable(false);
    const auto accepted = [this, name](const rapidjson::Value&) {
        // Must come before showName, which fills the box and shownName_ from the session.
        user()->realName = name;
        showName();
        MessageController::tipRes("main", "msg30");
    };
    post("realName", {{user2::Name, name}}, accepted, [enable] { enable(true); });
}

// --- What others see of the user

void UserInfoController::showScore() {
    reader->setLabelString("scoreLabel", StringUtil::getNumberByEurope(user()->score));
}

// The popups above this one bring coins, and the hall tells late of a change whose answer was lost. A name that is half
// typed stays.
void UserInfoController::showWhoHeIs() {
    showScore();
    showGender(user()->gender);
    refreshUserAvatar();
    // Compares with the name last put into the box, not with its present text: "abc" stored and
    // "abcd" half typed changes nothing, but a new name from the hall replaces what was typed.
    if (user()->realName != shownName_) showName();
}

void UserInfoController::showFigures() {
    showScore();
    ui::setShortText(reader->find<engine::Label>("levelLabel"), user()->levelName);
    reader->setLabelString("levelLabel2", "");
    reader->setLabelString("winLabel", rate(user()->winCount));
    reader->setLabelString("runLabel", rate(user()->runCount));
    const std::string services = UserManager::getInstance()->getUserServiceDesc();
    if (!services.empty()) reader->setLabelString("typeLabel", services);
    // The medals are added to the avatar's parent because the avatar's position is measured in
    // that node.
    if (auto* avatar = reader->find("avatar"))
        MainUtil::showMedals(avatar->parent(), avatar->position() - engine::Vec2(45, 45), user()->medals, 0.8f);
}

void UserInfoController::refreshUserData() {
    const auto show = [this](int status, rapidjson::Document& reply) {
        // Read before the labels are set, since rate and showWhoHeIs take their numbers from the
        // session. With another status the stored user stays as it was, and both rates show 0.00%.
        if (status == 200) UserManager::getInstance()->readUser(reply);
        reader->setLabelString("winLabel", status == 200 ? rate(user()->winCount) : rate(0));
        reader->setLabelString("runLabel", status == 200 ? rate(user()->runCount) : rate(0));
        showWhoHeIs();
    };
    qel::QELDirector::getInstance()->httpGetJson("/rest/user2/user", show, this);
}

void UserInfoController::showId() {
    const std::string id = std::to_string(user()->id);
    reader->setLabelString("userIDLabel", id);
    reader->addClickEventListener("copyNum", [this, id] {
        call("platform", "pasteBoard " + id);
        tip("pasteboard_num_ok");
    });
    // The picture encodes the address of a page on the hall's server with the user's id in it, so
    // it follows the server that the program is set to.
    ui::showQrPicture(this, qel::QELDirector::getInstance()->httpBaseUrl + "/mobile/userinfo.jsp?userid=" + id);
}
