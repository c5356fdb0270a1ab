// What was said in the open chat: each message in a bubble, beside the picture of who has written it.
//
// The newest page comes when a chat opens, an older one each time the list is pulled down or its top is reached. What
// the player writes himself stands below until the hall has taken it. When the line was cut, what was missed is read
// from the history.
#pragma once

#include "social/chat/BubbleColumn.h"
#include "social/chat/BubbleTouch.h"
#include "social/chat/ChatReading.h"
#include "social/chat/Conversation.h"
#include "social/chat/PullToRefresh.h"
#include "ui/LastAsked.h"

#include <memory>
#include <utility>
#include <vector>

class SocialController;

class MessageList {
public:
    explicit MessageList(SocialController& chat)
        : chat_(chat)
        , touch_(chat) {}

    void open();
    void close();

    // A page of the open chat; `offset` counts from the newest message. With 0 the chat opens anew.
    void loadMessageList(bool useCache, bool scrollToEnd = true, int offset = 0, int count = 10);
    // The newest page of the open chat is there.
    bool isOpened() const { return isOpened_; }

    enum class Show { Newest, Top };
    // Lays the list out. Who reads older messages keeps them before his eyes; who is at the end follows the newest.
    void refreshMessageList(Show direction = Show::Newest);
    void jumpToEnd();

    // False when it is there already.
    bool addMessage(std::shared_ptr<ChatMessage> message, Conversation::Side side = Conversation::Side::Bottom);
    // The hall has taken it from the player.
    void addOwn(const std::shared_ptr<ChatMessage>& message);
    void remove(int id);

    // Reads in what was said while nothing was heard.
    void catchUp();
    void onHistory(const ChatReading::Part& part);

    Conversation conversation; // of the open chat

private:
    // History
    void pullToRefreshMessageList(engine::ListView* list);
    void showPage(const rapidjson::Document& page, bool isOlder, bool scrollToEnd);
    void showGone();
    void loadOlder();
    void onRest();
    void forgetBefore(int id);

    // Bubbles
    void showWaiting();
    std::size_t itemPlace(std::size_t place) const;
    bool showBubble(engine::Node* item, const std::shared_ptr<ChatMessage>& message);
    // Sizes a bubble whose content is drawn, and puts it into its item of the list.
    void adaptMessage(const MessageBubble& bubble, engine::Size content, engine::Node* item);
    static void showState(const MessageBubble& bubble, const engine::Node& background);
    void showSender(const MessageBubble& bubble);
    void removeBubble(const ChatMessage* message);

    SocialController& chat_;
    BubbleColumn column_;
    BubbleTouch touch_;
    PullToRefresh pull_;
    ui::LastAsked lastAsked_;

    bool isOpened_ = false;
    bool isOlderAwaited_ = false;
    bool hasOldest_ = false; // there is nothing before what is shown

    using Waiting = std::pair<std::shared_ptr<ChatMessage>, int>; // with the state that its bubble shows
    std::vector<Waiting> waiting_;                                // in the last bubbles
};
