#include "poker/kit/PokerPlayerController.h"

#include "poker/kit/PokerPlayerManager.h"

engine::Node* PokerPlayerController::create(engine::Node* parent, PokerPlayer* player) {
    engine::Node* view = qel::QELDirector::getInstance()->addNode(parent, "layout/poker_player.qel");
    if (!view) return nullptr;
    view->setPosition(PokerPlayerManager::getPlayerPos(player->seat));
    player->view = view;
    player->controller = qel::findController<PokerPlayerController>(view);
    return view;
}

void PokerPlayerController::base(const PokerPlayer* player) {}
void PokerPlayerController::nickname(const std::string& text) {}
void PokerPlayerController::levelName(const std::string& text) {}
void PokerPlayerController::score(long long score) {}
void PokerPlayerController::avatar(const std::string& url, int gender, int level) {}
void PokerPlayerController::role(bool landlord, int gender) {}
void PokerPlayerController::bankerMark(const PokerPlayer* player, bool show) {}
void PokerPlayerController::readyOK(const PokerPlayer* player, bool show) {}
void PokerPlayerController::animation(const PokerPlayer* player, int kind) {}
void PokerPlayerController::leave(const PokerPlayer* player) {
    PokerPlayerManager::getInstance()->deletePlayer(player);
}
