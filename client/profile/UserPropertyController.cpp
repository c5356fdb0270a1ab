/*
 * Fills the list with what the user owns and gives each row two buttons: one opens the item's
 * history, the other starts an exchange. An exchange runs either in a window of its own or as a
 * command on the bus. Its outcome comes back through "property_callback", which closes the window
 * and loads the list again.
 */
#include "profile/UserPropertyController.h"

#include "framework/JsonUtil.h"
#include "profile/PropertyItem.h"

namespace {

constexpr int TapPause = 2; // seconds
constexpr float IconSide = 110;
constexpr int ForPhoneCredit = 1;

} // namespace

void UserPropertyController::onEnter() {
    QELController::onEnter();
    items_.open(this, "listView", "layout/userproperty_item.qel");
    loadData(false);
    // Whatever was done with an item: the list may have changed.
    fn::FunctionFactory::getInstance()->addHandler(
        "property_callback",
        [this](const std::string& outcome) {
            // An empty outcome leaves both the window and the list as they are.
            if (outcome.empty()) return "";
            // The reference is weak, so it is empty when the window has already gone or the
            // exchange never opened one.
            if (convertPopup_) convertPopup_->removeFromParent();
            loadData(false);
            return "";
        },
        this);
}

void UserPropertyController::loadData(bool useCache) {
    const auto show = [this](const rapidjson::Document& reply) {
        items_.show(JsonUtil::getArray(reply), [this](qel::QELReader* row, const rapidjson::Value& record) {
            const PropertyItem item(record);
            item.show(row, item.quantity, IconSide);
            row->setNodeVisiable("visit", item.exchangeable > 0);
            // Type and kind are copied into the closure, because item ends with this call while
            // the tap comes later.
            row->addClickDelayEventListener(
                "visit", TapPause, [this, type = item.type, kind = item.exchangeKind] { exchange(type, kind); });
            row->addClickEventListener("check", [type = item.type] {
                qel::QELDirector::getInstance()->openWindow("layout/propertyrecord.qel", std::to_string(type));
            });
        });
    };
    items_.load("/rest/game2/properties", {}, show, {}, useCache);
}

void UserPropertyController::exchange(int type, int exchangeKind) {
    const std::string item = std::to_string(type);
    // Kind 1 opens the window with the type as its parameter; for type 12, another kind sends
    // "exchange 12".
    if (exchangeKind == ForPhoneCredit)
        convertPopup_ = qel::QELDirector::getInstance()->openWindow("layout/propertyconvert.qel", item);
    else
        fn::FunctionFactory::getInstance()->invoke("property", "exchange " + item);
}
