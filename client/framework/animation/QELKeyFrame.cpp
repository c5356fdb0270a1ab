#include "framework/animation/QELKeyFrame.h"

#include "engine/core/Log.h"
#include "engine/scene/Node.h"
#include "framework/QELDirector.h"

using namespace engine;

namespace qel {

namespace {

// Keeps the node as it is for the whole segment, then jumps to the end.
class InstantEase : public EasingAction {
public:
    using EasingAction::EasingAction;
    float bend(float progress) const override { return progress < 1 ? 0 : 1; }
    InstantEase* clone() const override { return make<InstantEase>(inner()->clone()); }
};

// From code 2 on; the codes 11 to 13 are not in use.
constexpr Ease Easings[] = {
    Ease::SineIn,  Ease::SineOut,  Ease::SineInOut,  Ease::QuadIn,    Ease::QuadOut,    Ease::QuadInOut,
    Ease::CubicIn, Ease::CubicOut, Ease::CubicInOut, Ease::Linear,    Ease::Linear,     Ease::Linear,
    Ease::QuintIn, Ease::QuintOut, Ease::QuintInOut, Ease::ExpoIn,    Ease::ExpoOut,    Ease::ExpoInOut,
    Ease::CircIn,  Ease::CircOut,  Ease::CircInOut,  Ease::ElasticIn, Ease::ElasticOut, Ease::ElasticInOut,
    Ease::BackIn,  Ease::BackOut,  Ease::BackInOut,  Ease::BounceIn,  Ease::BounceOut,  Ease::BounceInOut,
};
constexpr int FirstEasing = 2;
constexpr int InstantEasing = 1;
constexpr int CurveEasing = -1;

} // namespace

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
    const int index = easingType - FirstEasing;
    if (index < 0 || index >= int(std::size(Easings)) || Easings[index] == Ease::Linear) return action;
    return ease(Easings[index], action);
}

FiniteAction* ActionMoveFrame::getAction(const std::string& channelType, float seconds, const QELKeyFrame*) const {
    return getEasingAction(channelType == "MoveBy" ? moveBy(seconds, position) : moveTo(seconds, position));
}

FiniteAction* ActionScaleFrame::getAction(const std::string&, float seconds, const QELKeyFrame*) const {
    return getEasingAction(scaleTo(seconds, scaleX, scaleY));
}

FiniteAction* ActionRotationFrame::getAction(const std::string&, float seconds, const QELKeyFrame* previous) const {
    // By the difference, so that a node can turn more than once round between two keyframes.
    if (const auto* before = as<const ActionRotationFrame>(previous))
        return getEasingAction(rotateBy(seconds, rotation - before->rotation));
    return getEasingAction(rotateTo(seconds, rotation));
}

FiniteAction* ActionFadeFrame::getAction(const std::string&, float seconds, const QELKeyFrame*) const {
    return getEasingAction(fadeTo(seconds, opacity));
}

FiniteAction* ActionTintFrame::getAction(const std::string&, float seconds, const QELKeyFrame*) const {
    return getEasingAction(tintTo(seconds, color));
}

FiniteAction* EffectFrame::getAction(const std::string&, float seconds, const QELKeyFrame*) const {
    return sequence({wait(seconds), call([file = file] { QELDirector::getInstance()->playEffect(file, false); })});
}

FiniteAction* MusicFrame::getAction(const std::string&, float seconds, const QELKeyFrame*) const {
    engine::log("create music %s %f %d", file.c_str(), seconds, duration);
    const auto play = [file = file] {
        engine::log("play %s ", file.c_str());
        QELDirector::getInstance()->playMusic(file, true);
    };
    return sequence({wait(seconds), call(play), wait(float(duration))});
}

FiniteAction* CallbackFrame::getAction(const std::string&, float seconds, const QELKeyFrame*) const {
    const auto callBack = [watched = manager, name = callbackName](Node* node) {
        const Ref manager = watched.get(); // what is called may close the layout, or empty the tables
        if (!manager) return;
        if (const auto entry = manager->callbacks.find(name); entry != manager->callbacks.end()) {
            const AnimationCallback callback = entry->second;
            callback(node, name);
        }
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
    const auto* before = as<const ProgressFrame>(previous);
    return progressFromTo(seconds, before ? before->percent : 0, percent);
}

} // namespace qel
