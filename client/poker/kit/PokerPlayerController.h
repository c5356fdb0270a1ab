// How a player is seen at a poker table: the figure, name, title and score, the ready mark and the landlord's tag.
//
// A tap on somebody else's seat shows who he is, one on the own seat the own profile.
#pragma once

#include "framework/QELController.h"
#include "poker/kit/PokerPlayer.h"
#include "tables/AvatarAnimate.h"

class PokerPlayerController : public qel::QELController {
public:
    enum Expression { Normal = 1, Cry = 2, Smile = 3 };

    // Adds the view of the player's seat and makes it his. Null when there is no layout for it.
    static engine::Node* create(engine::Node* parent, PokerPlayer* player);

    // As the seat looks between two hands: turned towards the middle of the table, with name and title.
    void base(const PokerPlayer* player);
    void nickname(const std::string& text);  // "" hides it
    void levelName(const std::string& text); // "" dims it: a hand is played
    void score(long long score);             // -1 hides it

    // The figure changes in a cloud: to that of a level, or of a role. The picture at `url` is not shown.
    void avatar(const std::string& url, int gender, int level);
    void role(bool landlord, int gender, int alike = 0); // Character::alike

    void bankerMark(const PokerPlayer* player, bool show);
    void readyOK(const PokerPlayer* player, bool show);
    // Only a figure that shows a role has faces.
    void animation(const PokerPlayer* player, int kind);
    void leave(const PokerPlayer* player);
    static engine::Vec2 headPlace(PokerSeat seat); // in "person"

    QEL_COMPONENT(PokerPlayerController)

    void arrange(PokerSeat seat);
    bool isBehindAFront() const;
    bool hasTextsAtSeat() const;
    void showFigure(const std::string& frame, bool isRole);
    void onTapped(engine::Node* table);
    Character character_;
    bool isArranged_ = false;

    engine::Weak<PokerPlayer> player_;
};
