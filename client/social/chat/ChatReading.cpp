/*
 * Gathers a chat's history in part_, from the newest page back to after_ or the chat's beginning.
 * The constructor asks for the first page at once; read() then either asks for another or lets
 * tell() hand over the part. The requests and the timer belong to owner_, which the destructor
 * leaves. The two static functions need no reading and also serve for single pages.
 */
#include "social/chat/ChatReading.h"

#include "framework/JsonUtil.h"
#include "wire/message2.h"

namespace {

constexpr int PageToReadBack = 50;
constexpr float SecondsToAskAgain = 5;

} // namespace

ChatReading::ChatReading(std::string chat, int after, int newestKnown, Read onRead)
    : chat_(std::move(chat))
    , after_(after)
    , onRead_(std::move(onRead))
    , part_{{}, 0, newestKnown} {
    ask();
}

ChatReading::~ChatReading() { owner_.leave(); }

// Each page begins with the last message of the one before: when that is missing, something was taken back meanwhile,
// and the places have moved.
void ChatReading::ask() {
    // With 50 messages known the offset is 49: the page brings the oldest of them again and 49
    // older ones.
    const std::size_t offset = part_.messages.empty() ? 0 : part_.messages.size() - 1;
    askForPage(
        chat_, offset, PageToReadBack, [this](int status, rapidjson::Document& page) { read(status, page); }, owner_);
}

void ChatReading::read(int status, const rapidjson::Document& page) {
    Conversation::Messages& known = part_.messages;
    if (status == NotInThatChat) {
        part_.isThere = false;
        return tell();
    }
    // part_ is untouched, so the same page is asked for again.
    if (status != 200)
        return qel::QELDirector::getInstance()->schedule([this](float) { ask(); }, 0, 0, SecondsToAskAgain, owner_);
    Conversation::Messages messages = readPage(page);
    const bool isLast = int(messages.size()) < PageToReadBack;
    if (!known.empty()) {
        const int first = known.front()->id;
        // If the oldest known message is 120, a page that ends at 118 shows that places have
        // moved. So does a full page that brings nothing older than 120. A short one may do that:
        // there the chat begins.
        const bool isMoved =
            messages.empty() || messages.back()->id < first || (messages.front()->id >= first && !isLast);
        if (isMoved) {
            // Without known messages the offset is 0, and the reading starts over at the newest
            // page.
            known.clear();
            return ask();
        }
        // Besides the shared message, a page can repeat others when something new was said
        // meanwhile and pushed the places back.
        std::erase_if(messages, [first](const auto& message) { return message->id >= first; });
    }
    known.insert(known.begin(), messages.begin(), messages.end());
    // If after_ is 100, a full page that begins at 130 leads to another request, while one that
    // begins at 100 or 90 ends the reading. A short page sets 0 and ends it too.
    part_.from = isLast || known.empty() ? 0 : known.front()->id;
    if (part_.from > after_) return ask();
    tell();
}

// Whoever hears it may let go of the reading.
void ChatReading::tell() {
    // Both are moved or copied to locals first, because the call may destroy this object; no
    // member is touched after it.
    const Read onRead = onRead_;
    const Part part = std::move(part_);
    onRead(part);
}

void ChatReading::askForPage(const std::string& chat, std::size_t offset, int count, HttpJsonCallback onPage,
                             qel::Owner owner, bool useCache) {
    qel::QELDirector::getInstance()->httpGetJson(
        "/rest/message2/chat/session/" + chat + "/messages",
        {{message2::page::Offset, std::to_string(offset)}, {message2::page::Count, std::to_string(count)}},
        std::move(onPage), owner, useCache);
}

// Keeps the order of the records. What the history holds counts as delivered.
Conversation::Messages ChatReading::readPage(const rapidjson::Value& page) {
    using namespace message2;
    Conversation::Messages messages;
    for (const rapidjson::Value& record : JsonUtil::getArray(page)) {
        auto message = std::make_shared<ChatMessage>();
        message->id = JsonUtil::getInt(record, message::Id);
        message->senderId = JsonUtil::getInt(record, message::Sender);
        message->variant = JsonUtil::getInt(record, message::IsOwn);
        message->contentType = JsonUtil::getString(record, message::ContentType);
        message->content = JsonUtil::getString(record, message::Text);
        message->time = JsonUtil::getString(record, message::Time);
        message->action = JsonUtil::getString(record, message::Command);
        message->attachment = JsonUtil::getString(record, message::Attachment);
        message->state = ChatMessage::Delivered;
        message->origin = "list";
        messages.push_back(std::move(message));
    }
    return messages;
}
