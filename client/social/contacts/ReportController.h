// Reports a player or a group to the hall: one of several reasons, and a few words. Its user data is a text: the
// player's id, or the ids of a group's owner and of the group.
#pragma once

#include "framework/QELController.h"

#include <string>
#include <vector>

namespace engine {
class CheckBox;
}

class ReportController : public qel::QELController {
public:
    void onEnter() override;
    void submitContent();

    QEL_COMPONENT(ReportController)

private:
    std::vector<engine::CheckBox*> reasons() const;
    void choose(int reason);
    std::string content() const;

    std::string targetId;
    std::string groupId; // "" when a player is meant
    int reasonIndex = 0;
};
