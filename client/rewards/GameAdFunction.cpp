// "gamead" on the bus: keeps one ad of the hall's own, loaded ahead, and shows it when a game has ended. There is a new
// one for each user.
//
//     init    loads an ad
//     ready   "true" when there is one; else loads one
//     show    opens it, and loads the next
//
// Whoever decides when an ad is shown may ask on a thread of his own.
#include "engine/core/Loop.h"
#include "framework/JsonUtil.h"
#include "framework/QELDirector.h"
#include "session/SuppliedFunction.h"
#include "wire/ad2.h"

#include <atomic>
#include <string>

namespace {

class GameAdFunction : public fn::Function, public std::enable_shared_from_this<GameAdFunction> {
public:
    std::string invoke(const std::string& argument) override;

private:
    void loadNativeAd();
    void keep(const rapidjson::Document& reply);

    std::string adText_; // "" while there is none
    std::atomic<bool> isReady_ = false;
    int adKind_ = Native;

    static constexpr int Native = 1;
};

std::string GameAdFunction::invoke(const std::string& argument) {
    const std::vector<std::string> words = splitString(argument, " ");
    const std::string verb = words.empty() ? "" : words[0];
    if (verb == "ready" && isReady_) return "true";
    if (!engine::isEngineThread()) {
        engine::post([self = weak_from_this(), argument] {
            if (const auto ad = self.lock()) ad->invoke(argument);
        });
        return verb == "ready" ? "false" : "";
    }
    if (verb == "show")
        qel::QELDirector::getInstance()->addNode(
            adKind_ == Native ? "layout/gamenativead.qel" : "layout/gameinterstitialad.qel", adText_);
    if (verb == "init" || verb == "ready" || verb == "show") loadNativeAd();
    return verb == "ready" ? "false" : "";
}

void GameAdFunction::loadNativeAd() {
    const auto take = [self = weak_from_this()](int status, rapidjson::Document& reply) {
        const auto ad = self.lock();
        if (!ad) return; // the user has left
        ad->adText_.clear();
        if (status == 200) ad->keep(reply);
        ad->isReady_ = !ad->adText_.empty();
    };
    qel::QELDirector::getInstance()->httpGetJson("/rest/ad2/item", {{ad2::Place, "gameover"}}, take);
}

// The hall refuses with a code, and has no ad when none has a number.
void GameAdFunction::keep(const rapidjson::Document& reply) {
    const bool isRefusal = JsonUtil::getInt(reply, ad2::Code) != 0 && JsonUtil::getInt(reply, ad2::Number) < 1;
    if (isRefusal || !reply.IsObject() || reply.ObjectEmpty()) return;
    adText_ = JsonUtil::docToString(reply);
    adKind_ = JsonUtil::getInt(reply, ad2::Kind, Native);
}

const SuppliedFunction gamead(
    "gamead", SuppliedFunction::When::SignIn, [] { return std::make_shared<GameAdFunction>(); }, fn::Runs::Anywhere);

} // namespace
