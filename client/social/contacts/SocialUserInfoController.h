// The card of a player or a group: who it is, and what one can do about it: become friends or end that, block or hear,
// report, write, rename. Its user data is the ChatSession.
#pragma once

#include "social/SocialBaseController.h"
#include "social/chat/ChatSession.h"

#include <rapidjson/document.h>

#include <functional>
#include <memory>

class SocialUserInfoController : public SocialBaseController {
public:
    using Changed = std::function<void(const ChatSession& session)>;

    // Opens the card over the parent. The callback is told when the player has blocked the other one, or no longer
    // does, and when a friendship has ended.
    static void showSocialInfo(engine::Node* parent, std::shared_ptr<ChatSession> session, Changed onChanged = {});

    void onEnter() override;
    void onExit() override;

    Changed onChanged;

    QEL_COMPONENT(SocialUserInfoController)

private:
    void loadPlayerInfo();
    void loadGroupInfo();
    void loadBlock();
    bool isOneself() const; // with whom there is nothing to do
    void showRelation(const rapidjson::Value& user);
    void offerReport();
    void offerChat();
    enum class Relation { Stranger, Asked, Friend }; // asked: the other one has not answered yet
    void setFriendBtn(Relation relation);
    void setBlockBtn(bool isBlocked);
    void changeFriendship(const std::string& name);
    void askToBeFriends();
    void endFriendship();
    void changeBlock();
    void rename();

    std::shared_ptr<ChatSession> contactRecord;
    Relation relation_ = Relation::Stranger;
    bool isBlocked = false;
    bool blockChanged = false; // or at least tried
    bool wantsBlock_ = false;  // what the hall was asked for last; the card may leave before it answers
};
