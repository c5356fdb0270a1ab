// Gives coins into the chat: to the other player, or in portions to whoever comes first.
#pragma once

#include "social/panels/ChatPanel.h"

class SocialGiveScoreController : public ChatPanel {
public:
    void refreshListView() override;

    QEL_COMPONENT(SocialGiveScoreController)

private:
    engine::Node* createAmount(int amount, const std::string& name);
    engine::Node* createCharge();
    void giveAmount(int amount);
};
