// Reads a chat's history: from its newest message back to one that is known, page by page. A hall that does not answer
// is asked again some seconds later. Whoever lets go of the reading hears nothing more of it.
#pragma once

#include "framework/Owner.h"
#include "framework/QELDirector.h"
#include "social/chat/Conversation.h"

#include <functional>
#include <memory>
#include <string>

class ChatReading {
public:
    // The hall's answer about a chat in which the player is not, or not any more.
    static constexpr int NotInThatChat = 404;

    struct Part {
        Conversation::Messages messages; // the oldest first; none is missing between them
        int from = 0;                    // nor behind this number; 0: that is the whole chat
        int until = 0;       // the newest message of all chats when the hall was asked: later ones may be missing
        bool isThere = true; // the player is in that chat
    };
    using Read = std::function<void(const Part& part)>;

    // Back to the message `after`, and at least one page.
    ChatReading(std::string chat, int after, int newestKnown, Read onRead);
    ~ChatReading();
    ChatReading(const ChatReading&) = delete;
    ChatReading& operator=(const ChatReading&) = delete;

    int after() const { return after_; }

    // One page; `offset` counts from the newest message.
    static void askForPage(const std::string& chat, std::size_t offset, int count, HttpJsonCallback onPage,
                           qel::Owner owner, bool useCache = false);
    static Conversation::Messages readPage(const rapidjson::Value& page); // the oldest first

private:
    void ask();
    void read(int status, const rapidjson::Document& page);
    void tell();

    const std::string chat_;
    const int after_;
    const Read onRead_;
    Part part_;
    const qel::Owner owner_ = qel::Owner::makeNew();
};
