// Gives items of the player into the chat: one to the other player, or several to whoever comes first.
#pragma once

#include "social/panels/ChatPanel.h"

class SocialGivePropController : public ChatPanel {
public:
    void refreshListView() override;

    QEL_COMPONENT(SocialGivePropController)

private:
    engine::Node* createItem(const rapidjson::Value& item);
    engine::Node* createShop();
    void giveItem(int type, int owned);
};
