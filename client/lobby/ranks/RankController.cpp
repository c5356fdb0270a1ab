/*
 * Shows a ranking of players for one of three periods, each behind a tab. After the opening delay
 * onEnter picks the first tab; onTabClick then asks the hall for that period and redraws the tabs,
 * and showRank turns the reply into RankedPlayer records for fillRankRow. Records come as arrays,
 * whose columns are read by number, so showRank checks a row's length before it reads one.
 */
#include "lobby/ranks/RankController.h"

#include "engine/ui/Button.h"
#include "framework/JsonUtil.h"
#include "framework/StringUtil.h"
#include "framework/layout/QELReader.h"
#include "lobby/ranks/RankRow.h"
#include "session/UserManager.h"
#include "ui/Texts.h"
#include "wire/game2.h"

#include <algorithm>

namespace ranking = game2::ranking;

namespace {

constexpr float OpeningDelay = 1; // the popup has come to rest by then

struct Tab {
    const char* button;
    const char* period;
};
constexpr Tab Tabs[] = {{"rank1", "day"}, {"rank2", "week"}, {"rank3", "total"}};

std::string textAt(const rapidjson::Value& row, unsigned place) {
    return row[place].IsString() ? row[place].GetString() : "";
}

// Clamping comes before the cast, since a double beyond the range of int has no defined
// conversion: 3e9 becomes 1000000000. What is not a number counts as 0.
int numberAt(const rapidjson::Value& row, unsigned place) {
    const rapidjson::Value& value = row[place];
    if (value.IsInt()) return value.GetInt();
    return value.IsNumber() ? int(std::clamp(value.GetDouble(), -1e9, 1e9)) : 0;
}

} // namespace

void RankController::onEnter() {
    QELController::onEnter();
    players_.open(this, "listView", "layout/rank_item.qel");
    players_.loadAfter(OpeningDelay, [this] { onTabClick(Tabs[0].period); });
}

// The layout draws the tabs as they are at rest; only the chosen one, which cannot be pressed, shows its button.
void RankController::onTabClick(const std::string& period) {
    loadRank(period);
    for (const Tab& tab : Tabs) {
        auto* button = reader->find<engine::Button>(tab.button);
        if (!button) continue;
        const bool isChosen = tab.period == period;
        button->setEnabled(!isChosen);
        button->setOpacity(isChosen ? 255 : 0);
        // The reference to tab may outlive the loop because Tabs is a constant of the file.
        button->setOnClick([this, &tab](engine::Widget*) { onTabClick(tab.period); });
    }
}

void RankController::loadRank(const std::string& period) {
    players_.load("/rest/game2/score_rank", {{ranking::Of, "2"}, {ranking::Period, period}},
                  [this](const rapidjson::Document& reply) { showRank(reply); });
}

void RankController::showRank(const rapidjson::Value& reply) {
    std::vector<RankedPlayer> players;
    int place = 0;
    for (const rapidjson::Value& row : JsonUtil::getArray(reply)) {
        ++place; // also of a row that cannot be read
        // Of three rows with an unreadable second, the others keep places 1 and 3.
        if (!row.IsArray() || row.Size() < ranking::Columns) continue;
        // The values follow the order of RankedPlayer's fields. isFriend is not given and stays
        // false.
        players.push_back({place, numberAt(row, ranking::Player), textAt(row, ranking::Name),
                           textAt(row, ranking::Avatar), numberAt(row, ranking::Gender), numberAt(row, ranking::Level),
                           textAt(row, ranking::LevelName),
                           row[ranking::Won].IsInt64() ? row[ranking::Won].GetInt64() : 0});
    }
    const auto own = std::ranges::find(players, UserManager::getInstance()->user.id, &RankedPlayer::id);
    const bool isListed = own != players.end();
    reader->setLabelString("ownPlace", isListed ? qel::StringUtil::fill(ui::text("rank_own"), own->place) : "");
    players_.show(players, [this](qel::QELReader* row, const RankedPlayer& player) { fillRankRow(row, player, this); });
}
