// The root of what is on screen. Scenes, layers and menus are as large as the window.
#pragma once

#include "engine/scene/Node.h"

namespace engine {

class PhysicsWorld;

class Scene : public Node {
public:
    static Scene* create() { return make<Scene>(); }
    static Scene* createWithPhysics();
    Scene();
    ~Scene() override;

    // Null for a scene without physics.
    PhysicsWorld* physicsWorld() const { return physicsWorld_.get(); }

private:
    std::shared_ptr<PhysicsWorld> physicsWorld_;
};

// A node as large as the window. Its switches for input only keep what a layout says; who wants to hear something adds
// a listener.
class Layer : public Node {
public:
    static Layer* create() { return make<Layer>(); }
    Layer();

    void setTouchEnabled(bool enabled);
    void setKeyboardEnabled(bool enabled);
    // This machine has no accelerometer: the switch is kept and reports nothing.
    void setAccelerometerEnabled(bool enabled) { accelerometerEnabled_ = enabled; }
    bool isTouchEnabled() const { return touchEnabled_; }
    bool isAccelerometerEnabled() const { return accelerometerEnabled_; }

private:
    bool touchEnabled_ = false;
    bool keyboardEnabled_ = false;
    bool accelerometerEnabled_ = false;
};

} // namespace engine
