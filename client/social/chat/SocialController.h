// The chat: whom the player talks to, what was said, and the ways to say more.
//
// It opens on a chat when its user data names one ("u:100201"), else on the one with the newest message. What was said
// there is held by Conversation, and what the player writes goes to his Correspondence, which stays when this screen
// goes. When the line was cut, what was missed is read from the history.
//
// Each topic has a source file of its own, in the order of the sections below.
#pragma once

#include "engine/ui/Layout.h"
#include "engine/ui/TextInput.h"
#include "social/SocialBaseController.h"
#include "social/chat/ChatSession.h"
#include "social/chat/Conversation.h"
#include "social/chat/Correspondence.h"
#include "social/chat/MessageBubble.h"
#include "social/chat/NoticeStrip.h"
#include "social/chat/VoicePlayer.h"
#include "ui/AskAgain.h"
#include "ui/RowList.h"

#include <functional>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

class SocialController : public SocialBaseController, private Correspondence::Reader {
public:
    void onEnter() override;
    void onExit() override;

    // --- The list of chats (ChatSessions.cpp)

    void loadSessionList(bool useCache);
    void refreshSessionList();
    void editGroupTabShow();

    // --- What was said (ChatHistory.cpp)

    // A page of the open chat; `offset` counts from the newest message. With 0 the chat opens anew.
    void loadMessageList(bool useCache, bool scrollToEnd = true, int offset = 0, int count = 10);
    void pullToRefreshMessageList(engine::ListView* list);
    enum class Show { Newest, Top };
    // Lays the list out. Who reads older messages keeps them before his eyes; who is at the end follows the newest.
    void refreshMessageList(Show direction = Show::Newest);

    // --- Bubbles (ChatBubbles.cpp)

    void addMessage(std::shared_ptr<ChatMessage> message, Conversation::Side side = Conversation::Side::Bottom);
    // Sizes a bubble whose content is drawn, and puts it into its item of the list.
    void adaptMessage(const MessageBubble& bubble, engine::Size content, engine::Node* item);
    void setAvatarName(engine::Sprite* sprite, const std::string& image, const ChatMessage& message);

    // --- What a touch on a message does (ChatActions.cpp)

    void sendMessage(std::shared_ptr<ChatMessage> message);
    void sendTo(const ChatSession& session, std::shared_ptr<ChatMessage> message);
    void clickMessage(const ChatMessage& message);
    void executeMessage(const std::string& commandLine, fn::Source source);
    void deleteMessage(std::shared_ptr<ChatMessage> message);

    // --- The input bar (ChatInput.cpp)

    // "init" finds out what there is, "cs" shows the buttons for the customer service, "other" those for everybody
    // else.
    void chatBtnShowHide(const std::string& mode);
    // Closes every panel but that of the button.
    void chatBtnNodesReset(const std::string& buttonName);

    // --- Members and avatars (ChatMembers.cpp)

    void loadGroupMembers(const std::shared_ptr<ChatSession>& session, bool useCache);
    void showAvatar(qel::QELReader* row, const std::string& avatar, int gender, int level);
    void httpGetAvatar(int userId, qel::QELReader* row);
    void refreshAvatarList(int userId, const std::string& avatar, const ChatMessage& message);

    // --- Dialogs (ChatDialogs.cpp)

    void showSocialInfoDialog(std::shared_ptr<ChatSession> session);
    void showAddMenuDialog();
    void showMenuDialog(qel::QELReader* bubble, std::shared_ptr<ChatMessage> message);
    void showChooseSessionDialog(std::shared_ptr<ChatMessage> message);
    void showPreviewImageDialog(const engine::Node* picture);

    // --- What the chat is

    std::vector<std::shared_ptr<ChatSession>> sessions;
    std::shared_ptr<ChatSession> currentSession; // never null; its id is below 1 while nobody is talked to
    Conversation conversation;                   // of the current session
    std::set<std::string> unread;                // the keys of other chats in which something new was said

    // What is known of somebody who has written here.
    struct SocialUser {
        int id = 0;
        std::string avatar;
        int level = 1;
        int medalId = 0; // 1 marks special people: what they write has a colour of its own
        std::vector<int> medals;
    };
    std::map<int, SocialUser> users;

    QEL_COMPONENT(SocialController)

private:
    // The hall may come back in a moment.
    static constexpr float SecondsToAskAgain = 5;
    static constexpr engine::Size AvatarSize{60, 60};

    static bool hasMembers(const ChatSession& session);

    void readUserData();
    static std::shared_ptr<ChatSession> sessionOfKey(const std::string& key);
    void setUpLists();
    void answerBus();
    void onGroupChanged(const std::string& what);
    void editGroup(const char* operation);
    void joinRoom();

