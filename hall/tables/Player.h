// Who sits at a table, and what the rooms of the card games ask of the hall that knows the players.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace hall::tables {

struct Player {
    std::int64_t id = 0;
    std::string name;
    std::int64_t score = 0;
    std::int64_t atStake = 0; // of it, in other rounds that still run
    int gender = 0;           // 1 female
    int level = 1;
    std::string levelName;
    std::string avatar;
    std::int64_t won = 0;
    std::int64_t run = 0; // rounds left before their end
    std::int64_t played = 0;

    std::int64_t free() const { return score - atStake; } // what he can play for
};

// How a round ended for one player.
struct Result {
    std::int64_t player = 0;
    std::int64_t stake = 0; // what was held of his coins
    std::int64_t score = 0; // won or lost
    bool won = false;
    bool isAway = false; // he does not see how it ends
    bool ranAway = false;
    std::int64_t wealth = 0; // what he can pay; once it is booked, what he has
};

// Who sits where, people and opponents of the house.
struct Seated {
    int zone = 0;
    Player player;
};

// What is played for in one zone of the hall.
struct Zone {
    int id = 0;
    int game = 0; // these two as the hall's files number them
    int kind = 0; // below 0 where nobody plays for himself
    std::string gameName;
    bool isForFriends = false;
    bool hasHousePlayers = true; // they take the seats for which nobody comes
    std::int64_t minimum = 0;    // the score that a player needs
    std::int64_t maximum = 0;    // and the one that he must not exceed; 0 for none
    int base = 1;
    std::int64_t cap = 0; // the most that one player wins from another in a round; 0 for none
    std::int64_t fee = 0; // what a player still pays for the room of his friends
};

// What a table is for, besides the everyday game: a room that friends have opened, or a match. 0 is none.
struct Occasion {
    int friendRoom = 0;
    int match = 0;

    explicit operator bool() const { return friendRoom > 0 || match > 0; }
    bool operator==(const Occasion&) const = default;
};

// Somebody whom a member of a friends' room has asked to come there.
struct Invitation {
    std::string name; // "" for several of a group
    std::string chat; // where he was asked
    double age = 0;   // seconds since he was asked there for the first time
};

// A member of a friends' room who was at its table when the hall died.
struct Returner {
    std::int64_t player = 0;
    std::string name;
    double time = 0; // seconds that he still has to start his program and to come back; below 0 when they are over
};

// Whether a player may sit down on an occasion, and what is played for then.
struct Agreement {
    enum class State { Open, Ended, Unknown };
    State state = State::Unknown; // as long as the hall cannot be asked
    Zone zone;
    bool goesOn = false; // it has ended for this player alone, who is not in the room any more
};

// The hall may be out of reach for a moment: nothing follows from that but that it is asked again.
class Players {
public:
    virtual ~Players() = default;
    // Whose session this is; 0 for nobody's.
    virtual std::int64_t signedIn(const std::string& session) = 0;
    virtual std::optional<Player> find(std::int64_t id) = 0;
    // Holds what a round may cost each of its people, so that he cannot spend it before settle(), and fills in how much
    // it is. A tenth of his coins stays free. False when nothing could be held of anybody. Should the hall die before
    // the end of the round, its people are led back there.
    virtual bool hold(std::vector<Result>& round, std::int64_t cost, const Zone& zone, const Occasion& occasion) = 0;
    // The round counts as never played. False when everything is still held.
    virtual bool release(const std::vector<Result>& round) = 0;
    // Frees the stakes of a round and books what it has brought, for all of its people or for none: `share` finds in
    // their results what each can pay, and fills in the rest. False when nothing could be booked, and all is still
    // held. Who has paid for a friends' room finds that in his wealth.
    virtual bool settle(std::vector<Result>& results, const Occasion& occasion, const std::function<void()>& share) = 0;
    // What players of the house have won at a table of a match. There they are ranked among all others.
    virtual void countHouse(const Occasion& occasion, const std::vector<Result>& house) {}
    // The zone as it is played on that occasion. Ended when the room or match has, or the player is not in it.
    virtual Agreement agreement(const Occasion& occasion, std::int64_t player, const Zone& zone) {
        return {Agreement::State::Open, zone};
    }
    // Who is in a room of friends, at the table or not.
    virtual std::vector<std::int64_t> members(const Occasion& occasion) { return {}; }
    virtual std::vector<Returner> returners(const Occasion& occasion) { return {}; }
    // Of the places in a room of friends nobody else may have these. Told whenever that has changed; false when the
    // hall could not hear it.
    virtual bool keepPlaces(int friendRoom, const std::vector<std::int64_t>& players) { return true; }
    // He has got up from a table, and nothing leads him back there.
    virtual void forgetPlace(std::int64_t player, const Zone& zone, const Occasion& occasion) {}
    // Whom they have invited in a chat and who has not come. Players of the house are not among them.
    virtual std::vector<Invitation> invitations(const Occasion& occasion) { return {}; }
    // He has been away for so long that his friends need not wait for him any more. False when he is still in the room.
    virtual bool leave(const Occasion& occasion, std::int64_t player) { return true; }
    // Players of the house who have promised to come to the friends' room, if a seat is free.
    virtual std::vector<int> invited(const Occasion& occasion) { return {}; }
    // Writes to somebody who has gone to the lobby, with the way back. False when he is not there to read it.
    virtual bool callBack(const Occasion& occasion, std::int64_t player, const std::string& words) { return false; }
    // What somebody was not there to hear, in one sentence. Who comes to no table soon reads it in the lobby, with the
    // way back to his friends or his match, if it is an occasion that goes on.
    virtual void keepNews(std::int64_t player, const std::string& words, const Occasion& occasion) {}
    // The same for a table where he hears it; "" when he has read all of it. Nothing when nobody can tell.
    virtual std::optional<std::string> takeNews(std::int64_t player) { return {}; }
    // He has left a round that goes on there. Whoever signs in anew before it ends reads where it is, also when he had
    // signed in before anybody noticed that his line was lost.
    virtual void keepLeftRound(std::int64_t player, const Zone& zone, const Occasion& occasion) {}
    // Why he can play nowhere else until then; "" when there is no such round. Another room may have dealt it.
    virtual std::string unfinishedPlace(std::int64_t player) { return ""; }
    virtual void forgetLeftRound(std::int64_t player) {} // he is back, or it has ended
    virtual void takeToTable(std::int64_t player) {}     // over a new line
    virtual void takeToLobby(std::int64_t player) {}     // he has said goodbye: he does not come back by himself
    // What the hall has sold him to be shown at a table, see Items::sellToShow(). False when there is none left of it.
    virtual bool takeThing(std::int64_t player, const std::string& thing) { return true; }
    virtual void returnThing(std::int64_t player, const std::string& thing) {} // no table could show it
    virtual bool hasVoice(const std::string& path) { return true; }            // that somebody has uploaded
    // Others want to know who is there, in all zones of a room. Told whenever somebody has sat down or got up.
    virtual void show(const std::vector<Zone>& zones, const std::vector<Seated>& everybody) {}
};

} // namespace hall::tables
