/*
 * Takes an id and a mode from the user text of its node, asks the hall for the ranking of that
 * match or room, and shows the reply as one row per player. onEnter sets both before it calls
 * loadRank, which makes the address of them. Each row is first filled by the shared fillRankRow
 * and then gets what belongs to this match alone: the coins won and the reward.
 */
#include "lobby/matches/ZoneMatchResultController.h"

#include "framework/JsonUtil.h"
#include "framework/StringUtil.h"
#include "lobby/ranks/RankRow.h"
#include "ui/MainUtil.h"
#include "ui/ShortText.h"
#include "wire/game2/rooms.h"

#include <algorithm>

using qel::StringUtil;

namespace {

constexpr engine::Color3 Lost{103, 114, 122};

struct Result : RankedPlayer {
    std::int64_t won = 0; // in this match
    std::string reward;
};

} // namespace

void ZoneMatchResultController::onEnter() {
    QELController::onEnter();
    // "42 friend" asks for room 42. A single word leaves the mode empty, which isOfFriends takes
    // for a match.
    const std::vector<std::string> words = StringUtil::splitString(owner()->userText(), " ");
    if (words.empty()) return;
    resultId = words[0];
    resultMode = words.size() > 1 ? words[1] : "";
    players_.open(this, "listView", "layout/zonematchresult_item.qel");
    loadRank();
}

void ZoneMatchResultController::loadRank() {
    players_.load(StringUtil::fill("/rest/game2/%s/%s/rank", isOfFriends() ? "room" : "match", resultId), {},
                  [this](const rapidjson::Document& reply) { showRank(reply); });
}

void ZoneMatchResultController::showRank(const rapidjson::Document& reply) {
    std::vector<Result> results;
    for (const rapidjson::Value& row : JsonUtil::getArray(reply)) {
        Result result;
        // The place is the order in the reply: the first record gets 1, as results is still empty.
        result.place = int(results.size()) + 1;
        result.id = JsonUtil::getInt(row, game2::Id);
        result.score = JsonUtil::getLong(row, game2::Coins);
        result.name = JsonUtil::getString(row, game2::player::Name);
        result.avatar = JsonUtil::getString(row, game2::player::Avatar);
        result.gender = JsonUtil::getInt(row, game2::player::Gender);
        result.won = JsonUtil::getLong(row, game2::player::Won);
        result.reward = JsonUtil::getString(row, game2::player::Reward);
        result.level = JsonUtil::getInt(row, game2::player::Level);
        result.isFriend = JsonUtil::getValue(row, game2::player::IsFriend).IsTrue();
        result.levelName = JsonUtil::getString(row, game2::player::LevelName);
        results.push_back(std::move(result));
    }
    reader->setNodeVisiable("wonHead", !results.empty());
    reader->setNodeVisiable("rewardHead",
                            std::ranges::any_of(results, [](const Result& each) { return !each.reward.empty(); }));
    players_.show(results, [this](qel::QELReader* row, const Result& result) {
        fillRankRow(row, result, this);
        // Zero is written as "+0" and coloured like a loss.
        const std::string change = result.won == 0 ? "+0" : MainUtil::formatChange(result.won);
        if (auto* won = row->setLabelString("scoreMatchLabel", change); won && result.won <= 0) won->setColor(Lost);
        ui::setShortText(row->find<engine::Label>("rewardLabel"), result.reward);
        // This must follow fillRankRow, which shows the button for players who are not friends
        // yet.
        if (isOfFriends()) row->setNodeVisiable("addFriBtn", false);
    });
}
