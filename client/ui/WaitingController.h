// The overlays that say "busy" or "nothing here". They are found again by their name among the children of the node
// they stand on, so a hide names the same parent as its show; null is the running scene. A parent has one of each: a
// second show lets it stay, and one hide takes it away. What says "busy" takes itself away 30 s after its last show.
#pragma once

#include <string>

namespace engine {
class Node;
}

class WaitingController {
public:
    // While a screen loads its data.
    static void showDataWaiting(engine::Node* parent);
    static void hideDataWaiting(engine::Node* parent);
    // Over an empty list; visible after `delay` seconds. The screen's layout says what will be there, and may offer a
    // way to it:
    //
    //     <Property key="nothingHere" value="您的道具会在这里"/>
    //     <Property key="nothingHereButton" value="去看看"/>
    //     <Property key="nothingHereCommand" value="showMarket"/>
    static void showDataNone(engine::Node* parent, float delay, bool show);
    static void showDataNone(engine::Node* parent, bool show) { showDataNone(parent, 0, show); }
    // Over everything, during a payment for instance. There is one at a time.
    static void showGlobalWaitting(const std::string& text);
    static void hideGlobalWaitting();

    static void dialog(engine::Node* parent, const std::string& name, float delay, bool show, const std::string& text);
};
