// Layouts for a test, written out beside what is expected of them, and a controller that tells what becomes of it.
#pragma once

#include "engine/scene/Input.h"
#include "framework/QELController.h"
#include "support/EngineTest.h"

#include <fstream>

class Screens : public EngineTest {
protected:
    static qel::QELDirector* director() { return qel::QELDirector::getInstance(); }

    // A layout file of that content.
    std::string layout(const std::string& content) {
        const std::string path = (folder() / (std::to_string(++files_) + ".qel")).string();
        std::ofstream(path) << content;
        return path;
    }

    static void tap(engine::Vec2 point) {
        engine::input().touchBegan(1, point);
        engine::input().touchEnded(1, point);
    }

private:
    int files_ = 0;
};

// Registers a handler while it is on screen.
class ListeningController : public qel::QELController {
public:
    ListeningController() { ++alive; }
    ~ListeningController() override { --alive; }

    void onEnter() override {
        QELController::onEnter();
        text = owner()->userText();
        fn::FunctionFactory::getInstance()->addHandler(
            "listener", [this](const std::string&) { return text; }, this);
    }
    void onCommand(const std::string& command) override { commands.push_back(command); }

    std::string text;
    std::vector<std::string> commands;
    static inline int alive = 0;

    QEL_COMPONENT(ListeningController)
};
