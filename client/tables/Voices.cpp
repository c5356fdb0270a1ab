/*
 * Queues short sounds by remembering only when the last one ends.
 */
#include "tables/Voices.h"

#include "engine/scene/Action.h"
#include "engine/scene/Director.h"
#include "engine/scene/Node.h"
#include "framework/QELDirector.h"

#include <algorithm>

namespace tables {

void Voices::say(engine::Node* table, const std::string& file) {
    const double now = engine::director().time();
    const double begin = std::max(now, end_);
    // Of five requests at one moment, four begin after 0, 0.8, 1.6 and 2.4 seconds; the fifth, due
    // at 3.2, is dropped and leaves end_ unchanged.
    if (begin - now > LatestBegin) return;
    end_ = begin + Seconds;
    const auto play = [file] { qel::QELDirector::getInstance()->playEffect(file); };
    if (begin == now) return play();
    table->runAction(engine::sequence({engine::wait(float(begin - now)), engine::call(play)}));
}

} // namespace tables
