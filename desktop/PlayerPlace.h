// Who plays in this window. Every window that is open has a player of its own, with a folder for his settings, cookies,
// secrets and pictures, and the next time he is found there again.
//
// The first free place is taken. It is the folder that all players share the hall in, so whoever plays alone is always
// himself.
#pragma once

#include <string>

class PlayerPlace {
public:
    PlayerPlace() = default;
    ~PlayerPlace() { leave(); }
    PlayerPlace(const PlayerPlace&) = delete;
    PlayerPlace& operator=(const PlayerPlace&) = delete;

    // From now on the program writes to the folder of this place. `home` ends in "/" and is there.
    void take(const std::string& home);
    // For the next window that opens. The place is also free when the program has ended, whatever ended it.
    void leave();

private:
    bool lock(const std::string& folder);

    int lock_ = -1;
};
