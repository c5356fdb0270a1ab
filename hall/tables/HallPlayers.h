// The view that the rooms of the card games have of the hall: its accounts, and the zones in which a game is played.
#pragma once

#include "hall/Hall.h"
#include "hall/tables/Player.h"

#include <functional>
#include <vector>

namespace hall::tables {

// Gives the tables their Players interface on top of the hall. It keeps no state but the Visit, so
// each answer is fetched anew and nothing of the hall is held between calls.
class HallPlayers : public Players {
public:
    // Runs a task on the hall, as one change of its store.
    using Visit = std::function<void(const std::function<void(Hall& hall)>& task)>;

    // The Visit must run its task before it returns, because the tasks write to locals of the
    // calling method.
    explicit HallPlayers(Visit visit)
        : visit_(std::move(visit)) {}

    std::int64_t signedIn(const std::string& session) override;
    std::optional<Player> find(std::int64_t id) override;
    // Writes the stake into each Result of the round. Pass the same results to release or settle,
    // or the wrong amount is freed.
    bool hold(std::vector<Result>& round, std::int64_t cost, const Zone& zone, const Occasion& occasion) override;
    bool release(const std::vector<Result>& round) override;
    // Calls share in the middle, inside the visit, after the stakes are freed and before any score
    // is booked.
    bool settle(std::vector<Result>& results, const Occasion& occasion, const std::function<void()>& share) override;
    void countHouse(const Occasion& occasion, const std::vector<Result>& house) override;
    Agreement agreement(const Occasion& occasion, std::int64_t player, const Zone& zone) override;
    std::vector<std::int64_t> members(const Occasion& occasion) override;
    std::vector<Returner> returners(const Occasion& occasion) override;
    bool keepPlaces(int friendRoom, const std::vector<std::int64_t>& players) override;
    void forgetPlace(std::int64_t player, const Zone& zone, const Occasion& occasion) override;
    std::vector<Invitation> invitations(const Occasion& occasion) override;
    bool leave(const Occasion& occasion, std::int64_t player) override;
    std::vector<int> invited(const Occasion& occasion) override;
    bool callBack(const Occasion& occasion, std::int64_t player, const std::string& words) override;
    void keepNews(std::int64_t player, const std::string& words, const Occasion& occasion) override;
    // Nothing means that the hall could not be reached; having no news is not a failure.
    std::optional<std::string> takeNews(std::int64_t player) override;
    void keepLeftRound(std::int64_t player, const Zone& zone, const Occasion& occasion) override;
    std::string unfinishedPlace(std::int64_t player) override;
    void forgetLeftRound(std::int64_t player) override;
    void takeToTable(std::int64_t player) override;
    void takeToLobby(std::int64_t player) override;
    bool takeThing(std::int64_t player, const std::string& thing) override;
    void returnThing(std::int64_t player, const std::string& thing) override;
    bool hasVoice(const std::string& path) override;
    void show(const std::vector<Zone>& zones, const std::vector<Seated>& everybody) override;

private:
    // False if the task or the store has thrown. Methods that return a bool mostly pass this on.
    bool visit(const std::function<void(Hall& hall)>& task) const;

    Visit visit_;
};

std::vector<Zone> zonesOf(const World& world, const std::vector<int>& games);

} // namespace hall::tables
