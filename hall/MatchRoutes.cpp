// Matches, and the results of matches and of friends' rooms.
#include "hall/Routes.h"
#include "wire/game2/matches.h"

#include <algorithm>
#include <cstdlib>
#include <ranges>

namespace hall {

namespace json = boost::json;

namespace {

// The code travels in the body next to a command for the client, unlike the 404 of an unknown
// match.
Reply refused(int code, const std::string& command) { return reply({{game2::Code, code}, {game2::Message, command}}); }

// What comes next: "20:15 开始", and from then on "20:30 出结果".
std::string schedule(const Matches::Match& match, std::time_t now) {
    // Anything but Open counts as begun, so an ended match goes on showing the time of its result.
    const bool hasBegun = match.stateAt(now) != Matches::State::Open;
    return hasBegun ? clockText(match.resultAt()) + " 出结果" : clockText(match.begins) + " 开始";
}

// As the client counts them: whoever has played all his rounds still waits for the others.
int wireState(Matches::State state, bool mayPlay) {
    // The order matters, since these numbers go to the client: Open is 0 and Counted is 3.
    enum { Open, Running, Played, Counted };
    if (state == Matches::State::Open) return Open;
    if (state == Matches::State::Ended) return Counted;
    // Played stands both for a running match in which he has no rounds left and for any state
    // between running and ended.
    return state == Matches::State::Running && mayPlay ? Running : Played;
}

json::object describe(const Call& call, const Matches::Match& match) {
    const std::time_t now = call.hall.now();
    const bool isMember = call.hall.matches.isMember(match.id, call.account->id);
    const Matches::State state = match.stateAt(now);
    // Who isn't a member counts as able to play, so he sees a running match as running and not as
    // played.
    const bool mayPlay = !isMember || call.hall.matches.mayPlay(match.id, call.account->id, now);
    // The same number goes into both member fields below.
    const int members = call.hall.matches.countMembers(match.id);
    return {{game2::Id, match.id},
            {game2::match::State, wireState(state, mayPlay)},
            {game2::match::IsMember, isMember},
            {game2::match::Mode, match.offer->at("mode")},
            {game2::match::MembersOfOne, members},
            {game2::match::Members, members},
            {game2::match::Rounds, match.offer->at("rounds")},
            {game2::match::Schedule, schedule(match, now)},
            {game2::match::Name, match.offer->at("name")},
            {game2::match::Detail, match.offer->at("detail")},
            {game2::match::Game, match.offer->at("game")},
            {game2::Icon, match.offer->at("icon")},
            {game2::match::Notice, state == Matches::State::Open ? match.offer->at("notice") : json::value("")},
            {game2::match::Zone, match.offer->at("zone")}};
}

Reply matches(Call& call) {
    // The list's own zone field wins when a request carries both. Zone 0 lets the matches of every
    // zone through.
    const int zone =
        call.request.number(call.request.has(game2::match::ZoneOfList) ? game2::match::ZoneOfList : game2::match::Zone);
    json::array list;
    for (const Matches::Match& match : call.hall.matches.visibleTo(call.account->id, call.hall.now()))
        if (zone == 0 || match.number("zone") == zone) list.push_back(describe(call, match));
    return reply(list);
}

Reply match(Call& call) {
    // Describes the match just as the list does, so the client gets the same fields from either
    // route.
    const std::optional<Matches::Match> match = call.hall.matches.find(call.number());
    return match ? reply(describe(call, *match)) : refuse(404);
}

// The fee is taken once.
Reply signUp(Call& call) {
    const std::optional<Matches::Match> match = call.hall.matches.find(call.number());
    if (!match || match->stateAt(call.hall.now()) != Matches::State::Open) return refused(3, "tip:报名已经结束了");
    // Comes before the payment, so a repeated request costs nothing.
    if (call.hall.matches.isMember(match->id, call.account->id)) return refused(3, "tip:您已经报过名了");
    const int fee = match->number("fee");
    // What he must have can be more than what he pays: with a fee of 100 and a minimum of 1000 he
    // needs 1000 and pays 100.
    const int needed = std::max(fee, match->number("minimum"));
    // Code 1 has no words, only the amount needed; the other refusals here use 3 and a tip.
    if (call.account->score < needed) return reply({{game2::Code, 1}, {game2::Message, ""}, {game2::Needed, needed}});
    // Having enough coins doesn't settle it: the payment can still be refused, and then the reason
    // goes to the client.
    if (!call.account->pay(fee, "比赛报名费")) return refused(3, whyUnpaid(*call.account, fee));
    // Only who has paid gets here, so nobody joins with his fee still open.
    call.hall.matches.join(match->id, call.account->id);
    return reply({{game2::Code, 0}, {game2::Message, "tip:" + clockText(match->begins) + " 开赛，请准时到比赛场来"}});
}

// --- Results

json::object describe(Hall& hall, int id, std::int64_t score, const std::string& reward) {
    json::object row = {{game2::Id, id}, {game2::player::Won, score}, {game2::player::Reward, reward}};
    // The id, score and reward are there in any case; the rest is added when the player is found,
    // among the opponents of the house or the accounts.
    if (const Account* player = hall.findPlayer(id)) {
        row.insert({{game2::Coins, player->score},
                    {game2::player::Name, player->name},
                    {game2::player::Avatar, player->avatar},
                    {game2::player::Gender, player->gender},
                    {game2::player::Level, player->level},
                    {game2::player::LevelName, player->levelName}});
    }
    return row;
}

Reply matchRank(Call& call) {
    const std::optional<Matches::Match> match = call.hall.matches.find(call.number());
    if (!match) return refuse(404);
    const std::time_t now = call.hall.now();
    const bool isCounted = match->stateAt(now) == Matches::State::Ended;
    // Until all have played, a place is nobody's yet, and so is its prize.
    const auto reward = [&](const Matches::Place& place) {
        if (isCounted) return place.reward > 0 ? std::to_string(place.reward) + " 金币" : "";
        // Before the count, the row of whoever asks shows in place of a prize when the result
        // comes; the other rows show nothing.
        return place.player == call.account->id ? schedule(*match, now) : "";
    };
    constexpr int MostShown = 200; // everybody else waits while they are looked up
    json::array rows;
    // The list is cut after the places are worked out, so the first 200 are shown in their order.
    for (const Matches::Place& place : call.hall.matches.places(*match, now) | std::views::take(MostShown)) {
        rows.push_back(describe(call.hall, place.player, place.score, reward(place)));
        // Added to the row just pushed, because describe() doesn't know who is asking.
        rows.back().as_object()[game2::player::IsFriend] = call.hall.friends.areFriends(call.account->id, place.player);
    }
    return reply(rows);
}

Reply ownRank(Call& call) {
    const std::optional<Matches::Match> match = call.hall.matches.find(call.number());
    if (!match) return refuse(404);
    const std::vector<Matches::Place> places = call.hall.matches.places(*match, call.hall.now());
    // Searches all places, not just the 200 that are shown, so number 350 still learns where he
    // stands.
    const auto own = std::ranges::find(places, call.account->id, &Matches::Place::player);
    // The position counts from 0, so the third entry gives 3; 0 is left to mean that he has no
    // place.
    return reply({{game2::player::Place, own == places.end() ? 0 : own - places.begin() + 1}});
}

// Only friends know how friends have played.
Reply roomRank(Call& call) {
    // Asked before the scores are read, and answered like a room that doesn't exist.
    if (!call.hall.rooms.isKnownTo(call.account->id, call.number())) return refuse(404);
    const FriendRooms::Amounts scores = call.hall.rooms.scoresOf(call.number());
    // Copied into a vector of pairs, which can be sorted by score.
    std::vector<std::pair<int, std::int64_t>> places(scores.begin(), scores.end());
    // Highest first. Equal scores keep the order in which they came: of 30, -10 and 30, the two
    // 30s stay as they were and -10 goes last.
    std::ranges::stable_sort(places, std::ranges::greater(), &std::pair<int, std::int64_t>::second);
    json::array rows;
    for (const auto& [player, score] : places)
        rows.push_back(describe(call.hall, player, score, ""));
    return reply(rows);
}

// The handlers that take an {id} read it by call.number(), for a match in the first ones and for a
// friends' room in the last.
constexpr Route routes[] = {
    {"GET", "/rest/game2/matches", {maybe(game2::match::ZoneOfList), maybe(game2::match::Zone)}, true, matches},
    {"GET", "/rest/game2/match/{id}", {}, true, match},
    {"POST", "/rest/game2/match/{id}/member", {}, true, signUp},
    {"GET", "/rest/game2/match/{id}/rank", {}, true, matchRank},
    {"GET", "/rest/game2/match/{id}/userank", {}, true, ownRank},
    {"GET", "/rest/game2/room/{id}/rank", {}, true, roomRank},
};

} // namespace

// The table lasts as long as the program, so the span stays valid for whoever keeps it.
std::span<const Route> matchRoutes() { return routes; }

} // namespace hall
