// The scene graph's node: a place, a size, children, components, timers and actions.
//
// Positions count from the parent's lower left corner, y upwards, in design units. The anchor is the point of the node
// that stands at its position, as a share of its content size. Children are ordered by z, then by the order in which
// they were added; those with a negative z are drawn beneath the node itself. Colour and opacity reach the children
// only where the node is told to pass them on.
//
// The parent owns its children. A node that leaves the tree and that nobody else holds is deleted at the end of the
// frame, so it may remove itself, its parent or the whole screen from inside any of its own callbacks.
#pragma once

#include "engine/core/Color.h"
#include "engine/core/Geometry.h"
#include "engine/core/Object.h"

#include <any>
#include <functional>
#include <limits>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

namespace engine {

class Action;
class ActionList;
class Component;
class PhysicsBody;
class Renderer;
class Scene;

class Node : public Object {
public:
    static constexpr unsigned Forever = std::numeric_limits<unsigned>::max();

    static Node* create() { return make<Node>(); }
    Node();
    ~Node() override;

    // --- Who it is
    const std::string& name() const { return name_; }
    void setName(std::string name) { name_ = std::move(name); }
    int tag() const { return tag_; }
    void setTag(int tag) { tag_ = tag; }

    // --- Where it stands
    Vec2 position() const { return position_; }
    virtual void setPosition(Vec2 position);
    void setPosition(float x, float y) { setPosition({x, y}); }
    void setPositionX(float x) { setPosition({x, position_.y}); }
    void setPositionY(float y) { setPosition({position_.x, y}); }
    float scaleX() const { return scaleX_; }
    float scaleY() const { return scaleY_; }
    void setScale(float scale) { setScale(scale, scale); }
    virtual void setScale(float x, float y);
    void setScaleX(float x) { setScale(x, scaleY_); }
    void setScaleY(float y) { setScale(scaleX_, y); }
    // So that the node is shown in that size, whatever its own is. Where a side is 0, the scale stays as it is.
    void scaleToSize(Size shown);
    // Degrees, clockwise, never wrapped.
    float rotation() const { return rotation_; }
    virtual void setRotation(float degrees);
    Vec2 anchorPoint() const { return anchorPoint_; }
    virtual void setAnchorPoint(Vec2 anchor);
    Size contentSize() const { return contentSize_; }
    virtual void setContentSize(Size size);
    int zOrder() const { return zOrder_; }
    void setZOrder(int z);

    // --- How it looks
    bool isVisible() const { return visible_; }
    virtual void setVisible(bool visible);
    // Numbers grow with each node that comes on the screen or is shown again.
    std::uint64_t appearance() const { return appearance_; }
    static std::uint64_t lastAppearance() { return lastAppearance_; }
    // False when the node or one above it is hidden.
    bool isVisibleInTree() const;
    // Whether the node is drawn after another one of the same tree.
    bool isAbove(const Node* other) const;
    // What is not drawn, as something else stands in its place, stays as it is in all other ways.
    void setDrawn(bool drawn) { drawn_ = drawn; }
    std::uint8_t opacity() const { return opacity_; }
    virtual void setOpacity(int opacity) { opacity_ = std::uint8_t(opacity); }
    Color3 color() const { return color_; }
    virtual void setColor(Color3 color) { color_ = color; }
    void setPassesOpacity(bool passes) { passesOpacity_ = passes; }
    void setPassesColor(bool passes) { passesColor_ = passes; }
    bool passesOpacity() const { return passesOpacity_; }
    bool passesColor() const { return passesColor_; }

