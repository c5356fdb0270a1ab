// Base of the screens among people: chats, friends, groups, posts.
#pragma once

#include "framework/QELController.h"
#include "social/chat/ChatMessage.h"

#include <functional>
#include <memory>
#include <string>

class SocialBaseController : public qel::QELController {
public:
    // A panel of the chat gives its finished message to the chat screen this way.
    std::function<void(std::shared_ptr<ChatMessage> message)> messageCallback;

    // One chat at a time carries the mark of a new message.
    bool hadSessionNewMsg(const std::string& sessionKey) const;
    void setSessionNewMsg(const std::string& sessionKey, bool isOn);

    // A setting that the hall may give for all chats, for a type of them ("_u", "_g", "_sg" for the hall's own groups)
    // or for a single one ("_g_12"). The narrowest counts.
    int keyConfigInt(const std::string& key, const std::string& sessionType, int sessionId, int fallback) const;

    std::string getExpName(int expression) const;
    std::string getStringByWan(int amount) const; // 25999 as "2万"

protected:
    // A panel has its message: it hands it on and leaves.
    void finish(std::shared_ptr<ChatMessage> message);
    // In a moment, out of sight at once.
    void leave();
};
