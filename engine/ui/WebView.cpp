#include "engine/ui/WebView.h"

#include "engine/core/Loop.h"
#include "engine/draw/Renderer.h"

namespace engine {

namespace {

constexpr float Margin = 24;
constexpr Color3 Paper{250, 249, 245};
constexpr Color3 Ink{110, 105, 95};

} // namespace

WebView::WebView()
    : label_(Label::create({}, {}, 22)) {
    label_->setColor(Ink);
    label_->setAlign(HorizontalAlign::Center, VerticalAlign::Center);
    addPart(label_, 1);
}

void WebView::load(const std::string& address) {
    if (address.empty()) return;
    // What was ahead in the history is gone with a new address.
    history_.resize(std::size_t(current_ + 1));
    history_.push_back(address);
    show(current_ + 1);
}

void WebView::reload() { show(current_); }

void WebView::goBack() {
    if (canGoBack()) show(current_ - 1);
}

void WebView::goForward() {
    if (canGoForward()) show(current_ + 1);
}

void WebView::show(int index) {
    if (index < 0) return;
    current_ = index;
    label_->setText(address());
    // What is posted from a posted task runs in the next frame, whatever step of this one we are in.
    post([view = Weak<WebView>(this), address = address()] {
        post([view, address] {
            if (!view) return;
            if (const auto handler = view->onFinished_) handler(view.get(), address);
        });
    });
}

void WebView::onSizeChanged() {
    label_->setBox({std::max(1.f, contentSize().width - 2 * Margin), 0});
    label_->setAnchorPoint({0.5f, 0.5f});
    label_->setPosition(Vec2(contentSize()) / 2);
}

void WebView::draw(Renderer& renderer) {
    renderer.rectangle(worldTransform(), Rect({}, contentSize()), Color4(Paper, displayedOpacity()));
}

} // namespace engine