    // --- The tree
    Node* parent() const { return parent_; }
    // The scene at the top, or null when the node hangs in none.
    Scene* scene() const;
    // Without a z the child keeps the one it has. A child that has a parent already is logged and left where it is.
    void addChild(Node* child);
    // The one that the others go through: a scrolling view passes the child on to its inner node.
    virtual void addChild(Node* child, int z);
    void addChild(Node* child, int z, int tag);
    void addChild(Node* child, int z, std::string name);
    // With `cleanUp` the actions, timers and listeners of the whole subtree end; without it they wait for a new parent.
    virtual void removeChild(Node* child, bool cleanUp = true);
    virtual void removeAllChildren(bool cleanUp = true);
    void removeFromParent(bool cleanUp = true);
    // Changes the parent without leaving the screen: nothing exits, enters or is cleaned up, unless only one of the
    // parents is on screen. A node cannot move into its own subtree.
    void moveToParent(Node* parent);
    // In the order of drawing.
    const std::vector<Ref<Node>>& children() const { return children_; }
    std::size_t childCount() const { return children_.size(); }
    // Direct children only, those that addChild passed on included; null when there is none.
    Node* childByName(std::string_view name) const;
    Node* childByTag(int tag) const;
    // The first child of that tag which is a T.
    template <class T>
    T* childByTag(int tag) const {
        if (const Node* inner = innerNode())
            if (T* found = inner->childByTag<T>(tag)) return found;
        for (const Ref<Node>& child : children_)
            if (child->tag() == tag)
                if (T* found = as<T>(child)) return found;
        return nullptr;
    }

    // --- Components: objects that share the node's life. One component may belong to several nodes.
    void addComponent(Component* component);
    Component* component(std::string_view name) const;
    const std::vector<Ref<Component>>& components() const { return components_; }

    // --- On and off the screen. The node's own components enter first, then its children in order; leaving runs the
    // exit callback first, then components, then children. A class that overrides a step calls the base's.
    virtual void onEnter();
    virtual void onExit();
    // Ends the actions, timers and listeners of the subtree.
    virtual void cleanUp();
    bool isRunning() const { return presence_ != Presence::OffScreen; }
    void setOnExitCallback(std::function<void()> callback) { onExitCallback_ = std::move(callback); }

    // --- Actions. One given to a node that is not on screen waits for it to enter.
    Action* runAction(Action* action);
    void stopAction(Action* action);
    void stopActionByTag(int tag);
    void stopAllActions();
    bool hasRunningActions() const;

    // --- Timers, by key. They pause while the node is off screen and end with it. See Scheduler.h for the times.
    void schedule(std::string_view key, std::function<void(float)> callback, float interval = 0,
                  unsigned repeat = Forever, float delay = 0);
    void scheduleOnce(std::string_view key, std::function<void(float)> callback, float delay);
    void unschedule(std::string_view key);
    void unscheduleAll();
    bool isScheduled(std::string_view key) const;
    // Calls update() every frame.
    void scheduleUpdate();
    virtual void update(float seconds) {}

    // --- Space
    // In the parent's space.
    Rect boundingBox() const;
    // From the window's space into the node's own, and back.
    Vec2 toNodeSpace(Vec2 world) const;
    Vec2 toWorldSpace(Vec2 local) const;
    // From the node's space to the parent's, and to the window's.
    const Affine& nodeToParent() const;
    Affine nodeToWorld() const;

    // --- User data: a text, or a record of any type, which the node owns. It is set before the node enters.
    // One function for all, as with one for literals a bare 0 would pass for a text without characters.
    template <class T>
    void setUserData(T&& data) {
        if constexpr (std::is_convertible_v<T, std::string_view>)
            userData_ = std::string(std::string_view(data)); // read as a text, however it was written
        else
            userData_ = std::forward<T>(data);
    }
    const std::any& userData() const { return userData_; }
    // The record, or null when there is none or one of another type.
    template <class T>
    const T* userData() const {
        return std::any_cast<T>(&userData_);
    }
    // The text, or "" when there is none.
    std::string userText() const;

    // A body follows its node and joins the scene's world when the node enters.
    void setPhysicsBody(PhysicsBody* body);
    PhysicsBody* physicsBody() const { return physicsBody_; }

