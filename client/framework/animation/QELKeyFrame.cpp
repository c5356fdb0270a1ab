/*
 * Turns keyframes into engine actions, given the seconds since the keyframe before. Move, scale,
 * rotation, fade and tint stretch over that whole time and go through getEasingAction, which bends
 * it. Sounds, callbacks, visibility, flips and z-order wait the time out and then act at once, so
 * an easing has no effect on them. Progress runs over the whole time too, but without easing.
 */
#include "framework/animation/QELKeyFrame.h"

#include "engine/core/Log.h"
#include "engine/scene/Node.h"
#include "framework/QELDirector.h"

#include <algorithm>

using namespace engine;

namespace qel {

namespace {

// Keeps the node as it is for the whole segment, then jumps to the end.
class InstantEase : public EasingAction {
public:
    using EasingAction::EasingAction;
    float bend(float progress) const override { return progress < 1 ? 0 : 1; }
    // The inner action is cloned along with the easing, so that the copy does not share it with
    // the original.
    InstantEase* clone() const override { return make<InstantEase>(inner()->clone()); }
};

// What layouts call the curves, and what keyframes remember of them.
struct NamedEase {
    std::string_view name;
    // Keyframes store this code and not the row, so rows may change places. Each code has to be
    // unique, because the search in getEasingAction takes the first match.
    int code;
    Ease curve;
};
constexpr NamedEase Easings[] = {
    {"SINE_EASEIN", 2, Ease::SineIn},
    {"SINE_EASEOUT", 3, Ease::SineOut},
    {"SINE_EASEINOUT", 4, Ease::SineInOut},
    {"QUAD_EASEIN", 5, Ease::QuadIn},
    {"QUAD_EASEOUT", 6, Ease::QuadOut},
    {"QUAD_EASEINOUT", 7, Ease::QuadInOut},
    {"CUBIC_EASEIN", 8, Ease::CubicIn},
    {"CUBIC_EASEOUT", 9, Ease::CubicOut},
    {"CUBIC_EASEINOUT", 10, Ease::CubicInOut},
    {"QUINT_EASEIN", 14, Ease::QuintIn},
    {"QUINT_EASEOUT", 15, Ease::QuintOut},
    {"QUINT_EASEINOUT", 16, Ease::QuintInOut},
    {"EXPO_EASEIN", 17, Ease::ExpoIn},
    {"EXPO_EASEOUT", 18, Ease::ExpoOut},
    {"EXPO_EASEINOUT", 19, Ease::ExpoInOut},
    {"CIRC_EASEIN", 20, Ease::CircIn},
    {"CIRC_EASEOUT", 21, Ease::CircOut},
    {"CIRC_EASEINOUT", 22, Ease::CircInOut},
    {"ELASTIC_EASEIN", 23, Ease::ElasticIn},
    {"ELASTIC_EASEOUT", 24, Ease::ElasticOut},
    {"ELASTIC_EASEINOUT", 25, Ease::ElasticInOut},
    {"BACK_EASEIN", 26, Ease::BackIn},
    {"BACK_EASEOUT", 27, Ease::BackOut},
    {"BACK_EASEINOUT", 28, Ease::BackInOut},
    {"BOUNCE_EASEIN", 29, Ease::BounceIn},
    {"BOUNCE_EASEOUT", 30, Ease::BounceOut},
    {"BOUNCE_EASEINOUT", 31, Ease::BounceInOut},
};
// No row of the table may use this code or the next one, as getEasingAction tests for both before
// it searches the table.
constexpr int InstantEasing = 1;
// geteasingType never returns this code. Whoever wants such a curve sets easingType and
// easingParameters on the keyframe directly.
constexpr int CurveEasing = -1;

} // namespace

int geteasingType(std::string_view name) {
    if (name == "INSTANT") return InstantEasing;
    const auto named = std::find_if(std::begin(Easings), std::end(Easings),
                                    [name](const NamedEase& easing) { return easing.name == name; });
    // The comparison is exact, upper case included: "QUAD_EASEOUT" gives 6, "quad_easeout" gives
    // 0.
    return named == std::end(Easings) ? 0 : named->code;
}

// Reached only by a kind of keyframe that does not override it. The channel then logs the keyframe
// and goes on without its action.
FiniteAction* QELKeyFrame::getAction(const std::string&, float, const QELKeyFrame*) const {
    engine::log("Need a definition of <getAction> for QELKeyFrame");
    return nullptr;
}

FiniteAction* QELKeyFrame::getEasingAction(FiniteAction* action) const {
    if (!action) return nullptr;
    if (easingType == InstantEasing) return make<InstantEase>(action);
    if (easingType == CurveEasing) {
        const auto& [p0, p1, p2, p3] = easingParameters;
        return easeBezier(action, p0, p1, p2, p3);
    }
    for (const NamedEase& easing : Easings)
        if (easing.code == easingType) return ease(easing.curve, action);
    // Code 0 ends up here, as does any code that has no row: the action keeps its even pace.
    return action;
}

FiniteAction* ActionMoveFrame::getAction(const std::string& channelType, float seconds, const QELKeyFrame*) const {
    // Only "MoveBy" takes the position as an offset. From (100, 0), a position of (50, 0) leads to
    // (150, 0) there and to (50, 0) in a "MoveTo" channel.
    return getEasingAction(channelType == "MoveBy" ? moveBy(seconds, position) : moveTo(seconds, position));
}

FiniteAction* ActionScaleFrame::getAction(const std::string&, float seconds, const QELKeyFrame*) const {
    return getEasingAction(scaleTo(seconds, scaleX, scaleY));
}

FiniteAction* ActionRotationFrame::getAction(const std::string&, float seconds, const QELKeyFrame* previous) const {
    // By the difference, so that a node can turn more than once round between two keyframes.
    if (const auto* before = as<const ActionRotationFrame>(previous))
        return getEasingAction(rotateBy(seconds, rotation - before->rotation));
    // The first keyframe has nothing to differ from, so it turns to its absolute angle. With
    // keyframes at 90 and 810 degrees, the first turns to 90 and the second by 720, two full
    // rounds.
    return getEasingAction(rotateTo(seconds, rotation));
}

FiniteAction* ActionFadeFrame::getAction(const std::string&, float seconds, const QELKeyFrame*) const {
    return getEasingAction(fadeTo(seconds, opacity));
}

FiniteAction* ActionTintFrame::getAction(const std::string&, float seconds, const QELKeyFrame*) const {
    return getEasingAction(tintTo(seconds, color));
}

FiniteAction* EffectFrame::getAction(const std::string&, float seconds, const QELKeyFrame*) const {
    // The lambda has its own copy of the file name, so it does not depend on the keyframe still
    // being there when it runs.
    return sequence({wait(seconds), call([file = file] { QELDirector::getInstance()->playEffect(file, false); })});
}

FiniteAction* MusicFrame::getAction(const std::string&, float seconds, const QELKeyFrame*) const {
    engine::log("create music %s %f %d", file.c_str(), seconds, duration);
    const auto play = [file = file] {
        engine::log("play %s ", file.c_str());
        QELDirector::getInstance()->playMusic(file, true);
    };
    // The last wait is part of the sequence and so holds up all later keyframes of the channel.
    // After music at index 0 with a duration of 5, a keyframe at index 100 with a unitTime of 0.01
    // is reached after 6 seconds, not 1.
    return sequence({wait(seconds), call(play), wait(float(duration))});
}

FiniteAction* CallbackFrame::getAction(const std::string&, float seconds, const QELKeyFrame*) const {
    // The weak reference lets the manager go while the action still waits. The name is looked up
    // at each call, so a callback may be stored after the action was built.
    const auto callBack = [watched = manager, name = callbackName](Node* node) {
        const Ref manager = watched.get(); // what is called may close the layout, or empty the tables
        if (!manager) return;
        if (const auto entry = manager->callbacks.find(name); entry != manager->callbacks.end()) {
            // The call runs from a copy, so the callback may erase its own entry without
            // destroying the function that is running.
            const AnimationCallback callback = entry->second;
            callback(node, name);
        }
        // Searched only after the callback has returned, so an action that the callback stores
        // under this name runs at once.
        if (const auto action = manager->callActions.find(name); action != manager->callActions.end())
            node->runAction(action->second);
    };
    return sequence({wait(seconds), call(callBack)});
}

FiniteAction* VisibleFrame::getAction(const std::string&, float seconds, const QELKeyFrame*) const {
    return sequence({wait(seconds), setVisible(visible)});
}

FiniteAction* FlipFrame::getAction(const std::string&, float seconds, const QELKeyFrame*) const {
    return sequence({wait(seconds), flip(flipX, flipY)});
}

FiniteAction* ZOrderFrame::getAction(const std::string&, float seconds, const QELKeyFrame*) const {
    return sequence({wait(seconds), call([zOrder = zOrder](Node* node) { node->setZOrder(zOrder); })});
}

FiniteAction* ProgressFrame::getAction(const std::string&, float seconds, const QELKeyFrame* previous) const {
    // With keyframes at 30 and 80 percent, the first runs from 0 to 30 and the second from 30 to
    // 80, whatever the node showed before.
    const auto* before = as<const ProgressFrame>(previous);
    return progressFromTo(seconds, before ? before->percent : 0, percent);
}

} // namespace qel
