/*
 * Carries out what the tables ask of the hall: stakes, results, fees, rooms of friends, news and
 * whereabouts. Each method of HallPlayers hands a task to visit, which runs it on the hall and
 * turns an exception of the standard kind into false; what the task found comes back through
 * captured locals, whose first values are the answer when it could not run. A round goes through
 * hold and then either release or settle, and the stake that hold writes into each Result is what
 * the other two free again. zonesOf stands apart and only reads the records of the world.
 */
#include "hall/tables/HallPlayers.h"

#include "hall/HousePlayers.h"
#include "hall/RoomPlaces.h"
#include "hall/Terminal.h"
#include "hall/tables/News.h"
#include "hall/tables/Places.h"
#include "wire/message2.h"

#include <algorithm>
#include <tuple>

namespace hall::tables {

namespace {

// Takes back what hold did for one player. It relies on the stake that hold left in the result;
// the floor of 0 keeps atStake from going negative.
void free(Hall& hall, Account& account, const Result& result) {
    hall.whereabouts.endRound(account.id);
    account.atStake = std::max<std::int64_t>(0, account.atStake - result.stake);
}

// Who of a chat is not in the room: by their names, or "" for several of a group.
std::vector<std::string> missingOf(Hall& hall, const ChatName& chat, int room) {
    constexpr std::size_t MostNames = 3;
    const bool isGroup = chat.kind == message2::chat::OfGroup && chat.number > Group::LastOfTheHall;
    // Only a player, or a group numbered above LastOfTheHall, is resolved to people. Any other
    // chat gives one nameless entry.
    if (chat.kind != message2::chat::OfPlayer && !isGroup) return {""};
    std::vector<std::string> names;
    for (const int player : isGroup ? hall.groups.members(chat.number) : std::vector{chat.number})
        if (const Account* account = hall.accounts.byId(player); account && !hall.rooms.isIn(player, room))
            names.push_back(account->name);
    // Three missing members give three names, four give one nameless entry. If nobody is missing
    // the list is empty, and the invitation yields nothing to wait for.
    return names.size() > MostNames ? std::vector<std::string>{""} : names;
}

} // namespace

// A store that cannot be reached must not end the tables.
bool HallPlayers::visit(const std::function<void(Hall& hall)>& task) const {
    try {
        visit_(task);
        return true;
    } catch (const DiskError&) { // which the hall has told
        return false;
    } catch (const std::exception& error) {
        terminal().complain(std::string("hall: the tables cannot reach the accounts: ") + error.what());
        return false;
    }
}

// The answer is 0 for an unknown session and also when the hall cannot be reached.
std::int64_t HallPlayers::signedIn(const std::string& session) {
    std::int64_t player = 0;
    visit([&](Hall& hall) {
        if (const Account* account = hall.accounts.bySession(session)) player = account->id;
    });
    return player;
}

// Copies the fields out, so the caller keeps no pointer to an Account beyond the visit. Nothing
// comes back both for an unknown id and for a failed visit.
std::optional<Player> HallPlayers::find(std::int64_t id) {
    std::optional<Player> player;
    visit([&](Hall& hall) {
        const Account* account = hall.accounts.byId(int(id));
        if (!account) return;
        player.emplace();
        player->id = account->id;
        player->name = account->name;
        player->score = account->score;
        player->atStake = account->atStake;
        player->gender = account->gender;
        player->level = account->level;
        player->levelName = account->levelName;
        player->avatar = account->avatar;
        player->won = account->won;
        player->run = account->run;
        player->played = account->played;
    });
    return player;
}

bool HallPlayers::hold(std::vector<Result>& round, std::int64_t cost, const Zone& zone, const Occasion& occasion) {
    return visit([&](Hall& hall) {
        for (Result& result : round) {
            Account* account = hall.accounts.byId(int(result.player));
            if (!account) continue;
            // A tenth of the score stays out of the stake: with 1000 coins free, a score of 1000
            // and a cost of 950, 900 are held. Who has less than that tenth free stakes 0. The
            // cost must not be negative, since clamp needs its bounds in order.
            result.stake = std::clamp<std::int64_t>(account->free() - account->score / 10, 0, cost);
            account->atStake += result.stake;
            hall.whereabouts.beginRound(account->id);
            // Keeps the way back to this table for the player. forgetPlace deletes it only if the
            // way is still the same.
            hall.store.run("INSERT OR REPLACE INTO last_places VALUES(?, ?)", account->id, wayTo(zone, occasion));
        }
    });
}

// Ends a round without booking anything: the stakes are freed and the scores in the results are
// not looked at.
bool HallPlayers::release(const std::vector<Result>& round) {
    return visit([&](Hall& hall) {
        for (const Result& result : round)
            if (Account* account = hall.accounts.byId(int(result.player))) free(hall, *account, result);
    });
}

// The order matters here: stakes are freed first, then share runs, then the scores are booked, and
// the fee of a room comes last. Results change on the way, so the caller's share has to work on
// the same vector.
bool HallPlayers::settle(std::vector<Result>& results, const Occasion& occasion, const std::function<void()>& share) {
    return visit([&](Hall& hall) {
        const auto accountOf = [&](std::int64_t player) { return hall.accounts.byId(int(player)); };
        for (Result& result : results) {
            Account* account = accountOf(result.player);
            if (!account) continue;
            free(hall, *account, result);
            // Until share has run, wealth means the coins that are free once this round's stake is
            // given back.
            result.wealth = account->free();
        }
        // The scores and wins are read from the results only after this call, so share is the last
        // chance to set them.
        share();
        FriendRooms::Amounts scores;
        for (const Result& result : results) {
            const int player = int(result.player);
            scores[player] = result.score;
            // Booked for each result, whether or not the loop above found an account for it.
            bookRound(hall, player, result.score, result.won, result.ranAway);
        }
        if (occasion.match > 0) hall.matches.countRound(occasion.match, scores);
        if (occasion.friendRoom > 0) {
            // countRound names who has to pay for the room and how much; entries without an
            // account or with a fee of 0 or less are passed over.
            for (const auto& [payer, fee] : hall.rooms.countRound(occasion.friendRoom, scores)) {
                Account* account = accountOf(payer);
                if (!account || fee <= 0) continue;
                // If the whole fee is refused, a second payment asks just for what the account has
                // free.
                if (!account->pay(fee, "好友房费"))
                    std::ignore = account->pay(account->free(), "好友房费"); // the round has left him no more
                // A payer who has a result and is not away is at the table. Anyone else, including
                // a payer who did not play this round, is told through the inhabitants.
                const bool seesIt = std::ranges::any_of(
                    results, [payer](const Result& result) { return result.player == payer && !result.isAway; });
                if (!seesIt)
                    hall.inhabitants.inform(payer, "好友房 " + std::to_string(occasion.friendRoom) +
                                                       " 打完了第一局，已付房费 " + std::to_string(fee) + " 金币");
            }
        }
        // From here on wealth is the whole score, read last so that it includes both the booking
        // and the fee.
        for (Result& result : results)
            if (const Account* account = accountOf(result.player)) result.wealth = account->score;
    });
}

// Scores of the house go to the match alone; no account is touched, and a failed visit is not
// reported to the caller.
void HallPlayers::countHouse(const Occasion& occasion, const std::vector<Result>& house) {
    visit([&](Hall& hall) {
        for (const Result& result : house)
            hall.matches.countHouse(occasion.match, int(result.player), result.score);
    });
}

Agreement HallPlayers::agreement(const Occasion& occasion, std::int64_t player, const Zone& zone) {
    Agreement agreement;
    const bool isKnown = visit([&](Hall& hall) {
        // Ended is the answer unless a check below opens it, so each early return means that the
        // player cannot go on here.
        agreement = {Agreement::State::Ended, zone};
        const int account = int(player);
        if (occasion.match > 0) {
            const std::optional<Matches::Match> match = hall.matches.find(occasion.match);
            // The match must belong to this very zone, and the table must not be one of a room of
            // friends as well.
            const bool isHere = match && match->number("zone") == zone.id && occasion.friendRoom == 0;
            if (isHere && hall.matches.mayPlay(match->id, account, hall.now()))
                agreement.state = Agreement::State::Open;
            return;
        }
        const std::optional<FriendRoom> room = hall.rooms.find(occasion.friendRoom);
        if (!room || !room->isOpen || room->zone != zone.id) return;
        // If the room is open but he is no longer in it, the state stays Ended with goesOn set:
        // the room continues without him. An Open agreement for a room therefore has goesOn false.
        agreement.goesOn = !hall.rooms.isIn(account, room->number);
        if (agreement.goesOn) return;
        agreement.state = Agreement::State::Open;
        // The room's own terms replace those of the zone in the copy that goes back; the zone
        // passed in is not changed. The fee is worked out for this player.
        agreement.zone.base = room->stake;
        agreement.zone.cap = room->cap();
        agreement.zone.hasHousePlayers = room->hasHousePlayers;
        agreement.zone.fee = room->feeOf(account);
    });
    // After a failed visit whatever the task had written is dropped for a default Agreement, so a
    // hall out of reach does not pass for the Ended set above.
    return isKnown ? agreement : Agreement();
}

// An empty list can mean an empty room or a failed visit.
std::vector<std::int64_t> HallPlayers::members(const Occasion& occasion) {
    std::vector<std::int64_t> members;
    visit([&](Hall& hall) {
        const std::vector<int> accounts = hall.rooms.membersOf(occasion.friendRoom);
        members.assign(accounts.begin(), accounts.end());
    });
    return members;
}

std::vector<Returner> HallPlayers::returners(const Occasion& occasion) {
    std::vector<Returner> returners;
    visit([&](Hall& hall) { returners = returnersTo(hall, occasion.friendRoom); });
    return returners;
}

bool HallPlayers::keepPlaces(int friendRoom, const std::vector<std::int64_t>& players) {
    return visit([&](Hall& hall) { hall.rooms.keepPlaces(friendRoom, {players.begin(), players.end()}); });
}

// He may have sat down elsewhere since.
void HallPlayers::forgetPlace(std::int64_t player, const Zone& zone, const Occasion& occasion) {
    visit([&](Hall& hall) {
        hall.store.run("DELETE FROM last_places WHERE player = ? AND way = ?", player, wayTo(zone, occasion));
    });
}

std::vector<Invitation> HallPlayers::invitations(const Occasion& occasion) {
    std::vector<Invitation> invitations;
    visit([&](Hall& hall) {
        // One invitation to a chat can become several entries, one for each missing person, all
        // with the same key. The age is counted from the hall's clock at this moment.
        for (const auto& [key, time] : hall.rooms.invitationsTo(occasion.friendRoom)) {
            const ChatName chat = ChatName::read(key);
            for (const std::string& name : missingOf(hall, chat, occasion.friendRoom))
                invitations.push_back({name, key, double(hall.now() - time)});
        }
    });
    return invitations;
}

bool HallPlayers::leave(const Occasion& occasion, std::int64_t player) {
    return visit([&](Hall& hall) { hall.rooms.giveAway(int(player), occasion.friendRoom); });
}

std::vector<int> HallPlayers::invited(const Occasion& occasion) {
    std::vector<int> guests;
    // Without a room of friends there can be no guests, so the hall is not visited at all.
    if (occasion.friendRoom > 0) visit([&](Hall& hall) { guests = hall.inhabitants.guestsOf(occasion.friendRoom); });
    return guests;
}

bool HallPlayers::callBack(const Occasion& occasion, std::int64_t player, const std::string& words) {
    bool isTold = false;
    // The way is made with an empty Zone, as the caller gives only the occasion.
    visit([&](Hall& hall) { isTold = tables::callBack(hall, int(player), words, wayTo({}, occasion)); });
    return isTold;
}

void HallPlayers::keepNews(std::int64_t player, const std::string& words, const Occasion& occasion) {
    // News that belongs to no occasion is kept with an empty way.
    visit([&](Hall& hall) { tables::keepNews(hall, int(player), words, occasion ? wayTo({}, occasion) : ""); });
}

std::optional<std::string> HallPlayers::takeNews(std::int64_t player) {
    std::string words;
    const bool isTaken = visit([&](Hall& hall) { words = tables::takeNews(hall, int(player)); });
    // Tells a failed visit, which gives nothing, from a visit that found no news and gives the
    // words as they are. The caller can thus ask again later.
    return isTaken ? std::optional(words) : std::nullopt;
}

// What is kept here answers unfinishedPlace until forgetLeftRound is called for the player.
void HallPlayers::keepLeftRound(std::int64_t player, const Zone& zone, const Occasion& occasion) {
    visit([&](Hall& hall) {
        hall.whereabouts.leaveRound(int(player),
                                    {leftAt(zone, occasion), wayTo(zone, occasion), unfinishedAt(zone, occasion)});
    });
}

// Empty if no left round is known, and also if the hall cannot be reached, so a failure refuses
// nobody.
std::string HallPlayers::unfinishedPlace(std::int64_t player) {
    std::string refusal;
    visit([&](Hall& hall) {
        if (const Whereabouts::LeftRound* left = hall.whereabouts.leftRound(int(player))) refusal = left->refusal;
    });
    return refusal;
}

void HallPlayers::forgetLeftRound(std::int64_t player) {
    visit([&](Hall& hall) { hall.whereabouts.forgetLeftRound(int(player)); });
}

void HallPlayers::takeToTable(std::int64_t player) {
    visit([&](Hall& hall) { hall.whereabouts.comeToTable(int(player)); });
}

void HallPlayers::takeToLobby(std::int64_t player) {
    visit([&](Hall& hall) { hall.whereabouts.comeToLobby(int(player)); });
}

bool HallPlayers::takeThing(std::int64_t player, const std::string& thing) {
    bool isTaken = false;
    // Both must hold: the visit can still fail after the task has set isTaken, and then the thing
    // does not count as taken.
    return visit([&](Hall& hall) { isTaken = hall.items.takeToShow(int(player), thing); }) && isTaken;
}

void HallPlayers::returnThing(std::int64_t player, const std::string& thing) {
    visit([&](Hall& hall) { hall.items.sellToShow(int(player), thing); });
}

bool HallPlayers::hasVoice(const std::string& path) {
    bool hasIt = false;
    visit([&](Hall& hall) { hasIt = hall.files.hasVoice(path); });
    return hasIt;
}

void HallPlayers::show(const std::vector<Zone>& zones, const std::vector<Seated>& everybody) {
    visit([&](Hall& hall) {
        // Every zone given starts at 0, so one that the last person has left is set to 0 instead
        // of keeping its old number.
        std::map<int, int> online;
        for (const Zone& zone : zones)
            online[zone.id] = 0;
        for (const auto& [zone, player] : everybody) {
            const int id = int(player.id);
            if (!isOfHouse(id))
                ++online[zone]; // people only
            else if (hall.findPlayer(id))
                hall.opponents[id].score = player.score;
        }
        for (const auto& [zone, players] : online)
            hall.world.setOnline(zone, players);
    });
}

// Zones come in the order of the games asked for, and within a game in the order of the records. A
// game without a record gets an empty name, but a zone that lacks one of the words read here makes
// at throw.
std::vector<Zone> zonesOf(const World& world, const std::vector<int>& games) {
    const auto nameOf = [&](int game) {
        const auto& known = world.records("games");
        const auto found =
            std::ranges::find_if(known, [game](const auto& record) { return record.at("type") == game; });
        return found == known.end() ? std::string() : std::string(found->at("name").as_string());
    };
    std::vector<Zone> zones;
    for (const int game : games) {
        for (const boost::json::value& zone : world.records("zones")) {
            if (zone.at("game") != game) continue;
            const auto number = [&](const char* word) { return zone.at(word).to_number<std::int64_t>(); };
            zones.push_back({.id = int(number("id")),
                             .game = game,
                             .kind = int(number("kind")),
                             .gameName = nameOf(game),
                             .isForFriends = number("kind") == ZoneOfFriends,
                             .minimum = number("minimum"),
                             .maximum = number("maximum"),
                             .base = int(number("base")),
                             .cap = number("cap")});
        }
    }
    return zones;
}

} // namespace hall::tables
