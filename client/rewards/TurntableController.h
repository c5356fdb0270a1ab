// The prize wheel of an activity. The hall draws the reward; the wheel turns until that reward's sector stands under
// the pointer, and only then the user is told: the sector is lit, and the panel shows what he has won.
//
// Opened with the activity's id. While the wheel turns the user may spin again: the turn that is under way ends at
// once.
#pragma once

#include "framework/QELController.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace service {
struct Reply;
}

class TurntableController : public qel::QELController {
public:
    void onEnter() override;
    void onExit() override;

    void onDataInit(); // loads the rewards
    void confirmActivity();
    void startTurn();
    // Turns the wheel to that reward, and runs the hall's message when it has stopped.
    void showTurn(int rewardId, const std::string& message);

    QEL_COMPONENT(TurntableController)

private:
    void onPointer();
    struct Sector {
        int rewardId = 0;
        std::string name;
        std::string icon; // an address or a frame
        engine::Weak<engine::Sprite> cell;
    };
    void showRewards(const rapidjson::Value& reply);
    void addSector(const rapidjson::Value& reward, engine::Vec2 middle);
    std::size_t sectorOf(int rewardId) const; // the number of sectors: none
    void showWon();                           // nothing while the wheel turns
    void refuseRewards();
    void onSpun(const service::Reply& reply);
    void finishTurn();
    void tip(const char* key);

    engine::Weak<engine::Node> wheel_;
    int activityId_ = 0;
    bool pressLock_ = false; // a spin has been asked for, and the hall has not answered
    int spinsLeft_ = -1;     // until the rewards are there
    int spinCount_ = 0;      // since the wheel was opened; the first one needs no confirmation
    int sectorAngle_ = 60;
    std::vector<Sector> sectors_;
    std::optional<int> won_;             // the reward of the last turn, once the wheel stands
    std::optional<std::string> turning_; // the message of the turn that is under way
    std::int64_t score_ = 0;             // the user's coins after it, as the hall has told them; 0: it has not
    unsigned scoreNews_ = 0;             // before it
};
