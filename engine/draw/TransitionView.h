// The picture of a change of scenes: the old scene as a texture, composed with the live new one.
//
// The director makes one while the old scene is still whole, then lets that scene leave, and draws the view in every
// frame of the transition in place of the new scene alone.
#pragma once

#include "engine/draw/Renderer.h"
#include "engine/scene/Transition.h"

#include <memory>

namespace engine {

class TransitionView {
public:
    // Draws `outgoing` into a texture at once, and keeps no hold on the scene. Null when nothing was shown before: the
    // new scene then comes out of black.
    TransitionView(TransitionKind kind, Scene* outgoing);
    ~TransitionView();

    // Draws one frame between Canvas::beginFrame and endFrame. `progress` runs from 0 to 1.
    void draw(Renderer& renderer, Scene& incoming, float progress);

private:
    struct State;
    std::unique_ptr<State> state_;
};

} // namespace engine
