// What players say, show and throw at a table, the same for all games: it is read and checked here once, and a game
// only takes it out of its own messages and puts it back into them.
//
// What is shown was sold by the hall, if only for nothing, and each thing is shown once: at whatever table, and however
// long after. A red packet holds a gift of its speaker's. Voices are those that the hall keeps.
//
// Everybody sees one thing before the same player shows the next, which waits for it. None is lost: his client says
// again what the table has not shown, and what nobody could hear is his to show again.
#pragma once

#include "hall/tables/Agenda.h"
#include "hall/tables/Table.h"
#include "wire/tablemessage.h"

#include <map>

namespace hall::tables {

class Speech {
public:
    // Tells the table. False when nobody hears the speaker there now.
    using Tell = std::function<bool(std::int64_t speaker, const TableMessage& message)>;

    Speech(Host& host, Agenda& agenda, Tell tell)
        : host_(host)
        , agenda_(agenda)
        , tell_(std::move(tell)) {}

    void hear(std::int64_t speaker, TableMessage message);

private:
    Refusal check(const TableMessage& message) const;
    void say(std::int64_t speaker, const TableMessage& message);

    Host& host_;
    Agenda& agenda_;
    const Tell tell_;
    std::map<std::int64_t, double> nextTurns_; // when each speaker is heard again
};

} // namespace hall::tables
