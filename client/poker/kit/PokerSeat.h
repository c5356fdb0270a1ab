// The seats of a poker table as the local player sees them. Play goes round against the clock: me, right, top, left.
#pragma once

enum PokerSeat {
    SEAT_ME = 0, // at the bottom
    SEAT_RIGHT = 1,
    SEAT_TOP = 2,
    SEAT_LEFT = 3,
};
