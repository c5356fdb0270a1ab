#include "ui/MessageController.h"

#include "engine/scene/Action.h"
#include "engine/scene/Scene.h"
#include "framework/QELDirector.h"
#include "framework/layout/QELReader.h"
#include "ui/FrontNode.h"
#include "ui/PopupText.h"
#include "ui/Texts.h"

#include <vector>

namespace {

engine::Node* open(engine::Node* parent, const char* layout, const std::string& text,
                   MessageController::Closed onClosed) {
    engine::Node* popup = qel::QELDirector::getInstance()->addNode(parent, layout, text);
    if (popup && onClosed) popup->setOnExitCallback([popup, onClosed = std::move(onClosed)] { onClosed(popup); });
    return popup;
}

// Where a tip would cover what it speaks of, a screen names another place for it, and how large it is there.
void moveAside(engine::Node* tip) {
    const engine::Node* place = ui::findFront(tip->scene(), "tipPlace");
    if (!place) return;
    tip->setPosition(tip->parent()->toNodeSpace(place->toWorldSpace({})));
    tip->setScale(tip->scaleX() * place->scaleX(), tip->scaleY() * place->scaleY());
}

// Tips stand beneath each other, the newest on top. One that is said again takes the place of the earlier one.
void makeRoomFor(engine::Node* newest) {
    constexpr float gap = 4;
    static std::vector<engine::Weak<engine::Node>> tips;
    std::erase_if(tips, [](const engine::Weak<engine::Node>& tip) { return !tip || !tip->parent(); });
    const engine::Node* message = newest->childByName("tip");
    const engine::Node* panel = message ? message->childByName("panel") : nullptr;
    if (!panel) return;
    const auto earlierTips = tips; // whoever hears that one closes may open another
    tips.emplace_back(newest);
    for (const engine::Weak<engine::Node>& earlier : earlierTips) {
        if (!earlier) continue; // whoever heard of the one before has taken it away
        if (earlier->userText() == newest->userText())
            earlier->removeFromParent();
        else
            earlier->childByName("tip")->runAction(engine::moveBy(0.2f, {0, -panel->boundingBox().height - gap}));
    }
}

} // namespace

void MessageController::tip(engine::Node* parent, const std::string& text, Closed onClosed) {
    engine::Node* popup = open(parent, "layout/tip.qel", text, std::move(onClosed));
    if (!popup) return;
    popup->setZOrder(popup->zOrder() + AboveAll);
    moveAside(popup);
    makeRoomFor(popup);
}

void MessageController::tipRes(const std::string& resource, const std::string& key, Closed onClosed) {
    tip(nullptr, ui::text(resource, key), std::move(onClosed));
}

void MessageController::show(engine::Node* parent, const std::string& text, Closed onClosed) {
    open(parent, "layout/message.qel", text, std::move(onClosed));
}

void MessageController::showRes(const std::string& resource, const std::string& key, Closed onClosed) {
    show(nullptr, ui::text(resource, key), std::move(onClosed));
}

void MessageController::detail(engine::Node* parent, const std::string& text, Closed onClosed) {
    windows::ofPlayer(open(parent, "layout/detail.qel", text, std::move(onClosed)));
}

void MessageController::onEnter() {
    QELController::onEnter();
    if (const std::string* text = owner()->userData<std::string>()) ui::setPopupText(reader.get(), *text);
}
