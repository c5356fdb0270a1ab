// The keyframes of an animation: each says what its node is to look like at one moment of its channel's timeline.
#pragma once

#include "engine/core/Color.h"
#include "engine/core/Geometry.h"
#include "engine/core/Object.h"
#include "framework/animation/QELAnimationManager.h"

#include <array>
#include <string>
#include <string_view>

namespace qel {

// The code of an easing name such as "SINE_EASEIN"; 0, linear, for a name that is none.
int geteasingType(std::string_view name);

class QELKeyFrame : public engine::Object {
public:
    // What brings the node to this keyframe within `seconds`, after the keyframe before it, if there is one. Null for a
    // keyframe that is no action of its own.
    virtual engine::FiniteAction* getAction(const std::string& channelType, float seconds,
                                            const QELKeyFrame* previous = nullptr) const;
    // Bends the time of `action` by this keyframe's easing.
    engine::FiniteAction* getEasingAction(engine::FiniteAction* action) const;

    int frameIndex = 0;                                // on the channel's timeline; below 0: the next one
    int easingType = 0;                                // see geteasingType()
    std::array<float, 4> easingParameters{0, 0, 1, 1}; // the control values of easing -1, a curve of its own
};

struct ActionMoveFrame : QELKeyFrame {
    engine::FiniteAction* getAction(const std::string&, float, const QELKeyFrame*) const override;
    engine::Vec2 position;
};

struct ActionScaleFrame : QELKeyFrame {
    engine::FiniteAction* getAction(const std::string&, float, const QELKeyFrame*) const override;
    float scaleX = 1;
    float scaleY = 1;
};

struct ActionRotationFrame : QELKeyFrame {
    engine::FiniteAction* getAction(const std::string&, float, const QELKeyFrame*) const override;
    float rotation = 0; // degrees
};

struct ActionFadeFrame : QELKeyFrame {
    engine::FiniteAction* getAction(const std::string&, float, const QELKeyFrame*) const override;
    int opacity = 255;
};

struct ActionTintFrame : QELKeyFrame {
    engine::FiniteAction* getAction(const std::string&, float, const QELKeyFrame*) const override;
    engine::Color3 color;
};

// A picture of a "Sprite" channel, which shows its frames one after the other.
struct SpriteNodeFrame : QELKeyFrame {
    engine::FiniteAction* getAction(const std::string&, float, const QELKeyFrame*) const override { return nullptr; }
    std::string texture;
};

struct EffectFrame : QELKeyFrame {
    engine::FiniteAction* getAction(const std::string&, float, const QELKeyFrame*) const override;
    std::string file;
};

struct MusicFrame : QELKeyFrame {
    engine::FiniteAction* getAction(const std::string&, float, const QELKeyFrame*) const override;
    std::string file;
    int duration = 0; // seconds that the channel waits after the music has started
};

// Calls what the manager has stored under a name: its callback, then its action.
struct CallbackFrame : QELKeyFrame {
    engine::FiniteAction* getAction(const std::string&, float, const QELKeyFrame*) const override;
    engine::Weak<QELAnimationManager> manager;
    std::string callbackName;
};

struct VisibleFrame : QELKeyFrame {
    engine::FiniteAction* getAction(const std::string&, float, const QELKeyFrame*) const override;
    bool visible = false;
};

struct FlipFrame : QELKeyFrame {
    engine::FiniteAction* getAction(const std::string&, float, const QELKeyFrame*) const override;
    bool flipX = false;
    bool flipY = false;
};

struct ZOrderFrame : QELKeyFrame {
    engine::FiniteAction* getAction(const std::string&, float, const QELKeyFrame*) const override;
    int zOrder = 0;
};

struct ProgressFrame : QELKeyFrame {
    engine::FiniteAction* getAction(const std::string&, float, const QELKeyFrame*) const override;
    float percent = 0;
};

} // namespace qel
