// The notice board of the lobby: the standing notices as a list, a line of text that runs across it, and a banner. All
// of it came with the game data.
#pragma once

#include "engine/draw/Label.h"
#include "engine/ui/ListView.h"
#include "framework/QELController.h"

struct Message;

class MainNoticeController : public qel::QELController {
public:
    void onEnter() override;

    void onNotice();
    void scrollNotice();

    engine::Weak<engine::ListView> list;
    engine::Weak<engine::Node> noticeNode;
    engine::Weak<engine::Node> noticeBoard; // what the running line can be seen through
    int scrollOffset = 0;
    engine::Weak<engine::Label> noticeLabel;

    QEL_COMPONENT(MainNoticeController)

private:
    void showBanner();
    void hangPainting();
    void showNotices();
    engine::Node* createRow(const Message* notice);
    void moveLine();
};
