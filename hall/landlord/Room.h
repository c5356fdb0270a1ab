// The landlord room: every table on which the landlord game is played. A player asks for a table over his line, and for
// another one when he has had enough of it.
#pragma once

#include "hall/landlord/Table.h"
#include "hall/tables/Room.h"

namespace hall::landlord {

class Room : public tables::Room<Table> {
public:
    using tables::Room<Table>::Room;

    // The address of the line says nothing about the place. Whose round still runs is told so: his client asks for it
    // as soon as it shows a table.
    void welcome(Line line, std::int64_t player, const std::string& address);

private:
    void hear(std::int64_t player, const protocol::RMessageWrapper& message) override;
    void sayTip(std::int64_t player, const std::string& words) override;
    void sayFarewell(Line line, const std::string& why) override;

    void enter(std::int64_t player, const protocol::REnterRequest& request);
    void changeTable(std::int64_t player);
    // Answers who has asked for a place. True when he may sit down, or sits there.
    bool isLetIn(std::int64_t player, tables::Admission admission, const Occasion& occasion);
    void seat(std::int64_t player, int stake, int otherThan);
    void refuse(std::int64_t player, protocol::REnterResult::REnterResultType reason);
};

} // namespace hall::landlord
