#include "engine/core/Object.h"

#include "engine/core/Loop.h"

#include <cassert>
#include <vector>

namespace engine {

namespace {

// Never destroyed: what lives to the end of the program may still let go of objects then.
struct Pool {
    std::vector<Object*> made;  // each with a hold to give back
    std::vector<Object*> swept; // each without a hold when it came here
};

Pool& pool() {
    static Pool& instance = *new Pool;
    return instance;
}

} // namespace

Object::~Object() {
    if (life_) life_->object = nullptr;
}

const std::shared_ptr<Object::Life>& Object::life() {
    if (!life_) life_ = std::make_shared<Life>(Life{this});
    return life_;
}

void Object::fallFree() {
    // An object that is being deleted may still be held and let go by its own destructor.
    if (!swept_) ReleasePool::sweep(this);
}

void ReleasePool::add(Object* object) {
    assert(isEngineThread() && "objects belong to the engine thread");
    pool().made.push_back(object);
}

void ReleasePool::sweep(Object* object) {
    assert(isEngineThread() && "objects belong to the engine thread");
    object->swept_ = true;
    pool().swept.push_back(object);
}

void ReleasePool::drain() {
    Pool& pool = engine::pool();
    while (!pool.made.empty() || !pool.swept.empty()) {
        for (Object* object : std::exchange(pool.made, {}))
            object->release();
        for (Object* object : std::exchange(pool.swept, {})) {
            if (object->holds_ > 0)
                object->swept_ = false;
            else
                delete object;
        }
    }
}

} // namespace engine
