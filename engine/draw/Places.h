// A few rectangles around all that was added. Whatever is done once for each of them, such as walking through a frame,
// has its price: two become one where that covers hardly more than they do.
#pragma once

#include "engine/core/Geometry.h"

#include <algorithm>
#include <limits>
#include <vector>

namespace engine {

// The smallest rectangle around some points.
struct Bounds {
    float left = std::numeric_limits<float>::max();
    float bottom = left;
    float right = -left;
    float top = -left;

    void add(Vec2 point) {
        left = std::min(left, point.x);
        bottom = std::min(bottom, point.y);
        right = std::max(right, point.x);
        top = std::max(top, point.y);
    }
    void add(const Bounds& other) {
        left = std::min(left, other.left);
        bottom = std::min(bottom, other.bottom);
        right = std::max(right, other.right);
        top = std::max(top, other.top);
    }
    void keepWithin(const Rect& rect) {
        left = std::max(left, rect.x);
        bottom = std::max(bottom, rect.y);
        right = std::min(right, rect.maxX());
        top = std::min(top, rect.maxY());
    }
    bool isEmpty() const { return !(left < right && bottom < top); }
    float area() const { return (right - left) * (top - bottom); }
};

class Places {
public:
    // At most so many, which is more than one. The more there may be, the less each is taken to cost.
    Places(const Rect& view, std::size_t most)
        : little_(view.width * view.height / 25 / float(most))
        , most_(most) {}
    void add(Bounds place) {
        for (std::size_t i = 0; i < places_.size();)
            if (waste(places_[i], place) <= little_) {
                place.add(take(i));
                i = 0; // it may reach others now
            } else {
                ++i;
            }
        places_.push_back(place);
        if (places_.size() > most_) joinClosest();
    }
    const std::vector<Bounds>& all() const { return places_; }

private:
    // What lies around both and in neither.
    static float waste(const Bounds& one, const Bounds& other) {
        Bounds both = one;
        both.add(other);
        return both.area() - one.area() - other.area();
    }
    Bounds take(std::size_t index) {
        std::swap(places_[index], places_.back());
        const Bounds place = places_.back();
        places_.pop_back();
        return place;
    }
    void joinClosest() {
        std::size_t first = 0, second = 1;
        for (std::size_t i = 0; i < places_.size(); ++i)
            for (std::size_t j = i + 1; j < places_.size(); ++j)
                if (waste(places_[i], places_[j]) < waste(places_[first], places_[second])) first = i, second = j;
        Bounds both = take(second); // the later one: what stands before it stays where it is
        both.add(take(first));
        add(both);
    }

    float little_;
    std::size_t most_;
    std::vector<Bounds> places_;
};

} // namespace engine
