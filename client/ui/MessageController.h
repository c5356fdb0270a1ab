// The small popups that tell the user something: a tip that takes itself away, a message that the user closes, and a
// detail view for longer texts.
//
// The openers add the popup over `parent`, a node as large as the window, or over the running scene when that is null.
// The popup keeps its own copy of the text. `onClosed` gets the popup's root each time it leaves the scene, while the
// root and its children still stand.
#pragma once

#include "framework/QELController.h"

#include <functional>
#include <string>

class MessageController : public qel::QELController {
public:
    // What tips add to their order, so that they stand also above what opens later.
    static constexpr int AboveAll = 1'000'000;

    using Closed = std::function<void(engine::Node* popup)>;

    static void tip(const std::string& text, Closed onClosed = {}) { tip(nullptr, text, std::move(onClosed)); }
    static void tip(engine::Node* parent, const std::string& text, Closed onClosed = {});
    static void tipRes(const std::string& resource, const std::string& key, Closed onClosed = {});
    static void show(engine::Node* parent, const std::string& text, Closed onClosed = {});
    static void showRes(const std::string& resource, const std::string& key, Closed onClosed = {});
    static void detail(const std::string& text) { detail(nullptr, text); }
    static void detail(engine::Node* parent, const std::string& text, Closed onClosed = {});

    void onEnter() override;

    QEL_COMPONENT(MessageController)
};
