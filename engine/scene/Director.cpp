/*
 * Advances the program a frame at a time and changes scenes at one fixed point in it. step()
 * passes time unless paused, then switches, draws and drains the release pool. Push, pop and
 * replace alter the stack at once, whereas the running scene follows in switchScene(), so the two
 * may differ in between. A scene is cleaned up when it is neither on the stack nor running, by
 * whichever of these steps takes it out last.
 */
#include "engine/scene/Director.h"

#include "engine/core/Log.h"
#include "engine/core/Loop.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/SpriteFrame.h"
#include "engine/draw/TransitionView.h"
#include "engine/physics/Physics.h"
#include "engine/scene/ActionList.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Scheduler.h"
#include "engine/scene/Transition.h"

#include <algorithm>
#include <optional>

namespace engine {

struct Director::State {
    // How the next switch is to look.
    struct Effect {
        TransitionKind kind;
        float seconds;
    };
    struct Transition {
        float seconds;
        float elapsed = 0;
        std::unique_ptr<TransitionView> view; // null without a canvas: the time passes all the same
    };

    std::vector<Ref<Scene>> stack; // changes at once; what is on top is shown after the next switch
    Ref<Scene> running;
    std::optional<Effect> effect;
    std::optional<Transition> transition;
    bool paused = false;
    bool ended = false;
    double time = 0;
    double away = 0;
    float frameInterval = 1 / 60.f;

    // Puts the scene itself on the stack, and remembers the effect that it came in.
    void push(Scene* scene) {
        // An earlier request in the same frame may have left its effect; the latest push decides
        // alone.
        effect.reset();
        // A wrapper never gets on the stack. With one inside another, the innermost sets kind and
        // seconds.
        while (const auto* wrapped = as<TransitionScene>(scene)) {
            effect = Effect{wrapped->kind(), wrapped->seconds()};
            scene = wrapped->incoming();
        }
        if (scene) stack.push_back(scene);
    }

    void pop() {
        const Ref<Scene> scene = std::move(stack.back());
        stack.pop_back();
        if (!isOnStack(scene) && scene != running) scene->cleanUp(); // the running one leaves with the switch
    }

    bool isOnStack(const Scene* scene) const { return std::find(stack.begin(), stack.end(), scene) != stack.end(); }

    void switchScene() {
        if (stack.empty() || stack.back() == running) return;
        // Keeps the old scene alive through onExit() and cleanUp(), since `running` lets go of it
        // in the next line.
        const Ref<Scene> outgoing = running;
        // Changed before onExit(), so a scene that asks while it leaves is told of the incoming
        // one.
        running = stack.back();
        transition.reset();
        if (effect && effect->seconds > 0) {
            transition = Transition{effect->seconds};
            // Made before onExit(), while the outgoing scene has not left yet. For the first scene
            // there is no outgoing one.
            if (canvas().isOpen()) transition->view = std::make_unique<TransitionView>(effect->kind, outgoing);
        }
        effect.reset();

        if (outgoing) {
            forgetScenesBefore();
            outgoing->onExit();
            // A scene with another pushed over it exits without clean-up, since it may enter
            // again.
            if (!isOnStack(outgoing)) outgoing->cleanUp();
        }
        running->onEnter();
    }

    void passTime(float seconds) {
        // First, so that timers and actions of this frame read the new time().
        time += seconds;
        ActionList::beginFrame();
        scheduler().update(seconds);
        ActionList::stepAll(seconds);
        if (running && running->physicsWorld()) running->physicsWorld()->step(seconds);
        // Switching follows this in a frame, so a transition is first drawn at 0. One of 0.5
        // seconds with steps of 0.25 is drawn at 0.5 next, and the step after that removes it.
        if (transition && (transition->elapsed += seconds) >= transition->seconds) transition.reset();
        runPosted();
    }

    void draw() {
        canvas().beginFrame();
        if (running) {
            Renderer& renderer = canvas().renderer();
            if (transition && transition->view)
                transition->view->draw(renderer, *running, transition->elapsed / transition->seconds);
            else
                running->visit(renderer);
        }
        canvas().endFrame();
    }
};

Director::Director()
    : state_(std::make_unique<State>()) {}
Director::~Director() = default;

Scene* Director::runningScene() const { return state_->running; }

void Director::runScene(Scene* scene) { replaceScene(scene); }

void Director::replaceScene(Scene* scene) {
    if (!scene) return;
    // Clean-up waits until the new scene is in: replacing a scene by itself finds it on the stack
    // again and spares it. A running one is left to switchScene().
    const Ref<Scene> replaced = state_->stack.empty() ? nullptr : state_->stack.back();
    if (replaced) state_->stack.pop_back();
    state_->push(scene);
    if (replaced && replaced != state_->running && !state_->isOnStack(replaced)) replaced->cleanUp();
}

void Director::pushScene(Scene* scene) {
    if (scene) state_->push(scene);
}

void Director::popScene() {
    if (state_->stack.size() < 2) {
        log("The last scene stays");
        return;
    }
    // The scene beneath comes back without the effect of a push not yet shown.
    state_->effect.reset();
    state_->pop();
}

void Director::popToRootScene() {
    while (state_->stack.size() > 1)
        popScene();
}

std::size_t Director::sceneCount() const { return state_->stack.size(); }
bool Director::isInTransition() const { return state_->transition.has_value(); }

void Director::pause() { state_->paused = true; }

void Director::resume(double secondsAway) {
    state_->paused = false;
    state_->away += secondsAway;
}

void Director::pauseTargets() {
    scheduler().holdAll(true);
    ActionList::holdAll(true);
}

void Director::resumeTargets() {
    scheduler().holdAll(false);
    ActionList::holdAll(false);
}

void Director::end() { state_->ended = true; }
bool Director::isEnded() const { return state_->ended; }

void Director::step(float seconds, bool draws) {
    if (!state_->paused) state_->passTime(seconds);
    state_->switchScene();
    if (draws && canvas().isOpen()) state_->draw();
    ReleasePool::drain();
}

double Director::time() const { return state_->time; }
double Director::clock() const { return state_->time + state_->away; }
void Director::skip(double seconds) {
    if (!state_->paused) state_->away += seconds; // else whoever resumes tells them all
}
float Director::frameInterval() const { return state_->frameInterval; }
void Director::setFrameInterval(float seconds) { state_->frameInterval = seconds; }

void Director::reset() {
    state_->transition.reset();
    state_->effect.reset();
    // The running scene is still that while it leaves: its nodes may ask for it.
    if (state_->running) {
        state_->running->onExit();
        state_->running->cleanUp();
    }
    for (const Ref<Scene>& scene : std::exchange(state_->stack, {}))
        if (scene != state_->running) scene->cleanUp();
    state_->running = nullptr;
    resumeTargets();
    state_->paused = false;
    state_->ended = false;
}

Director& director() {
    static Director& instance = *new Director;
    return instance;
}

} // namespace engine
