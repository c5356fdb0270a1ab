/*
 * Gives scenes and layers the size of the window and, for a scene with physics, adds a node that
 * draws the world's debug shapes.
 */
#include "engine/scene/Scene.h"

#include "engine/draw/DrawNode.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Screen.h"

namespace engine {

namespace {

// Shows the bodies and joints of a scene while that is wanted.
class PhysicsPicture : public DrawNode {
public:
    explicit PhysicsPicture(std::shared_ptr<PhysicsWorld> world)
        : DrawNode(1)
        , world_(std::move(world)) {}
    void draw(Renderer& renderer) override {
        if (world_->debugDrawing() == PhysicsWorld::None) return;
        // The shapes are collected anew for each drawing; without this those of earlier frames
        // would pile up.
        clear();
        world_->drawDebug(this);
        DrawNode::draw(renderer);
    }

private:
    // Shared with the scene, so the world lives until both have let it go, in whichever order.
    std::shared_ptr<PhysicsWorld> world_;
};

} // namespace

// Read once: a later change of the window size is not followed here.
Scene::Scene() { setContentSize(screen().windowSize()); }
Scene::~Scene() = default;

Scene* Scene::createWithPhysics() {
    Scene* scene = create();
    scene->physicsWorld_ = std::make_shared<PhysicsWorld>();
    scene->addPart(make<PhysicsPicture>(scene->physicsWorld_), std::numeric_limits<int>::max());
    return scene;
}

Layer::Layer() { setContentSize(screen().windowSize()); }

void Layer::setTouchEnabled(bool enabled) { touchEnabled_ = enabled; }
void Layer::setKeyboardEnabled(bool enabled) { keyboardEnabled_ = enabled; }

} // namespace engine
