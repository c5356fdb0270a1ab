/*
 * Fills one horizontal list from two sources that share entries_: the hall's applications, then
 * the native ads behind them. The list is drawn anew from the whole of entries_ after either has
 * come. A reply empties entries_ before it asks for ads, so the ads that answer it are added to
 * fresh applications.
 */
#include "rewards/RecommendController.h"

#include "engine/device/Device.h"
#include "framework/JsonUtil.h"
#include "session/UserManager.h"
#include "ui/MessageController.h"
#include "ui/ShortText.h"
#include "wire/game2/rewards.h"
#include "wire/user2.h"

namespace {

constexpr engine::Size IconSize{140, 140};
constexpr int AdsAtOnce = 20;

bool wantsAds() { return UserManager::getInstance()->getIntegerForKey(preference::AdsAmongApps) != 0; }

} // namespace

void RecommendController::onEnter() {
    QELController::onEnter();
    list_.open(this, "listView", "layout/recommend_item.qel", ui::RowList::Direction::Horizontal);
    ui::hearNativeAds(this, [this](const std::vector<ui::NativeAd>& ads) {
        // The place within this batch is what clickNativeAd gets back on a touch. Applications
        // keep the -1 of Entry, and that sign alone tells the two kinds apart.
        for (std::size_t place = 0; place < ads.size(); ++place)
            entries_.push_back({ads[place].title, ads[place].icon, "", int(place)});
        showEntries();
    });
    // With ads wanted, an empty reply is not the last word, as ads may still fill the list.
    list_.saysNothingHere = !wantsAds();
    loadRecommend();
}

void RecommendController::loadRecommend() {
    const auto show = [this](const rapidjson::Document& reply) {
        entries_.clear();
        for (const rapidjson::Value& application : JsonUtil::getArray(reply))
            entries_.push_back({JsonUtil::getString(application, game2::application::Name),
                                JsonUtil::getString(application, game2::Icon),
                                JsonUtil::getString(application, game2::application::Address)});
        showEntries();
        if (wantsAds()) ui::askForNativeAds(AdsAtOnce);
    };
    list_.load("/rest/game2/applications", {{game2::application::Place, "2"}}, show, {}, true);
}

void RecommendController::showEntries() {
    list_.show(entries_, [this](qel::QELReader* row, const Entry& entry) {
        ui::setShortText(row->find<engine::Label>("title"), entry.title);
        row->setNodeVisiable("ad", entry.ad >= 0);
        row->setSpriteURL("icon", entry.icon, IconSize, this);
        // The entry is copied: entries_ is cleared and grows while rows exist, so a reference into
        // it could dangle.
        row->addClickEventListener("visit", [this, entry] {
            entry.ad >= 0 ? ui::clickNativeAd(std::size_t(entry.ad)) : onRecommendClicked(entry.link);
        });
    });
}

void RecommendController::onRecommendClicked(const std::string& url) {
    if (!engine::device::openAddress(url)) MessageController::tipRes("main", "no_browser");
}
