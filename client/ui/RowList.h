// A list on a screen whose rows the hall tells.
//
// A row is a layout of its own: a node with a width and a height, whose parts have names. The controller keeps the list
// as a member, asks the hall for the entries and fills one row for each:
//
//     ui::RowList rooms_;
//
//     void onEnter() override {
//         QELController::onEnter();
//         rooms_.open(this, "listView", "layout/zonefriend_item.qel");
//         load();
//     }
//     void load() {
//         rooms_.load("/rest/game2/rooms", {}, [this](const rapidjson::Document& reply) {
//             rooms_.show(JsonUtil::getArray(reply), [this](qel::QELReader* row, const rapidjson::Value& room) {
//                 row->setLabelString("detail", JsonUtil::getString(room, game2::room::Detail));
//                 row->addClickDelayEventListener("join", 2, [id = JsonUtil::getInt(room, game2::Id)] { join(id); });
//             });
//         });
//     }
//
// While the hall is asked, the list says so; a list without entries says that there is nothing. When it is asked again
// before it has answered, as by a tap on the next tab, only the last answer counts. An answer for a screen that has
// left reaches nobody. After a failed request the rows stay as they were, and a hall that was silent is asked again.
//
// Whoever has scrolled down keeps his place when the same question is asked again. What another one brings, such as the
// next page or another tab, begins at the top.
//
// A long list does not halt the screen: what can be seen comes at once, the rest with the next frames.
#pragma once

#include "engine/ui/ListView.h"
#include "framework/QELController.h"
#include "ui/LastAsked.h"

#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

namespace ui {

class RowList {
public:
    using Direction = engine::ScrollView::Direction;

    // Empties the screen's list of that name, which may also be a plain scroll view. Without such a list nothing of
    // what follows does anything but ask.
    void open(qel::QELController* screen, const char* list, std::string rowLayout,
              Direction direction = Direction::Vertical);

    using Answered = std::function<void(const rapidjson::Document& reply)>;
    // See Load.h.
    void load(const std::string& url, const qel::QELDirector::Params& values, Answered onAnswered,
              std::function<void(int status)> onRefused = {}, bool useCache = false);

    // Loads when the popup that the list stands in has come to rest. Until then the list says that it is waiting.
    void loadAfter(float seconds, std::function<void()> load);

    // In the place of the rows of before. `fill` may also change a row's size. It is called for some rows later: what
    // it keeps has to last as long as the screen. The entries need not, the list has copies.
    template <class Entries, class Fill>
    void show(const Entries& entries, Fill fill) {
        show(entries, std::move(fill), [layout = rowLayout_](const auto&) { return layout; });
    }

    // The same with rows of several kinds: `layoutOf` tells each entry's layout.
    template <class Entries, class Fill, class LayoutOf>
    void show(const Entries& entries, Fill fill, LayoutOf layoutOf) {
        const auto copies = copy(entries);
        layoutOf_ = [copies, layoutOf](unsigned place) { return std::string(layoutOf((*copies)[place])); };
        begin(std::size(entries),
              [copies, fill](qel::QELReader* row, unsigned place) mutable { fill(row, (*copies)[place]); });
    }

    // Scrolls a column to a row that is out of sight, also to one that was still to come.
    void reveal(std::size_t place);

    std::vector<engine::Ref<engine::Node>> rows() const; // that are there by now
    // Null for a plain scroll view.
    engine::ListView* view() const { return engine::as<engine::ListView>(list_.get()); }

    bool saysNothingHere = true; // over the screen, while the list is empty

private:
    static std::shared_ptr<const rapidjson::Document> copy(std::span<const rapidjson::Value> entries);
    template <class Entry>
    static auto copy(const std::vector<Entry>& entries) {
        return std::make_shared<const std::vector<Entry>>(entries);
    }
    using Fill = std::function<void(qel::QELReader* row, unsigned place)>;
    void begin(std::size_t count, Fill fill);
    // False when there is none left to build.
    bool addRow();
    void layOut();
    engine::Vec2 wayIn() const; // from the upper left corner of all rows to that of the view

    qel::QELController* screen_ = nullptr;
    engine::Weak<engine::ScrollView> list_;
    std::string rowLayout_;
    Fill fill_;
    std::function<std::string(unsigned place)> layoutOf_;
    unsigned next_ = 0;
    unsigned count_ = 0;
    int length_ = 0;                                            // of all rows, along the list
    std::pair<std::string, qel::QELDirector::Params> answered_; // the question that the hall has answered last
    bool isOther_ = false;                                      // than the one whose rows are shown
};

} // namespace ui
