// The strip above the messages of a chat: the hall's notices for those who chat, one after the other. A tap runs the
// notice's command. The player can switch it off in his settings.
#pragma once

#include "engine/draw/Label.h"
#include "engine/scene/Node.h"
#include "framework/layout/QELReader.h"

#include <cstddef>

class NoticeStrip {
public:
    // Finds the strip in the layout of the chat, which may have none, and starts it.
    void open(qel::QELReader* chat);
    // Something else stands in its place.
    void giveWay(bool givesWay);

private:
    void showNext();
    void scroll();

    qel::QELReader* chat_ = nullptr;
    engine::Weak<engine::Node> strip_;
    engine::Weak<engine::Label> label_;
    bool givesWay_ = false;
    float textX_ = 0;
    int seconds_ = 0;
    std::size_t next_ = 0;
};
