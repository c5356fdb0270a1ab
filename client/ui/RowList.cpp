/*
 * Fills a list with rows built from layouts, a few at once and the rest over the next frames. An
 * answer passes through load, which notes whether the question is a new one, to the caller, who
 * calls show; that sets layoutOf_ and goes on to begin. From there addRow builds one row at a time
 * and layOut places them. open has to come first, as the other steps use its screen and list.
 */
#include "ui/RowList.h"

#include "ui/Load.h"
#include "ui/WaitingController.h"

namespace ui {

namespace {
constexpr float NothingHereDelay = 1; // seconds; a list that is filled again at once doesn't flicker
constexpr unsigned RowsAtOnce = 8;
constexpr unsigned RowsOfAFrame = 4;
} // namespace

void RowList::open(qel::QELController* screen, const char* list, std::string rowLayout, Direction direction) {
    screen_ = screen;
    rowLayout_ = std::move(rowLayout);
    auto* view = screen->reader->find<engine::ScrollView>(list);
    // Set before view() is asked below, which reads it.
    list_ = view;
    if (!view) return;
    view->setDirection(direction);
    view->setBounceEnabled(true);
    if (auto* items = this->view())
        items->setGravity(engine::ListView::Gravity::CenterVertical);
    else
        view->setKind(direction == Direction::Vertical ? engine::Layout::Kind::Vertical
                                                       : engine::Layout::Kind::Horizontal);
    view->removeAllChildren();
}

void RowList::load(const std::string& url, const qel::QELDirector::Params& values, Answered onAnswered,
                   std::function<void(int status)> onRefused, bool useCache) {
    const auto answered = [=, this](const rapidjson::Document& reply) {
        const std::pair question(url, values);
        // Noted before the caller is told, because his call of show makes begin read it. The flag
        // only gathers: it stays set until rows are shown, even if the same question is answered
        // again in between.
        isOther_ |= question != answered_;
        answered_ = question;
        onAnswered(reply);
    };
    // Without a list the request hangs on the screen's own node, so the answer still arrives.
    ui::load(list_ ? list_.get() : screen_->owner(), {.url = url,
                                                      .values = values,
                                                      .onAnswered = answered,
                                                      .onRefused = std::move(onRefused),
                                                      .useCache = useCache,
                                                      .owner = screen_});
}

void RowList::loadAfter(float seconds, std::function<void()> load) {
    if (list_) WaitingController::showDataWaiting(list_.get());
    screen_->owner()->scheduleOnce(
        "load", [load = std::move(load)](float) { load(); }, seconds);
}

// rapidjson values take their memory from an allocator. Each copy uses that of the new document,
// which lives as long as the callbacks that share it, so the reply may go.
std::shared_ptr<const rapidjson::Document> RowList::copy(std::span<const rapidjson::Value> entries) {
    auto copies = std::make_shared<rapidjson::Document>(rapidjson::kArrayType);
    for (const rapidjson::Value& entry : entries)
        copies->PushBack(rapidjson::Value(entry, copies->GetAllocator()), copies->GetAllocator());
    return copies;
}

void RowList::begin(std::size_t count, Fill fill) {
    if (!list_) return;
    // Measured before the old rows are removed, since it depends on the inner size. Taking the
    // flag also clears it: the next show keeps the user's place unless another question is
    // answered first.
    const engine::Vec2 before = std::exchange(isOther_, false) ? engine::Vec2() : wayIn();
    list_->removeAllChildren();
    fill_ = std::move(fill);
    next_ = 0;
    count_ = unsigned(count);
    length_ = 0;
    const engine::Size view = list_->contentSize();
    // The length that has to be there at once for the user to keep his place: in a view 600 high,
    // scrolled down by 900, rows are built until they are 1500 long.
    const float seen = list_->direction() == Direction::Vertical ? view.height + before.y : view.width + before.x;
    bool isMore = true;
    while (isMore && (next_ < RowsAtOnce || float(length_) < seen))
        isMore = addRow();
    layOut();
    // Moves the rows until the way into the list is what it was before. The signs differ because
    // wayIn grows as the inner x falls, but as the inner y rises.
    const engine::Vec2 way = before - wayIn();
    list_->setInnerPosition(list_->innerPosition() + engine::Vec2(-way.x, way.y));
    if (saysNothingHere) WaitingController::showDataNone(screen_->owner(), NothingHereDelay, rows().empty());
    // An earlier show may have left its task running.
    if (!isMore) return list_->unschedule("rows");
    list_->schedule("rows", [this](float) {
        bool isMore = true;
        // Of 20 rows with 8 built at once, the other 12 take three frames; a fourth finds none
        // left and ends the task.
        for (unsigned end = next_ + RowsOfAFrame; isMore && next_ < end;)
            isMore = addRow();
        layOut();
        if (!isMore) list_->unschedule("rows");
    });
}

// Heights count from the lower edge, so the distance from the top needs both sizes. With rows 1500
// long in a view of 600, an inner y of -900 is the top and gives 0; an inner y of 0 is the bottom
// and gives 900.
engine::Vec2 RowList::wayIn() const {
    const engine::Vec2 inner = list_->innerPosition();
    return {-inner.x, inner.y + list_->innerSize().height - list_->contentSize().height};
}

std::vector<engine::Ref<engine::Node>> RowList::rows() const {
    if (!list_) return {};
    return list_->innerContainer()->children();
}

void RowList::reveal(std::size_t place) {
    if (!list_) return;
    // Builds ahead of the frames as far as the wanted row. If the rows end before it, the list
    // does not scroll.
    while (next_ <= place && addRow()) {
    }
    layOut();
    const auto all = rows();
    if (place >= all.size()) return;
    const engine::Rect box = all[place]->boundingBox();
    const float below = box.y + list_->innerPosition().y;
    const float height = list_->contentSize().height;
    // A row that is wholly in sight stays where it is. Any other is centred: one 100 high in a
    // view of 600 ends up with its lower edge at 250.
    if (below < 0 || below + box.height > height)
        list_->setInnerPosition({list_->innerPosition().x, (height - box.height) / 2 - box.y});
}

bool RowList::addRow() {
    if (next_ == count_) return false;
    auto* row = qel::QELReader::create();
    auto* item = row->read<engine::Node>(layoutOf_(next_));
    // A layout that cannot be read ends the building just as the last row does.
    if (!item) return false;
    // Filled before it is measured, as `fill` may change the row's size. It gets the place of this
    // row, and next_ then points to the following one.
    fill_(row, next_++);
    const engine::Size size = item->contentSize();
    length_ = int(float(length_) + (list_->direction() == Direction::Vertical ? size.height : size.width));
    list_->addChild(item);
    return true;
}

void RowList::layOut() {
    list_->layOut();
    // The inner size comes from length_, which addRow has summed up, so it grows with every batch
    // of rows. Across the list it is the size of the view.
    const engine::Size size = list_->contentSize();
    if (list_->direction() == Direction::Vertical)
        list_->setInnerSize({float(int(size.width)), float(length_)});
    else
        list_->setInnerSize({float(length_), float(int(size.height))});
    if (!view()) list_->layOut(); // its rows hang from the upper edge, which has moved
}

} // namespace ui
