// A list that the user looks through page by page: ten rows, and a button to either side while there is more.
//
//     orders_.open(this, "layout/earnorder_item.qel", {"/rest/earn2/orders", earn2::Start, earn2::Count},
//                  [this](const rapidjson::Document& reply) { orders_.show(JsonUtil::getArray(reply), fillRow); });
//     orders_.loadAfter(1);
//
// The screen's layout has the list "listView", the buttons "lastBtn" and "nextBtn", and between them the label "page".
// A page that cannot be loaded leaves the one that is shown in its place.
#pragma once

#include "ui/RowList.h"

#include <optional>

namespace ui {

class PagedList {
public:
    static constexpr int PageSize = 10;

    // The service, and the keys under which it is told where the page begins and how long it is.
    struct Source {
        const char* url;
        const char* start;
        const char* size;
    };

    void open(qel::QELController* screen, std::string rowLayout, Source source, RowList::Answered onAnswered);
    // The page that is shown, anew.
    void load() { loadFrom(start_); }
    // The list says that it is waiting until then. Popups have come to rest by that time.
    void loadAfter(float seconds);

    // Services that know how many rows there are tell `total`; else a full page has a next one.
    template <class Entries, class Fill>
    void show(const Entries& entries, Fill fill, std::optional<int> total = {}) {
        const int count = int(std::size(entries));
        rows_.show(entries, std::move(fill));
        showPlace(total ? start_ + PageSize < *total : count >= PageSize, total);
    }

private:
    void loadFrom(int start);
    // The number of the page, and the ways to the others.
    void showPlace(bool isMore, std::optional<int> total);

    qel::QELController* screen_ = nullptr;
    Source source_{};
    RowList::Answered onAnswered_;
    RowList rows_;
    int start_ = 0; // index of the first row that is shown
};

} // namespace ui
