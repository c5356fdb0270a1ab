/*
 * Counts what somebody has done within a span of time, in rows of the store. Asking, counting and
 * taking all start from the span that is running now, or from a fresh one with nothing taken.
 */
#include "hall/Limits.h"

#include "hall/Calendar.h"

namespace hall {

// One that begins later than now is from before the clock was set back.
Limits::Span Limits::currentSpan(const Value& who, const Limit& limit) const {
    const std::time_t now = now_();
    for (const Row& span : store_.run("SELECT since, until, taken FROM limits WHERE who = ? AND what = ? AND "
                                      "since <= ? AND until > ?",
                                      who, limit.what, now, now))
        return {span.number(0), span.number(1), span.number(2)};
    // A day's limit first used at 18:00 ends six hours later, at midnight.
    return {now, limit.span == OneDay ? midnight(dayNumber(now) + 1) : now + limit.span};
}

std::time_t Limits::secondsToWait(const Value& who, const Limit& limit, std::int64_t amount) const {
    const Span span = currentSpan(who, limit);
    // Reaching the limit is allowed: with 4 of 5 taken, one more passes and two have to wait.
    return span.taken + amount > limit.most ? span.until - now_() : 0;
}

void Limits::count(const Value& who, const Limit& limit, std::int64_t amount) {
    const Span span = currentSpan(who, limit);
    // A fresh span is the occasion to clear out ended ones, whoever they belong to.
    if (span.taken == 0) store_.run("DELETE FROM limits WHERE until <= ?", now_());
    store_.run("INSERT OR REPLACE INTO limits(who, what, since, until, taken) VALUES(?, ?, ?, ?, ?)", who, limit.what,
               span.since, span.until, span.taken + amount);
}

bool Limits::take(const Value& who, const Limit& limit, std::int64_t amount) {
    if (secondsToWait(who, limit, amount) > 0) return false;
    count(who, limit, amount);
    return true;
}

} // namespace hall
