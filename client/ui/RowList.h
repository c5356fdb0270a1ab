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
//                 row->setLabelString("detail", JsonUtil::getString(room, "11"));
//                 row->addClickDelayEventListener("join", 2, [this, id = JsonUtil::getInt(room, "24")] { join(id); });
//             });
//         });
//     }
//
// While the hall is asked, the list says so; a list without entries says that there is nothing. When it is asked again
// before it has answered, as by a tap on the next tab, only the last answer counts. An answer for a screen that has
// left reaches nobody. After a failed request the rows stay as they were.
#pragma once

#include "engine/ui/Layout.h"
#include "framework/QELController.h"

#include <functional>
#include <string>

namespace ui {

// Lets through only the answer to what was asked last:
//
//     director->httpGetJson(url, lastAsked_.only([this](int status, rapidjson::Document& reply) { ... }), this);
class LastAsked {
public:
    template <class Function>
    auto only(Function function) {
        return [this, number = ++number_, function = std::move(function)](auto&&... arguments) {
            if (number == number_) function(std::forward<decltype(arguments)>(arguments)...);
        };
    }

private:
    unsigned number_ = 0;
};

class RowList {
public:
    using Direction = engine::ScrollView::Direction;

    // Empties the screen's list of that name. Without such a list nothing of what follows does anything but ask.
    void open(qel::QELController* screen, const char* list, std::string rowLayout,
              Direction direction = Direction::Vertical);

    using Answered = std::function<void(const rapidjson::Document& reply)>;
    // `onFailed` is told any status but 200.
    void load(const std::string& url, const qel::QELDirector::Params& values, Answered onAnswered,
              std::function<void(int status)> onFailed = {}, bool useCache = false);

    // In the place of the rows of before. `fill` may also change a row's size.
    template <class Entries, class Fill>
    void show(const Entries& entries, Fill fill) {
        clear();
        for (const auto& entry : entries) {
            auto* row = qel::QELReader::create();
            auto* item = list_ ? row->read<engine::Node>(rowLayout_) : nullptr;
            if (!item) break;
            fill(row, entry);
            add(item);
        }
        finish();
    }

    engine::ListView* view() const { return list_.get(); }

private:
    void clear();
    void add(engine::Node* item);
    void finish();

    qel::QELController* screen_ = nullptr;
    engine::Weak<engine::ListView> list_;
    std::string rowLayout_;
    int length_ = 0; // of all rows, along the list
    LastAsked lastAsked_;
};

} // namespace ui
