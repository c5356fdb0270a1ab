#include "app/ScreenCapture.h"
#include "engine/device/Device.h"
#include "engine/scene/Action.h"
#include "framework/QELDirector.h"
#include "framework/StringUtil.h"
#include "landlord/table/BaseGameLayer.h"
#include "landlord/table/TableParts.h"
#include "landlord/table/VisibleRect.h"
#include "session/UserManager.h"
#include "social/posts/InviteTypeController.h"
#include "ui/Texts.h"

using engine::Sprite;
using engine::Vec2;

namespace {

// The first picture that was shared; later ones show the same.
std::string imageLocalUrl;

engine::MenuItemSprite* popupButton(const std::string& name, Vec2 place, engine::MenuItem::Handler handler) {
    auto* item =
        engine::MenuItemSprite::create(Sprite::createWithFrameName(name + ".png"),
                                       Sprite::createWithFrameName(name + "_s.png"), nullptr, std::move(handler));
    item->setPosition(place);
    return item;
}

} // namespace

void BaseGameLayer::showWins(int count) {
    m_iWinCount = count;
    showPopup("liansheng.png", -5, -70, count, "wincount");
}

void BaseGameLayer::showWeeklyWins(int multiple) {
    m_iWeeklyWins = multiple;
    showPopup("zuigaobei.png", 0, -110, multiple, "winbet");
}

void BaseGameLayer::showPopup(const char* frame, float raysX, float numberY, int number, const char* kind) {
    table::remove(this, {tag::WinPopup});
    Sprite* popup = table::medal(frame, VisibleRect::center() + Vec2(0, 100), raysX, numberY, number);
    const engine::Size size = popup->contentSize();
    addChild(popup, 1000, tag::WinPopup);
    engine::Menu* menu = engine::Menu::create();
    menu->setAnchorPoint({0, 0});
    menu->setPosition(0, 0);
    popup->addChild(menu, 10);
    const bool canShare = InviteTypeController::isOffered("game");
    menu->addChild(popupButton("btn_jixuyouxi", {size.width / 2 - (canShare ? 140.f : 0), -80},
                               [this](engine::MenuItem* sender) { onContinueGame(sender); }));
    engine::MenuItem* share = popupButton("btn_xyyx", {size.width / 2 + 140, -80},
                                          [this](engine::MenuItem* sender) { shareSnapshot(sender); });
    share->setUserData(kind);
    share->setVisible(canShare);
    menu->addChild(share, 0, 1);
    if (UserManager::getInstance()->getBoolForKey("enable_vibrate", true)) engine::device::vibrate(0.5);
}

void BaseGameLayer::onContinueGame(engine::MenuItem*) {
    table::remove(this, {tag::WinPopup});
    updateButtonStart();
}

void BaseGameLayer::shareSnapshot(engine::MenuItem* sender) {
    if (!sender) return;
    const std::string kind = sender->userText();
    engine::log("wintype==%s", kind.c_str());
    const bool isMultiple = kind == "winbet";
    const std::string& words = ui::text(isMultiple ? "share_win_bet" : "share_win_count");
    const std::string text = qel::StringUtil::fill(words, isMultiple ? m_iWeeklyWins : m_iWinCount);
    if (!imageLocalUrl.empty()) return table::share(this, text, imageLocalUrl);
    captureScreen([text, layer = engine::Weak<BaseGameLayer>(this)](const std::string& picture) {
        imageLocalUrl = picture;
        if (layer) table::share(layer.get(), text, picture);
    });
}
