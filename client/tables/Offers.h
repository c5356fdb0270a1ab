// What the hall offers between two rounds, beside the buttons that go on: a gift, a video, something to buy. Each table
// draws the offers with buttons of its own.
#pragma once

#include "framework/Owner.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace tables {

struct Offer {
    int id = 0;
    std::string picture; // a frame that is there
    std::string text;
    bool isTaken = false; // today: it is shown, and there is nothing to get
};

class Offers {
public:
    using Show = std::function<void(const std::vector<Offer>&)>;

    // "btn_over_%s.png" names the frames of the buttons.
    explicit Offers(const char* pictures)
        : pictures_(pictures) {}

    // Asks for those in which this client can take part. A hall that does not answer changes nothing. What was taken
    // yesterday is there again today, so no answer is used twice.
    void load(qel::Owner table, Show show) const;
    // Takes part in one. Until that is over further taps do nothing. `onTaken` runs when the hall has kept its word.
    void take(qel::Owner table, int id, std::function<void()> onTaken);

private:
    const char* pictures_;
    std::weak_ptr<const int> taking_; // the offer, as long as somebody waits for its answer
};

} // namespace tables
