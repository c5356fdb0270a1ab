// The list on which the messages of a chat stand, each in an item of its own.
//
// Far from the view an item is only as large as its bubble was: a long chat costs no more than a short one. Who reads
// older messages keeps them before his eyes, whatever comes; who is at the end follows the newest.
#pragma once

#include "engine/ui/ListView.h"
#include "social/chat/ChatMessage.h"

#include <functional>
#include <memory>
#include <vector>

class BubbleColumn {
public:
    // Puts the bubble into the item of its message. False when there is nothing to show.
    using Fill = std::function<bool(engine::Node* item, const std::shared_ptr<ChatMessage>& message)>;
    void open(engine::ListView* list, Fill fill);
    // Null: the screen has no such list.
    engine::ListView* view() const { return list_.get(); }

    // `place` counts the items from above. These need a list.
    engine::Node* insert(std::shared_ptr<ChatMessage> message, std::size_t place);
    const ChatMessage* messageAt(std::size_t place) const;

    void remove(const ChatMessage* message);
    void clear();

    bool isAtEnd() const;
    // Before the next frame, however much was said.
    void layOutSoon();
    // Before each frame. While a finger holds a bubble, that stays below it.
    void update(bool isHeld);

private:
    bool fill(engine::Node* item) const;
    void layOut(bool isHeld);
    void showNearBubbles();

    engine::Weak<engine::ListView> list_;
    Fill fill_;
    bool wantsLayout_ = false;
    bool followsNewest_ = false;
    int bubblesAtOnce_ = 0; // made since the last frame
    std::vector<engine::Weak<engine::Node>> itemsWithBubbles_;
    float shownPlace_ = 0; // of the list, when it was last looked for them
    float shownLength_ = 0;
};
