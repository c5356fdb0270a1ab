/*
 * Keeps the one table manager and its hints; an empty list still makes an entry, so hadTipDatas
 * looks at the content too.
 */
#include "poker/table/PokerTable.h"

PokerTableManager* PokerTableManager::getInstance() {
    static PokerTableManager manager;
    return &manager;
}

void PokerTableManager::setTipDatas(int gameType, std::vector<std::string> texts) {
    std::vector<std::string>& kept = tipTexts_[gameType];
    if (kept.empty()) kept = std::move(texts);
}

bool PokerTableManager::hadTipDatas(int gameType) const {
    const auto texts = tipTexts_.find(gameType);
    return texts != tipTexts_.end() && !texts->second.empty();
}
