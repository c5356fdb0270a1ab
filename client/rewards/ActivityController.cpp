/*
 * Loads the activities, drops those that cannot be offered here and builds a row for each of the
 * rest. Rows reserved for ads stay hidden until the phone's network delivers some. Rows and ads
 * may arrive in either order, so both are remembered: fillRow() tries to fill a slot at once, and
 * onNativeAd() fills the slots that already exist. An activity that reports an outcome causes the
 * list to be loaded again.
 */
#include "rewards/ActivityController.h"

#include "engine/device/Device.h"
#include "engine/scene/Notifications.h"
#include "framework/JsonUtil.h"
#include "ui/ActivityOffer.h"
#include "ui/MainUtil.h"
#include "ui/ShortText.h"
#include "ui/TabController.h"
#include "wire/game2/rewards.h"

#include <algorithm>

namespace {

constexpr int TapPause = 2; // seconds
constexpr engine::Size IconSize{120, 120};
constexpr engine::Size AdIconSize{110, 110};
constexpr int AdTag = 8;
constexpr int AdsAtOnce = 5;

bool isAdSlot(const rapidjson::Value& activity) {
    return JsonUtil::getString(activity, game2::activity::Module) == "showad";
}

} // namespace

void ActivityController::onEnter() {
    QELController::onEnter();
    TabController::showShop(reader->find("bg"), "activity");
    activities_.open(this, "listView", "layout/activity_item.qel");
    // Listening starts before the first load, because the reply to that load may already ask for
    // ads.
    ui::hearNativeAds(this, [this](const std::vector<ui::NativeAd>& ads) { onNativeAd(ads); });
    // However it ended: the list tells what can still be done.
    qel::QELDirector::getInstance()->addFunction(
        "doActivity_callback",
        [this](const std::string& outcome) {
            if (!outcome.empty()) loadActivity(false);
        },
        this);
    loadActivity(false);
}

void ActivityController::onExit() {
    QELController::onExit();
    // Tells the listeners of "refreshData" that coins or other figures may have changed while the
    // page was open.
    engine::notifications().post("refreshData");
}

void ActivityController::loadActivity(bool useCache) {
    activities_.load(
        "/rest/game2/activities", {}, [this](const rapidjson::Document& reply) { loadActivityResult(reply); }, {},
        useCache);
}

void ActivityController::loadActivityResult(const rapidjson::Document& reply) {
    // The offered activities are gathered in a document of their own. PushBack moves a value, so
    // each one is first copied with the new document's allocator; the reply is const and keeps its
    // own.
    rapidjson::Document offered(rapidjson::kArrayType);
    for (const rapidjson::Value& activity : JsonUtil::getArray(reply))
        if (ui::canOffer(activity))
            offered.PushBack(rapidjson::Value(activity, offered.GetAllocator()), offered.GetAllocator());
    // Both must be emptied before show(), which leads to fillRow(): that adds to adRows_, and a
    // leftover ad would fill a new slot at once.
    adRows_.clear();
    ads_.clear();
    const auto entries = JsonUtil::getArray(offered);
    activities_.show(entries,
                     [this](qel::QELReader* row, const rapidjson::Value& activity) { fillRow(row, activity); });
    // Without a slot in the list no ads are requested.
    if (std::ranges::any_of(entries, isAdSlot)) ui::askForNativeAds(AdsAtOnce);
}

void ActivityController::fillRow(qel::QELReader* row, const rapidjson::Value& activity) {
    ui::setShortText(row->find<engine::Label>("title"), JsonUtil::getString(activity, game2::activity::Name));
    ui::setShortText(row->find<engine::Label>("detail"), JsonUtil::getString(activity, game2::activity::Note));
    MainUtil::showTag(row, JsonUtil::getInt(activity, game2::Tag));
    row->setSpriteURL("icon", MainUtil::getImageNameByNum(JsonUtil::getString(activity, game2::Icon)), IconSize, this);
    row->addClickDelayEventListener("visit", TapPause, [id = JsonUtil::getInt(activity, game2::Id)] {
        fn::FunctionFactory::getInstance()->invoke("doActivity", std::to_string(id));
    });
    // An activity already taken keeps its button, but the button is disabled.
    if (auto* button = row->find<engine::Widget>("visit"))
        button->setEnabled(!JsonUtil::getBool(activity, game2::activity::IsTaken));
    if (!isAdSlot(activity)) return;
    row->setNodeVisiable("root", false);
    MainUtil::showTag(row, AdTag);
    // The reference is weak, since the list may drop the row before any ads arrive.
    adRows_.emplace_back(row);
    fillSlot(row); // a long list is still being built when the ads come
}

void ActivityController::onNativeAd(const std::vector<ui::NativeAd>& ads) {
    // The ads are kept for rows that are built after this call.
    ads_ = ads;
    for (const auto& row : adRows_)
        if (row) fillSlot(row.get());
    // Slots that were hidden now take up room, so the list has to be laid out again.
    if (activities_.view()) activities_.view()->layOut();
}

void ActivityController::fillSlot(qel::QELReader* row) {
    if (ads_.empty()) return;
    // With five ads this draws a place from 0 to 4; the check above keeps the upper bound from
    // becoming -1. Each row draws for itself, so two rows can show the same ad.
    const auto place = std::size_t(engine::randomInt(0, int(ads_.size()) - 1));
    row->setLabelString("title", ads_[place].title);
    row->setSpriteURL("icon", ads_[place].icon, AdIconSize, this);
    row->setNodeVisiable("root", true);
    // The click is reported by the ad's place among those delivered, which is why the place is
    // captured and not the ad.
    row->addClickEventListener("visit", [place] { ui::clickNativeAd(place); });
}
