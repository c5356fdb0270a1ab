// The landlord tables: messages of RoomMessage.proto over a line of their own. They don't tell how long one may think.
// The table's clocks and the hall's patience both go by these seconds, and only the hall's count: it plays for whoever
// is late.
#pragma once

namespace landlordtable {

constexpr int TurnSeconds = 30; // for a bid or a play
constexpr int DoubleSeconds = 3;
// For what a play with wildcards is meant as; then the first reading counts.
constexpr int ReadingSeconds = TurnSeconds * 2 / 3;

} // namespace landlordtable
