// What the player says something with: the line that he types into, and the buttons for everything else.
#pragma once

#include "engine/ui/EditBox.h"
#include "social/chat/ChatMessage.h"

#include <map>
#include <string>
#include <vector>

class SocialController;

class InputBar {
public:
    explicit InputBar(SocialController& chat)
        : chat_(chat) {}

    void open();

    // "init" finds out what there is, "cs" shows the buttons for the customer service, "other" those for everybody
    // else.
    void chatBtnShowHide(const std::string& mode);
    // Closes every panel but that of the button.
    void chatBtnNodesReset(const std::string& buttonName);

    // --- The line. What was typed for somebody waits in his chat.

    void enterChat(const std::string& lastChat);
    void keepDraft();
    // The hall has not taken the text. Nobody types anything twice.
    void giveBack(const std::string& chat, const std::string& text);
    void clear();

private:
    void findButtons();
    void onButton(const std::string& name);
    void onEditEvent(engine::TextInputWidget::Event event);
    void sendTyped();
    void togglePanel(const std::string& buttonName, const char* layout);
    void toggleVoice();
    void pickPicture(const char* way);

    SocialController& chat_;

    // What the layout lacks stays null.
    engine::Weak<engine::EditBox> editBox;
    engine::Weak<engine::Node> editBoxTip;
    engine::Weak<engine::Node> inputPanel;

    std::vector<engine::Weak<engine::Widget>> availableButtons;
    engine::Vec2 firstButton_;
    std::map<std::string, engine::Weak<engine::Node>> panels_; // by the button that opens them
    engine::Weak<engine::Node> voicePanel;
};
