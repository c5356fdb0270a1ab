/*
 * Sends orders to the phone as plain words through the function "gdtad" and turns the JSON array
 * that comes back as "nativead_result" into titles and icons for the listener.
 */
#include "ui/NativeAds.h"

#include "framework/JsonUtil.h"
#include "framework/QELDirector.h"

namespace ui {

namespace {

void tell(const std::string& order) { fn::FunctionFactory::getInstance()->invoke("gdtad", order); }

} // namespace

void hearNativeAds(qel::Owner owner, std::function<void(const std::vector<NativeAd>& ads)> onAds) {
    const auto read = [onAds = std::move(onAds)](const std::string& text) {
        std::vector<NativeAd> ads;
        const rapidjson::Document result = JsonUtil::getDocument(text);
        // Entries are taken over one by one in their order, since a click names an ad by its
        // place.
        for (const rapidjson::Value& ad : JsonUtil::getArray(result))
            ads.push_back({JsonUtil::getString(ad, "i"), JsonUtil::getString(ad, "l")});
        onAds(ads);
    };
    qel::QELDirector::getInstance()->addFunction("nativead_result", read, owner);
}

void askForNativeAds(int count) { tell("nativead " + std::to_string(count)); }

void clickNativeAd(std::size_t place) { tell("nativeadclick " + std::to_string(place)); }

} // namespace ui
