/*
 * Keeps a few times and flags for each player and answers from them, together with the clock and
 * the list of open lines, whether a message would be read now. Events from sign-in, tables and
 * rounds set or clear the fields, and the questions change nothing except for
 * takeLeftRoundsToTell, which marks what it hands out. An event creates the player's entry if
 * there is none.
 */
#include "hall/Whereabouts.h"

#include <algorithm>

namespace hall {

namespace {

constexpr std::time_t ToSeeTheLobby = 4;      // where a message shows at once
constexpr std::time_t ToNoticeADeadLine = 70; // of a program elsewhere, which has not signed in anew

} // namespace

void Whereabouts::signIn(int player) {
    Player& who = players_[player];
    // Both times start together, so for the first four seconds he counts as arriving and no
    // question about reading says yes.
    who.signedInAt = who.inLobbySince = now_();
    if (!who.firstSignIn) who.firstSignIn = who.signedInAt;
}

void Whereabouts::comeToTable(int player) {
    Player& who = players_[player];
    who.signedInAt.reset();
    who.inLobbySince.reset();
}

void Whereabouts::comeToLobby(int player) { players_[player].inLobbySince = now_(); }

// He may have left another table for this one. A sign-in counts on: the line at this table may be dead.
void Whereabouts::beginRound(int player) {
    Player& who = players_[player];
    who.isInRound = true;
    who.inLobbySince.reset();
}

void Whereabouts::endRound(int player) { players_[player].isInRound = false; }

void Whereabouts::leaveRound(int player, LeftRound round) {
    Player& who = players_[player];
    who.leftRound = std::move(round);
    // Another round left later has to be told again, even if the previous one was.
    who.isToldOfIt = false;
}

void Whereabouts::forgetLeftRound(int player) { players_[player].leftRound.reset(); }

std::optional<std::time_t> Whereabouts::firstSignIn(int player) const { return find(player).firstSignIn; }

bool Whereabouts::isInLobby(int player) const { return find(player).inLobbySince.has_value(); }

bool Whereabouts::isInRound(int player) const { return find(player).isInRound; }

const Whereabouts::LeftRound* Whereabouts::leftRound(int player) const {
    const std::optional<LeftRound>& round = find(player).leftRound;
    return round ? &*round : nullptr;
}

bool Whereabouts::seesTheLobby(int player) const {
    const std::optional<std::time_t> since = find(player).inLobbySince;
    // In the lobby since 100, he sees it from 104 on, provided that he has a line.
    return since && now_() >= *since + ToSeeTheLobby && isThere(player);
}

bool Whereabouts::hasJustSignedIn(int player) const {
    const Player& who = find(player);
    // Signed in at 100, this holds from 104 to 169, whether or not a line is known.
    return who.signedInAt && !isArriving(who) && now_() < *who.signedInAt + ToNoticeADeadLine;
}

bool Whereabouts::isReachable(int player) const { return !isArriving(find(player)) && isThere(player); }

std::vector<std::pair<int, Whereabouts::LeftRound>> Whereabouts::takeLeftRoundsToTell() {
    std::vector<std::pair<int, LeftRound>> rounds;
    for (auto& [player, who] : players_) {
        // The round stays stored after it is told, as leftRound still has to find it.
        if (!who.leftRound || who.isToldOfIt || !(hasJustSignedIn(player) || seesTheLobby(player))) continue;
        who.isToldOfIt = true;
        rounds.emplace_back(player, *who.leftRound);
    }
    return rounds;
}

const Whereabouts::Player& Whereabouts::find(int player) const {
    // Shared by all unknown players, so that asking adds no entry and leftRound can return a
    // pointer into what find refers to.
    static const Player unknown;
    const auto known = players_.find(player);
    return known == players_.end() ? unknown : known->second;
}

bool Whereabouts::isArriving(const Player& player) const {
    return player.signedInAt && now_() < *player.signedInAt + ToSeeTheLobby;
}

bool Whereabouts::isThere(int player) const { return playersThere_ && std::ranges::count(playersThere_(), player) > 0; }

} // namespace hall
