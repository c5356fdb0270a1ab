#include "poker/kit/PokerCardGroup.h"

#include "poker/kit/PokerCardManager.h"

void PokerCardGroup::inhandCardShow(engine::Node* node, PokerSeat seat, const Cards& hand, Cards fresh) {}
void PokerCardGroup::inhandCardSort(engine::Node* node, PokerSeat seat) {}
void PokerCardGroup::inhandCardDealAnimate(engine::Node* node, const Cards& cards, PokerSeat seat, int index) {}
void PokerCardGroup::inhandCardDelete(engine::Node* node, PokerSeat seat) {}
void PokerCardGroup::inhandCardCount(engine::Node* node, PokerSeat seat, int count) {}
void PokerCardGroup::inhandCardDark(PokerSeat seat, int count) {}
void PokerCardGroup::inhandCardPull(const Cards& numbers) {}
void PokerCardGroup::inhandCardPullReset() {}
void PokerCardGroup::inhandCardDiscard(engine::Node* node, PokerSeat seat, const Cards& played, const Cards& shown) {}
void PokerCardGroup::discardCardShow(engine::Node* node, PokerSeat seat, const Cards& shown, const Cards& marked) {}
void PokerCardGroup::discardCardDelete(engine::Node* node, PokerSeat seat) {}
engine::Sprite* PokerCardGroup::simpleCardCreate(engine::Node* node, int number, PokerSeat seat, PokerBatch batch) {
    return nullptr;
}
engine::Vec2 PokerCardGroup::simpleCardPosition(int index, PokerSeat seat, PokerBatch batch) { return {}; }
void PokerCardGroup::batchCardUpdatePos(PokerSeat seat, PokerBatch batch) {}
void PokerCardGroup::batchCardSort(PokerSeat seat, PokerBatch batch) {}
void PokerCardGroup::batchCardSortAndUpdatePos(PokerSeat seat, PokerBatch batch) {}
bool PokerCardGroup::batchCardSortCompare(const engine::Sprite* a, const engine::Sprite* b) { return false; }
void PokerCardGroup::batchCardDeleteMuch(const Sprites& cards, PokerSeat seat, PokerBatch batch) {}
void PokerCardGroup::batchCardDeleteMuch(const Cards& numbers, PokerSeat seat, PokerBatch batch) {}
void PokerCardGroup::batchCardUpdateLaizi(PokerSeat seat, PokerBatch batch) {}
