// The chat: whom the player talks to, what was said, and the ways to say more.
//
// It opens on a chat when its user data names one ("u:100201"), else on the one with the newest message. Each part of
// the screen is a class of its own. This one holds what they share, above all the chat that is open, and brings them
// what others say. What the player writes goes to his Correspondence, which stays when this screen goes.
#pragma once

#include "social/SocialBaseController.h"
#include "social/chat/ChatList.h"
#include "social/chat/ChatVoices.h"
#include "social/chat/Correspondence.h"
#include "social/chat/Faces.h"
#include "social/chat/InputBar.h"
#include "social/chat/MemberList.h"
#include "social/chat/MessageList.h"
#include "social/chat/MessageMenu.h"
#include "social/chat/NoticeStrip.h"

#include <memory>
#include <string>

class SocialController : public SocialBaseController, private Correspondence::Reader {
public:
    void onEnter() override;
    void onExit() override;

    // --- The open chat

    std::shared_ptr<ChatSession> currentSession; // never null; its id is below 1 while nobody is talked to
    std::string shownChat;                       // the key of the chat whose parts are on the screen
    std::shared_ptr<Correspondence> mail;        // while the chat is on screen

    void openSession(std::shared_ptr<ChatSession> session);
    // The list of chats has come anew, with the open chat or without it (null).
    void renew(const std::shared_ptr<ChatSession>& session);
    // What belongs to the open chat beside its messages.
    void showParts();

    // --- Messages

    // To the open chat, from the line that the player types into.
    void sendMessage(std::shared_ptr<ChatMessage> message);
    void sendTo(const ChatSession& session, std::shared_ptr<ChatMessage> message);
    void clickMessage(const ChatMessage& message);
    static void executeMessage(const std::string& commandLine, fn::Source source);
    void deleteMessage(std::shared_ptr<ChatMessage> message);

    // --- Dialogs

    void showSocialInfoDialog(std::shared_ptr<ChatSession> session);
    void showAddMenuDialog();
    void showMenuDialog(qel::QELReader* bubble, std::shared_ptr<ChatMessage> message) {
        menu_.open(bubble, std::move(message));
    }
    void showChooseSessionDialog(std::shared_ptr<ChatMessage> message) { menu_.chooseSession(std::move(message)); }
    void showPreviewImageDialog(const engine::Node* picture);

    // --- The parts of the screen

    ChatList chats{*this};
    MessageList messages{*this};
    InputBar input{*this};
    MemberList members{*this};
    Faces faces{this};
    ChatVoices voices;
    BubbleColors colors;
    bool recorderAvailable = false; // the phone records voices and plays them

    // What others ask of them.
    void loadSessionList(bool useCache) { chats.loadSessionList(useCache); }
    void refreshSessionList() { chats.refreshSessionList(); }
    void loadMessageList(bool useCache, bool scrollToEnd = true, int offset = 0, int count = 10) {
        messages.loadMessageList(useCache, scrollToEnd, offset, count);
    }
    void refreshMessageList() { messages.refreshMessageList(); }
    bool addMessage(std::shared_ptr<ChatMessage> message) { return messages.addMessage(std::move(message)); }
    void chatBtnShowHide(const std::string& mode) { input.chatBtnShowHide(mode); }
    void editGroupTabShow() { members.editGroupTabShow(); }
    void loadGroupMembers(const std::shared_ptr<ChatSession>& session, bool useCache) {
        members.loadGroupMembers(session, useCache);
    }
    void showAvatar(const qel::QELReader* row, const std::string& avatar, int gender, int level) {
        faces.showAvatar(row, avatar, gender, level);
    }

    QEL_COMPONENT(SocialController)

private:
    void readUserData();
    static std::shared_ptr<ChatSession> sessionOfKey(const std::string& key);
    void answerBus();
    void onGroupChanged(const std::string& what);
    void joinRoom();

    // What the player's correspondence brings
    bool isInView() const override;
    void onLine() override;
    void receiveMessage(std::shared_ptr<ChatMessage> message) override;
    void onDeleted(const std::string& chat, int id) override;
    void onHistory(const std::string& chat, const ChatReading::Part& part) override;
    void onTaken(const std::string& chat, const std::shared_ptr<ChatMessage>& message) override;
    void onRefused(const std::string& chat, const ChatMessage& message) override;
    bool hears(const std::string& chat) const;
    void showNote(std::shared_ptr<ChatMessage> note);
    void enterChat();

    MessageMenu menu_{*this};
    NoticeStrip notices_;
    engine::Weak<engine::Node> joinRoomNode;
    bool isAway_ = false; // another screen lies over it, and the hall knows
};
