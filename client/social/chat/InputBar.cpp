/*
 * Runs the line and the buttons with which the player writes, records, picks pictures or opens
 * panels in a chat. open() looks up the widgets and directs clicks and edit events here; after
 * that chatBtnShowHide() lays out the buttons for the kind of chat. Text and panel messages leave
 * through the controller, while recordings and pictures go into its mail and wait there for their
 * file. enterChat() needs currentSession to be the new chat already, and moves what was typed
 * between the box and the drafts.
 */
#include "social/chat/InputBar.h"

#include "engine/scene/Input.h"
#include "engine/ui/Button.h"
#include "framework/StringUtil.h"
#include "session/UserManager.h"
#include "session/services/Uploads.h"
#include "social/chat/SocialController.h"
#include "social/posts/VoiceRecordController.h"
#include "ui/MessageController.h"
#include "ui/Texts.h"
#include "wire/user2.h"

#include <algorithm>

namespace {

constexpr float ButtonStep = 80;
// A panel takes all touches from what lies below, but not from the buttons: they open another one.
constexpr int PanelZ = 1;
constexpr int ButtonZ = 2;
constexpr int VoiceTag = 100; // tells the recorder that it stands in a chat
constexpr engine::Color3 Green{0, 255, 0};

UserManager* user() { return UserManager::getInstance(); }
fn::FunctionFactory* bus() { return fn::FunctionFactory::getInstance(); }

// Both the player's setting and the phone must agree; with the setting at 0 the phone is not
// asked.
bool canPick(const char* way) {
    return user()->getIntegerForKey(preference::Pictures, 1) != 0 && bus()->invoke("imagePicker", way) == "yes";
}

// The buttons that depend on the session and on the phone, in the order of the row.
struct InputButton {
    const char* name;
    const char* panel;                           // the layout that it opens; null: something else
    bool (*isThere)(bool hasRecorder) = nullptr; // null: always
};
// An entry without a panel does nothing by itself: its name needs a line of its own in onButton().
constexpr InputButton InputButtons[] = {
    {"textChatBtn", "layout/socialtext.qel"},
    {"expChatBtn", "layout/socialanim.qel"},
    {"voiceChatBtn", nullptr,
     [](bool hasRecorder) { return hasRecorder && user()->getIntegerForKey(preference::VoiceMessages, 1) != 0; }},
    {"photoBtn", nullptr, [](bool) { return canPick("check pick"); }},
    {"cameraBtn", nullptr, [](bool) { return canPick("check take"); }},
    {"inviteBtn", "layout/socialinvite.qel"},
    {"beanChatBtn", "layout/socialgivescore.qel"},
    {"propChatBtn", "layout/socialgiveprop.qel",
     [](bool) { return user()->getIntegerForKey(preference::GivesItems, 0) != 0; }},
};

bool isForPictures(const engine::Widget* button) {
    return button->name() == "photoBtn" || button->name() == "cameraBtn";
}

} // namespace

void InputBar::open() {
    const qel::QELReader* reader = chat_.reader.get();
    editBoxTip = reader->find("editBoxTip");
    inputPanel = reader->find("dialog");
    editBox = reader->find<engine::EditBox>("editBox");
    if (editBox) {
        editBox->setInputMode(engine::EditBox::InputMode::SingleLine);
        editBox->setOnEvent([this](auto*, engine::TextInputWidget::Event event) { onEditEvent(event); });
    }
    // Comes last, since findButtons() sets the click handlers on the children of inputPanel.
    chatBtnShowHide("init");
}

// --- Which buttons there are

void InputBar::chatBtnShowHide(const std::string& mode) {
    if (mode == "init") return findButtons();
    std::vector<engine::Widget*> shown;
    for (const auto& button : availableButtons) {
        if (!button) continue;
        // Each button is hidden before it is judged, so one that is skipped below stays away.
        button->setVisible(false);
        const bool isGift = button->name() == "beanChatBtn";
        // The setting for coins is looked up by the type and id of the session; without a type it
        // is not checked.
        if (isGift && !chat_.currentSession->type.empty() &&
            chat_.keyConfigInt(preference::GivesCoins, chat_.currentSession->type, chat_.currentSession->id, 1) == 0)
            continue;
        if (mode == "cs" && !isForPictures(button.get())) continue;
        shown.push_back(button.get());
    }
    for (std::size_t i = 0; i < shown.size(); ++i) {
        // The row closes up over hidden buttons: with the first at x = 50, the third one shown
        // stands at 50 + 2 * 80 = 210.
        shown[i]->setPosition(firstButton_ + engine::Vec2(ButtonStep * float(i), 0));
        shown[i]->setVisible(true);
    }
}

