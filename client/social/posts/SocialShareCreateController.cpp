#include "social/posts/SocialShareCreateController.h"

#include "engine/core/Log.h"
#include "engine/draw/Sprite.h"
#include "framework/StringUtil.h"
#include "session/ServiceCall.h"
#include "session/UserManager.h"
#include "social/posts/PostPicture.h"
#include "social/posts/SocialShareListController.h"
#include "ui/MainUtil.h"
#include "ui/MessageController.h"
#include "ui/ShortText.h"

using qel::StringUtil;

namespace {

constexpr engine::Size TileSize{155, 152};
constexpr float TileStep = 170;
constexpr int MostPictures = 4;
constexpr int FirstGroup = 1;

void call(const char* module, const std::string& order) { fn::FunctionFactory::getInstance()->invoke(module, order); }

std::string join(const std::vector<std::string>& paths) {
    std::string text;
    for (const std::string& path : paths)
        text += (text.empty() ? "" : ";") + path;
    return text;
}

} // namespace

void SocialShareCreateController::onEnter() {
    SocialBaseController::onEnter();
    reader->addClickEventListener("btnAddImagePicker",
                                  [] { call("imagePicker", "pick " + MainUtil::getUploadUrl("share")); });
    reader->addClickEventListener("btn_sendshare", [this] { sendShares(); });
    listenToEditBox();
    qel::QELDirector* director = qel::QELDirector::getInstance();
    director->addFunction(
        "imagePicker_callback",
        [this](const std::string& answer) {
            const std::vector<std::string> words = StringUtil::splitString(answer, " ");
            if (words.size() < 2 || words[0] != "imageUploadFinish") return;
            addPicture(words[1]);
            showImagePicker(words[1]);
        },
        this);
    director->addFunction(
        "upload_callback",
        [this](const std::string& path) {
            engine::log("upload_callback=%s", path.c_str());
            if (uploads_ > 0) --uploads_;
            if (!path.empty()) addPicture(path);
        },
        this);
    if (!owner()->userText().empty()) beginWith(owner()->userText());
}

void SocialShareCreateController::beginWith(const std::string& given) {
    openedFromFeed = false;
    const std::vector<std::string> words = StringUtil::splitString(given, " ");
    const int group = words.empty() || words[0].empty() ? FirstGroup : StringUtil::stringToInt(words[0]);
    UserManager::getInstance()->setIntegerForKey("regionId", group);
    if (words.size() < 2) return;
    text = words[1];
    ui::setShortText(reader->find<engine::Label>("editBoxTip"), text);
    for (std::size_t i = 2; i < words.size(); ++i) {
        showImagePicker(words[i]);
        if (isOnServer(words[i])) {
            addPicture(words[i]);
        } else {
            ++uploads_;
            call("platform", "upload " + MainUtil::getUploadUrl("share") + " " + words[i]);
        }
    }
}

// The text is taken however the player is done with it: also by a tap on the button that sends it.
void SocialShareCreateController::listenToEditBox() {
    editBox = reader->find<engine::EditBox>("editBox");
    if (!editBox) return;
    editBox->setInputMode(engine::EditBox::InputMode::SingleLine);
    editBox->setOnEvent([this](engine::TextInputWidget* box, engine::TextInputWidget::Event event) {
        using Event = engine::TextInputWidget::Event;
        if (event == Event::EditingBegan) reader->setNodeVisiable("editBoxTip", false);
        if (event != Event::EditingEnded) return;
        if (!box->text().empty()) text = box->text();
        reader->setNodeVisiable("editBoxTip", box->text().empty());
    });
}

// --- Pictures

void SocialShareCreateController::addPicture(const std::string& path) {
    pictures.push_back(path);
    engine::log("image=%s", join(pictures).c_str());
}

void SocialShareCreateController::showImagePicker(const std::string& path) {
    engine::Node* next = reader->find("btnAddImagePicker");
    if (!next) return;
    auto* tile = engine::Sprite::createWithFrameName("icon_image_index.png");
    tile->scaleToSize(TileSize);
    tile->setPosition(next->position());
    next->parent()->addChild(tile);
    next->setPosition(next->position() + engine::Vec2(TileStep, 0));
    if (isOnServer(path))
        showPostPicture(tile, path, TileSize);
    else
        showLocalPicture(tile, path, TileSize);
    if (++pictureCount < MostPictures) return;
    next->setVisible(false);
    reader->setLabelRes("addtupianLabel", "main", "sharemsg5");
}

// --- The post

void SocialShareCreateController::sendShares() {
    if (isSending_) return;
    if (uploads_ > 0) return MessageController::tipRes("main", "sharemsg11");
    if (text.empty() && pictures.empty()) return MessageController::tipRes("main", "sharemsg4");
    isSending_ = true;
    const auto allowAgain = [this] { isSending_ = false; };
    const int group = UserManager::getInstance()->getIntegerForKey("regionId");
    service::ask({.path = "/rest/sns2/share",
                  .values = {{"v", StringUtil::urlEncode(text)},
                             {"w", StringUtil::urlEncode(join(pictures))},
                             {"z", std::to_string(group)}},
                  .keys = service::Posts,
                  .onSuccess = [this](const service::Reply&) { close(); },
                  .onRefused =
                      [allowAgain](const service::Reply& reply) {
                          allowAgain();
                          reply.runMessage();
                      },
                  .failureTip = "sharemsg2",
                  .onFailed = allowAgain,
                  .owner = this});
}

void SocialShareCreateController::close() {
    if (!openedFromFeed)
        MessageController::tipRes("main", "sharemsg1");
    else if (auto* feed = qel::findController<SocialShareListController>(owner()->parent()))
        feed->loadShareList(std::to_string(UserManager::getInstance()->getIntegerForKey("regionId", FirstGroup)));
    owner()->removeFromParent();
}