    // --- Drawing
    // Draws the subtree. Only a node that changes how its children are drawn overrides it.
    virtual void visit(Renderer& renderer);
    // Draws the node itself: worldTransform(), displayedColor() and displayedOpacity() are ready.
    virtual void draw(Renderer& renderer) {}
    // Whether this node cuts off what stands below it in the tree at that point of the window: nothing there takes a
    // touch. Nodes that clip their children say so.
    virtual bool clipsTouches(Vec2 world) const { return false; }
    // Whether the node lies at that point of the window: there it hides from the mouse's wheel what stands below.
    virtual bool covers(Vec2 world) const;
    // As of the last visit.
    const Affine& worldTransform() const { return worldTransform_; }
    std::uint8_t displayedOpacity() const { return displayedOpacity_; }
    Color3 displayedColor() const { return displayedColor_; }

    // Checks the tree below this node: parents match, the order holds, all of it is on screen or nothing. Does
    // nothing in release builds.
    void validate() const;

protected:
    // Parts belong to the node's own looks, not to its children: the background of a button, the inner container of a
    // scroll view. They stand in the node's space and always follow its colour and opacity; they enter, leave and end
    // with it, before its children. Those with a negative z are drawn beneath the node and its children, the others
    // above them.
    void addPart(Node* part, int z);
    void removePart(Node* part);
    const std::vector<Ref<Node>>& parts() const { return parts_; }
    // The node that addChild passes children on to, where it does.
    virtual const Node* innerNode() const { return nullptr; }
    // A child has its place, or lost it: nodes that keep account of their children do so here. Neither has entered or
    // left the screen by this.
    virtual void onChildAdded(Node* child) {}
    virtual void onChildRemoved(Node* child) {}
    // The content size changed: nodes that place their own parts do so here.
    virtual void onSizeChanged() {}
    // Computes what draw() relies on; visit() calls it first.
    void updateDisplay();

private:
    // How far a node has come in its steps of entering.
    enum class Presence : std::uint8_t { OffScreen, ComponentsEnter, OnScreen };
    void adopt(std::vector<Ref<Node>>& list, Node* child, int z, bool asPart);
    void letGo(std::vector<Ref<Node>>& list, Node* child, bool cleanUp);
    void insertSorted(std::vector<Ref<Node>>& list, Ref<Node> child);
    void enter();
    void leave();
    void enterAll(const std::vector<Ref<Node>>& list);
    void exitAll(const std::vector<Ref<Node>>& list);
    template <class Call>
    void callComponents(Call call);
    void updateComponents(float seconds);
    void scheduleComponents();

    std::string name_;
    int tag_ = -1;
    int zOrder_ = 0;
    Vec2 position_;
    Vec2 anchorPoint_;
    Size contentSize_;
    float scaleX_ = 1;
    float scaleY_ = 1;
    float rotation_ = 0;
    std::uint8_t opacity_ = 255;
    std::uint8_t displayedOpacity_ = 255;
    Color3 color_;
    Color3 displayedColor_;
    bool visible_ = true;
    bool drawn_ = true;
    Presence presence_ = Presence::OffScreen;
    bool isPart_ = false;
    bool leaving_ = false;      // its exit is under way
    bool returns_ = false;      // and it has a place on screen again
    std::uint16_t entries_ = 0; // tells a walk that the node left and came back meanwhile
    unsigned arrival_ = 0;      // among equal z, who came first stands lower
    bool passesOpacity_ = false;
    bool passesColor_ = false;
    mutable bool transformDirty_ = true;
    mutable Affine nodeToParent_;
    Affine worldTransform_;
    Node* parent_ = nullptr;
    std::uint64_t appearance_ = 0;
    static inline std::uint64_t lastAppearance_ = 0;
    std::vector<Ref<Node>> children_;
    std::vector<Ref<Node>> parts_;
    std::vector<Ref<Component>> components_;
    std::unique_ptr<ActionList> actions_; // null until the first one
    std::function<void()> onExitCallback_;
    std::any userData_;
    Ref<PhysicsBody> physicsBody_;
};

} // namespace engine