void InputBar::findButtons() {
    if (const engine::Node* first = chat_.reader->find("textChatBtn")) firstButton_ = first->position();
    availableButtons.clear();
    for (const InputButton& known : InputButtons) {
        auto* button = chat_.reader->find<engine::Widget>(known.name);
        if (!button) continue;
        button->setVisible(false);
        button->setZOrder(ButtonZ);
        // isThere is asked here and not when the row is laid out, so a setting that changes later
        // has no effect until "init" runs again.
        if (!known.isThere || known.isThere(chat_.recorderAvailable)) availableButtons.emplace_back(button);
    }
    if (!inputPanel) return;
    // Named buttons report to onButton() even if they are not in InputButtons.
    for (const auto& child : inputPanel->children())
        if (auto* button = engine::as<engine::Button>(child); button && !button->name().empty())
            button->setOnClick([this](engine::Widget* sender) { onButton(sender->name()); });
}

void InputBar::onButton(const std::string& name) {
    engine::log("btn name==%s", name.c_str());
    if (name == "sendBtn") sendTyped();
    if (name == "closeBtn") chat_.owner()->removeFromParent();
    if (name == "addFriBtn") chat_.showAddMenuDialog();
    if (name == "peerBtn") chat_.showSocialInfoDialog(chat_.currentSession);
    if (name == "photoBtn") pickPicture("pick");
    if (name == "cameraBtn") pickPicture("take");
    if (name == "voiceChatBtn") toggleVoice();
    const auto button = std::ranges::find(InputButtons, name, &InputButton::name);
    if (button != std::end(InputButtons) && button->panel) togglePanel(name, button->panel);
}

// --- Typing

void InputBar::onEditEvent(engine::TextInputWidget::Event event) {
    using Event = engine::TextInputWidget::Event;
    if (event == Event::Returned) sendTyped();
    if (!editBoxTip) return;
    if (event == Event::EditingBegan) editBoxTip->setVisible(false);
    if (event == Event::EditingEnded) editBoxTip->setVisible(editBox && editBox->text().empty() && !voicePanel);
}

// Without anybody to send it to, the text stays where it is.
void InputBar::sendTyped() {
    if (!editBox || editBox->text().find_first_not_of(' ') == std::string::npos) return;
    if (editBox->text().find_first_not_of(" \\\"") == std::string::npos) // which the service does not take
        return MessageController::tip(chat_.owner(), ui::text("chat_only_quotes"));
    chat_.sendMessage(ChatMessage::make(ChatMessage::Kind::Text, editBox->text()));
    // Looks at the box after sending, as the text may have been taken out or left there.
    if (editBoxTip) editBoxTip->setVisible(editBox->text().empty() && !editBox->isEditing());
}

// Who has typed before the first chat was there means that one.
void InputBar::enterChat(const std::string& lastChat) {
    // An empty lastChat means the first chat: open panels stay, and the text typed so far is not
    // put away as a draft.
    if (!lastChat.empty()) {
        if (voicePanel && voicePanel->isRunning()) toggleVoice();
        // No panel belongs to an empty name, so all in panels_ close.
        chatBtnNodesReset("");
    }
    if (!editBox) return;
    if (!lastChat.empty()) {
        chat_.mail->keepDraft(lastChat, editBox->text());
        editBox->setText("");
    }
    // A draft is fetched just for an empty box, so text typed before the first chat is not
    // overwritten.
    if (editBox->text().empty()) editBox->setText(chat_.mail->takeDraft(chat_.currentSession->key));
    if (editBoxTip) editBoxTip->setVisible(editBox->text().empty() && !voicePanel);
}

void InputBar::keepDraft() {
    if (!editBox || chat_.shownChat.empty()) return;
    chat_.mail->keepDraft(chat_.shownChat, editBox->text());
    editBox->setText("");
}

// Also when several messages come back, or he has gone on typing.
void InputBar::giveBack(const std::string& chat, const std::string& text) {
    if (!editBox) return;
    const auto behind = [&text](const std::string& typed) { return typed.empty() ? text : typed + ' ' + text; };
    // For another chat the text joins its draft: "a" waiting there and "b" coming back give "a b".
    if (chat != chat_.shownChat) return chat_.mail->keepDraft(chat, behind(chat_.mail->takeDraft(chat)));
    editBox->setText(behind(editBox->text()));
    if (editBoxTip) editBoxTip->setVisible(false);
}

void InputBar::clear() {
    if (editBox) editBox->setText("");
}

// --- Panels. One is open at a time.

