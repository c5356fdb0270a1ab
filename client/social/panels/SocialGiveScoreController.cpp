/*
 * Builds a row of coin amounts that the player can tap to give, and ends it with a cell that opens
 * the shop. Each refresh reads the hall's limits and the player's score afresh, and each amount
 * cell carries its number into giveAmount. From there the gift goes through a choice of portions,
 * a question or neither, but the same lambda writes the order that the base class gives.
 */
#include "social/panels/SocialGiveScoreController.h"

#include "framework/StringUtil.h"
#include "session/UserManager.h"
#include "ui/ConfirmController.h"
#include "ui/MainUtil.h"
#include "ui/Texts.h"
#include "wire/user2.h"

#include <algorithm>
#include <limits>

using qel::StringUtil;

namespace {

// Must stay in ascending order, because the loop below stops at the first amount above the limit
// or above the score.
constexpr int Amounts[] = {1000, 5000, 10000, 20000, 50000, 100000};
constexpr const char* CellLayout = "layout/socialgivescore_item.qel";
constexpr float ColumnWidth = 150;

} // namespace

// The hall says how much a gift may hold, and how many there may be. Who has less than the next amount can give all.
void SocialGiveScoreController::refreshListView() {
    const auto limit = [this](const char* key, int usual) {
        return keyConfigInt(key, session->type, session->id, usual);
    };
    const int most = limit(preference::CoinsAtATime, 50000);
    const int gifts = limit(preference::GiftsOfADay, 20);
    // Multiplied in 64 bits, as two configured numbers may exceed an int. With the fallbacks the
    // day's limit is 50000 * 20 = 1000000.
    const auto usual = std::clamp<std::int64_t>(std::int64_t(most) * gifts, 0, std::numeric_limits<int>::max());
    showTip(gifts, MainUtil::getStringByWan(limit(preference::CoinsOfADay, int(usual))));

    const std::int64_t score = UserManager::getInstance()->getUser()->score;
    std::vector<engine::Node*> cells;
    for (const int amount : Amounts) {
        if (amount > most || score <= 0) break;
        // A score of 7000 gives cells for 1000 and 5000; at 10000 the score is smaller, so the
        // last cell gives all 7000.
        const bool isAll = score < amount;
        cells.push_back(isAll ? createAmount(int(score), ui::text("social_givescore_all"))
                              : createAmount(amount, getStringByWan(amount)));
        if (isAll) break;
    }
    cells.push_back(createCharge());
    showCells(cells, ColumnWidth);
}

engine::Node* SocialGiveScoreController::createAmount(int amount, const std::string& name) {
    return createCell(
        CellLayout,
        [&name](qel::QELReader* cell) {
            cell->setLabelString("num", name);
            cell->setNodeVisiable("add", false);
        },
        [this, amount] { giveAmount(amount); });
}

engine::Node* SocialGiveScoreController::createCharge() {
    return createCell(
        CellLayout,
        [](qel::QELReader* cell) {
            cell->setNodeVisiable("icon", false);
            cell->setNodeVisiable("num", false);
            cell->setNodeVisiable("add", true);
        },
        [this] { openShop("layout/charge.qel"); });
}

void SocialGiveScoreController::giveAmount(int amount) {
    const auto give = [this, amount](const Choice& choice) {
        const std::string score = StringUtil::fill("score=%d", amount);
        // A single portion has nothing to share out at random. For 5000 in random portions the
        // argument becomes score%3D5000%26random%3Dtrue.
        const bool isRandom = choice.isRandom && choice.portions >= 2;
        ChatPanel::give("give_score", isRandom ? StringUtil::urlEncode(score + "&random=true") : score, choice.portions,
                        "social_givescore_content");
    };
    if (isForMany())
        choose("social_givescore_max_title",
               UserManager::getInstance()->getIntegerForKey(preference::MostPortionsOfCoins, 20), give);
    else if (amount == UserManager::getInstance()->getUser()->score)
        ConfirmController::confirm(StringUtil::fill(ui::text("social_givescore_all_ask"), amount),
                                   [give, panel = engine::Weak<engine::Node>(owner())](engine::Widget*) {
                                       // The question may be answered after the panel has closed,
                                       // and give uses it.
                                       if (panel) give({});
                                   });
    else
        give({});
}
