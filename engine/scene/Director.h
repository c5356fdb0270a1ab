// Runs the frames and the stack of scenes.
//
// A frame is: input, timers and actions, posted tasks, a pending switch of scenes, drawing, the release pool. A switch
// asked for inside a frame takes effect at that one moment; the old scene leaves before the new one enters. Popping the
// last scene does nothing but a log line.
//
// The main loop calls step() with the seconds that have passed, though with a tenth at most. A test calls it with
// seconds of its own choosing.
#pragma once

#include "engine/core/Object.h"

#include <functional>
#include <memory>
#include <vector>

namespace engine {

class Node;
class Renderer;
class Scene;

class Director {
public:
    // The scene that is shown, or the incoming one during a transition. Null before the first frame that shows one.
    Scene* runningScene() const;
    // The first scene; while another is running it is replaced.
    void runScene(Scene* scene);
    void replaceScene(Scene* scene);
    // The running scene stays on the stack beneath `scene` and enters again when it comes back.
    void pushScene(Scene* scene);
    void popScene();
    void popToRootScene();
    std::size_t sceneCount() const;
    bool isInTransition() const;

    // Stops timers, actions and drawing's clock; posted tasks wait as well. The phone's background does this.
    void pause();
    // `secondsAway` have passed for everybody else meanwhile.
    void resume(double secondsAway = 0);
    // Holds the timers and actions that there are now. What comes later runs, so that a screen over them works.
    void pauseTargets();
    void resumeTargets();
    // Asks the main loop to end after this frame.
    void end();
    bool isEnded() const;

    // One frame. Draws when a renderer is there (see Canvas.h).
    // Frames that nobody looks at need no drawing: a walk through the screens passes its waiting so.
    void step(float seconds, bool draws = true);
    // Seconds that the frames have taken so far.
    double time() const;
    // The same with the seconds away and those skipped: what somebody else counts as well, such as the time for a card
    // or a recording, ends by this one.
    double clock() const;
    // So many more seconds have passed than the last frame was told: clock() counts them, nothing that moves does.
    void skip(double seconds);
    float frameInterval() const;
    void setFrameInterval(float seconds);

    // Ends all scenes at once and takes back end() and pause(): for the end of a test or of the program.
    void reset();

private:
    friend Director& director();
    Director();
    ~Director();
    struct State;
    std::unique_ptr<State> state_;
};

Director& director();

} // namespace engine
