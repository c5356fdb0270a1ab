// A scene with widgets, and a finger.
#pragma once

#include "engine/scene/Input.h"
#include "engine/ui/Button.h"
#include "support/EngineTest.h"

#include <gmock/gmock.h>

class WidgetTest : public EngineTest {
protected:
    void SetUp() override { scene = runScene(); }

    // A button without pictures, its lower left corner at (x, y).
    engine::Button* addButton(engine::Node* parent, const std::string& name, engine::Rect area) {
        engine::Button* button = engine::Button::create();
        button->setName(name);
        button->setAnchorPoint({0, 0});
        button->setPosition(area.origin());
        button->setContentSize(area.size());
        record(button);
        parent->addChild(button);
        return button;
    }

    // Writes the steps of a widget's touches and its clicks down, with its name.
    void record(engine::Widget* widget) {
        widget->setOnTouch([this](engine::Widget* sender, engine::TouchPhase phase) {
            static const char* const names[] = {"began", "moved", "ended", "cancelled"};
            if (phase != engine::TouchPhase::Moved) heard.push_back(sender->name() + " " + names[int(phase)]);
        });
        widget->setOnClick([this](engine::Widget* sender) { heard.push_back(sender->name() + " clicked"); });
    }

    void press(engine::Vec2 point) { engine::input().touchBegan(0, point); }
    void lift(engine::Vec2 point) { engine::input().touchEnded(0, point); }
    void tap(engine::Vec2 point) {
        press(point);
        frame();
        lift(point);
    }
    // A finger that is down moves there in steps, one a frame.
    void moveTo(engine::Vec2 from, engine::Vec2 to, int steps = 10) {
        for (int i = 1; i <= steps; ++i) {
            engine::input().touchMoved(0, from + (to - from) * (float(i) / float(steps)));
            frame();
        }
    }
    void drag(engine::Vec2 from, engine::Vec2 to, int steps = 10) {
        press(from);
        frame();
        moveTo(from, to, steps);
        lift(to);
    }

    std::vector<std::string> takeHeard() { return std::exchange(heard, {}); }

    engine::Scene* scene = nullptr;
    std::vector<std::string> heard;
};
