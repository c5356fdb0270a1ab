// An entry of the contact list: a friend, somebody who wants to become one, a group, a friend room or a match.
#pragma once

#include "engine/scene/Node.h"
#include "social/chat/ChatSession.h"
#include "wire/friend2.h"
#include "wire/message2.h"

#include <tuple>

struct FriendSession : Contact {
    std::string avatar;
    int gender = 0;
    int level = 0;
    std::string kind; // see friend2::Kind
    bool blocked = false;
    std::string hello;                    // what came with a request
    engine::Weak<engine::Node> blockMark; // of its row, while it has one

    // The mark of its row follows.
    void block(bool isBlocked) {
        blocked = isBlocked;
        if (blockMark) blockMark->setVisible(isBlocked);
    }
    bool isPlayer() const { return kind == message2::chat::OfPlayer || kind == friend2::IsAsking; }
    bool looksLike(const FriendSession& other) const {
        const auto look = [](const FriendSession& entry) {
            return std::tie(entry.key, entry.name, entry.avatar, entry.gender, entry.level, entry.blocked, entry.hello);
        };
        return look(*this) == look(other);
    }
};
