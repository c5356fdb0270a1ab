// Holds the table's top bar and passes the table's states on to its controller.
#pragma once

#include "engine/scene/Scene.h"
#include "landlord/hud/GameTopController.h"

#include <string>

class GameBarLayer : public engine::Layer {
public:
    static GameBarLayer* create() { return engine::make<GameBarLayer>(); }
    void onEnter() override;

    // What the bar offers follows what the table is doing.
    void doEnterRoom();
    void doPlayerFinding();
    void doPlayerWait();
    void doPlaying();
    void doReconnection();
    void showCount(const int* counts);
    void setRobotEnable(bool enable);
    void doVerdict();
    void onNotice(const std::string& content, const std::string& action);

    // --- For buttons of the table: another one, or none
    void changetableCallback(engine::Node* sender);
    void quit();

private:
    engine::Weak<GameTopController> m_pTopController;
};
