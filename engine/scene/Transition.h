// A scene on its way in. Handing one to the director's run, replace or push shows `incoming` by the given effect: the
// old scene is drawn once into a texture and leaves, and that texture is composed with the live new scene. The running
// scene is the incoming one from the start.
#pragma once

#include "engine/scene/Scene.h"

namespace engine {

enum class TransitionKind {
    SlideInRight,
    SlideInLeft,
    SlideInBottom,
    SlideInTop,
    RotoZoom,
    JumpZoom,
    MoveInLeft,
    MoveInRight,
    MoveInTop,
    MoveInBottom,
    ShrinkGrow,
    FlipX,
    FlipY,
    FlipAngular,
    ZoomFlipX,
    ZoomFlipY,
    Fade,
    CrossFade,
    TurnOffTiles,
    SplitColumns,
    SplitRows,
    FadeTopRight,
    FadeBottomLeft,
    FadeUp,
    FadeDown,
    PageTurn,
    Progress,
    ProgressRadialCounterClockwise,
    ProgressRadialClockwise,
    ProgressHorizontal,
    ProgressVertical,
    ProgressInOut,
    ProgressOutIn,
};

class TransitionScene : public Scene {
public:
    static TransitionScene* create(TransitionKind kind, float seconds, Scene* incoming) {
        return make<TransitionScene>(kind, seconds, incoming);
    }
    TransitionScene(TransitionKind kind, float seconds, Scene* incoming)
        : kind_(kind)
        , seconds_(seconds)
        , incoming_(incoming) {}

    TransitionKind kind() const { return kind_; }
    float seconds() const { return seconds_; }
    Scene* incoming() const { return incoming_; }

private:
    TransitionKind kind_;
    float seconds_;
    Ref<Scene> incoming_;
};

} // namespace engine
