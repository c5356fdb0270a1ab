// The landlord room's view of the hall: its accounts, and the zones in which the landlord game is played.
#pragma once

#include "hall/Routes.h"
#include "hall/landlord/Player.h"

#include <functional>
#include <vector>

namespace hall::landlord {

class HallPlayers : public Players {
public:
    // Runs a task on the hall, as one change of its store.
    using Visit = std::function<void(const std::function<void(Hall& hall)>& task)>;

    explicit HallPlayers(Visit visit)
        : visit_(std::move(visit)) {}

    std::int64_t signedIn(const std::string& session) override;
    std::optional<Player> find(std::int64_t id) override;
    void book(std::vector<Result>& results, int friendRoom) override;
    std::optional<Zone> agreedZone(int friendRoom, std::int64_t player, const Zone& zone) override;
    void show(const std::vector<Seated>& everybody) override;

private:
    void visit(const std::function<void(Hall& hall)>& task) const;

    Visit visit_;
};

std::vector<Zone> landlordZones(const World& world);

} // namespace hall::landlord
