/*
 * Puts nodes into a Chipmunk simulation: shapes are recipes that turn into solver shapes once a
 * body takes them, and bodies live in the solver's space only while their node is in a scene with
 * a world. Each step has three passes: bodies whose nodes were moved are placed anew, the space
 * advances in short steps, and the results are written back to the nodes. The settings are kept in
 * each body's State and handed to the solver again when mass, type or masks change. Joints are
 * taken out before their bodies leave and connected after they enter.
 */
#include "engine/draw/DrawNode.h"
#include "engine/physics/PhysicsState.h"
#include "engine/scene/Scene.h"

#include <algorithm>
#include <cmath>

namespace engine {

namespace {

constexpr double LongestStep = 1 / 60.0;
// A frame that would need more steps gets ten longer ones, so a stall costs a bounded amount of
// work: half a second becomes ten steps of 0.05.
constexpr int MostSteps = 10;

bool isPositive(double value) { return std::isfinite(value) && value > 0; }

// Of the node and all above it; the rotation of a body knows no parents.
float worldRotation(const Node* node) {
    // Starts at zero and stays there for a null node, which moveNode needs for a node without a
    // parent.
    float degrees = 0;
    for (; node; node = node->parent())
        degrees += node->rotation();
    return degrees;
}

// Goes through the solver's angle conversion, so an offset turns the same way as the angle given
// to cpBodySetAngle.
Vec2 turned(Vec2 way, float degrees) { return fromSolver(cpvrotate(toSolver(way), cpvforangle(toSolver(degrees)))); }

} // namespace

// --- Shapes

PhysicsShape::PhysicsShape(std::unique_ptr<Form> form, PhysicsMaterial material)
    : form_(std::move(form))
    , material_(material) {}

// Stands here because unique_ptr can delete a Form only where that type is complete.
PhysicsShape::~PhysicsShape() = default;

PhysicsShape* PhysicsShape::circle(float radius, PhysicsMaterial material, Vec2 offset) {
    auto form = std::make_unique<Form>();
    // The solver shape needs a body, which is known only in addShape. Until then the recipe holds
    // copies of the arguments.
    form->make = [=](cpBody* body) {
        return std::vector<cpShape*>{cpCircleShapeNew(body, atLeastZero(radius), toSolver(offset))};
    };
    form->area = cpAreaForCircle(0, radius);
    // The offset counts towards the moment: a disc away from the centre is harder to turn. With
    // mass 2, radius 10 and no offset it is 2 * 10 * 10 / 2 = 100.
    form->moment = [=](double mass) { return cpMomentForCircle(mass, 0, radius, toSolver(offset)); };
    return make<PhysicsShape>(std::move(form), material);
}

PhysicsShape* PhysicsShape::box(Size size, PhysicsMaterial material, Vec2 offset) {
    const Vec2 half = Vec2(size) / 2;
    return polygon({{-half.x, -half.y}, {half.x, -half.y}, {half.x, half.y}, {-half.x, half.y}}, material, offset);
}

PhysicsShape* PhysicsShape::polygon(std::vector<Vec2> points, PhysicsMaterial material, Vec2 offset) {
    if (points.size() < 3) return nullptr;
    std::vector<cpVect> corners;
    for (const Vec2 point : points)
        corners.push_back(toSolver(point + offset));
    // Shrinks the corners in place to their convex hull, since the solver's polygons must be
    // convex. An L of six points keeps five, its inner corner is filled. The hull also settles the
    // winding, so the order of the caller's points does not decide the sign of the area.
    const int count = cpConvexHull(int(corners.size()), corners.data(), corners.data(), nullptr, 0);
    corners.resize(std::size_t(count));

    auto form = std::make_unique<Form>();
    form->area = cpAreaForPoly(count, corners.data(), 0);
    // The offset is already in the corners; passing it here instead of zero would count it twice.
    form->moment = [=](double mass) { return cpMomentForPoly(mass, count, corners.data(), cpvzero, 0); };
    // The raw constructor makes no hull of its own, so it depends on the one made above.
    form->make = [=](cpBody* body) { return std::vector<cpShape*>{cpPolyShapeNewRaw(body, count, corners.data(), 0)}; };
    return make<PhysicsShape>(std::move(form), material);
}

PhysicsShape* PhysicsShape::edge(std::vector<Vec2> points, bool closed, PhysicsMaterial material, float border) {
    if (points.size() < 2) return nullptr;
    // Repeating the first point adds the closing line: four points give four segments closed and
    // three open.
    if (closed) points.push_back(points.front());
    auto form = std::make_unique<Form>();
    form->make = [points = std::move(points), border](cpBody* body) {
        std::vector<cpShape*> lines;
        // One solver segment for each pair of neighbours. Its radius reaches to both sides of the
        // line, hence half the border.
        for (std::size_t i = 1; i < points.size(); ++i)
            lines.push_back(
                cpSegmentShapeNew(body, toSolver(points[i - 1]), toSolver(points[i]), atLeastZero(border) / 2));
        return lines;
    };
    return make<PhysicsShape>(std::move(form), material);
}

PhysicsShape* PhysicsShape::edgeSegment(Vec2 from, Vec2 to, PhysicsMaterial material, float border) {
    return edge({from, to}, false, material, border);
}
PhysicsShape* PhysicsShape::edgeBox(Size size, PhysicsMaterial material, float border) {
    const Vec2 half = Vec2(size) / 2;
    return edge({{-half.x, -half.y}, {half.x, -half.y}, {half.x, half.y}, {-half.x, half.y}}, true, material, border);
}
PhysicsShape* PhysicsShape::edgePolygon(std::vector<Vec2> points, PhysicsMaterial material, float border) {
    return edge(std::move(points), true, material, border);
}
PhysicsShape* PhysicsShape::edgeChain(std::vector<Vec2> points, PhysicsMaterial material, float border) {
    return edge(std::move(points), false, material, border);
}

// --- Bodies

PhysicsBody::PhysicsBody()
    : state_(std::make_unique<State>()) {
    state_->body = cpBodyNew(state_->mass, state_->moment);
    // The callbacks below capture nothing and find their State through this pointer. It stays
    // valid because the State is on the heap and the body is freed before it.
    cpBodySetUserData(state_->body, state_.get());
    cpBodySetVelocityUpdateFunc(state_->body, [](cpBody* body, cpVect gravity, cpFloat damping, cpFloat seconds) {
        auto* state = static_cast<State*>(cpBodyGetUserData(body));
        // Returning here keeps gravity from a resting body. No force is left over, as staysAtRest
        // holds only when the force is zero.
        if (state->staysAtRest()) return;
        cpBodyUpdateVelocity(body, gravity, damping, seconds);
        // The exponential makes damping independent of the step length: a damping of 0.5 leaves
        // about 61 percent after one second, however many steps that took. The limit comes last,
        // so it holds for the damped velocity.
        const cpVect velocity = cpvmult(cpBodyGetVelocity(body), std::exp(-state->linearDamping * seconds));
        cpBodySetVelocity(body, cpvclamp(velocity, state->velocityLimit));
        const double turn = cpBodyGetAngularVelocity(body) * std::exp(-state->angularDamping * seconds);
        cpBodySetAngularVelocity(body, cpfclamp(turn, -state->angularVelocityLimit, state->angularVelocityLimit));
    });
    // A spring that is too stiff for its bodies throws them further with every step.
    cpBodySetPositionUpdateFunc(state_->body, [](cpBody* body, cpFloat seconds) {
        // This must come before the position is updated: a position adds up over the steps, so a
        // NaN that got into it would never leave.
        const cpVect velocity = cpBodyGetVelocity(body);
        cpBodySetVelocity(body, {finite(velocity.x), finite(velocity.y)});
        cpBodySetAngularVelocity(body, finite(cpBodyGetAngularVelocity(body)));
        cpBodyUpdatePosition(body, seconds);
    });
}

PhysicsBody::~PhysicsBody() {
    // The order matters: the solver's objects must be out of the space before they are freed, and
    // the shapes go before the body they point to.
    leaveWorld();
    for (const Ref<PhysicsJoint>& joint : state_->joints)
        joint->forget(this);
    for (const Ref<PhysicsShape>& shape : state_->shapes) {
        // A shape can outlive its body through another reference. With its parts emptied and body_
        // cleared it can be added to another body, where its recipe runs again.
        for (cpShape* part : std::exchange(shape->form_->shapes, {}))
            cpShapeFree(part);
        shape->body_ = nullptr;
    }
    cpBodyFree(state_->body);
}

int PhysicsBody::tag() const { return state_->tag; }
void PhysicsBody::setTag(int tag) { state_->tag = tag; }
Node* PhysicsBody::node() const { return state_->node; }
const std::vector<Ref<PhysicsShape>>& PhysicsBody::shapes() const { return state_->shapes; }

void PhysicsBody::addShape(PhysicsShape* shape, bool addsMass) {
    // A shape belongs to one body at a time; a second addShape is ignored until that body is gone.
    if (!shape || shape->body_) return;
    shape->body_ = this;
    state_->shapes.push_back(shape);
    shape->form_->shapes = shape->form_->make(state_->body);
    for (cpShape* part : shape->form_->shapes) {
        cpShapeSetElasticity(part, atLeastZero(shape->material_.restitution));
        cpShapeSetFriction(part, atLeastZero(shape->material_.friction));
        // Outside a world the parts just wait; addToSpace adds them when the body enters.
        if (state_->world) cpSpaceAddShape(state_->world->state_->space, part);
    }
    // The new parts do not have the body's filter yet.
    state_->applyMasks();

    // Density times area: a 10 by 10 box of density 0.5 brings 50. As the first one it makes the
    // mass 50, not 51.
    const double mass = shape->material_.density * shape->form_->area;
    if (!addsMass || !isPositive(mass)) return;
    // What a body begins with gives way to the first of its own.
    if (!std::exchange(state_->massIsOwn, true)) state_->mass = 0;
    // Tracked apart from the mass because setMoment can have set it: after setMoment(500) a shape
    // of moment 100 makes 600, without it the 200 from the beginning gives way and 100 remains.
    if (!std::exchange(state_->momentIsOwn, true)) state_->moment = 0;
    state_->mass += mass;
    state_->moment += shape->form_->moment(mass);
    state_->applyMass();
}

void PhysicsBody::State::applyMass() {
    // For a static body the values only wait in the State; setDynamic calls this again when it
    // becomes dynamic.
    if (!dynamic) return;
    cpBodySetMass(body, std::clamp(mass, 1 / Largest, Largest));
    // With an infinite moment no torque can turn the body. The stored moment is kept, so enabling
    // rotation brings it back.
    cpBodySetMoment(body, rotates ? std::clamp(moment, 1 / Largest, Largest * Largest) : INFINITY);
    for (const Ref<PhysicsJoint>& joint : joints)
        if (world) joint->state_->passToSolver(world->state_->space);
}

// A body rests, in midair too, until something pushes it. The solver's own sleep would do, but it cannot be told to a
// body that touches another.
bool PhysicsBody::State::staysAtRest() {
    constexpr double Push = 0.1; // units or radians a second: less is rounding
    // Runs before gravity is added, which would otherwise wake the body at once: 98 over a
    // sixtieth of a second is a velocity of 1.6. What counts is what contacts, joints or callers
    // have left. Once false, resting becomes true again only through setResting.
    resting = resting && cpvlength(cpBodyGetVelocity(body)) < Push && std::abs(cpBodyGetAngularVelocity(body)) < Push &&
              cpveql(cpBodyGetForce(body), cpvzero);
    // Drops the remainder below the threshold, so that small pushes do not add up to a slow drift.
    if (resting) stop();
    return resting;
}

void PhysicsBody::State::stop() {
    cpBodySetVelocity(body, cpvzero);
    cpBodySetAngularVelocity(body, 0);
}

void PhysicsBody::State::applyMasks() {
    // The solver keeps filters on shapes, not on bodies, so a change has to reach each part.
    const cpShapeFilter filter = cpShapeFilterNew(cpGroup(group), cpBitmask(categoryMask), cpBitmask(collisionMask));
    for (const Ref<PhysicsShape>& shape : shapes)
        for (cpShape* part : shape->form_->shapes)
            cpShapeSetFilter(part, filter);
}

bool PhysicsBody::isDynamic() const { return state_->dynamic; }
void PhysicsBody::setDynamic(bool dynamic) {
    if (dynamic == state_->dynamic) return;
    state_->dynamic = dynamic;
    for (const Ref<PhysicsJoint>& joint : state_->joints)
        joint->disconnect();
    // Changing the type resets the solver's mass and moment, so applyMass must follow, and the
    // joints are connected only after that.
    cpBodySetType(state_->body, dynamic ? CP_BODY_TYPE_DYNAMIC : CP_BODY_TYPE_STATIC);
    state_->applyMass();
    for (const Ref<PhysicsJoint>& joint : state_->joints)
        joint->connect();
}

void PhysicsBody::setRotationEnabled(bool enabled) {
    state_->rotates = enabled;
    state_->applyMass();
    // An infinite moment alone would let a turn already begun go on.
    if (!enabled) setAngularVelocity(0);
}

void PhysicsBody::setResting(bool resting) {
    state_->resting = resting;
    if (resting) state_->stop();
}

bool PhysicsBody::isResting() const { return state_->resting; }
void PhysicsBody::setLinearDamping(float damping) { state_->linearDamping = atLeastZero(damping); }
void PhysicsBody::setAngularDamping(float damping) { state_->angularDamping = atLeastZero(damping); }

// The stored mass, for a static body too, though the solver treats that one as infinitely heavy.
float PhysicsBody::mass() const { return float(state_->mass); }

float PhysicsBody::moment() const { return float(state_->moment); }
void PhysicsBody::setMoment(float moment) {
    if (!isPositive(moment)) return;
    state_->momentIsOwn = true;
    state_->moment = moment;
    state_->applyMass();
}

void PhysicsBody::setPositionOffset(Vec2 offset) {
    state_->positionOffset = offset;
    // Forced, because the node itself has not moved and followNode would return early. Outside a
    // world enterWorld does it later.
    if (state_->world) state_->followNode(true);
}
Vec2 PhysicsBody::positionOffset() const { return state_->positionOffset; }
void PhysicsBody::setRotationOffset(float degrees) {
    state_->rotationOffset = degrees;
    if (state_->world) state_->followNode(true);
}

void PhysicsBody::setGroup(int group) {
    state_->group = group;
    state_->applyMasks();
}
void PhysicsBody::setCategoryMask(int mask) {
    state_->categoryMask = mask;
    state_->applyMasks();
}
void PhysicsBody::setCollisionMask(int mask) {
    state_->collisionMask = mask;
    state_->applyMasks();
}
void PhysicsBody::setContactTestMask(int mask) { state_->contactTestMask = mask; }
int PhysicsBody::categoryMask() const { return state_->categoryMask; }

void PhysicsBody::setVelocityLimit(float limit) { state_->velocityLimit = atLeastZero(limit); }
// Converting may change the sign, and the clamp in the velocity callback needs a limit that is not
// negative.
void PhysicsBody::setAngularVelocityLimit(float limit) { state_->angularVelocityLimit = std::abs(toSolver(limit)); }
void PhysicsBody::setAngularVelocity(float velocity) {
    if (state_->dynamic) cpBodySetAngularVelocity(state_->body, toSolver(velocity));
}
Vec2 PhysicsBody::velocity() const { return fromSolver(cpBodyGetVelocity(state_->body)); }
void PhysicsBody::setVelocity(Vec2 velocity) {
    if (state_->dynamic) cpBodySetVelocity(state_->body, toSolver(velocity));
}
void PhysicsBody::applyForce(Vec2 force) {
    // Adds to what is already gathered, so several calls count together. The solver clears the sum
    // when it updates the velocity.
    if (state_->dynamic) cpBodySetForce(state_->body, cpvadd(cpBodyGetForce(state_->body), toSolver(force)));
}

// --- Bodies and their nodes

void PhysicsBody::setNode(Node* node) {
    // Must come before the node changes; the new node's world is joined only by enterWorld.
    leaveWorld();
    state_->node = node;
}

void PhysicsBody::enterWorld() {
    // The node must be set by now. Without a scene or a world, or when already in one, nothing
    // happens.
    const Scene* scene = state_->node->scene();
    PhysicsWorld* world = scene ? scene->physicsWorld() : nullptr;
    if (!world || state_->world) return;
    state_->world = world;
    world->state_->bodies.push_back(this);
    state_->addToSpace(world->state_->space);
    // Places the body before its joints connect, so that an anchor given as a point of the scene
    // meets it in the right place.
    state_->followNode(true);
    for (const Ref<PhysicsJoint>& joint : state_->joints)
        joint->connect();
}

void PhysicsBody::leaveWorld() {
    if (!state_->world) return;
    // Joints refer to the body in the space, so they go first. A second call finds no world and
    // does nothing.
    for (const Ref<PhysicsJoint>& joint : state_->joints)
        joint->disconnect();
    state_->removeFromSpace(state_->world->state_->space);
    std::erase(state_->world->state_->bodies, this);
    state_->world = nullptr;
}

void PhysicsBody::State::addToSpace(cpSpace* space) {
    cpSpaceAddBody(space, body);
    for (const Ref<PhysicsShape>& shape : shapes)
        for (cpShape* part : shape->form_->shapes)
            cpSpaceAddShape(space, part);
}

void PhysicsBody::State::removeFromSpace(cpSpace* space) {
    for (const Ref<PhysicsShape>& shape : shapes)
        for (cpShape* part : shape->form_->shapes)
            cpSpaceRemoveShape(space, part);
    cpSpaceRemoveBody(space, body);
}

// Puts the body where its node stands, when somebody else has moved the node.
void PhysicsBody::State::followNode(bool always) {
    // Compared in world coordinates, so a moved or turned parent counts as well as the node
    // itself.
    const Vec2 position = node->parent() ? node->parent()->toWorldSpace(node->position()) : node->position();
    const float rotation = worldRotation(node);
    if (!always && position == nodePosition && rotation == nodeRotation) return;
    nodePosition = position;
    nodeRotation = rotation;
    // The offset turns with the node, while rotationOffset changes only the body's angle and not
    // where its centre lies.
    cpBodySetPosition(body, toSolver(position + turned(positionOffset, rotation)));
    cpBodySetAngle(body, toSolver(rotation + rotationOffset));
    // The solver does not refresh the bounds of static shapes by itself; without this they would
    // still collide at the old place.
    if (cpBodyGetSpace(body)) cpSpaceReindexShapesForBody(cpBodyGetSpace(body), body);
}

void PhysicsBody::State::moveNode() {
    if (!dynamic) return;
    // Undoes followNode, rotation first because the offset is turned by it. A body at 50 degrees
    // with a rotation offset of 20 means 30 in the world; under a parent at 10 the node gets 20.
    const float rotation = fromSolver(cpBodyGetAngle(body)) - rotationOffset;
    const Vec2 position = fromSolver(cpBodyGetPosition(body)) - turned(positionOffset, rotation);
    const Node* parent = node->parent();
    node->setPosition(parent ? parent->toNodeSpace(position) : position);
    node->setRotation(rotation - worldRotation(parent));
    // Read back from the node instead of kept from above: the way through the parent rounds, and
    // followNode compares exactly. Otherwise it would take the node for moved and put the body
    // back each frame.
    nodePosition = parent ? parent->toWorldSpace(node->position()) : node->position();
    nodeRotation = worldRotation(node);
}

// --- The world

PhysicsWorld::PhysicsWorld()
    : state_(std::make_unique<State>()) {
    state_->space = cpSpaceNew();
    setGravity({0, -98});
}

PhysicsWorld::~PhysicsWorld() {
    // leaveWorld takes the body out of this list, so the loop ends, and it clears the body's
    // pointer to this world. Freeing the space does not free what is in it, so the bodies stay
    // usable.
    while (!state_->bodies.empty())
        state_->bodies.back()->leaveWorld();
    cpSpaceFree(state_->space);
}

void PhysicsWorld::setGravity(Vec2 gravity) { cpSpaceSetGravity(state_->space, toSolver(gravity)); }
void PhysicsWorld::setDebugDrawing(Draws draws) { state_->draws = draws; }
PhysicsWorld::Draws PhysicsWorld::debugDrawing() const { return state_->draws; }

void PhysicsWorld::step(float seconds) {
    if (seconds <= 0 || state_->bodies.empty()) return;
    // All nodes are read before the first step and written after the last, so the short steps in
    // between never touch them.
    for (PhysicsBody* body : state_->bodies)
        body->state_->followNode(false);
    // The 0.01 absorbs rounding: a frame a hair over a sixtieth would otherwise take two steps. A
    // frame of 0.02 seconds gives 1.2 - 0.01, rounded up to two steps of 0.01.
    const int steps = std::clamp(int(std::ceil(seconds / LongestStep - 0.01)), 1, MostSteps);
    for (int i = 0; i < steps; ++i)
        cpSpaceStep(state_->space, seconds / steps);
    for (PhysicsBody* body : state_->bodies)
        body->state_->moveNode();
}

void PhysicsWorld::drawDebug(DrawNode* into) {
    const auto color = [](cpSpaceDebugColor color) { return ColorF(color.r, color.g, color.b, color.a); };
    // The solver takes plain function pointers, so the callbacks may capture nothing; statics can
    // be used without a capture. The node to draw into reaches them through options.data.
    static const auto toColor = color;
    const auto node = [](cpDataPointer data) { return static_cast<DrawNode*>(data); };
    static const auto toNode = node;

    cpSpaceDebugDrawOptions options{};
    options.data = into;
    options.flags = cpSpaceDebugDrawFlags(state_->draws); // both count shapes, joints and contacts as 1, 2 and 4
    options.shapeOutlineColor = {1, 1, 1, 1};
    options.constraintColor = {0.2f, 1, 0.3f, 1};
    options.collisionPointColor = {1, 0.2f, 0.2f, 1};
    options.colorForShape = [](cpShape*, cpDataPointer) { return cpSpaceDebugColor{0.3f, 0.6f, 1, 0.4f}; };
    options.drawCircle = [](cpVect position, cpFloat angle, cpFloat radius, cpSpaceDebugColor, cpSpaceDebugColor fill,
                            cpDataPointer data) {
        toNode(data)->drawCircle(fromSolver(position), float(radius), float(angle), 24, true, 1, 1, toColor(fill));
    };
    options.drawSegment = [](cpVect a, cpVect b, cpSpaceDebugColor color, cpDataPointer data) {
        toNode(data)->drawLine(fromSolver(a), fromSolver(b), toColor(color));
    };
    options.drawFatSegment = [](cpVect a, cpVect b, cpFloat radius, cpSpaceDebugColor, cpSpaceDebugColor fill,
                                cpDataPointer data) {
        // A border of 0 gives a radius of 0, which would leave no width to see.
        toNode(data)->drawSegment(fromSolver(a), fromSolver(b), std::max(float(radius), 0.5f), toColor(fill));
    };
    options.drawPolygon = [](int count, const cpVect* corners, cpFloat, cpSpaceDebugColor outline,
                             cpSpaceDebugColor fill, cpDataPointer data) {
        std::vector<Vec2> points;
        for (int i = 0; i < count; ++i)
            points.push_back(fromSolver(corners[i]));
        toNode(data)->drawPolygon(points, toColor(fill), 1, toColor(outline));
    };
    options.drawDot = [](cpFloat size, cpVect position, cpSpaceDebugColor color, cpDataPointer data) {
        toNode(data)->drawDot(fromSolver(position), float(size) / 2, toColor(color));
    };
    cpSpaceDebugDraw(state_->space, &options);
}

} // namespace engine