    // What is new (ChatNews.cpp)
    bool isInView() const override;
    void onLine() override;
    void receiveMessage(std::shared_ptr<ChatMessage> message) override;
    void onDeleted(const std::string& chat, int id) override;
    void onHistory(const std::string& chat, const ChatReading::Part& part) override;
    void onTaken(const std::string& chat, const std::shared_ptr<ChatMessage>& message) override;
    void onRefused(const std::string& chat, const ChatMessage& message) override;
    void enterChat();
    void catchUp();
    void showNote(std::shared_ptr<ChatMessage> note);
    bool hears(const std::string& chat) const;
    void receive(std::shared_ptr<ChatMessage> message);
    void markRow(const std::string& sessionKey);
    void showWaiting();

    // Chats
    std::shared_ptr<ChatSession> findSession(const std::string& key) const;
    void fillRow(qel::QELReader* row, const std::shared_ptr<ChatSession>& session);
    void readSessions(const rapidjson::Document& reply);
    void refreshSoon();
    void refreshTexts();
    void forgetMark(const std::string& sessionKey);
    void showNewFace(const ChatSession& session);
    std::string unheardChat() const; // "" when there is none
    void openSession(const std::shared_ptr<ChatSession>& session);

    // History
    struct PullSign {
        engine::Weak<engine::Node> node;
        std::string label;
    };
    void onPull(engine::ListView* list, const PullSign& sign, engine::TouchPhase phase);
    void loadOlder();
    void onRest();
    void showPage(const rapidjson::Document& page, bool isOlder, bool scrollToEnd);
    void showGone();
    void showParts();
    bool isAtEnd() const; // who reads there follows the newest message
    void layOutMessages();

    // Bubbles
    engine::Node* insertBubble(std::shared_ptr<ChatMessage> message, std::size_t place);
    bool showBubble(engine::Node* item);
    void showNearBubbles();
    void showState(const MessageBubble& bubble, const engine::Node& background);
    std::size_t itemPlace(std::size_t place) const;
    void takeOut(int id);
    void forgetBefore(int id);
    void removeBubble(const ChatMessage* message);
    void showSenderAvatar(MessageBubble& bubble);
    static std::string faceOf(const std::string& avatar, int gender, int level);
    void loadSender(int id, const std::shared_ptr<ChatMessage>& message);
    void listenToBubble(const MessageBubble& bubble);
    void onBubbleTouch(const MessageBubble& bubble, engine::TouchPhase phase);
    void tapBubble(const MessageBubble& bubble);

    // Input
    void findButtons();
    void onButton(const std::string& name);
    void onEditEvent(engine::TextInputWidget::Event event);
    void sendTyped();
    void togglePanel(const std::string& buttonName, const char* layout);
    void toggleVoice();
    void changeInput(const std::string& lastChat);
    void pickPicture(const char* way);

    void forgetMembers();
    void fillMember(qel::QELReader* row, const std::shared_ptr<ChatSession>& member);
    void relay(const ChatMessage& message, const ChatSession& session);

    // What it looks like. What the layout lacks stays null.
    engine::Weak<engine::ListView> messageListView;
    engine::Weak<engine::EditBox> editBox;
    engine::Weak<engine::Node> inputPanel;
    engine::Weak<engine::Node> joinRoomNode;
    engine::Weak<engine::Node> groupNode;
    engine::Weak<engine::Node> editBoxTip;
    ui::RowList sessionRows;
    ui::RowList memberRows;
    ui::RowList relayRows;
    BubbleColors colors;
    NoticeStrip notices;
    VoicePlayer voices;

    std::shared_ptr<Correspondence> mail;                         // while the chat is on screen
    using Waiting = std::pair<std::shared_ptr<ChatMessage>, int>; // with the state that its bubble shows
    std::vector<Waiting> waiting;                                 // of the open chat, in the last bubbles

    std::string newsBefore; // the chat that had some when this opened
    std::string shownChat;  // the key of the chat whose parts are on the screen
    bool isOpened = false;  // the newest page of the open chat is there
    bool isAway = false;    // another screen lies over it, and the hall knows
    bool isOlderAwaited = false;
    bool hasOldest = false;   // there is nothing before what is shown
    bool hasOldTexts = false; // the list of chats shows what was taken back
    ui::AskAgain askAgain;    // for the list of chats
    bool isChoosing = false;  // a finger is on the list of chats
    ui::LastAsked lastSessions;
    ui::LastAsked lastPage;

    std::map<int, std::string> userAvatars;
    std::map<int, std::vector<engine::Weak<engine::Sprite>>> avatarSprites; // beside what somebody has said

    bool wantsLayout = false; // before the next frame
    bool followsNewest = false;
    int bubblesAtOnce = 0; // made since the last frame
    std::vector<engine::Weak<engine::Node>> itemsWithBubbles;
    float shownPlace = 0; // of the list, when it was last looked for them
    float shownLength = 0;

    float pressTime = 0;
    float pressY = 0;                       // where the bubble under the finger stood on the screen
    engine::Weak<engine::Node> pressedNode; // its button
    float pullBeganY = 0;
    bool isPulled = false; // by a finger, since it touched the list
    bool recorderAvailable = false;

    std::vector<engine::Weak<engine::Widget>> availableButtons;
    engine::Vec2 firstButton;
    std::map<std::string, engine::Weak<engine::Node>> panels; // by the button that opens them
    engine::Weak<engine::Node> voicePanel;
};
