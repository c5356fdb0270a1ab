/*
 * Shows the products on sale and turns taps into "buy" and "showDetail" commands carrying the
 * product's id. The products come through UserManager; when that fails, the page keeps asking
 * every few seconds until it succeeds. A row is put together from the product's own texts, with a
 * price at the head of the detail moved onto the button, and an icon chosen from the product or
 * from its kind.
 */
#include "rewards/ChargeController.h"

#include "engine/scene/Notifications.h"
#include "engine/ui/Button.h"
#include "session/UserManager.h"
#include "ui/MainUtil.h"
#include "ui/ShortText.h"
#include "ui/TabController.h"
#include "ui/WaitingController.h"

#include <algorithm>

namespace {

constexpr int TapPause = 2; // seconds
constexpr float SecondsToAskAgain = 5;
constexpr engine::Size IconSize{130, 130};

struct KindIcon {
    std::string_view kind;
    const char* frame;
};
// The first entry must stay the coins, because showIcon() recognises them by their position in
// this table.
constexpr KindIcon KindIcons[] = {{"score", "icon_game_bean.png"},
                                  {"props", "icon_property.png"},
                                  {"service", "icon_vip.png"},
                                  {"package", "icon_package.png"}};

constexpr std::string_view Separator = " · ";

// The price with which the words begin, "¥6 · 随时上桌"; "" where other words follow it.
std::string_view priceIn(std::string_view detail) {
    // Without a separator, find() gives npos and the whole detail is examined. "¥6" passes; "¥"
    // alone fails the size test, and "¥6 off" fails because of the characters after the number.
    constexpr std::string_view Currency = "¥";
    const std::string_view first = detail.substr(0, detail.find(Separator));
    const bool isPrice = first.starts_with(Currency) && first.size() > Currency.size() &&
                         first.find_first_not_of("0123456789.,", Currency.size()) == first.npos;
    return isPrice ? first : "";
}

// A price goes on the button.
void showDetail(qel::QELReader* row, std::string_view detail) {
    // A row without this button keeps the price in its detail text, so the price is not lost.
    auto* button = row->find<engine::Button>("visit");
    if (const std::string_view price = priceIn(detail); button && !price.empty()) {
        button->setTitle(std::string(price));
        // Sizes count bytes, in UTF-8 three for "¥6" and four for the separator, so "¥6 · abc"
        // loses seven and leaves "abc". For a bare "¥6" the minimum limits the cut to three;
        // remove_prefix must not go beyond the end.
        detail.remove_prefix(std::min(price.size() + Separator.size(), detail.size()));
    }
    ui::setShortText(row->find<engine::Label>("detail"), std::string(detail));
}

void invoke(const char* command, int product) {
    fn::FunctionFactory::getInstance()->invoke(command, std::to_string(product));
}

} // namespace

void ChargeController::onEnter() {
    QELController::onEnter();
    TabController::showShop(reader->find("bg"), "charge");
    products_.open(this, "listView", "layout/charge_item.qel");
    loadCharge();
    // The purchase speaks for itself; the phone's side need not hear of it.
    fn::FunctionFactory::getInstance()->addHandler(
        "buy_callback", [](const std::string&) { return ""; }, this, fn::Runs::Anywhere);
}

void ChargeController::onExit() {
    QELController::onExit();
    engine::notifications().post("refreshData");
}

// The waiting sign is put up here and taken down only on success, so it stays while a failed load
// waits for its next try.
void ChargeController::loadCharge() {
    engine::Node* list = products_.view();
    WaitingController::showDataWaiting(list);
    const auto show = [this, list](const std::vector<Product*>& products) {
        WaitingController::hideDataWaiting(list);
        loadChargeResult(products);
    };
    // Each failure schedules a single new attempt five seconds later, and that attempt can fail
    // and schedule again.
    const auto fail = [this] {
        owner()->scheduleOnce(
            "ask again", [this](float) { loadCharge(); }, SecondsToAskAgain);
    };
    UserManager::getInstance()->onProducts("/rest/game2/products", this, show, fail);
}

void ChargeController::loadChargeResult(const std::vector<Product*>& products) {
    products_.show(products, [this](qel::QELReader* row, const Product* product) { fillRow(row, *product); });
}

void ChargeController::fillRow(qel::QELReader* row, const Product& product) {
    ui::setShortText(row->find<engine::Label>("title"), product.title);
    showDetail(row, product.detail);
    MainUtil::showTag(row, product.tag);
    showIcon(row, product);
    // Only the id is captured, so a later tap does not depend on the product object still being
    // there.
    row->addClickDelayEventListener("visit", TapPause, [id = product.id] { invoke("buy", id); });

    // The detail button is its title; the button itself is only there to be touched.
    const bool hasDetail = product.showButton != 0;
    row->setNodeVisiable("btn", hasDetail);
    row->setNodeVisiable("btnTitle", hasDetail);
    if (auto* button = row->find("btn")) button->setOpacity(0);
    // The row's layout may hold a title under the name of the product's kind; without one the
    // label keeps its text.
    if (const std::string& title = row->getProperty(product.kind); !title.empty())
        row->setLabelString("btnTitle", title);
    row->addClickEventListener("btn", [id = product.id] { invoke("showDetail", id); });
}

void ChargeController::showIcon(qel::QELReader* row, const Product& product) {
    // A product's own picture goes before the icon of its kind.
    if (!product.icon.empty())
        return row->setSpriteURL("icon", MainUtil::getImageNameByNum(product.icon), IconSize, this);
    const auto* icon = std::ranges::find(KindIcons, product.kind, &KindIcon::kind);
    // An unknown kind, or a frame that is not loaded, leaves the icon of the layout in place.
    if (icon == std::end(KindIcons) || !engine::spriteFrames().find(icon->frame)) return;
    auto* sprite = row->setSpriteFrameName("icon", icon->frame);
    // Comparing with KindIcons, the address of the first entry, singles out "score"; the other
    // frames are scaled to 130 by 130.
    if (sprite && icon != KindIcons) sprite->scaleToSize(IconSize); // the coins are drawn at their size
}
