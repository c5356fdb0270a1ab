// The poker room: every table of the family. Where a player wants to sit stands in the address of his line; he is asked
// at the table whether he is ready.
#pragma once

#include "hall/poker/Table.h"
#include "hall/tables/Room.h"

namespace hall::poker {

class Room : public tables::Room<Table> {
public:
    using tables::Room<Table>::Room;

    // The address ends with "<zone>/<friend room, or *>".
    void welcome(Line line, std::int64_t player, const std::string& address);
    // `friendRoom` is below 1 for any table of the zone.
    void open(Line line, std::int64_t player, int zone, int friendRoom);

private:
    void hear(std::int64_t player, const Message& message) override;
    void sayTip(std::int64_t player, const std::string& words) override;
    void sayFarewell(Line line, const std::string& why) override;

    void getReady(std::int64_t player);
    // Says why not. True when he may sit down, or sits there.
    bool isLetIn(std::int64_t player, tables::Admission admission);
};

} // namespace hall::poker
