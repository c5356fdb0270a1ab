/*
 * Works out how long a table waits for people who are not ready or not there. A call to forFriends
 * collects one end after the other and keeps the latest, together with the names to show for it.
 * It also fills entered_ and invited_, whose first entries stay, so that asking again does not
 * prolong a wait. It reads since_ without a check: begin must have been called, and end not since.
 */
#include "hall/tables/Waiting.h"

#include "hall/tables/Deadlines.h"

#include <algorithm>

namespace hall::tables {

using namespace deadlines;

double Waiting::until(const Occupant& who) const {
    if (who.isWaiting() || !who.isPerson) return Never;
    // Before the first round has ended only who.since counts; after it, the earlier of the two
    // ends.
    if (!isAmongFriends_) return std::min(roundEnded_.value_or(Never) + ToGetReady, who.since + ToGetReadyForOthers);
    const double time = who.hasHadHisWait ? ForWhoHasHadHisWait
                        : who.isReading() ? ForAReader
                        : seats_ == 2     ? ForTheOnlyOther
                                          : ForAFriendWhoIsAway;
    return who.since + time;
}

bool Waiting::isOverForWhoIsNear(double now) const { return since_ && now >= *since_ + ForWhoIsNear; }

bool Waiting::isOver(double now) const { return since_ && now >= *since_ + ForAllFriends; }

Waiting::Wait Waiting::forFriends(Players& players, const Occasion& occasion,
                                  const std::vector<std::optional<Seat>>& seats, double now) {
    double until = *since_;
    std::vector<std::string> names;
    bool isGroupAwaited = false;
    const auto waitFor = [&](const std::string& name, double end) {
        // An end that has passed adds neither time nor name.
        if (end <= now) return;
        until = std::max(until, end);
        if (name.empty())
            isGroupAwaited = true;
        else if (std::ranges::count(names, name) == 0)
            names.push_back(name);
    };
    const std::vector<Returner> returners = players.returners(occasion);
    for (const Returner& returner : returners)
        entered_[returner.player] = -Never; // nobody follows who has come before
    // This has to follow the returners: enter leaves an entry that exists, so their -Never stays
    // and gives them no time below.
    for (const std::int64_t player : players.members(occasion))
        enter(player, now);

    for (const auto& [player, time] : entered_)
        until = std::max(until, time + ForMoreFriends);
    const bool hasPlayed = roundEnded_ || !returners.empty();
    until = std::max(until, *since_ + (hasPlayed ? ForWhoHasHadHisWait : ForMoreFriends));
    // A chat counts from the first invitation seen there; another one in the same chat does not
    // start the time again.
    for (const Invitation& invitation : players.invitations(occasion))
        waitFor(invitation.name,
                invited_.try_emplace(invitation.chat, now - invitation.age).first->second + ForAnInvitedFriend);
    for (const auto& seat : seats) {
        if (!seat || !seat->isPerson) continue;
        if (seat->isAway()) waitFor(seat->player.name, this->until(*seat));
        if (seat->isReading()) until = std::max(until, this->until(*seat));
    }
    // The limit cuts only what has been gathered so far. The returners come after it with their
    // own time.
    until = std::min(until, *since_ + ForAllFriends);

    for (const Returner& returner : returners)
        if (std::ranges::none_of(seats,
                                 [&](const auto& seat) { return seat && seat->holder().player.id == returner.player; }))
            waitFor(returner.name, now + returner.time);

    // 小明 and 小红 give "朋友小明、小红", with a group "朋友小明、小红、群里的朋友", and a group alone "群里的朋友".
    std::string all;
    for (const std::string& name : names)
        all += (all.empty() ? "朋友" : "、") + name;
    if (isGroupAwaited) all += std::string(all.empty() ? "" : "、") + "群里的朋友";
    return {until, all, until <= *since_ + ForWhoHasHadHisWait};
}

std::vector<std::int64_t> Waiting::goneForGood(const std::vector<std::int64_t>& missing, double now) {
    // Who is back loses his entry, so his next absence counts from zero.
    std::erase_if(missing_, [&](const auto& entry) { return std::ranges::count(missing, entry.first) == 0; });
    std::vector<std::int64_t> gone;
    for (const std::int64_t player : missing)
        if (now >= missing_.try_emplace(player, now).first->second + ForGood) gone.push_back(player);
    return gone;
}

} // namespace hall::tables
