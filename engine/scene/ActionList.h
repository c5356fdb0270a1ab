// The actions of one node. Lists that have something to do are stepped once a frame, in the order in which they got it;
// those of nodes that are off screen wait.
#pragma once

#include "engine/scene/Action.h"

#include <vector>

namespace engine {

class ActionList {
public:
    explicit ActionList(Node* node)
        : node_(node) {}
    // Lets go of all actions, done or not.
    ~ActionList();
    ActionList(const ActionList&) = delete;
    ActionList& operator=(const ActionList&) = delete;

    void run(Action* action);
    void stop(Action* action);
    void stopByTag(int tag);
    void stopAll();
    bool isAnyRunning() const;

    // The director calls this before anything else moves in a frame. Actions that are run from here on make their first
    // step in the next frame.
    static void beginFrame();
    static void stepAll(float seconds);
    // Holds every action that runs now; later ones go on.
    static void holdAll(bool held);

private:
    struct Entry {
        Ref<Action> action;
        unsigned frame; // in which it was run
        bool ended = false;
        bool held = false;
    };
    static void fetchAhead(const std::vector<ActionList*>& lists, std::size_t index);
    void step(float seconds);
    void end(std::size_t index);
    void dropEnded();

    Node* node_;
    std::vector<Entry> entries_;
    bool listed_ = false;
    bool stepping_ = false;
};

} // namespace engine
