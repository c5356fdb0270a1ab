// Who the user is and where he can go: name, avatar, medals and score, and the row of buttons along the lower edge.
//
// Which buttons the row holds is up to the server's preferences for the user. The score is read anew whenever the
// lobby is entered and when news come; it blinks when it has risen, and when it is nearly used up.
#pragma once

#include "engine/draw/Label.h"
#include "framework/QELController.h"

#include <cstdint>
#include <optional>
#include <string>

class BottomController : public qel::QELController {
public:
    void onEnter() override;
    void onExit() override;

    void refreshData();
    // A chat message came while the lobby is open.
    void newPushMsg();
    void refreshScore();
    void onUserAvatar(bool changed);

    engine::Weak<engine::Label> nicknameLabel;
    engine::Weak<engine::Label> scoreLabel;
    engine::Weak<engine::Node> scoreIcon;
    engine::Weak<engine::Node> inboxDot;

    QEL_COMPONENT(BottomController)

private:
    bool open(const std::string& screen); // false when there is no such screen
    void openProfile();
    void openInbox();
    void bindButtons();
    void showVersion();
    void layOutRow();

    std::optional<std::int64_t> shownScore_;
};
