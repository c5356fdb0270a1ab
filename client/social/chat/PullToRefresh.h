// Pulling a list down past its top asks for more. A sign over the list says so, and stays until the answer has come.
#pragma once

#include "engine/ui/ListView.h"
#include "framework/layout/QELReader.h"

#include <functional>
#include <utility>

class PullToRefresh {
public:
    // The sign and the words on it are nodes of the layout. Without a sign nobody can pull.
    void open(const qel::QELReader* layout, engine::ListView* list, const char* sign, const char* words,
              std::function<void()> onPulled);
    // What has come of it: a text of the resource "main", for a moment.
    void tell(const char* text);
    void hide();

    // A finger is on the list.
    bool isTouched() const { return isTouched_; }
    // A finger has pulled since it touched the list. That counts once.
    bool takePull() { return std::exchange(isPulled_, false); }
    // The screen has gone, and the finger with it.
    void forget() { isTouched_ = isPulled_ = false; }

    // How far the content is pulled down past its top.
    static float lengthOf(const engine::ListView* list);

private:
    void onTouch(engine::TouchPhase phase);

    engine::Weak<engine::ListView> list_;
    engine::Weak<engine::Node> sign_;
    engine::Weak<engine::Label> words_;
    std::function<void()> onPulled_;
    float beganY_ = 0;
    bool isTouched_ = false;
    bool isPulled_ = false;
};
