// One of the two others at the table, as he is drawn: his figure, and his name, coins and level beside it. All of that
// is kept in the table's nodes, so this is made wherever it is needed.
#pragma once

#include "engine/ui/Menu.h"
#include "landlord/table/TableTags.h"
#include "session/User.h"
#include "tables/AvatarAnimate.h"

#include <cstdint>
#include <optional>

class OtherPlayer {
public:
    // The figures stand in `figures`, and what is written beside them in `words`.
    OtherPlayer(const SideTags& side, engine::Node& table, engine::Menu& figures, engine::Node& words)
        : side_(side)
        , table_(table)
        , figures_(figures)
        , words_(words) {}

    void sitDown(const User& user, engine::MenuItem::Handler onTapped);
    void getUp();
    // He plays while the player waits for the next round: he is not ready for that, and his coins are about to change.
    void keepBusy();
    // Null when nobody sits there.
    engine::Node* figure() const;

    // --- In a round
    // His cards lie where his name and his coins were, which come back over his figure at the end.
    void makeRoom();
    // He is landlord or peasant from now on. His figure changes in a cloud, or at once.
    void takeRole(const Character& who, bool inCloud);
    void dimLevel();
    void makeFace(const Character& who, EAvatarType type);

    // --- After it
    // He has as many coins now as the hall has said, or else what he had with what he has won or lost.
    void settle(int change, std::optional<std::int64_t> coins);
    void showName(); // and coins
    void showResult(int change);

private:
    const SideTags& side_;
    engine::Node& table_;
    engine::Menu& figures_;
    engine::Node& words_;
};
