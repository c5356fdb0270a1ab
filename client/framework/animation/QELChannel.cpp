/*
 * Builds a single action out of a channel's keyframes. The channel's type picks one of four
 * builders; the result is then repeated, and the delay is put in front last. Times come from
 * differences between frame indices multiplied by unitTime, so the keyframes have to be added in
 * ascending order: nothing sorts them here.
 */
#include "framework/animation/QELChannel.h"

#include "engine/core/Log.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/Node.h"
#include "framework/layout/Values.h"

using namespace engine;

namespace qel {

namespace {

// Stands in for endless, as repeat takes a count: a run of half a second goes on for 5000 seconds.
constexpr int ManyTimes = 10000;

Vec2 positionOf(const QELKeyFrame* frame) {
    const auto* move = as<const ActionMoveFrame>(frame);
    return move ? move->position : Vec2();
}

} // namespace

void QELChannel::addFrame(QELKeyFrame* frame) {
    if (!frame) return;
    // The number of keyframes already there, so in a channel that gives no indices they become 0,
    // 1, 2 and so on.
    if (frame->frameIndex < 0) frame->frameIndex = int(frames.size());
    frames.push_back(frame);
}

FiniteAction* QELChannel::getActions() {
    FiniteAction* action = type == "Sprite"                           ? getSpriteActions()
                           : type == "BezierTo" || type == "BezierBy" ? getBezierActions()
                           : type == "SplineTo" || type == "SplineBy" ? getSplineActions()
                                                                      : getNormalActions();
    if (!action) return nullptr;
    // Without a length, all times would come in one frame.
    const int times = loop != -1 ? loop : action->duration() > 0 ? ManyTimes : 1;
    if (times > 1) action = repeat(action, times);
    return delay > 0 ? sequence({wait(delay), action}) : action;
}

float QELChannel::secondsBetween(const QELKeyFrame& from, const QELKeyFrame& to) const {
    return float(to.frameIndex - from.frameIndex) * unitTime;
}

FiniteAction* QELChannel::getNormalActions() {
    Actions actions;
    const QELKeyFrame* previous = nullptr;
    for (const auto& frame : frames) {
        // With keyframes at 20 and 50 and a unitTime of 0.01, the first action takes 0.2 seconds
        // and the second 0.3.
        const float seconds = previous ? secondsBetween(*previous, *frame) : float(frame->frameIndex) * unitTime;
        if (FiniteAction* action = frame->getAction(type, seconds, previous))
            actions.push_back(action);
        else
            engine::log("Invalid key from %s ", type.c_str());
        previous = frame;
    }
    // The captured reference keeps the channel alive for as long as the action may still call its
    // listener.
    actions.push_back(call([channel = Ref(this)] {
        if (channel->endListener) channel->endListener(channel, "Stop");
    }));
    engine::log("cSequenceArray action size %d", int(actions.size()));
    return sequence(actions);
}

FiniteAction* QELChannel::getSpriteActions() const {
    std::vector<Ref<SpriteFrame>> pictures;
    for (const auto& frame : frames)
        if (const auto* sprite = as<SpriteNodeFrame>(frame))
            if (SpriteFrame* picture = getSpriteFrame(sprite->texture)) pictures.push_back(picture);
    // Guards frames.front() below as well, since a channel without keyframes has no pictures
    // either.
    if (pictures.empty()) return nullptr;
    FiniteAction* action = animate(SpriteAnimation::create(std::move(pictures), unitTime));
    // Of the indices only the first counts, as a wait before the first picture.
    const int start = frames.front()->frameIndex;
    return start > 0 ? sequence({wait(float(start) * unitTime), action}) : action;
}

FiniteAction* QELChannel::getBezierActions() const {
    if (frames.size() < 3) return nullptr; // two control points and an end
    // Of five keyframes the third and fourth have no influence on the curve.
    const Bezier curve{positionOf(frames[0]), positionOf(frames[1]), positionOf(frames.back())};
    const float seconds = secondsBetween(*frames.front(), *frames.back());
    return placeCurve(type == "BezierTo" ? bezierTo(seconds, curve) : bezierBy(seconds, curve));
}

FiniteAction* QELChannel::getSplineActions() const {
    if (frames.empty()) return nullptr;
    std::vector<Vec2> points;
    for (const auto& frame : frames)
        points.push_back(positionOf(frame));
    const float seconds = secondsBetween(*frames.front(), *frames.back());
    return placeCurve(type == "SplineTo" ? splineTo(seconds, points, 0) : splineBy(seconds, points, 0));
}

// Both callers have made sure that there is a keyframe, which front() and back() need.
FiniteAction* QELChannel::placeCurve(FiniteAction* curve) const {
    const int start = frames.front()->frameIndex;
    return frames.back()->getEasingAction(start > 0 ? sequence({wait(float(start) * unitTime), curve}) : curve);
}

} // namespace qel
