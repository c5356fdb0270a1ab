/*
 * Lists the offers as rows and turns a tap on a row's button into a purchase order. The list must
 * be opened before it is loaded. A record is parsed just long enough to fill its row, and the tap
 * handler keeps the finished order text for the "property" function.
 */
#include "profile/PropertyMarketController.h"

#include "framework/JsonUtil.h"
#include "framework/StringUtil.h"
#include "profile/PropertyItem.h"
#include "ui/MainUtil.h"
#include "ui/TabController.h"

namespace {

constexpr int TapPause = 2; // seconds
constexpr float IconSide = 104;

void fillRow(qel::QELReader* row, const rapidjson::Value& record) {
    const PropertyItem item(record);
    item.show(row, item.count, IconSide);
    // The record holds the price of one piece, the row shows that of the whole offer: 500 with a
    // count of 3 gives 1500. A count below 1 is priced as one piece, and 64 bits keep the product
    // from overflowing an int.
    const std::int64_t price = std::int64_t(item.price) * std::max(item.count, 1);
    row->setLabelString("money", std::to_string(price));
    MainUtil::showTag(row, item.tag);
    row->addClickDelayEventListener("buy", TapPause, [order = "buy " + std::to_string(item.id)] {
        fn::FunctionFactory::getInstance()->invoke("property", order);
    });
}

} // namespace

void PropertyMarketController::onEnter() {
    QELController::onEnter();
    TabController::showShop(reader->find("bg"), "exchange");
    offers_.open(this, "listView", "layout/propertymarket_item.qel");
    loadData(false);
    // The purchase speaks for itself; a screen beneath need not hear of it.
    fn::FunctionFactory::getInstance()->addHandler(
        "property_callback", [](const std::string&) { return ""; }, this, fn::Runs::Anywhere);
}

void PropertyMarketController::loadData(bool useCache) {
    const auto show = [this](const rapidjson::Document& reply) { offers_.show(JsonUtil::getArray(reply), fillRow); };
    offers_.load("/rest/game2/properties/buy", {}, show, {}, useCache);
}
