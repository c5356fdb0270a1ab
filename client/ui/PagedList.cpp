/*
 * Shows a long list page by page: the two buttons ask for an earlier or later start, and the reply
 * goes to the screen's handler. The handler is expected to call back with what it learnt about
 * further rows, which sets the buttons and the page text.
 */
#include "ui/PagedList.h"

#include "framework/StringUtil.h"
#include "ui/Texts.h"

#include <algorithm>

using qel::StringUtil;

namespace ui {

void PagedList::open(qel::QELController* screen, std::string rowLayout, Source source, RowList::Answered onAnswered) {
    constexpr int TapPause = 1; // seconds
    screen_ = screen;
    source_ = source;
    onAnswered_ = std::move(onAnswered);
    rows_.open(screen, "listView", std::move(rowLayout));
    for (const char* part : {"lastBtn", "nextBtn", "page"})
        screen->reader->setNodeVisiable(part, false);
    screen->reader->addClickDelayEventListener("lastBtn", TapPause,
                                               [this] { loadFrom(std::max(0, start_ - PageSize)); });
    screen->reader->addClickDelayEventListener("nextBtn", TapPause, [this] { loadFrom(start_ + PageSize); });
}

void PagedList::loadAfter(float seconds) {
    rows_.loadAfter(seconds, [this] { load(); });
}

void PagedList::loadFrom(int start) {
    rows_.load(source_.url, {{source_.start, std::to_string(start)}, {source_.size, std::to_string(PageSize)}},
               [this, start](const rapidjson::Document& reply) {
                   // Moves only once the reply is there, so until then the buttons still count
                   // from the page on show. It must precede the handler, which may show the place
                   // at once.
                   start_ = start;
                   onAnswered_(reply);
               });
}

void PagedList::showPlace(bool isMore, std::optional<int> total) {
    const int page = start_ / PageSize + 1;
    screen_->reader->setNodeVisiable("lastBtn", start_ > 0);
    screen_->reader->setNodeVisiable("nextBtn", isMore);
    screen_->reader->setNodeVisiable("page", total || isMore || start_ > 0);
    if (total)
        screen_->reader->setLabelString(
            "page", StringUtil::fill(text("page_text"), page, std::max(1, (*total + PageSize - 1) / PageSize)));
    else
        screen_->reader->setLabelString("page", StringUtil::fill(text("page_number"), page));
}

} // namespace ui
