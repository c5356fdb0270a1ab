#include "social/chat/MessageList.h"

#include "engine/scene/Action.h"
#include "engine/ui/Widget.h"
#include "session/UserManager.h"
#include "social/chat/SocialController.h"
#include "ui/MainUtil.h"
#include "ui/ShortText.h"
#include "ui/Texts.h"
#include "ui/WaitingController.h"
#include "wire/message2.h"

#include <algorithm>
#include <set>

using engine::Size;
using engine::Vec2;

namespace {

constexpr float SecondsToAskAgain = 5; // the hall may come back in a moment
// Who has missed more starts over with the newest page, and finds the rest by scrolling up.
constexpr std::size_t MostToCatchUp = 100;

constexpr Size BubbleEdge{40, 22};
const engine::Rect Stretched{89, 30, 1, 1};
constexpr float RoomBelow = 30;
constexpr float RootBelowTop = 50;
constexpr float BesideMembers = -190; // own bubbles make room for the list of members
constexpr int LinkOpacity = 200;
constexpr engine::Color3 OnItsWay{138, 109, 79};
constexpr engine::Color3 Failed{184, 57, 47};
constexpr float GapBeforeState = 12;
constexpr float SecondsToShow = 0.2f;

const User& self() { return UserManager::getInstance()->user; }

} // namespace

void MessageList::open() {
    auto* list = chat_.reader->find<engine::ListView>("chatList");
    column_.open(list, [this](engine::Node* item, const auto& message) { return showBubble(item, message); });
    if (!list) return;
    pullToRefreshMessageList(list);
    const auto update = [this](float) {
        showWaiting();
        column_.update(touch_.isHeld());
    };
    list->schedule("bubbles", update);
    list->setOnScroll([this](auto*, engine::ScrollView::Event event) {
        if (event == engine::ScrollView::Event::Ended) onRest();
    });
}

void MessageList::close() { isOpened_ = false; }

// --- Pages

void MessageList::loadMessageList(bool useCache, bool scrollToEnd, int offset, int count) {
    const ChatSession& session = *chat_.currentSession;
    if (session.id < 1) return;
    const bool isOlder = offset != 0;
    if (!isOlder) {
        isOpened_ = hasOldest_ = false;
        conversation.clear();
        conversation.openGap();
        waiting_.clear();
        column_.clear();
    }
    isOlderAwaited_ = isOlder;
    constexpr float Patience = 0.3f; // most pages are there sooner
    if (column_.view()) WaitingController::dialog(column_.view(), "waiting_data", Patience, true, "");
    engine::log("curSession==%s", session.key.c_str());
    ui::setShortText(chat_.reader->find<engine::Label>("curSessionName"), session.name);

    const auto show = [this, isOlder, scrollToEnd,
                       connection = chat_.mail->line.connection()](int status, rapidjson::Document& page) {
        const bool isAskedAgain = status != 200 && !isOlder && status != ChatReading::NotInThatChat;
        if (column_.view() && !isAskedAgain) WaitingController::hideDataWaiting(column_.view());
        isOlderAwaited_ = false;
        if (status != 200) {
            pull_.hide();
            const auto askAgain = [this](float) {
                if (!isOpened_) loadMessageList(false);
            };
            if (isAskedAgain) return chat_.owner()->scheduleOnce("page", askAgain, SecondsToAskAgain);
            if (!isOlder) showGone();
            return;
        }
        showPage(page, isOlder, scrollToEnd);
        // What is newer came over the line, if it was there all the time.
        if (!isOlder && connection != 0 && connection == chat_.mail->line.connection())
            conversation.closeGap();
        else if (!isOlder)
            catchUp();
    };
    ChatReading::askForPage(session.key, std::size_t(offset), count, lastAsked_.only(show), &chat_, useCache);
    if (!isOlder) chat_.showParts();
}

// The player is not in that chat, and does not wait for it.
void MessageList::showGone() {
    isOpened_ = hasOldest_ = true;
    conversation.closeGap();
    auto note = std::make_shared<ChatMessage>();
    note->senderId = ChatSession::CustomerService;
    note->content = ui::text("chat_gone");
    addMessage(std::move(note));
    refreshMessageList();
}

