// Draws the ad network that shows the next ad.
#include "session/UserManager.h"

#include "engine/core/Log.h"
#include "engine/device/Device.h"
#include "framework/FunctionFactory.h"

#include <algorithm>
#include <limits>

namespace {

// Clicks are kept per network and place: "abc" in place 1 has the key "abc1".
std::string clickKey(const std::string& name, int place) { return name + std::to_string(place); }

std::string ask(const std::string& module, const std::string& question) {
    return fn::FunctionFactory::getInstance()->invoke(module, question);
}

} // namespace

// Collects the networks of this place that are ready, not cooling down and of positive weight,
// then draws one at random in proportion to its weight.
void UserManager::showAd(int place, const std::string& showCommand, const std::string& readyCommand) {
    std::vector<const AdType*> candidates;
    std::int64_t weights = 0;
    const std::vector<AdType*> networks = adTypes; // a module may sign the user out while it is asked
    for (const AdType* network : networks) {
        if (network->place != place || ask(network->name, readyCommand) != "true") continue;
        const auto clicked = adClickTimes.find(clickKey(network->name, place));
        // A network never clicked counts as clicked at time 0, so its cool-down is long over.
        const std::time_t lastClick = clicked == adClickTimes.end() ? 0 : clicked->second;
        const std::time_t rest = std::time(nullptr) - lastClick; // below 0 when the clock was set back
        // The last second still counts: with a coolDown of 30 and a click at 100, the network
        // rests through 130 and is free at 131.
        const bool coolsDown = network->coolDown >= 1 && rest >= 0 && rest <= network->coolDown;
        if (coolsDown || network->weight < 1) continue;
        candidates.push_back(network);
        weights += network->weight;
    }
    if (candidates.empty()) {
        engine::log("no support ad types ");
        return;
    }

    // With weights 2 and 3 the draw is 0 to 4. A 1 takes the first network; a 3 is not below 2,
    // becomes 1 and takes the second. Since the draw is below the sum of weights, the walk ends
    // before the list does.
    int drawn = engine::randomInt(0, int(std::min<std::int64_t>(weights, std::numeric_limits<int>::max())) - 1);
    auto chosen = candidates.begin();
    while (drawn >= (*chosen)->weight)
        drawn -= (*chosen++)->weight;
    const std::string name = (*chosen)->name;
    engine::log("show ad %s %s", name.c_str(), showCommand.c_str());
    fn::FunctionFactory::getInstance()->invoke(name, showCommand);
}

void UserManager::showInterstitialAd() {
    if (adEnabled) showAd(AdType::InterstitialPlace, "show interstitial", "ready interstitial");
}

void UserManager::showVideoAd() { showAd(AdType::VideoPlace, "show video", "ready video"); }

bool UserManager::isVideoAdReady() const {
    // A copy, as in showAd(): a module that is asked may change adTypes during the loop.
    const std::vector<AdType*> networks = adTypes;
    for (const AdType* network : networks) {
        if (network->place != AdType::VideoPlace) continue;
        const std::string answer = ask(network->name, "ready video");
        engine::log("%s isReady %s ", network->name.c_str(), answer.c_str());
        if (answer == "true") return true;
    }
    return false;
}

void UserManager::setInterstitialClicked(const std::string& adTypeName) {
    const std::string key = clickKey(adTypeName, AdType::InterstitialPlace);
    const std::time_t now = std::time(nullptr);
    engine::log("setInterstitialClicked  %s %d", key.c_str(), int(now));
    // showAd() reads this time to begin the network's cool-down; a further click starts it anew.
    adClickTimes[key] = now;
}
