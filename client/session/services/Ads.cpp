// What becomes of a tap on an ad, and the details of a product.
#include "session/services/GameServices.h"

#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "framework/JsonUtil.h"
#include "session/services/ServiceCall.h"
#include "ui/MessageController.h"
#include "wire/ad2.h"
#include "wire/game2/shop.h"

namespace {

std::string call(const char* name, const char* argument) {
    return fn::FunctionFactory::getInstance()->invoke(name, argument);
}

} // namespace

void GameServices::reportAd(int adId) {
    const std::string address = call("platform", "ip");
    const std::string device = call("platform", "mac");
    service::ask({.path = "/rest/ad2/click",
                  .values = {{ad2::Ad, std::to_string(adId)}, {ad2::Address, address}, {ad2::Device, device}},
                  .keys = service::Ads,
                  .onSuccess = [](const service::Reply&) { call("reportad_callback", "ok"); },
                  .failureTip = "network_error"});
}

void GameServices::adItemAction(const std::string& itemId) {
    // The message is what the ad does; there is no code.
    service::ask({.method = service::Method::Get,
                  .path = "/rest/ad2/item/{id}/action",
                  .id = itemId,
                  .keys = {nullptr, ad2::Message},
                  .onSuccess =
                      [](const service::Reply& reply) {
                          if (reply.message.empty()) return;
                          reply.runMessage();
                          call("adItemAction_callback", "ok");
                      },
                  .failureTip = "network_error"});
}

// One at a time, and only over the screen on which it was asked for.
void GameServices::showDetail(const std::string& productId) {
    detail_.leave();
    detail_ = qel::Owner::makeNew();
    const auto show = [here = engine::Weak(engine::director().runningScene())](const service::Reply& reply) {
        if (here.get() == engine::director().runningScene())
            MessageController::detail(JsonUtil::getString(reply.body, game2::product::Description));
    };
    service::ask({.method = service::Method::Get,
                  .path = "/rest/game2/product/{id}/detail",
                  .id = productId,
                  .onSuccess = show,
                  .failureTip = nullptr,
                  .owner = detail_,
                  .showsWaiting = true});
}
