/*
 * Keeps a tree of nodes in drawing order and takes each subtree through entering, leaving and
 * drawing. Children and parts sit in two lists sorted by z and arrival, which visit() relies on to
 * draw and isAbove() to compare. adopt() and letGo() do the linking and unlinking, while presence_
 * decides whether a newcomer enters at once or waits for its parent's onEnter(). Callbacks may
 * change the tree at almost any step, so the walks that run them work on copies and check
 * afterwards where a node stands. Setters only mark the transform dirty; it is computed when next
 * asked for.
 */
#include "engine/scene/Node.h"

#include "engine/core/Log.h"
#include "engine/physics/Physics.h"
#include "engine/scene/ActionList.h"
#include "engine/scene/Component.h"
#include "engine/scene/Input.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Scheduler.h"

#include <algorithm>
#include <cassert>
#include <numbers>

namespace engine {

namespace {

// Keys that no caller can mean.
constexpr std::string_view UpdateKey = "\1update";
constexpr std::string_view ComponentsKey = "\1components";

// Multiplies two shares of 255 and rounds to the nearest. 255 changes nothing, and 128 with 128
// gives (16384 + 127) / 255 = 64.
std::uint8_t multiply(std::uint8_t a, std::uint8_t b) { return std::uint8_t((a * b + 127) / 255); }

// A node counts as inside itself. The walk ends at `outer` or at null, and that pointer is the
// answer.
bool isInside(const Node* node, const Node* outer) {
    while (node && node != outer)
        node = node->parent();
    return node;
}

} // namespace

// Defined here because the unique_ptr member needs the complete ActionList, which the header only
// declares.
Node::Node() = default;

// Runs no exit step and no cleanUp(). It only cuts the plain pointers that others may still hold
// to this node.
Node::~Node() {
    // Children may be held by others and outlive their parent; so may components.
    for (const auto* list : {&children_, &parts_})
        for (const Ref<Node>& child : *list)
            child->parent_ = nullptr;
    // A component shared by several nodes may name another one as its owner by now, and that one
    // must stay.
    for (const Ref<Component>& component : components_)
        if (component->owner() == this) component->setOwner(nullptr);
    if (physicsBody_) physicsBody_->setNode(nullptr);
    actions_.reset();
    // Timer callbacks capture `this`, so none may be left once the node is gone.
    scheduler().unscheduleAll(this);
    input().removeListeners(this);
}

// --- Where it stands

void Node::setPosition(Vec2 position) {
    if (position == position_) return;
    position_ = position;
    // Only this node is marked. Nodes below keep their own matrices, which are relative to the
    // parent, and world transforms are multiplied afresh.
    transformDirty_ = true;
}

void Node::setScale(float x, float y) {
    if (x == scaleX_ && y == scaleY_) return;
    scaleX_ = x;
    scaleY_ = y;
    transformDirty_ = true;
}

// Content of 200 by 100 shown as 100 by 100 gives the scales 0.5 and 1. One side that is not
// positive, in either size, leaves both scales alone.
void Node::scaleToSize(Size shown) {
    const Size own = contentSize_;
    if (own.width > 0 && own.height > 0 && shown.width > 0 && shown.height > 0)
        setScale(shown.width / own.width, shown.height / own.height);
}

void Node::setRotation(float degrees) {
    if (degrees == rotation_) return;
    rotation_ = degrees;
    transformDirty_ = true;
}

void Node::setAnchorPoint(Vec2 anchor) {
    if (anchor == anchorPoint_) return;
    anchorPoint_ = anchor;
    transformDirty_ = true;
}

void Node::setContentSize(Size size) {
    if (size == contentSize_) return;
    contentSize_ = size;
    transformDirty_ = true;
    // Called last, so that an override already reads the new size. Setting an equal size does not
    // reach it.
    onSizeChanged();
}

void Node::setZOrder(int z) {
    if (z == zOrder_) return;
    if (!parent_) {
        zOrder_ = z;
        return;
    }
    auto& siblings = isPart_ ? parent_->parts_ : parent_->children_;
    const auto place = std::find(siblings.begin(), siblings.end(), this);
    // The node is taken out before its z changes, as insertSorted() searches a list that must be
    // in order. `self` holds it meanwhile. Its arrival number stays: number 5 that moves to a z
    // where 3 and 8 stand goes between them.
    Ref<Node> self = std::move(*place);
    siblings.erase(place);
    zOrder_ = z;
    parent_->insertSorted(siblings, std::move(self));
}

void Node::setVisible(bool visible) {
    // Only the change from hidden to shown counts as an appearance; showing a visible node again
    // keeps its number.
    if (visible && !visible_) appearance_ = ++lastAppearance_;
    visible_ = visible;
}

bool Node::isVisibleInTree() const {
    for (const Node* node = this; node; node = node->parent_)
        if (!node->visible_) return false;
    return true;
}

// Brings both nodes to the same depth, climbs in step to the common ancestor, and compares the two
// branches just beneath it. If one node is the ancestor of the other, its own branch stays null.
bool Node::isAbove(const Node* other) const {
    if (this == other) return false;
    const auto depthOf = [](const Node* node) {
        int depth = 0;
        for (; node; node = node->parent_)
            ++depth;
        return depth;
    };
    const Node *up = this, *otherUp = other;
    const Node *below = nullptr, *otherBelow = nullptr; // the way down from the common ancestor
    const auto step = [](const Node*& node, const Node*& last) {
        last = node;
        node = node->parent_;
    };
    const int depth = depthOf(this), otherDepth = depthOf(other);
    for (int i = otherDepth; i < depth; ++i)
        step(up, below);
    for (int i = depth; i < otherDepth; ++i)
        step(otherUp, otherBelow);
    while (up != otherUp) {
        step(up, below);
        step(otherUp, otherBelow);
    }
    // What visit() draws one after the other; null stands for the node itself.
    const auto layerOf = [](const Node* child) {
        // The numbers follow visit(): parts below, children below, the node, other children, other
        // parts. So a part with z 0 lies above a child with z 100, and a child with z -1 lies
        // beneath its parent.
        if (!child) return 2;
        if (child->isPart_) return child->zOrder_ < 0 ? 0 : 4;
        return child->zOrder_ < 0 ? 1 : 3;
    };
    const int layer = layerOf(below), otherLayer = layerOf(otherBelow);
    if (layer != otherLayer) return layer > otherLayer;
    // Neither is null here: two nulls would mean the same node, which was answered at the start.
    // Equal layers also mean the same list, so its sort order decides.
    if (below->zOrder_ != otherBelow->zOrder_) return below->zOrder_ > otherBelow->zOrder_;
    return below->arrival_ > otherBelow->arrival_;
}

// --- The tree

Scene* Node::scene() const {
    const Node* top = this;
    while (top->parent_)
        top = top->parent_;
    return as<Scene>(const_cast<Node*>(top));
}

void Node::addChild(Node* child) {
    // The check comes first because the child's own z is read. The call goes through the virtual
    // overload, so an override of that one catches this form too.
    if (child) addChild(child, child->zOrder_);
}

void Node::addChild(Node* child, int z) { adopt(children_, child, z, false); }

void Node::addChild(Node* child, int z, int tag) {
    // Set before the child is added, so that onChildAdded() and the entering steps can already
    // look at it.
    if (child) child->tag_ = tag;
    addChild(child, z);
}

void Node::addChild(Node* child, int z, std::string name) {
    if (child) child->name_ = std::move(name);
    addChild(child, z);
}

void Node::addPart(Node* part, int z) { adopt(parts_, part, z, true); }

// Shared by children and parts. All fields are set before insertSorted(), which reads z and
// arrival, and the child is linked before any callback runs.
void Node::adopt(std::vector<Ref<Node>>& list, Node* child, int z, bool asPart) {
    if (!child) return;
    // A child without a parent may still be the top of this very tree; adding it here would close
    // a circle that no walk upwards could leave.
    if (child->parent_ || isInside(this, child)) {
        log("Node '%s' has its place already and is not added to '%s'", child->name_.c_str(), name_.c_str());
        return;
    }
    // One count for all parents. A child that is removed and added again gets a new number and so
    // goes on top of its equals.
    static unsigned arrivals = 0;
    child->arrival_ = ++arrivals;
    child->zOrder_ = z;
    child->isPart_ = asPart;
    child->parent_ = this;
    insertSorted(list, child);
    if (!asPart) onChildAdded(child);
    // While this node's components are still entering, the child waits: onEnter() reaches it
    // afterwards through enterAll().
    if (presence_ == Presence::OnScreen) child->enter();
}

// The list must be sorted already. With z values 0, 0, 5, a newcomer with z 2 goes before the 5. A
// node moved from another parent keeps its arrival number and may land beneath its equals.
void Node::insertSorted(std::vector<Ref<Node>>& list, Ref<Node> child) {
    const auto isBelow = [](const Ref<Node>& a, const Ref<Node>& b) {
        return a->zOrder_ != b->zOrder_ ? a->zOrder_ < b->zOrder_ : a->arrival_ < b->arrival_;
    };
    // Most children come on top.
    if (list.empty() || isBelow(list.back(), child))
        list.push_back(std::move(child));
    else
        list.insert(std::upper_bound(list.begin(), list.end(), child, isBelow), child);
}

void Node::removeChild(Node* child, bool cleanUp) {
    if (child && child->parent_ == this && !child->isPart_) letGo(children_, child, cleanUp);
}

void Node::removePart(Node* part) {
    if (part && part->parent_ == this && part->isPart_) letGo(parts_, part, true);
}

// The child leaves while it is still linked, so its exit steps can see their parent. Clean-up
// comes next, then the unlinking. `held` keeps the child alive through all of it.
void Node::letGo(std::vector<Ref<Node>>& list, Node* child, bool cleanUp) {
    const Ref<Node> held = child;
    if (child->isRunning()) child->leave();
    // A leaving step may have taken it to another place, or removed it already.
    if (child->isRunning() || (child->parent_ && child->parent_ != this)) return;
    // Also reached when a leaving step removed the child itself. The clean-up asked for here is
    // still done, and the search below then finds nothing.
    if (cleanUp) child->cleanUp();
    // Who came last mostly goes first.
    const auto place = std::find(list.rbegin(), list.rend(), child);
    if (place == list.rend()) return;
    child->parent_ = nullptr;
    // base() points one past the element that the reverse iterator means, hence the step back.
    list.erase(std::prev(place.base()));
    if (!child->isPart_) onChildRemoved(child);
}

void Node::removeAllChildren(bool cleanUp) {
    // A copy, as each removal changes children_ and callbacks may remove or move others. Parts are
    // not touched.
    const std::vector<Ref<Node>> now = children_;
    for (const Ref<Node>& child : now)
        if (child->parent_ == this) removeChild(child, cleanUp);
}

void Node::removeFromParent(bool cleanUp) {
    if (!parent_) return;
    if (isPart_)
        parent_->removePart(this);
    else
        parent_->removeChild(this, cleanUp);
}

// A part that moves becomes an ordinary child of the new parent. z and arrival are kept, and
// `held` keeps the node alive between the two lists.
void Node::moveToParent(Node* parent) {
    if (!parent || !parent_ || parent == parent_ || isInside(parent, this)) return;
    const Ref<Node> held = this;
    Node* before = parent_;
    const bool wasPart = std::exchange(isPart_, false);
    std::erase(wasPart ? before->parts_ : before->children_, held);
    parent_ = parent;
    parent->insertSorted(parent->children_, held);
    if (!wasPart) before->onChildRemoved(this);
    parent->onChildAdded(this);
    // Only a difference between the two places leads to a step. A parent whose components are
    // still entering needs none here: its onEnter() enters those children that are not running
    // yet.
    if (isRunning() && !parent->isRunning())
        leave();
    else if (!isRunning() && parent->presence_ == Presence::OnScreen)
        enter();
}

// What the inner node holds is searched first, then the own children in drawing order. The first
// match wins, and parts are not looked at.
Node* Node::childByName(std::string_view name) const {
    if (const Node* inner = innerNode())
        if (Node* found = inner->childByName(name)) return found;
    for (const Ref<Node>& child : children_)
        if (child->name_ == name) return child;
    return nullptr;
}

Node* Node::childByTag(int tag) const { return childByTag<Node>(tag); }

// --- Components

// Calls each component with this node as its owner. Others may come meanwhile.
template <class Call>
void Node::callComponents(Call call) {
    const std::vector<Ref<Component>> now = components_;
    for (const Ref<Component>& component : now) {
        Node* owner = component->owner();
        component->setOwner(this);
        const bool goOn = call(*component);
        if (component->owner() == this) component->setOwner(owner);
        if (!goOn) return;
    }
}

void Node::addComponent(Component* component) {
    if (!component || std::find(components_.begin(), components_.end(), component) != components_.end()) return;
    components_.push_back(component);
    component->setOwner(this);
    scheduleComponents();
    // onEnter() walks a copy of the components, so one added during that walk would be missed if
    // it were not told here.
    if (presence_ >= Presence::ComponentsEnter) component->onEnter();
}

Component* Node::component(std::string_view name) const {
    for (const Ref<Component>& component : components_)
        if (component->name() == name) return component;
    return nullptr;
}

// One timer serves all components of the node; asking again while it runs does nothing.
void Node::scheduleComponents() {
    if (isScheduled(ComponentsKey)) return;
    schedule(ComponentsKey, [this](float seconds) { updateComponents(seconds); });
}

void Node::updateComponents(float seconds) {
    callComponents([&](Component& component) {
        if (component.isEnabled()) component.update(seconds);
        // Ends the round as soon as one component has taken the node off the screen.
        return isRunning();
    });
}

// --- On and off the screen

// Who is put on screen while it still leaves leaves to the end first, so that its components and children are told of
// one thing after the other.
void Node::enter() {
    if (leaving_)
        returns_ = true;
    else
        onEnter();
}

// If an exit step gives the node a place on screen again, enter() only sets returns_, and the
// entering happens here once the exit is complete. The parent is checked again because later steps
// may have taken that place away. The flag is cleared either way.
void Node::leave() {
    leaving_ = true;
    onExit();
    leaving_ = false;
    if (std::exchange(returns_, false) && parent_ && parent_->presence_ == Presence::OnScreen) onEnter();
}

void Node::onEnter() {
    appearance_ = ++lastAppearance_;
    presence_ = Presence::ComponentsEnter;
    const std::uint16_t entry = ++entries_;
    // False once a step took the node off the screen, and also when it is back by another way.
    const auto stillHere = [&] { return isRunning() && entries_ == entry; };

    // Only the timer of the components is started anew below. After a cleanUp(), scheduleUpdate()
    // and other timers have to be asked for again.
    scheduler().resume(this);
    if (physicsBody_) physicsBody_->enterWorld();
    if (!components_.empty()) {
        scheduleComponents(); // a clean-up may have ended it
        callComponents([&](Component& component) {
            component.onEnter();
            return stillHere();
        });
    }
    // Going on would mark a node that has left as on screen, or enter the children twice when it
    // is already back.
    if (!stillHere()) return;
    // Set before the walks, so that a child added during them enters at once through adopt().
    // enterAll() then passes over it as running.
    presence_ = Presence::OnScreen;
    enterAll(parts_);
    enterAll(children_);
}

void Node::onExit() {
    // Set first, so that all exit steps see isRunning() as false and a removal from inside them
    // does not start a second exit.
    presence_ = Presence::OffScreen;
    scheduler().pause(this);
    if (physicsBody_) physicsBody_->leaveWorld();
    // The callback is copied, as it may replace itself while it runs.
    if (const auto callback = onExitCallback_) callback();
    callComponents([](Component& component) {
        component.onExit();
        return true;
    });
    exitAll(parts_);
    exitAll(children_);
}

void Node::enterAll(const std::vector<Ref<Node>>& list) {
    if (list.empty()) return;
    const std::vector<Ref<Node>> now = list;
    // An earlier child's steps may have taken this node off the screen, moved the child elsewhere,
    // or entered it already.
    for (const Ref<Node>& child : now)
        if (isRunning() && child->parent_ == this && !child->isRunning()) child->enter();
}

void Node::exitAll(const std::vector<Ref<Node>>& list) {
    if (list.empty()) return;
    const std::vector<Ref<Node>> now = list;
    for (const Ref<Node>& child : now)
        if (child->parent_ == this && child->isRunning()) child->leave();
}

void Node::cleanUp() {
    stopAllActions();
    unscheduleAll();
    input().removeListeners(this);
    for (const auto* list : {&parts_, &children_})
        for (const Ref<Node>& child : std::vector<Ref<Node>>(*list))
            child->cleanUp();
}

// --- Actions

Action* Node::runAction(Action* action) {
    if (!action) return nullptr;
    if (!actions_) actions_ = std::make_unique<ActionList>(this);
    actions_->run(action);
    return action;
}

void Node::stopAction(Action* action) {
    if (actions_) actions_->stop(action);
}

void Node::stopActionByTag(int tag) {
    if (actions_) actions_->stopByTag(tag);
}

void Node::stopAllActions() {
    if (actions_) actions_->stopAll();
}

bool Node::hasRunningActions() const { return actions_ && actions_->isAnyRunning(); }

// --- Timers

void Node::schedule(std::string_view key, std::function<void(float)> callback, float interval, unsigned repeat,
                    float delay) {
    // A timer made while the node is off screen starts paused; onEnter() resumes it.
    scheduler().schedule(this, key, std::move(callback), interval, repeat, delay, !isRunning());
}

void Node::scheduleOnce(std::string_view key, std::function<void(float)> callback, float delay) {
    schedule(key, std::move(callback), 0, 0, delay);
}

void Node::unschedule(std::string_view key) { scheduler().unschedule(this, key); }
void Node::unscheduleAll() { scheduler().unscheduleAll(this); }
bool Node::isScheduled(std::string_view key) const { return scheduler().isScheduled(this, key); }

void Node::scheduleUpdate() {
    schedule(UpdateKey, [this](float seconds) { update(seconds); });
}

// --- Space

const Affine& Node::nodeToParent() const {
    if (!transformDirty_) return nodeToParent_;
    Affine& m = nodeToParent_;
    if (rotation_ == 0) {
        m.a = scaleX_;
        m.b = 0;
        m.c = 0;
        m.d = scaleY_;
    } else {
        // Rotation counts clockwise while the y axis points up, hence the minus. 90 degrees gives
        // a sine of -1, so the node's x axis points down.
        const float angle = -rotation_ * std::numbers::pi_v<float> / 180;
        const float cosine = std::cos(angle);
        const float sine = std::sin(angle);
        m.a = cosine * scaleX_;
        m.b = sine * scaleX_;
        m.c = -sine * scaleY_;
        m.d = cosine * scaleY_;
    }
    // Shifts the node so that its anchor lands on its position. Size 40 by 20, anchor (0.5, 0.5),
    // scale 2 and position (100, 50) give tx = 100 - 40 = 60 and ty = 50 - 20 = 30.
    const float x = anchorPoint_.x * contentSize_.width;
    const float y = anchorPoint_.y * contentSize_.height;
    m.tx = position_.x - (m.a * x + m.c * y);
    m.ty = position_.y - (m.b * x + m.d * y);
    transformDirty_ = false;
    return m;
}

// Uses the places as they are now, whereas worldTransform() is as old as the last visit. Each
// parent is multiplied on the left, as its transform applies after the child's.
Affine Node::nodeToWorld() const {
    Affine world = nodeToParent();
    for (const Node* node = parent_; node; node = node->parent_)
        world = node->nodeToParent() * world;
    return world;
}

Rect Node::boundingBox() const { return nodeToParent().apply(Rect({}, contentSize_)); }
Vec2 Node::toNodeSpace(Vec2 world) const { return nodeToWorld().inverse().apply(world); }
Vec2 Node::toWorldSpace(Vec2 local) const { return nodeToWorld().apply(local); }
// Tested in the node's own space, so rotation and scale are taken into account. Whether the node
// is visible plays no part.
bool Node::covers(Vec2 world) const { return Rect({}, contentSize_).contains(toNodeSpace(world)); }

// --- User data and body

std::string Node::userText() const {
    const std::string* text = userData<std::string>();
    return text ? *text : std::string();
}

void Node::setPhysicsBody(PhysicsBody* body) {
    if (body == physicsBody_) return;
    if (physicsBody_) physicsBody_->setNode(nullptr);
    physicsBody_ = body;
    if (!body) return;
    // This node holds the body already, so it survives when the former node lets go of it.
    if (Node* before = body->node()) before->physicsBody_ = nullptr; // a body has one node
    body->setNode(this);
    // For a node off screen, onEnter() does this later.
    if (isRunning()) body->enterWorld();
}

// --- Drawing

void Node::updateDisplay() {
    displayedOpacity_ = opacity_;
    displayedColor_ = color_;
    if (!parent_) {
        worldTransform_ = nodeToParent();
        return;
    }
    worldTransform_ = parent_->worldTransform_ * nodeToParent();
    if (isPart_ || parent_->passesOpacity_) displayedOpacity_ = multiply(opacity_, parent_->displayedOpacity_);
    if (isPart_ || parent_->passesColor_) {
        const Color3 above = parent_->displayedColor_;
        displayedColor_ = {multiply(color_.r, above.r), multiply(color_.g, above.g), multiply(color_.b, above.b)};
    }
}

// A hidden node skips its whole subtree, whose displayed values then stay as they were. Each
// iterator carries on from its negative z values to the rest, which needs sorted lists. They are
// walked in place, so drawing must not add or remove nodes here. isAbove() has to match this
// order.
void Node::visit(Renderer& renderer) {
    if (!visible_ || !drawn_) return;
    updateDisplay();
    auto part = parts_.begin();
    for (; part != parts_.end() && (*part)->zOrder_ < 0; ++part)
        (*part)->visit(renderer);
    auto child = children_.begin();
    for (; child != children_.end() && (*child)->zOrder_ < 0; ++child)
        (*child)->visit(renderer);
    draw(renderer);
    for (; child != children_.end(); ++child)
        (*child)->visit(renderer);
    for (; part != parts_.end(); ++part)
        (*part)->visit(renderer);
}

void Node::validate() const {
#ifndef NDEBUG
    // Holds only between steps: while the components are entering, the node is in neither state.
    assert(presence_ == Presence::OffScreen || presence_ == Presence::OnScreen);
    for (const auto* list : {&parts_, &children_}) {
        const Node* below = nullptr;
        for (const Ref<Node>& child : *list) {
            assert(child->parent_ == this);
            assert(child->isPart_ == (list == &parts_));
            assert(child->holdCount() > 0);
            assert(child->isRunning() == isRunning());
            // Strictly rising: no two nodes in a list share both z and arrival.
            assert(!below || below->zOrder_ < child->zOrder_ ||
                   (below->zOrder_ == child->zOrder_ && below->arrival_ < child->arrival_));
            below = child;
            child->validate();
        }
    }
#endif
}

} // namespace engine
