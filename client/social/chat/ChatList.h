// The player's chats at the left of the screen, the one with the newest message first. A tap on a row opens its chat;
// a dot stands at those in which something new was said.
//
// The list is asked for again whenever something was said or taken back. What is there stays until the answer comes.
#pragma once

#include "social/chat/ChatSession.h"
#include "social/chat/PullToRefresh.h"
#include "ui/RowList.h"

#include <memory>
#include <set>
#include <string>
#include <vector>

class SocialController;

class ChatList {
public:
    explicit ChatList(SocialController& chat)
        : chat_(chat) {}

    void open();
    void close();

    void loadSessionList(bool useCache);
    void refreshSessionList();
    // In a moment. Who looks further down the list finds what is new when he comes back.
    void refreshSoon();
    // What somebody has taken back goes out of sight also further down the list.
    void refreshTexts();

    // The chat that is open now.
    void showChosen();
    // Something was said in a chat that is not open.
    void mark(const std::string& key);
    // The player wants to hear a chat no more, or again.
    void setBlocked(const ChatSession& changed);

    std::shared_ptr<ChatSession> find(const std::string& key) const;
    const std::vector<std::shared_ptr<ChatSession>>& all() const { return sessions; }

    std::set<std::string> unread; // the keys of chats in which something new was said

private:
    void read(const rapidjson::Document& reply);
    void fillRow(qel::QELReader* row, const std::shared_ptr<ChatSession>& session);
    void forgetMark(const std::string& key);
    std::string unheardChat() const; // "" when there is none

    SocialController& chat_;
    std::vector<std::shared_ptr<ChatSession>> sessions;
    ui::RowList rows_;
    PullToRefresh pull_;
    std::string newsBefore_;   // the chat that had some when the screen opened
    bool hasOldTexts_ = false; // the list shows what was taken back
};
