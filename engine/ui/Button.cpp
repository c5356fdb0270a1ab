/*
 * Shows one of three state pictures under a title and eases a zoom while the button is pressed.
 * Changing a picture or the title refreshes the size where it follows the content, and
 * onSizeChanged centres the parts. showLook chooses the visible picture and starts the zoom by
 * storing its two ends and the moment; no timer runs, since zoom() works out the present factor
 * whenever it is asked. visit applies that factor for the length of one drawing.
 */
#include "engine/ui/Button.h"

#include "engine/scene/Director.h"
#include "engine/scene/Easing.h"

namespace engine {

namespace {

constexpr float ZoomSeconds = 0.08f;
constexpr int PictureZ = -2;
constexpr int TitleZ = -1;

} // namespace

Button* Button::create(const std::string& normal, const std::string& pressed, const std::string& disabled,
                       PictureSource source) {
    Button* button = create();
    button->setNormalPicture(normal, source);
    button->setPressedPicture(pressed, source);
    button->setDisabledPicture(disabled, source);
    return button;
}

Button::Button() { setTouchEnabled(true); }

void Button::setNormalPicture(const std::string& name, PictureSource source) { setPicture(Look::Normal, name, source); }

void Button::setPressedPicture(const std::string& name, PictureSource source) {
    setPicture(Look::Pressed, name, source);
}

void Button::setDisabledPicture(const std::string& name, PictureSource source) {
    setPicture(Look::Disabled, name, source);
}

void Button::setPicture(Look look, const std::string& name, PictureSource source) {
    Picture& picture = pictures_[std::size_t(look)];
    picture.setFrame(findPicture(name, source));
    showPicture(picture);
    // Only the normal picture sets the natural size, so the other two never resize the button.
    if (look == Look::Normal) followContent();
}

void Button::setNineSlice(bool enabled, Rect capInsets) {
    // Who stretches a button by its middle has a size in mind that no picture brings.
    if (enabled) setSizeFollowsContent(false);
    for (Picture& picture : pictures_) {
        picture.setNineSlice(enabled, capInsets);
        showPicture(picture);
    }
}

// Adds the node on first use only, then renews sizes and visibility, as a new frame can affect
// both.
void Button::showPicture(Picture& picture) {
    if (picture && !picture.node()->parent()) addPart(picture.node(), PictureZ);
    onSizeChanged();
    showLook(look());
}

void Button::showLook(Look look) {
    Picture& wanted = pictures_[std::size_t(look)];
    // A state without a picture of its own shows the normal one.
    Picture& shown = wanted ? wanted : pictures_[std::size_t(Look::Normal)];
    for (Picture& picture : pictures_)
        if (picture) picture.node()->setVisible(&picture == &shown);

    const float target = look == Look::Pressed ? 1 + pressedZoom_ : 1;
    // Showing the same look again, as showPicture does, must not restart a zoom that is under way.
    if (target == zoomTo_) return;
    // Taken before the other two fields change, as zoom() depends on them. A button released
    // halfway shrinks from the size it has then, without a jump.
    zoomFrom_ = zoom();
    zoomTo_ = target;
    zoomChanged_ = director().time();
}

Size Button::naturalSize() const {
    const Picture& normal = pictures_[std::size_t(Look::Normal)];
    return normal || !title_ ? normal.size() : title_->contentSize();
}

void Button::onSizeChanged() {
    const Vec2 center = Vec2(contentSize()) / 2;
    for (Picture& picture : pictures_) {
        if (!picture) continue;
        picture.node()->setPosition(center);
        picture.node()->setContentSize(contentSize());
    }
    if (title_) title_->setPosition(center);
}

// --- Title

Label* Button::titleLabel() {
    if (!title_) {
        title_ = Label::create();
        title_->setAnchorPoint({0.5f, 0.5f});
        addPart(title_, TitleZ);
        onSizeChanged();
    }
    return title_;
}

void Button::changeTitle(const std::function<void(Label&)>& change) {
    // A button without a picture is as large as its title, unless it was given a size.
    const Size before = naturalSize();
    change(*titleLabel());
    const bool isTitleAlone = !pictures_[std::size_t(Look::Normal)];
    // If the size was the title's before the change, or empty, it was following the title and goes
    // on doing so; any other size was set by hand and stays.
    if (isTitleAlone && (contentSize() == before || contentSize() == Size{})) followContent();
}

void Button::setTitle(const std::string& text) {
    changeTitle([&](Label& title) { title.setText(text); });
}

void Button::setTitleFontName(const std::string& name) {
    changeTitle([&](Label& title) { title.setFontName(name); });
}

void Button::setTitleFontSize(float size) {
    changeTitle([&](Label& title) { title.setFontSize(size); });
}

void Button::setTitleColor(Color3 color) { titleLabel()->setColor(color); }

// --- The press

float Button::zoom() const {
    // Runs from 0 to 1 and stays there: 0.04 seconds after the change it is 0.5. Before the first
    // press both ends are 1, so the time does not matter.
    const float time = std::min(1.f, float(director().time() - zoomChanged_) / ZoomSeconds);
    return zoomFrom_ + (zoomTo_ - zoomFrom_) * ease(Ease::QuadOut, time);
}

void Button::visit(Renderer& renderer) {
    const float factor = zoom();
    if (factor == 1) return Widget::visit(renderer);

    // The button grows around its middle, whatever its anchor is, and only while it is drawn: who reads or sets its
    // scale and position in a click meets his own values.
    const Vec2 place = position();
    const Vec2 scale{scaleX(), scaleY()};
    const Vec2 middle = Vec2(contentSize()) / 2;
    const Vec2 before = nodeToParent().apply(middle);
    Node::setScale(scale.x * factor, scale.y * factor);
    // Scaling happens about the anchor and shifts the middle, so the position takes back the
    // difference. With the anchor at the left edge, a width of 100, scale 1 and factor 1.1, the
    // middle goes from 50 to 55 and the button moves by -5.
    Node::setPosition(place + before - nodeToParent().apply(middle));
    Widget::visit(renderer);
    Node::setScale(scale.x, scale.y);
    Node::setPosition(place);
}

} // namespace engine
