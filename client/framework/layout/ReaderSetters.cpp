// What controllers change in a layout that is shown.
#include "engine/core/Log.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/Text.h"
#include "framework/QELComponent.h"
#include "framework/QELDirector.h"
#include "framework/StringUtil.h"
#include "framework/layout/QELReader.h"

using namespace engine;

namespace qel {

namespace {

// Texts of layouts are no printf formats: one with a user's name in it may hold any "%".
std::string fillIn(const std::string& text, const std::string& argument) {
    std::string filled;
    bool done = false;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const char next = text[i] == '%' && i + 1 < text.size() ? text[i + 1] : '\0';
        if (next == '%') {
            filled += '%';
            ++i;
        } else if (next == 's' && !done) {
            filled += argument;
            done = true;
            ++i;
        } else {
            filled += text[i];
        }
    }
    return done ? filled : text;
}

void disableFor(Widget* widget, int seconds) {
    widget->setEnabled(false);
    widget->scheduleOnce(
        "enable", [widget](float) { widget->setEnabled(true); }, float(seconds));
}

bool isAddress(std::string_view text) {
    return text.starts_with("http://") || text.starts_with("https://") || text.starts_with("/");
}

QELReader::ClickCallback withoutSender(std::function<void()> callback) {
    if (!callback) return {};
    return [callback = std::move(callback)](Widget*) { callback(); };
}

} // namespace

// --- Texts

Label* QELReader::setLabelString(std::string_view name, const std::string& text) {
    auto* label = find<Label>(name);
    if (label) label->setText(text);
    return label;
}

Label* QELReader::setLabelFormatString(std::string_view name, const std::string& argument) {
    auto* label = find<Label>(name);
    if (label) label->setText(fillIn(label->text(), argument));
    return label;
}

Text* QELReader::setTextFormatString(std::string_view name, const std::string& argument) {
    auto* text = find<Text>(name);
    if (text) text->setText(fillIn(text->text(), argument));
    return text;
}

void QELReader::setLabelRes(std::string_view name, const std::string& resourceName, const std::string& key) {
    setLabelString(name, QELDirector::getInstance()->getResource(resourceName, key));
}

int QELReader::getPropertyInt(const std::string& key) const { return StringUtil::stringToInt(getProperty(key)); }
float QELReader::getPropertyFloat(const std::string& key) const { return StringUtil::stringToFloat(getProperty(key)); }

// --- Nodes and buttons

void QELReader::setNodeVisiable(std::string_view name, bool visible) {
    if (auto* node = find(name)) node->setVisible(visible);
}

Widget* QELReader::addClickEventListener(std::string_view name, ClickCallback callback) {
    auto* widget = find<Widget>(name);
    if (!widget) return nullptr;
    widget->setTouchEnabled(true);
    widget->setOnClick(std::move(callback));
    return widget;
}

Widget* QELReader::addClickEventListener(std::string_view name, std::function<void()> callback) {
    return addClickEventListener(name, withoutSender(std::move(callback)));
}

Widget* QELReader::addClickDelayEventListener(std::string_view name, int delaySeconds, ClickCallback callback) {
    auto* widget = find<Widget>(name);
    if (!widget) return nullptr;
    widget->setOnClick([delaySeconds, callback = std::move(callback)](Widget* sender) {
        const Ref held(sender); // the callback may close the screen
        if (callback) callback(sender);
        disableFor(sender, delaySeconds);
    });
    return widget;
}

Widget* QELReader::addClickDelayEventListener(std::string_view name, int delaySeconds, std::function<void()> callback) {
    return addClickDelayEventListener(name, delaySeconds, withoutSender(std::move(callback)));
}

void QELReader::setBtnEnableDelay(std::string_view name, int seconds) {
    if (auto* widget = find<Widget>(name)) disableFor(widget, seconds);
}

// --- Pictures

Sprite* QELReader::setSpriteFrameName(std::string_view name, const std::string& frameName) {
    auto* sprite = find<Sprite>(name);
    if (SpriteFrame* frame = spriteFrames().find(frameName); sprite && frame) sprite->initWithSpriteFrame(frame);
    return sprite;
}

void QELReader::setSpriteURL(std::string_view name, const std::string& url, Size size, Owner target) {
    if (url.empty() || name.empty()) return;
    auto* sprite = find<Sprite>(name);
    if (!sprite) return engine::log("invalid sprite or url ");
    if (isAddress(url))
        QELDirector::getInstance()->downloadSprite(url, sprite, size, target);
    else
        setSpriteFrameName(name, url);
    sprite->scaleToSize(size);
}

void QELReader::setImageViewURL(std::string_view name, const std::string& url, Size size, Owner target) {
    auto* view = find<ImageView>(name);
    if (!view || url.empty()) return engine::log("invalid sprite or url ");
    if (isAddress(url)) QELDirector::getInstance()->downloadImageView(url, view, size, target);
    view->scaleToSize(size);
}

// --- Controllers

std::vector<std::string> QELReader::getComponentNames() const {
    std::vector<std::string> names;
    for (const auto& [className, nodes] : components)
        names.push_back(className);
    return names;
}

void QELReader::sendCommand(const std::string& target, const std::string& command) {
    // A copy: a command may show another layout, or close this one.
    for (const auto& controller : std::vector(controllers))
        if (target.empty() || controller->name() == target) controller->onCommand(command);
}

} // namespace qel
