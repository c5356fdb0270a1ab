// What multiplies a hand at a poker table: a factor of each kind (pokertable::BetKind), and the product of all.
#pragma once

#include <map>

namespace poker {

class Bets {
public:
    void reset();
    // Below 1 the kind does not count any more.
    void set(int kind, int factor);
    int of(int kind) const;
    int total() const { return mTotalBet; }

private:
    std::map<int, int> betMultiples;
    int mTotalBet = 1;
};

} // namespace poker
