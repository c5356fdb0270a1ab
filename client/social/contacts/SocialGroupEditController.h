// Chooses players for a group: friends for a new one, friends to take into it, or members to send away. What is chosen
// stands in a list of its own.
//
// Its user data is the group, a std::shared_ptr<ChatSession> whose `operation` says what to do; without one it makes a
// new group.
#pragma once

#include "engine/draw/Sprite.h"
#include "social/SocialBaseController.h"
#include "social/chat/ChatSession.h"
#include "ui/RowList.h"

#include <map>
#include <memory>
#include <vector>

class SocialGroupEditController : public SocialBaseController {
public:
    using Player = std::shared_ptr<ChatSession>;

    void onEnter() override;

    QEL_COMPONENT(SocialGroupEditController)

private:
    struct Mode;
    static const Mode Modes[];

    void loadFriendList();
    void getGroupInfo();
    void loadGroupMembers();
    void readMembers(const rapidjson::Document& reply);
    void showLimit(const std::string& text, int mostMembers);

    void refreshFriendList();
    void refreshSelectList();
    void fillRow(qel::QELReader* row, const Player& player);
    void showCheck(const Player& player);
    static bool contain(const std::vector<Player>& players, const Player& player);
    void toggle(const Player& player);
    void selectAdd(const Player& player);
    void selectRemove(const Player& player);

    void send();
    void finish(int newGroup);

    const Mode* mode = nullptr; // null for a record that asks for nothing known
    Player group;
    ui::RowList candidates_;
    ui::RowList chosen_;
    std::vector<Player> friends; // who can be chosen: friends, or members to send away
    std::vector<Player> selected;
    std::vector<Player> members;                         // besides the owner; known while friends are added
    std::map<int, engine::Weak<engine::Sprite>> checks_; // of the candidates' rows, by player
    int ownerId = -1;
    unsigned maxSelect = 5; // with the members
};