void MessageList::showPage(const rapidjson::Document& page, bool isOlder, bool scrollToEnd) {
    const Conversation::Messages messages = ChatReading::readPage(page);
    hasOldest_ = messages.empty();
    pull_.takePull();
    if (isOlder) pull_.tell(messages.empty() ? "pulltorefresh_nodata" : "pulltorefresh_done");
    engine::ListView* list = column_.view();
    const float before = list ? list->innerPosition().y : 0;
    for (auto message = messages.rbegin(); message != messages.rend(); ++message)
        addMessage(*message, Conversation::Side::Top);
    if (!isOlder) {
        isOpened_ = true;
        if (!messages.empty()) forgetBefore(messages.front()->id);        // own words that the hall had taken long ago
        conversation.openGap(messages.empty() ? 0 : messages.back()->id); // what came over the line may be newer
    }
    if (!list) return;
    list->layOut();
    if (scrollToEnd)
        list->jumpToBottom();
    else if (messages.empty())
        list->jumpToTop();
    else // what was read stays before the eyes, the older ones are above it
        list->setInnerPosition({0, before});
}

void MessageList::pullToRefreshMessageList(engine::ListView* list) {
    pull_.open(chat_.reader.get(), list, "pullToRefreshNode", "pullToRefreshLabel", [this] { loadOlder(); });
}

void MessageList::loadOlder() { loadMessageList(false, false, int(conversation.size())); }

// Who scrolls up to the top, with the mouse's wheel or a quick finger, goes on reading. One who pulls says so himself.
void MessageList::onRest() {
    const bool isAtTop = PullToRefresh::lengthOf(column_.view()) > -1;
    const bool wasPulled = pull_.takePull();
    if (isAtTop && !wasPulled && isOpened_ && !isOlderAwaited_ && !hasOldest_ && conversation.size() > 0) loadOlder();
}

// --- What was missed

// Who looks at older messages sees which of them were taken back.
void MessageList::catchUp() {
    if (!isOpened_ || !conversation.hasGap() || !chat_.mail->line.isOpen()) return;
    const int known = conversation.readUpTo();
    chat_.mail->catchUp(chat_.currentSession->key, column_.isAtEnd() ? known : std::min(known, conversation.oldest()));
}

// What the screen shows there and the history does not was taken back meanwhile.
void MessageList::onHistory(const ChatReading::Part& part) {
    if (!isOpened_ || !conversation.hasGap()) return;
    const int known = conversation.readUpTo();
    if (part.isThere && part.from > known) return catchUp(); // somebody else has asked, for less
    const auto isNew = [known](const auto& message) { return message->id > known; };
    if (std::size_t(std::ranges::count_if(part.messages, isNew)) > MostToCatchUp) return loadMessageList(false);
    conversation.closeGap();
    if (!part.isThere) return;
    std::set<int> ids;
    for (const auto& message : part.messages)
        ids.insert(message->id);
    for (const auto& message : Conversation::Messages(conversation.messages()))
        if (message->id >= part.from && message->id <= part.until && !ids.contains(message->id)) remove(message->id);
    for (const auto& message : part.messages)
        if (isNew(message)) addMessage(message);
    if (column_.isAtEnd()) forgetBefore(part.from);
    refreshMessageList();
}

// --- Messages come and go

bool MessageList::addMessage(std::shared_ptr<ChatMessage> message, Conversation::Side side) {
    if (message->content.empty()) message->content = message->sendText;
    chat_.mail->see(message->id);
    const std::optional<std::size_t> place = conversation.add(message, side);
    if (!place || !column_.view()) return place.has_value();
    engine::Node* item = column_.insert(std::move(message), itemPlace(*place));
    if (*place > 0) return true;
    item->setVisible(false); // until a page has come whole
    item->runAction(engine::sequence({engine::wait(SecondsToShow), engine::show()}));
    return true;
}

void MessageList::addOwn(const std::shared_ptr<ChatMessage>& message) {
    showWaiting(); // it leaves its place there first
    // The hall may have taken it long ago, and only its answer was lost: then it stands further up.
    if (isOpened_ && message->id < conversation.oldest()) return;
    addMessage(message);
    refreshMessageList();
}

void MessageList::remove(int id) {
    const std::shared_ptr<ChatMessage> message = conversation.remove(id);
    if (!message) return;
    removeBubble(message.get());
    if (isOlderAwaited_) loadOlder(); // the older ones are counted from the newest
}

// They come anew when one scrolls up to them.
void MessageList::forgetBefore(int id) {
    const Conversation::Messages removed = conversation.removeBefore(id);
    if (removed.empty()) return;
    for (const auto& message : removed)
        removeBubble(message.get());
    hasOldest_ = false;
    if (isOlderAwaited_) loadOlder();
}

