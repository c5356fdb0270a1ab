// What is to happen at a table, by its own clock. The clock only moves when it is told to, so a test can let a whole
// evening pass at once.
#pragma once

#include <algorithm>
#include <functional>
#include <map>
#include <utility>

namespace hall::tables {

class Agenda {
public:
    // What happens when its moment comes. A turn's plans are dropped with the turn, and those of a gathering table
    // whenever somebody comes or goes; what is only said goes its way. Debts are never dropped.
    enum class Kind { Turn, Table, Talk, Debt };

    void after(double seconds, Kind kind, std::function<void()> task) {
        tasks_.emplace(now_ + seconds, std::pair{kind, std::move(task)});
    }

    void drop(Kind kind) {
        std::erase_if(tasks_, [kind](const auto& task) { return task.second.first == kind; });
    }

    // Every task sees the clock at its own moment, so what follows from it comes in time too.
    void advance(double seconds) {
        const double end = now_ + seconds;
        while (!tasks_.empty() && tasks_.begin()->first <= end) {
            const auto next = tasks_.extract(tasks_.begin());
            now_ = next.key();
            next.mapped().second();
        }
        now_ = end;
    }

    bool expects(Kind kind) const {
        return std::ranges::any_of(tasks_, [kind](const auto& task) { return task.second.first == kind; });
    }

    double now() const { return now_; }

private:
    double now_ = 0;
    std::multimap<double, std::pair<Kind, std::function<void()>>> tasks_;
};

} // namespace hall::tables
