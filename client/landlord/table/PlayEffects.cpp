#include "landlord/table/BaseGameLayer.h"

void BaseGameLayer::checkCardType(int seat, const std::vector<int>& cards, int cardType, bool isFirstCard,
                                  int wildcardNumber) {}

void BaseGameLayer::caclCardTypeEffect(std::string& path, int cardType, const std::vector<int>& cards,
                                       int wildcardNumber) const {}

void BaseGameLayer::passCallback(engine::MenuItem* sender) {}

std::vector<engine::Rect> BaseGameLayer::getCardVect() const { return {}; }