// What has been on its way for longer than a moment stands below what was said.
void MessageList::showWaiting() {
    std::vector<Waiting> now;
    for (const auto& message : chat_.mail->waiting(chat_.currentSession->key))
        now.emplace_back(message, message->state);
    if (now == waiting_ || !column_.view()) return;
    std::size_t stay = 0;
    for (const Waiting& each : waiting_) {
        if (stay < now.size() && now[stay] == each)
            ++stay;
        else
            removeBubble(each.first.get());
    }
    for (waiting_.assign(now.begin(), now.begin() + std::ptrdiff_t(stay)); stay < now.size(); ++stay) {
        waiting_.push_back(now[stay]);
        column_.insert(now[stay].first, column_.view()->itemCount());
    }
    refreshMessageList();
}

void MessageList::refreshMessageList(Show direction) {
    if (!column_.view()) return;
    column_.layOutSoon();
    if (direction == Show::Top) column_.view()->jumpToTop();
}

void MessageList::jumpToEnd() {
    if (column_.view()) column_.view()->jumpToBottom();
}

// --- Bubbles

// Where the bubble of the conversation's message at `place` belongs: some messages have none.
std::size_t MessageList::itemPlace(std::size_t place) const {
    const Conversation::Messages& messages = conversation.messages();
    if (place == 0) return 0;
    std::size_t item = column_.view()->itemCount() - waiting_.size();
    for (std::size_t later = messages.size() - 1; later > place && item > 0; --later)
        if (column_.messageAt(item - 1) == messages[later].get()) --item;
    return item;
}

void MessageList::removeBubble(const ChatMessage* message) {
    if (chat_.voices.isPlaying(message)) chat_.voices.stop();
    column_.remove(message);
}

// False when there is nothing to show.
bool MessageList::showBubble(engine::Node* item, const std::shared_ptr<ChatMessage>& message) {
    MessageBubble bubble(message);
    if (!bubble.layout()) return false;
    const bool isOwn = message->variant != 0;
    const int medal = isOwn ? self().medalId : chat_.faces.medalOf(message->senderId);
    if (engine::Node* content = bubble.parts()->find("content"))
        content->setColor(medal == 1 ? chat_.colors.special : chat_.colors.normal);
    const std::optional<Size> content = bubble.draw(chat_.recorderAvailable);
    if (!content) return false;
    if (isOwn)
        chat_.showAvatar(bubble.parts(), self().avatar, self().gender, self().level);
    else
        showSender(bubble);
    adaptMessage(bubble, *content, item);
    return true;
}

void MessageList::showSender(const MessageBubble& bubble) {
    chat_.faces.showSender(bubble);
    bubble.parts()->addClickEventListener("avatarBtn", [this, sender = bubble.message()->senderId] {
        auto session = std::make_shared<ChatSession>();
        session->type = message2::chat::OfPlayer;
        session->id = sender;
        session->key = ChatSession::keyOfPlayer(sender);
        if (chat_.currentSession->isPlayersGroup()) session->marker = "chat";
        chat_.showSocialInfoDialog(std::move(session));
    });
}

void MessageList::adaptMessage(const MessageBubble& bubble, Size content, engine::Node* item) {
    const ChatMessage& message = *bubble.message();
    auto* background = bubble.parts()->find<engine::NineSliceSprite>("contentbg");
    engine::Node* root = bubble.root();
    if (!background || !root) return;
    if (!message.action.empty() || MainUtil::isValidUrl(message.content)) {
        background->setOpacity(LinkOpacity);
        if (engine::Node* text = bubble.parts()->find("content")) text->setColor(chat_.colors.click);
    }
    const Size size{content.width + BubbleEdge.width, content.height + BubbleEdge.height};
    background->setCapInsets(Stretched);
    background->setPreferredSize(size);
    item->setContentSize({bubble.layout()->contentSize().width, size.height + RoomBelow});
    item->addChild(bubble.layout());
    root->setPositionY(size.height - RootBelowTop);
    if (message.variant == 1 && chat_.currentSession->hasMembers()) root->setPositionX(BesideMembers);
    showState(bubble, *background);

    if (auto* button = bubble.parts()->find<engine::Widget>("btn")) {
        button->setAnchorPoint(background->anchorPoint());
        button->setPosition(background->position());
        button->scaleToSize(size);
        touch_.listenTo(bubble);
    }
}

// Beside what has not arrived yet.
void MessageList::showState(const MessageBubble& bubble, const engine::Node& background) {
    auto* label = bubble.parts()->find<engine::Label>("state");
    const bool isFailed = bubble.message()->state == ChatMessage::Failed;
    if (!label || (!isFailed && bubble.message()->state != ChatMessage::Sending)) return;
    const Size size = background.contentSize();
    label->setVisible(true);
    label->setText(ui::text(isFailed ? "chat_failed" : "chat_sending"));
    label->setColor(isFailed ? Failed : OnItsWay);
    label->setPosition(background.position() - Vec2(size.width + GapBeforeState, size.height / 2));
}
