#include "tables/Voices.h"

#include "engine/scene/Action.h"
#include "engine/scene/Director.h"
#include "engine/scene/Node.h"
#include "framework/QELDirector.h"

#include <algorithm>

namespace tables {

namespace {

void sayIn(engine::Node* table, float seconds, const std::string& file) {
    const auto play = [file] { qel::QELDirector::getInstance()->playEffect(file); };
    if (seconds <= 0) return play();
    table->runAction(engine::sequence({engine::wait(seconds), engine::call(play)}));
}

} // namespace

void Voices::say(engine::Node* table, const std::string& file) {
    const double now = engine::director().time();
    const double begin = file == last_ ? std::max(now, end_) : now;
    last_ = file;
    end_ = begin + Seconds;
    sayIn(table, float(begin - now), file);
}

void Voices::sayNext(engine::Node* table, const std::string& file) { sayIn(table, Seconds, file); }

} // namespace tables
