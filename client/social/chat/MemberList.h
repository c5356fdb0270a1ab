// Who is in the open group, room or match, at the right of the chat. Its owner finds the buttons there that change a
// group.
#pragma once

#include "engine/scene/Node.h"
#include "social/chat/ChatSession.h"
#include "ui/RowList.h"

#include <memory>

class SocialController;

class MemberList {
public:
    explicit MemberList(SocialController& chat)
        : chat_(chat) {}

    void open();
    // Shows the list when the open chat has members, and asks for them.
    void editGroupTabShow();
    void loadGroupMembers(const std::shared_ptr<ChatSession>& session, bool useCache);
    // Another chat opens.
    void clear();

private:
    void editGroup(const char* operation);
    void fillRow(qel::QELReader* row, const std::shared_ptr<ChatSession>& member);

    SocialController& chat_;
    engine::Weak<engine::Node> groupNode; // null: the layout has none of it
    ui::RowList rows_;
};
