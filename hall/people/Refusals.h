// What players have turned down, such as a friendship or a group that they have left, or have heard of already. For a
// day nobody comes back to it.
#pragma once

#include "hall/Store.h"

#include <ctime>
#include <functional>
#include <string>

namespace hall {

class Refusals {
public:
    Refusals(Store& store, const std::function<std::time_t()>& now)
        : store_(store)
        , now_(now) {}

    // `chat` is the key by which the player knows whom or what he refuses: "u:100201", "g:100".
    void add(int player, const std::string& chat) {
        store_.run("INSERT OR REPLACE INTO refusals(player, chat, time) VALUES(?, ?, ?)", player, chat, now_());
    }
    // The matter begins anew.
    void forget(int player, const std::string& chat) {
        store_.run("DELETE FROM refusals WHERE player = ? AND chat = ?", player, chat);
    }
    bool isFresh(int player, const std::string& chat) const {
        constexpr std::time_t Pause = 24 * 60 * 60;
        return !store_
                    .run("SELECT 1 FROM refusals WHERE player = ? AND chat = ? AND time > ?", player, chat,
                         now_() - Pause)
                    .empty();
    }

private:
    Store& store_;
    const std::function<std::time_t()>& now_;
};

} // namespace hall
