// The first answers to what players wish for, so that nothing happens twice.
//
// Whoever has heard no answer asks again, and cannot know whether the hall had heard him. So each wish has a number of
// its own, made by the client: a request carries it in a header, a frame of a chat under "q". The hall looks here
// first. It keeps the answer in the same transaction as what the wish has changed:
//
//     if (const auto before = hall.wishes.answerTo(player, "chat", number)) return *before;
//     const std::string answer = send(...);
//     hall.wishes.keep(player, "chat", number, answer);
//
// An answer that has changed nothing, such as a refusal, is not kept: another time he may get what he asks for.
//
// A number counts for one player and one place, which is the method and the path of a request, and the day where
// something is given once a day.
#pragma once

#include "hall/Store.h"
#include "wire/user2.h"

#include <ctime>
#include <functional>
#include <optional>
#include <string>

namespace hall {

class Wishes {
public:
    static constexpr const char* Header = user2::WishHeader;
    static constexpr std::size_t LongestNumber = 64;

    Wishes(Store& store, const std::function<std::time_t()>& now)
        : store_(store)
        , now_(now) {}

    // What the player was answered when he first asked, for a week.
    std::optional<std::string> answerTo(int account, const std::string& place, const std::string& number) const;
    void keep(int account, const std::string& place, const std::string& number, const std::string& answer);

private:
    Store& store_;
    const std::function<std::time_t()>& now_;
};

} // namespace hall
