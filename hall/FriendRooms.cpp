/*
 * Keeps friends' rooms in two layers: rooms, members and scores go to SQL tables, while
 * invitations and kept places live in lately_, in memory. A room starts in open(), which seats its
 * owner by way of join(); keepPlaces() then marks who holds a place, unkeptMembers() names those
 * who may lose theirs, and countRound() adds up scores and closes the room after its last round.
 * After a restart lately_ is empty, so places count as unkept until join() or keepPlaces() is
 * called again.
 */
#include "hall/FriendRooms.h"

#include "hall/tables/Deadlines.h"

#include <algorithm>
#include <limits>
#include <random>

namespace hall {

namespace {

constexpr std::time_t Always = std::numeric_limits<std::time_t>::max();
// One less than Always, so that keepPlaces(), which ends only places kept until exactly Always,
// leaves this one alone until the owner has been at the table.
constexpr std::time_t UntilHeComes = Always - 1;

// readRoom() reads these by position and open() fills them in the same order, so all three have to
// change together.
#define ROOM_COLUMNS "number, owner, zone, rounds, played, stake, fee, shared, house, open"

FriendRoom readRoom(const Row& row) {
    const auto number = [&row](std::size_t column) { return int(row.number(column)); };
    return {number(0), number(1), number(2),      number(3),      number(4),
            number(5), number(6), number(7) != 0, number(8) != 0, number(9) != 0};
}

int drawNumber() {
    static std::mt19937 random(std::random_device{}());
    return std::uniform_int_distribution(100000, 999999)(random); // six digits, as friends tell each other
}

} // namespace

std::optional<int> FriendRooms::open(const FriendRoom& wanted) {
    const std::int64_t open =
        store_.run("SELECT COUNT(*) FROM rooms WHERE owner = ? AND open", wanted.owner).front().number(0);
    if (open >= MostOfOneOwner) return std::nullopt;
    int number = drawNumber();
    // Ended rooms keep their rows, so their numbers count as taken too. After 100 such hits the
    // drawing stops and an unplayed room gives up its number.
    for (int tries = 100; find(number); number = drawNumber())
        if (--tries == 0) {
            number = takeUnplayed();
            break;
        }
    if (number == 0) return std::nullopt;
    store_.run("INSERT INTO rooms(" ROOM_COLUMNS ") VALUES(?, ?, ?, ?, 0, ?, ?, ?, ?, 1)", number, wanted.owner,
               wanted.zone, wanted.rounds, wanted.stake, wanted.fee, wanted.isFeeShared, wanted.hasHousePlayers);
    join(wanted.owner, number);
    lately_[number].places[wanted.owner].keptUntil = UntilHeComes; // he may pay for the first round
    return number;
}

int FriendRooms::takeUnplayed() {
    const std::vector<Row> ended = store_.run("SELECT number FROM rooms WHERE NOT open AND played = 0 LIMIT 1");
    if (ended.empty()) return 0;
    const std::int64_t number = ended.front().number(0);
    // Whatever hangs on the number goes too, or the next room under it would inherit these
    // members, guests and messages.
    store_.run("DELETE FROM room_members WHERE room = ?", number);
    store_.run("DELETE FROM room_guests WHERE room = ?", number);
    store_.run("DELETE FROM chat_messages WHERE chat = ?", "r:" + std::to_string(number));
    store_.run("DELETE FROM rooms WHERE number = ?", number);
    return int(number);
}

std::optional<FriendRoom> FriendRooms::find(int number) const {
    const std::vector<Row> rows = store_.run("SELECT " ROOM_COLUMNS " FROM rooms WHERE number = ?", number);
    return rows.empty() ? std::nullopt : std::optional(readRoom(rows.front()));
}

std::vector<FriendRoom> FriendRooms::roomsOf(int account) const {
    std::vector<FriendRoom> rooms;
    for (const Row& row :
         store_.run("SELECT " ROOM_COLUMNS " FROM rooms JOIN room_members ON room = number "
                    "WHERE account = ? AND (here OR givenAway OR owner = account) AND open ORDER BY opened DESC",
                    account))
        rooms.push_back(readRoom(row));
    return rooms;
}

std::vector<int> FriendRooms::membersOf(int number) const {
    std::vector<int> members;
    for (const Row& row : store_.run("SELECT account FROM room_members WHERE room = ? AND here", number))
        members.push_back(int(row.number(0)));
    return members;
}

bool FriendRooms::isIn(int account, int number) const { return std::ranges::count(membersOf(number), account) > 0; }

// Leaving only clears flags in the member's row, so the row still answers here after he has gone.
bool FriendRooms::isKnownTo(int account, int number) const {
    return !store_.run("SELECT 1 FROM room_members WHERE room = ? AND account = ?", number, account).empty();
}

bool FriendRooms::join(int account, int number, int seats) {
    const std::vector<int> members = membersOf(number);
    const bool isIn = std::ranges::count(members, account) > 0;
    // Who is in already passes even when the room is full, and only renews his time to arrive.
    if (!isIn && std::ssize(members) >= seats) return false;
    // Who comes back has a row already: the conflict clause touches only his flags, so his score
    // goes on from where it was.
    if (!isIn)
        store_.run("INSERT INTO room_members(room, account, score, here) VALUES(?, ?, 0, 1) "
                   "ON CONFLICT DO UPDATE SET here = 1, givenAway = 0",
                   number, account);
    lately_[number].places[account].arrivesBy = now_() + std::time_t(tables::deadlines::ForWhoIsOnHisWay);
    return true;
}

void FriendRooms::leave(int account, int number) {
    store_.run("UPDATE room_members SET here = 0, givenAway = 0 WHERE room = ? AND account = ?", number, account);
}

// Differs from leave() only in givenAway, which keeps the room in his roomsOf() until he joins
// again or leaves.
void FriendRooms::giveAway(int account, int number) {
    store_.run("UPDATE room_members SET here = 0, givenAway = 1 WHERE room = ? AND account = ?", number, account);
}

void FriendRooms::end(int number) {
    store_.run("UPDATE rooms SET open = 0 WHERE number = ?", number);
    lately_.erase(number);
}

void FriendRooms::invite(int member, int number, const std::string& chat) {
    // try_emplace leaves an existing entry alone, so a second invitation to the same chat keeps
    // the first time.
    if (isIn(member, number)) lately_[number].invitations.try_emplace(chat, now_());
}

FriendRooms::Invitations FriendRooms::invitationsTo(int number) const {
    const auto room = lately_.find(number);
    return room == lately_.end() ? Invitations() : room->second.invitations;
}

void FriendRooms::keepPlaces(int number, const std::set<int>& members) {
    // Without this, lately_[number] would create anew the entry that was erased when the room
    // ended.
    if (const std::optional<FriendRoom> room = find(number); !room || !room->isOpen) return;
    std::map<int, Place>& places = lately_[number].places;
    // Who lost his place earlier keeps that older time, by which unkeptMembers() sorts.
    for (auto& [member, place] : places)
        if (place.keptUntil == Always && !members.contains(member)) place.keptUntil = now_();
    for (const int member : members)
        places[member].keptUntil = Always;
}

// Looks up without creating entries; an unknown place has zeros, so it is not kept.
FriendRooms::Place FriendRooms::placeOf(int member, int number) const {
    const auto room = lately_.find(number);
    if (room == lately_.end()) return {};
    const auto place = room->second.places.find(member);
    return place == room->second.places.end() ? Place() : place->second;
}

std::vector<int> FriendRooms::unkeptMembers(int number) const {
    std::vector<int> members = membersOf(number);
    // The later time decides: with keptUntil 1000 and arrivesBy 1060, the place is held at 1059
    // and free at 1060.
    std::erase_if(members, [&](int member) {
        const Place place = placeOf(member, number);
        return now_() < std::max(place.keptUntil, place.arrivesBy);
    });
    std::ranges::stable_sort(members, {}, [&](int member) { return placeOf(member, number).keptUntil; });
    return members;
}

FriendRooms::Amounts FriendRooms::countRound(int number, const Amounts& scores) {
    // Read before the update, so room->played below does not include this round.
    const std::optional<FriendRoom> room = find(number);
    if (!room) return {};
    for (const auto& [account, score] : scores)
        store_.run(
            "UPDATE room_members SET score = score + ?, roundsPlayed = roundsPlayed + 1 WHERE room = ? AND account = ?",
            score, number, account);
    // SQL takes the old values on the right: with rounds 8 and played 7, 8 < 8 is false and the
    // room closes. "open AND" keeps a room that was ended early from opening again.
    store_.run("UPDATE rooms SET played = played + 1, open = open AND played + 1 < rounds WHERE number = ?", number);
    if (room->played + 1 >= room->rounds) lately_.erase(number);

    Amounts owed;
    // Only the first round makes the fee due. With a fee of 30 and three scores, each owes 30 if
    // it is shared, else the owner alone owes 30.
    if (room->played > 0) return owed;
    if (!room->isFeeShared) return {{room->owner, room->fee}};
    for (const auto& [account, score] : scores)
        owed[account] = room->fee;
    return owed;
}

// Who is in the room but has not played yet appears with 0; who has left still appears if he
// played.
FriendRooms::Amounts FriendRooms::scoresOf(int number) const {
    Amounts scores;
    for (const Row& row : store_.run(
             "SELECT account, score FROM room_members WHERE room = ? AND (here OR roundsPlayed > 0 OR score != 0)",
             number))
        scores[int(row.number(0))] = row.number(1);
    return scores;
}

} // namespace hall