void InputBar::togglePanel(const std::string& buttonName, const char* layout) {
    // The entry is made when a button is used for the first time. A closed panel is built anew at
    // the next click and so gets the session of that moment.
    engine::Weak<engine::Node>& panel = panels_[buttonName];
    if (panel && panel->isRunning()) {
        panel->removeFromParent();
    } else {
        panel = qel::QELDirector::getInstance()->addNode(inputPanel.get(), layout, chat_.currentSession);
        const engine::Node* place = chat_.reader->find("animNode");
        // Even without a new panel the others close.
        if (!panel) return chatBtnNodesReset(buttonName);
        panel->setZOrder(PanelZ);
        engine::input().addPopup(panel.get()); // a double tap in it means nothing of the chat beneath
        if (place) panel->setPosition(place->position());
        // What the player has half typed stays in its box.
        if (auto* controller = qel::findController<SocialBaseController>(panel.get()))
            controller->messageCallback = [this, session = chat_.currentSession](std::shared_ptr<ChatMessage> message) {
                // session is the chat in which the panel was opened, so the message goes there
                // even if the player has moved to another meanwhile.
                chat_.sendTo(*session, std::move(message));
            };
    }
    chatBtnNodesReset(buttonName);
}

void InputBar::chatBtnNodesReset(const std::string& buttonName) {
    // The voice panel is not in this map; toggleVoice() opens and closes it.
    for (const auto& [name, panel] : panels_)
        if (name != buttonName && panel && panel->isRunning()) panel->removeFromParent();
}

void InputBar::toggleVoice() {
    if (voicePanel && voicePanel->isRunning()) {
        voicePanel->removeFromParent();
        // Cleared by hand, so that isOpen is false below even if the node is still held elsewhere.
        voicePanel = nullptr;
    } else {
        const engine::Node* place = chat_.reader->find("voiceNode");
        inputPanel->setTag(VoiceTag);
        // Its message stands in the chat from now on.
        const auto listen = [this](int seconds) -> VoiceRecordController::Listener {
            auto message =
                ChatMessage::make(ChatMessage::Kind::Voice, ui::text("text_voice") + " " + std::to_string(seconds));
            // The message enters the outbox before its file is known; take and keep find it there
            // later by the same pointer.
            chat_.mail->awaitFile(*chat_.currentSession, message);
            // The mail is held weakly: a recording may arrive after it has gone, and is then
            // dropped.
            const auto take = [mail = std::weak_ptr(chat_.mail), message](const std::string& recording) {
                // The second word is the path: "5 chat/a" gives "chat/a". With fewer than two
                // words takeFile() gets an empty path and marks the message as failed.
                const std::vector<std::string> words = qel::StringUtil::splitString(recording, " ");
                if (const auto known = mail.lock()) known->takeFile(message, words.size() < 2 ? "" : words[1]);
            };
            const auto keep = [mail = std::weak_ptr(chat_.mail), message](const std::string& file) {
                if (const auto known = mail.lock()) known->keepFile(message, file);
            };
            return {take, keep};
        };
        voicePanel = VoiceRecordController::showVoiceListener(
            inputPanel.get(), place ? place->position() : engine::Vec2(), "chat", listen);
    }
    // Also false when no recorder came up, so the line for typing is shown again.
    const bool isOpen = voicePanel.get() != nullptr;
    if (engine::Node* button = chat_.reader->find("voiceChatBtn")) button->setColor(isOpen ? Green : engine::Color3());
    if (editBox) editBox->setVisible(!isOpen);
    if (editBoxTip) editBoxTip->setVisible(!isOpen && editBox && editBox->text().empty());
    chatBtnNodesReset("voiceChatBtn");
}

// --- Pictures

// It goes to the chat in which it was picked, also when that has closed meanwhile.
void InputBar::pickPicture(const char* way) {
    if (chat_.currentSession->id < 1) return;
    auto message = ChatMessage::make(ChatMessage::Kind::Picture, ui::text("text_image"));
    const auto wait = [mail = std::weak_ptr(chat_.mail), message,
                       session = chat_.currentSession](const std::string& file) {
        const auto known = mail.lock();
        // Both onChosen and send() can lead here. Once the message is waiting, the second call
        // must not add another letter or overwrite the file name.
        if (!known || known->isWaiting(*message)) return;
        known->awaitFile(*session, message);
        known->keepFile(message, file);
    };
    const auto send = [mail = std::weak_ptr(chat_.mail), message, wait](const std::string& path) {
        // With an empty path and nothing chosen there is no letter, so takeFile() does nothing and
        // no failed message appears. If a picture was chosen, an empty path marks its message as
        // failed, with the file name kept for another try.
        if (!path.empty()) wait(""); // some phones don't tell that a picture was chosen
        if (const auto known = mail.lock()) known->takeFile(message, path);
    };
    uploads::pickPicture(nullptr, {.way = way, .folder = "chat", .onChosen = wait, .onArrived = send});
}
