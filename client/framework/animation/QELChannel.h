// One animated property of a node: keyframes on a timeline of frame indices, `unitTime` seconds apart.
//
// "Sprite" channels show pictures in turn, "Bezier…" and "Spline…" channels move along a curve through their keyframes;
// in all others each keyframe is an action of its own, which ends at the keyframe's index.
#pragma once

#include "framework/animation/QELKeyFrame.h"

#include <string>
#include <vector>

namespace engine {
class Node;
}

namespace qel {

class QELChannel : public engine::Object {
public:
    static QELChannel* create() { return engine::make<QELChannel>(); }

    // Null is ignored. A keyframe without an index comes after those that are there.
    void addFrame(QELKeyFrame* frame);
    // The whole channel with its delay and repetitions; null when its keyframes make no action.
    engine::FiniteAction* getActions();

    std::string type;
    std::vector<engine::Ref<QELKeyFrame>> frames;
    engine::Weak<engine::Node> target; // positions are measured against its parent
    float unitTime = 0.01f;
    float delay = 0;               // once, before all repetitions
    int loop = 0;                  // times; -1: as good as for ever if it has a length, any other number below 2: once
    AnimationCallback endListener; // hears "Stop" at the end of each run of the keyframes

private:
    engine::FiniteAction* getNormalActions();
    engine::FiniteAction* getSpriteActions() const;
    engine::FiniteAction* getBezierActions() const;
    engine::FiniteAction* getSplineActions() const;
    // A curve that begins at the first keyframe's index and is eased by the last one.
    engine::FiniteAction* placeCurve(engine::FiniteAction* curve) const;
    float secondsBetween(const QELKeyFrame& from, const QELKeyFrame& to) const;
};

} // namespace qel
