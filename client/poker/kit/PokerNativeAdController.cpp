// The result board of the poker tables: what the player has won or lost in the last hand, and one advertisement.
//
// The phone's module for advertisements opens the board when the hall asks it for one after a hand, with the command
// "show:poker_native_ad [..]": the list of those that it has ready, without blanks. A touch on the picture tells the
// module, which opens what is advertised.
#include "engine/device/Device.h"
#include "engine/ui/Widget.h"
#include "framework/JsonUtil.h"
#include "framework/QELController.h"
#include "framework/QELDirector.h"
#include "session/UserManager.h"

namespace {

constexpr engine::Size PictureSize{520, 540};

} // namespace

class PokerNativeAdController : public qel::QELController {
public:
    void onEnter() override;

    QEL_COMPONENT(PokerNativeAdController)

private:
    void onNativeAd(const rapidjson::Document& offers);
};

void PokerNativeAdController::onEnter() {
    QELController::onEnter();
    const int score = UserManager::getInstance()->getIntegerForKey("game_win_score", 1000);
    reader->setNodeVisiable("winNode", score >= 0);
    reader->setNodeVisiable("lostNode", score < 0);
    reader->setLabelString("score", (score >= 1 ? "+" : "") + std::to_string(score));
    if (auto* picture = reader->find("img")) picture->scaleToSize(PictureSize);
    if (const std::string offers = owner()->userText(); !offers.empty()) onNativeAd(JsonUtil::getDocument(offers));
}

void PokerNativeAdController::onNativeAd(const rapidjson::Document& offers) {
    if (!offers.IsArray() || offers.Empty()) return;
    // The first comes twice as often as any other.
    const int count = int(offers.Size());
    const rapidjson::Value& offer = offers[rapidjson::SizeType(engine::randomInt(0, count) % count)];
    if (auto* picture = reader->find<engine::Widget>("img")) {
        picture->setTouchEnabled(true);
        picture->setOnClick([](engine::Widget*) {
            fn::FunctionFactory::getInstance()->invoke("gdtnad", std::string("nativeadclick"));
        });
    }
    reader->setImageViewURL("img", JsonUtil::getString(offer, "m"), PictureSize, this);
}
