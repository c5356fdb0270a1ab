// The player himself, as he is drawn at the lower left: his figure, his name and his level. All of that is kept in the
// table's nodes, so this is made wherever it is needed.
#pragma once

#include "session/User.h"
#include "tables/AvatarAnimate.h"

class SelfSprite;

class OwnPlayer {
public:
    explicit OwnPlayer(engine::Node& table)
        : table_(table) {}

    void sitDown(const User& user);
    SelfSprite* figure() const;
    void show(const std::string& name, bool isMale);
    // He waits for the cards, or has them.
    void setReady(bool isReady);

    // --- In a round
    // He is landlord or peasant from now on. His figure changes in a cloud, or at once. Tells where it stands.
    engine::Vec2 takeRole(const Character& who, bool inCloud);
    void dimLevel();
    void makeFace(const Character& who, EAvatarType type);

    // --- After it
    void showLevel();
    void leaveRole(); // does nothing when he has none
    void showResult(int change);

private:
    engine::Vec2 replaceFigure(SelfSprite* figure, int z);

    engine::Node& table_;
};
