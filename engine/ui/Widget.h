// Base of everything that a finger uses: touch, click, focus, and the looks of its states.
//
// A click is a press inside that is released inside. A widget has one click handler; a later one replaces it. Setting a
// value from code calls no handler. A disabled widget takes no touches and shows its disabled look; without a picture
// for a state the normal one stays. A widget's own parts follow its colour and opacity.
//
// The touch steps: "began" inside, any number of "moved", then "ended" when the finger lifts inside, and "cancelled"
// when it lifts outside or has scrolled a view meanwhile. A click comes after "ended".
#pragma once

#include "engine/scene/Input.h"
#include "engine/scene/Node.h"

#include <functional>

namespace engine {

enum class TouchPhase { Began, Moved, Ended, Cancelled };
enum class FocusDirection { Left, Right, Up, Down };
// Where a widget's picture comes from: a file of its own, or a frame in the sprite frame cache.
enum class PictureSource { File, Frame };

class Widget : public Node {
public:
    using ClickHandler = std::function<void(Widget* sender)>;
    using TouchHandler = std::function<void(Widget* sender, TouchPhase phase)>;

    Widget();
    ~Widget() override;

    void setTouchEnabled(bool enabled);
    bool isTouchEnabled() const { return touchEnabled_; }
    // Off: what lies below gets the touch too.
    void setSwallowsTouches(bool swallows);
    void setEnabled(bool enabled);
    bool isEnabled() const { return enabled_; }
    // The look alone: pressed without a finger.
    void setHighlighted(bool highlighted);
    bool isHighlighted() const { return highlighted_; }

    void setOnClick(ClickHandler handler) { onClick_ = std::move(handler); }
    const ClickHandler& onClick() const { return onClick_; }
    void setOnTouch(TouchHandler handler) { onTouch_ = std::move(handler); }
    // Presses the widget as a finger would, without one: the return key does so.
    void click();
    // In the window's design units.
    Vec2 touchBeganPosition() const { return touchBegan_; }
    Vec2 touchEndPosition() const { return touchEnded_; }
    // Whether a point of the window lies inside; some widgets are larger or smaller than their content.
    virtual bool hitTest(Vec2 world) const;
    bool covers(Vec2 world) const override { return touchEnabled_ && enabled_ && hitTest(world); }

    // True: the widget takes the size of its picture or text whenever that changes; a size set after that stretches it
    // until the next one comes. False: the size stays as it was set.
    virtual void setSizeFollowsContent(bool follows);
    bool sizeFollowsContent() const { return sizeFollowsContent_; }

    // --- Keyboard focus. Arrow keys move it and the return key presses the focused widget, while directional
    // navigation is on. They reach what a finger could reach: under a popup the focus goes to what stands on it, and
    // comes back when the popup has gone.
    void setFocusEnabled(bool enabled) { focusEnabled_ = enabled; }
    bool isFocusEnabled() const { return focusEnabled_; }
    bool isFocused() const;
    void requestFocus();
    // Null for a direction leaves the focus where it is.
    void setNextFocus(std::function<Widget*(FocusDirection)> next) { nextFocus_ = std::move(next); }
    Widget* nextFocus(FocusDirection direction);
    static Widget* focused();
    static void setDirectionalNavigation(bool enabled);
    // Called whenever the focus moves, while `owner` lives; either side may be null.
    static void addFocusListener(Node* owner, std::function<void(Widget* lost, Widget* gained)> listener);

    void onEnter() override;
    void onExit() override;
    void cleanUp() override;

protected:
    // The look has to change: normal, pressed or disabled.
    enum class Look { Normal, Pressed, Disabled };
    virtual void showLook(Look look) {}
    Look look() const;
    // The size of the picture or text; 0 x 0 while there is none.
    virtual Size naturalSize() const { return {}; }
    // The picture or text changed: takes its size when the widget follows it.
    void followContent();

    // The steps of a touch on the widget, for widgets that do more with it than click.
    virtual bool onTouchBegan(const Touch& touch);
    virtual void onTouchMoved(const Touch& touch);
    virtual void onTouchEnded(const Touch& touch);
    virtual void onTouchCancelled(const Touch& touch);
    // A widget inside this one claimed the touch and lets nobody below see it.
    virtual void onTouchInside(const Touch& touch) {}
    // Whether the finger is still on what can be seen of the widget; a slider holds it until it lifts.
    virtual bool holds(const Touch& touch) const;
    // Pressed and released inside, or pressed by a key.
    virtual void onClicked();
    void callTouchHandler(TouchPhase phase);

    // A drag moves one thing only: the first that takes it. All other widgets under the finger end in "cancelled".
    bool takeDrag(const Touch& touch);
    bool isDragTakenElsewhere(const Touch& touch) const;
    // The finger that the widget follows until it lifts.
    static constexpr int NoTouch = -1;
    int followedTouch() const { return followedTouch_; }
    void followTouch(int id) { followedTouch_ = id; }
    // Hears of all touches, and tells this widget how those go on that it follows.
    TouchListener follower(std::function<bool(const Touch&)> follows);

private:
    void listen();
    bool claim(const Touch& touch);
    void updateLook();
    void giveFocusBack();

    bool touchEnabled_ = false;
    bool swallowsTouches_ = true;
    bool enabled_ = true;
    bool highlighted_ = false;
    bool sizeFollowsContent_ = true;
    bool focusEnabled_ = false;
    int followedTouch_ = NoTouch;
    ClickHandler onClick_;
    TouchHandler onTouch_;
    std::function<Widget*(FocusDirection)> nextFocus_;
    Vec2 touchBegan_;
    Vec2 touchEnded_;
    Input::Handle listener_ = 0;
};

} // namespace engine
