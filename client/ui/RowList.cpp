#include "ui/RowList.h"

#include "ui/WaitingController.h"

namespace ui {

namespace {
constexpr float NothingHereDelay = 1; // seconds; a list that is filled again at once doesn't flicker
}

void RowList::open(qel::QELController* screen, const char* list, std::string rowLayout, Direction direction) {
    screen_ = screen;
    rowLayout_ = std::move(rowLayout);
    auto* view = screen->reader->find<engine::ListView>(list);
    list_ = view;
    if (!view) return;
    const bool isVertical = direction == Direction::Vertical;
    view->setDirection(direction);
    view->setBounceEnabled(true);
    view->setBackgroundNineSlice(true);
    view->setGravity(isVertical ? engine::ListView::Gravity::CenterVertical
                                : engine::ListView::Gravity::CenterHorizontal);
    view->removeAllItems();
}

void RowList::load(const std::string& url, const qel::QELDirector::Params& values, Answered onAnswered,
                   std::function<void(int status)> onFailed, bool useCache) {
    if (list_) WaitingController::showDataWaiting(list_.get());
    const auto answer = [this, onAnswered = std::move(onAnswered),
                         onFailed = std::move(onFailed)](int status, rapidjson::Document& reply) {
        if (list_) WaitingController::hideDataWaiting(list_.get());
        if (status == 200)
            onAnswered(reply);
        else if (onFailed)
            onFailed(status);
    };
    qel::QELDirector::getInstance()->httpGetJson(url, values, lastAsked_.only(answer), screen_, useCache);
}

void RowList::clear() {
    length_ = 0;
    if (list_) list_->removeAllItems();
}

void RowList::add(engine::Node* item) {
    const bool isVertical = list_->direction() == Direction::Vertical;
    const engine::Size size = item->contentSize();
    length_ = int(float(length_) + (isVertical ? size.height : size.width));
    list_->pushBackItem(item);
}

void RowList::finish() {
    if (!list_) return;
    list_->layOut();
    const engine::Size size = list_->contentSize();
    const float length =
        float(length_) + list_->itemsMargin() * float(std::max<std::size_t>(list_->itemCount(), 1) - 1);
    if (list_->direction() == Direction::Vertical)
        list_->setInnerSize({float(int(size.width)), length});
    else
        list_->setInnerSize({length, float(int(size.height))});
    WaitingController::showDataNone(screen_->owner(), NothingHereDelay, list_->itemCount() == 0);
}

} // namespace ui
