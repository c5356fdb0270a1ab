// Holds the table's top bar and passes the table's states on to its controller.
#pragma once

#include "engine/scene/Scene.h"

#include <string>

class GameBarLayer : public engine::Layer {
public:
    static GameBarLayer* create() { return engine::make<GameBarLayer>(); }

    // What the bar offers follows what the table is doing.
    void doEnterRoom() {}
    void doPlayerFinding() {}
    void doPlayerWait() {}
    void doPlaying() {}
    void doReconnection() {}
    void showCount(const int* counts) {}
    void setRobotEnable(bool enable) {}
    void onNotice(const std::string& content, const std::string& action) {}
};
