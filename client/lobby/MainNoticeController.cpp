/*
 * Fills the notice panel of the lobby from data that the session already holds: a banner, a list
 * of notices and a line of text that runs across a board. Entering prepares the list once, then
 * onNotice draws the three parts from the session's current contents. Each part copes by itself
 * with nodes that the layout lacks, so one can be absent while the others still work. A tap on a
 * notice runs its action through the function bus.
 */
#include "lobby/MainNoticeController.h"

#include "session/UserManager.h"
#include "ui/ShortText.h"
#include "ui/TallWindow.h"
#include "ui/Texts.h"
#include "wire/user2.h"

namespace {

constexpr const char* BannerPlace = "main";
constexpr std::size_t LongestLine = 500; // bytes
constexpr float LineHeight = 40;         // where the running line stands on its board
constexpr float RowPadding = 20;
constexpr float PaintingHeight = 240; // with some air above it

// Behind the text where there is room, else below it: never cut in two.
void addLink(engine::Label* label, const std::string& link) {
    // The label's height tells whether the link still fits: if it grows, the link has wrapped. The
    // link then gets a line of its own, without its leading blanks.
    const std::string text = label->text();
    const float height = label->contentSize().height;
    label->setText(text + link);
    if (label->contentSize().height > height) label->setText(text + '\n' + link.substr(link.find_first_not_of(' ')));
}

} // namespace

void MainNoticeController::onEnter() {
    QELController::onEnter();
    if (engine::Node* rank = reader->find("rank")) rank->setScale(reader->getPropertyFloat("rankScale"));
    list = reader->find<engine::ListView>("listView");
    if (list) {
        list->setDirection(engine::ScrollView::Direction::Vertical);
        list->setBounceEnabled(true);
        list->setGravity(engine::ListView::Gravity::CenterVertical);
        // Changes the list's size, so it comes before the rows are filled in.
        hangPainting();
    }
    onNotice();
}

void MainNoticeController::onNotice() {
    showBanner();
    scrollNotice();
    noticeNode = reader->find("noticeNode");
    if (noticeNode) noticeNode->setVisible(true);
    showNotices();
}

void MainNoticeController::showBanner() {
    const auto& banners = UserManager::getInstance()->adItems;
    const auto banner = banners.find(BannerPlace);
    const engine::Node* rank = reader->find("rank");
    // The banner takes its size from the rank node, so without that node there is none.
    if (banner == banners.end() || !rank) return;
    AdItem* item = banner->second;
    // This is the session's own entry, not a copy, so the changes stay in it.
    item->size = rank->contentSize();
    item->showLabel = false;
    item->showImage = true;
    if (engine::Node* place = reader->find("adNode")) {
        place->removeAllChildren();
        qel::QELDirector::getInstance()->addNode(place, "layout/aditem_main.qel", item);
    }
}

// --- The list

// A tablet has room for more than the few notices of a day.
void MainNoticeController::hangPainting() {
    engine::Node* painting = reader->find("painting");
    // A visible painting has been hung already; shortening the list again would take the room
    // twice.
    if (!painting || painting->isVisible() || TallWindow::spareHeight() < PaintingHeight) return;
    painting->setVisible(true);
    const engine::Size size = list->contentSize();
    list->setContentSize({size.width, size.height - PaintingHeight});
    // Raising the list by what it lost frees the room below it. With its position at the lower
    // edge, a list 400 high at 100 becomes 160 high at 340, and its top stays at 500.
    list->setPositionY(list->position().y + PaintingHeight);
}

void MainNoticeController::showNotices() {
    if (!list) return;
    list->removeAllItems();
    int height = 0;
    const auto& notices = UserManager::getInstance()->notices;
    if (const auto board = notices.find(Message::BoardKind); board != notices.end())
        for (const Message* notice : board->second)
            if (engine::Node* row = createRow(notice)) {
                list->pushBackItem(row);
                // The sum is cut to whole units after each row: two rows of 60.5 give 60, then
                // 120.
                height = int(float(height) + row->contentSize().height);
            }
    reader->setNodeVisiable("noNotices", list->itemCount() == 0);
    list->layOut();
    list->setInnerSize({float(int(list->contentSize().width)), float(height)});
}

// The row is as high as its text, and the whole text can be tapped. It is named after what it leads to.
engine::Node* MainNoticeController::createRow(const Message* notice) {
    auto* layout = qel::QELReader::create();
    auto* row = layout->read<engine::Node>("layout/msgitem.qel");
    auto* button = layout->find<engine::Widget>("btn");
    auto* content = layout->find<engine::Label>("content");
    if (!row || !button || !content) return nullptr;

    row->setName(notice->actionArg);
    content->setText(notice->content);
    fn::FunctionFactory* bus = fn::FunctionFactory::getInstance();
    // The link appears only if the action has a name and the bus knows it. Other notices are plain
    // text, slightly faded, with the button disabled.
    if (!notice->action.empty() && bus->containsFunction(notice->action)) {
        addLink(content, ui::text("msg43"));
    } else {
        button->setEnabled(false);
        content->setOpacity(220);
    }
    // Measured after the link was added, since that can make the text a line higher.
    const engine::Size size = content->boundingBox().size();
    row->setContentSize({row->contentSize().width, size.height + RowPadding});
    button->scaleToSize(size);
    // Keeps a pointer to the session's notice, which must therefore live as long as the row can be
    // tapped.
    button->setOnClick([bus, notice](engine::Widget*) { bus->invoke(notice->action, notice->actionArg); });
    return row;
}

// --- The running line

void MainNoticeController::scrollNotice() {
    noticeBoard = reader->find("noticeBoard");
    noticeLabel = reader->find<engine::Label>("noticeLabel");
    scrollOffset = 0;
    // The cut counts bytes and comes before the text is joined into one line.
    const std::string text =
        ui::onOneLine(std::string(ui::firstBytes(UserManager::getInstance()->scrollText, LongestLine)));
    reader->setNodeVisiable("scrollNode", !text.empty());
    // The board is shown even when there is no text; only the timer and the tap need some.
    if (!noticeBoard) return;
    noticeBoard->setVisible(true);
    if (text.empty()) return;
    if (noticeLabel) noticeLabel->setText(text);
    // One unit every 0.05 seconds makes about 20 units a second.
    noticeBoard->schedule(
        "notice", [this](float) { moveLine(); }, 0.05f);
    reader->addClickEventListener("scrollBtn", [this] {
        if (UserManager::getInstance()->getIntegerForKey(preference::Rankings) != 0)
            qel::QELDirector::getInstance()->addNode(owner(), "layout/rank.qel");
    });
}

// Out on the left, in again on the right.
void MainNoticeController::moveLine() {
    if (!noticeLabel) return;
    --scrollOffset;
    // A label 300 wide on a board 500 wide runs from 0 to -300; the next step, -301, puts it at
    // 500, just beyond the right edge.
    if (float(scrollOffset) < -noticeLabel->contentSize().width) scrollOffset = int(noticeBoard->contentSize().width);
    noticeLabel->setPosition(float(scrollOffset), LineHeight);
}
