// For what a screen is empty without: when the hall does not answer, it is asked again some seconds later, for as long
// as the screen is there. The player is told once that the network is slow.
//
//     void load() {
//         const auto show = [this](int status, rapidjson::Document& reply) {
//             if (askAgain_.isAnswer(status, owner(), [this] { load(); })) fill(reply);
//         };
//         qel::QELDirector::getInstance()->httpGetJson("/rest/game2/zones", show, this);
//     }
#pragma once

#include <functional>

namespace engine {
class Node;
}

namespace ui {

class AskAgain {
public:
    // Whether there is something to show. A hall that refuses has answered, and is left alone. `node` keeps the time:
    // it has one such question at most.
    bool isAnswer(int status, engine::Node* node, std::function<void()> ask);
    // Something else is asked for now.
    static void forget(engine::Node* node);

private:
    bool isSilent_ = false;
};

} // namespace ui
