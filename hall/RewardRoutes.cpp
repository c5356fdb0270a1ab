// What players get for nothing: activities, the prize wheel and the daily gift.
#include "hall/Routes.h"
#include "wire/game2/rewards.h"

#include <algorithm>
#include <random>

namespace hall {

namespace json = boost::json;

namespace {

// The code travels in the body, while refuse() below answers with a status. That way the client
// can show the command's words.
Reply refused(int code, const char* command) { return reply({{game2::Code, code}, {game2::Message, command}}); }

const json::object& wheel(const Call& call) { return call.hall.world.record("wheel"); }

// An id that is no plain number counts as 0 here, so it matches no wheel with a real number.
bool isWheel(const Call& call) { return wheel(call).at("activity") == call.number(); }

// The day is part of the query, so the count begins anew each day without a reset, and no row
// means no spin yet. With 3 spins in the wheel's record and a count of 2, 1 is left. Callers test
// for less than 1 rather than for 0, as the record may be lowered after players have spun.
int spinsLeft(const Call& call) {
    const std::vector<Row> spun = call.hall.store.run("SELECT count FROM spins WHERE account = ? AND day = ?",
                                                      call.account->id, today(call.hall));
    return int(wheel(call).at("spins").as_int64() - (spun.empty() ? 0 : spun.front().number(0)));
}

// The one among the activities that leads to it.
bool opensWheel(const Call& call, const json::object& activity) {
    const json::value* argument = activity.if_contains("argument");
    // The number has to match too: for a wheel whose activity is 12, the argument must read
    // "turntable 12" exactly. An activity without an argument leads elsewhere.
    return argument && argument->as_string() == "turntable " + std::to_string(wheel(call).at("activity").as_int64());
}

constexpr int AtTables = 2;

// Looks under the id written as a decimal number. claimActivity() must note the day under the same
// spelling, or a reward could be had again.
bool wasTakenToday(const Call& call, const json::object& activity) {
    const auto last = call.account->rewards.find(std::to_string(activity.at("id").as_int64()));
    return last != call.account->rewards.end() && isDoneToday(last->second, today(call.hall));
}

// All but those at the tables, or those at one place: 1 is the lobby, 2 a table between two rounds.
Reply activities(Call& call) {
    const bool isForAll = !call.request.has(game2::activity::Place);
    const int place = call.request.number(game2::activity::Place);
    json::array activities;
    for (const json::value& record : call.hall.world.records("activities")) {
        const json::object& activity = record.as_object();
        if (isForAll ? activity.at("place") == AtTables : activity.at("place") != place) continue;
        // This is an object for one player, so the marks set below leave the world's record as it
        // is for the others.
        json::object shown = World::toWire("activities", activity);
        if (wasTakenToday(call, activity)) {
            if (place != AtTables) shown[game2::activity::Note] = "今天已领取，明天再来"; // there are amounts
            shown[game2::activity::IsTaken] = true;
        }
        // A spin leaves no mark among the account's rewards, so the activity that leads to the
        // wheel has to ask the spins table. The test on the argument comes first and spares the
        // others that query.
        if (opensWheel(call, activity) && spinsLeft(call) < 1) {
            shown[game2::activity::Note] = "今天的次数用完了，明天再来";
            shown[game2::activity::IsTaken] = true;
        }
        activities.push_back(std::move(shown));
    }
    return reply(activities);
}

// Mode 1: the reward is there at once. Mode 0: there is none, it only leads somewhere.
Reply activity(Call& call) {
    // The wheel is described by its own record, so it is answered before the activities are
    // searched.
    if (isWheel(call)) return reply({{game2::activity::Question, wheel(call).at("question")}});
    const json::object* activity = call.hall.world.find("activities", call.number());
    if (!activity) return refuse(404);
    // Mode 1 holds unless the record has a mode of its own, which replaces it in the loop. The
    // other keys are sent just when the record has them.
    json::object answer = {{game2::activity::Mode, 1}};
    for (const auto& [word, key] : {std::pair{"mode", game2::activity::Mode},
                                    {"module", game2::activity::Module},
                                    {"argument", game2::activity::Argument},
                                    {"question", game2::activity::Question}})
        if (const json::value* value = activity->if_contains(word)) answer[key] = *value;
    return reply(answer);
}

// --- The wheel

Reply rewards(Call& call) {
    if (!isWheel(call)) return refuse(404);
    json::array rewards;
    for (const json::value& reward : wheel(call).at("rewards").as_array()) {
        json::object shown = {{game2::Id, reward.at("id")},
                              {game2::wheel::Kind, reward.at("kind")},
                              {game2::wheel::Name, reward.at("name")}};
        if (const json::value* icon = reward.as_object().if_contains("icon")) shown[game2::Icon] = *icon;
        // For an item, the icon of the property takes the place of the reward's own. If the
        // property is not known, the reward's own icon stays.
        if (const json::value* item = reward.as_object().if_contains("item"))
            if (const json::object* known = call.hall.world.find("properties", int(item->as_int64())))
                shown[game2::Icon] = known->at("icon");
        rewards.push_back(std::move(shown));
    }
    return reply({{game2::wheel::Rewards, std::move(rewards)},
                  {game2::wheel::SpinsLeft, spinsLeft(call)},
                  {game2::wheel::Note, "，每天都有新机会"}});
}

// Each reward comes as often as its odds say.
const json::object& drawReward(const json::array& rewards) {
    // Seeded once, at the first draw, and kept from then on, so that each draw goes on from the
    // state the last one left.
    static std::mt19937 random(std::random_device{}());
    std::vector<double> odds;
    for (const json::value& reward : rewards)
        odds.push_back(double(reward.at("odds").as_int64()));
    // The odds are weights and need not add up to 100: with 6, 3 and 1 the first comes in 6 of 10
    // draws. They stand in the order of the rewards, so the index drawn fits both. The list must
    // not be empty, and the result points into it.
    return rewards[std::discrete_distribution<std::size_t>(odds.begin(), odds.end())(random)].as_object();
}

Reply spin(Call& call) {
    if (spinsLeft(call) < 1) return refused(1, "tip:今天的次数用完了，明天再来吧");
    // The first spin of a day inserts a row with 1, later ones add to it. This relies on account
    // and day being unique together in the table. The spin is counted before the draw, so a prize
    // is not given out ahead of its count.
    call.hall.store.run("INSERT INTO spins VALUES(?, ?, 1) ON CONFLICT DO UPDATE SET count = count + 1",
                        call.account->id, today(call.hall));
    const json::object& reward = drawReward(wheel(call).at("rewards").as_array());
    const std::string name(reward.at("name").as_string());
    // A reward may carry coins, an item, both or neither. One with neither just shows its name.
    // One with an item must also say how many.
    if (const json::value* coins = reward.if_contains("coins")) call.account->earn(coins->as_int64(), "幸运转盘");
    if (const json::value* item = reward.if_contains("item"))
        call.hall.items.add(call.account->id, item->as_int64(), reward.at("count").as_int64(), "幸运转盘");
    return reply({{game2::Code, 0},
                  {game2::Message, "tip:已收到" + name},
                  {game2::wheel::Won, reward.at("id")},
                  {game2::Coins, call.account->score}});
}

// --- Others

std::string taken(std::int64_t coins) { return "tip:已领取 " + std::to_string(coins) + " 金币"; }

// What stands between two rounds is for who has played one.
bool hasPlayedToday(const Call& call) {
    return !call.hall.store
                .run("SELECT 1 FROM winnings WHERE day = ? AND account = ?", today(call.hall), call.account->id)
                .empty();
}

Reply claimActivity(Call& call) {
    constexpr int Reward = 2000;
    // The wheel comes first: it is paid by its draw and limited by its spins, not by the checks
    // and the fixed reward below.
    if (isWheel(call)) return spin(call);
    const json::object* activity = call.hall.world.find("activities", call.number());
    if (!activity || activity->at("mode") != 1) return refused(1, "tip:活动已经结束了");
    if (wasTakenToday(call, *activity)) return refused(1, "tip:今天已经领取过了，明天再来吧");
    if (activity->at("place") == AtTables && !hasPlayedToday(call)) return refused(1, "tip:先打完一局再来领");
    // After the checks above, the id is written as its plain number, since number() gives 0 for
    // any other spelling, such as "007". So this is the key that wasTakenToday() looks for.
    call.account->rewards[call.id] = today(call.hall);
    call.account->earn(Reward, std::string(activity->at("name").as_string()));
    return reply({{game2::Code, 0},
                  {game2::Message, taken(Reward)},
                  {game2::activity::HasMore, false},
                  {game2::Coins, call.account->score}});
}

// Whoever misses a day begins anew.
Reply dailyGift(Call& call) {
    const int day = giftDay(call.hall, *call.account);
    const json::array& gifts = call.hall.world.records("gifts");
    // This must come before the list is read: with day 0 the index below would be -1, turned into
    // a huge unsigned number.
    if (day < 1) return refused(1, "tip:今天已经领取过了，明天再来吧");
    const std::int64_t amount = gifts.at(std::size_t(day - 1)).at("amount").as_int64();
    call.account->earn(amount, "每日礼物");
    call.account->rewards[DailyGift] = today(call.hall);
    // This is the number of the next gift, which giftDay() reads tomorrow. With 7 gifts, day 3
    // leads to 4, and day 7 gives 7 % 7 + 1, which is 1 again.
    call.account->gift = day % int(gifts.size()) + 1;
    const bool isDoubled = call.hall.memberships.has(call.account->id, Memberships::Vip);
    // The second half is earned under a reason of its own, while the reply names the sum: a gift
    // of 500 is shown as 1000.
    if (isDoubled) call.account->earn(amount, "贵宾加倍");
    // The client counts the day's gift itself.
    return reply({{game2::Code, 0}, {game2::Message, taken(isDoubled ? 2 * amount : amount)}});
}

// Where the player gets coins for nothing at this moment, for whoever has run out of them. When he has had them all
// there is still a match without a fee, where his own coins are at stake. The screen is that of most of them.
Reply freeCoins(Call& call) {
    const int player = call.account->id;
    std::string ways;
    std::string where;
    const auto add = [&](const std::string& way, const char* screen) {
        // The first way sets the screen, and a later one replaces it just when it is on the
        // activity screen. Daily gift and mail lead to "dailygift", daily gift and wheel to
        // "activity", mail alone to "inbox". The string_view makes this compare the text, not the
        // pointers.
        if (ways.empty() || screen == std::string_view("activity")) where = screen;
        ways += (ways.empty() ? "" : "、") + way;
    };
    if (giftDay(call.hall, *call.account) > 0) add("每日礼物", "dailygift");
    // These are the conditions under which claimActivity() pays. Those at the tables are left out,
    // since they ask for a round played first.
    for (const json::value& activity : call.hall.world.records("activities"))
        if (activity.at("place") != AtTables && activity.at("mode") == 1 && !wasTakenToday(call, activity.as_object()))
            add(std::string(activity.at("name").as_string()), "activity");
    if (spinsLeft(call) > 0) add("幸运转盘", "activity");
    if (!call.hall.store.run("SELECT 1 FROM mails WHERE account = ? AND coins > 0", player).empty())
        add("信箱里的礼物", "inbox");
    if (!ways.empty())
        return reply(
            {{game2::freecoins::Words, "\n现在就有免费的：" + ways + "。"}, {game2::freecoins::Screen, where}});
    for (const Matches::Match& match : call.hall.matches.visibleTo(player, call.hall.now())) {
        const bool isFree = match.number("fee") == 0 && match.number("minimum") <= call.account->score;
        // The first match that is open, has no fee and asks for no more than the player owns is
        // named, and the search ends there.
        if (!isFree || match.stateAt(call.hall.now()) != Matches::State::Open) continue;
        return reply({{game2::freecoins::Words, "\n今天免费的都领过了。\n" + clockText(match.begins) + " 开赛的" +
                                                    std::string(match.offer->at("name").as_string()) +
                                                    "不要报名费，输赢是自己的金币，名次靠前有奖。"},
                      {game2::freecoins::Screen, "zonematch"}});
    }
    return reply({{game2::freecoins::Words, "\n今天免费的都领过了，明天又有。"}});
}

Reply applications(Call& call) {
    json::array list;
    for (const json::value& application : call.hall.world.records("applications"))
        list.push_back(
            {{game2::application::Name, application.at("name")},
             {game2::Icon, application.at("icon")},
             {game2::application::Address, call.hall.address + std::string(application.at("page").as_string())}});
    // The address and the page are joined with nothing between them, so one of the two has to
    // bring the slash.
    return reply(list);
}

// The two rows that pay are daily: fulfil() then adds the day to the place under which an answer
// is kept, and a wish number used again tomorrow is a new claim.
constexpr Route routes[] = {
    {"GET", "/rest/game2/activities", {maybe(game2::activity::Place)}, true, activities},
    {"GET", "/rest/game2/activity/{id}", {game2::activity::Place}, true, activity},
    {"GET", "/rest/game2/activity/{id}/rewards", {}, true, rewards},
    daily({"POST", "/rest/game2/activity/{id}", {}, true, claimActivity}),
    daily({"POST", "/rest/game2/daygift", {}, true, dailyGift}),
    {"GET", "/rest/game2/freecoins", {}, true, freeCoins},
    {"GET", "/rest/game2/applications", {game2::application::Place}, true, applications},
};

} // namespace

std::span<const Route> rewardRoutes() { return routes; }

int giftDay(const Hall& hall, const Account& account) {
    const auto taken = account.rewards.find(DailyGift);
    const int last = taken == account.rewards.end() ? 0 : taken->second;
    const int day = today(hall);
    if (isDoneToday(last, day)) return 0;
    const int days = int(hall.world.records("gifts").size());
    // A first gift, or one taken yesterday, goes on with the saved number; a longer gap gives 1.
    // The clamp helps when the list has become shorter: a saved 7 among 5 gifts gives 5. The list
    // needs at least one gift, as the clamp's bounds would cross otherwise.
    return last == 0 || last == day - 1 ? std::clamp(account.gift, 1, days) : 1;
}

} // namespace hall
