// The pictures of those who write in a chat. Each sender is asked for once, however much he has said.
#pragma once

#include "engine/draw/Sprite.h"
#include "framework/QELController.h"
#include "social/chat/ChatSession.h"
#include "social/chat/MessageBubble.h"

#include <map>
#include <string>
#include <vector>

class Faces {
public:
    explicit Faces(const qel::QELController* screen)
        : screen_(screen) {}

    // In the "avatar" of a row or a bubble.
    void showAvatar(const qel::QELReader* row, const std::string& avatar, int gender, int level) const;
    void httpGetAvatar(int userId, qel::QELReader* row) const;

    // Beside a message of somebody else, as soon as it is there.
    void showSender(const MessageBubble& bubble);
    // Who has written here may have another one by now.
    void update(const ChatSession& player);
    void refreshAvatarList(int userId, const std::string& avatar, const ChatMessage& message);
    void setAvatarName(engine::Sprite* sprite, const std::string& image, const ChatMessage& message) const;

    // 1 marks special people: what they write has a colour of its own.
    int medalOf(int sender) const;

private:
    // What is known of somebody who has written here.
    struct SocialUser {
        std::string avatar;
        int level = 1;
        int medalId = 0;
        std::vector<int> medals;
    };

    void load(int sender, const std::shared_ptr<ChatMessage>& message);

    const qel::QELController* screen_;
    std::map<int, SocialUser> users;
    std::map<int, std::string> userAvatars;
    std::map<int, std::vector<engine::Weak<engine::Sprite>>> avatarSprites; // beside what somebody has said
};
