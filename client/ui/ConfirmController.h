// Asks a question with an "ok" and a "cancel" button. Either button removes the popup first and then calls its callback
// with the pressed button; the back key is "cancel". A touch outside a special confirmation removes it and calls
// nothing. So does a card table that needs its player: who must have an answer passes the popup to windows::ofOthers.
#pragma once

#include "engine/ui/Widget.h"
#include "framework/QELController.h"

#include <functional>
#include <string>

class ConfirmController : public qel::QELController {
public:
    using Pressed = std::function<void(engine::Widget* button)>;

    static void confirm(const std::string& text, Pressed onOk) { confirm(nullptr, text, std::move(onOk)); }
    // Returns the popup, for whoever has to take the question back.
    static engine::Node* confirm(engine::Node* parent, const std::string& text, Pressed onOk, Pressed onCancel = {});
    static void confirmRes(const std::string& resource, const std::string& key, Pressed onOk);
    // The look depends on the kind: "vip", "package" or "charge".
    static void special(const std::string& kind, const std::string& text, Pressed onOk) {
        special(nullptr, kind, text, std::move(onOk));
    }
    static engine::Node* special(engine::Node* parent, const std::string& kind, const std::string& text, Pressed onOk);
    // In a popup of its own kind, "poor" or "room", where there is one. Else it is a plain question.
    static engine::Node* ask(const std::string& kind, const std::string& text, Pressed onOk);

    void onEnter() override;
    void onCommand(const std::string& command) override;

    Pressed confirmCallback;
    Pressed cancelCallback;

    QEL_COMPONENT(ConfirmController)

private:
    void close(engine::Widget* button, Pressed callback);
};
