// What the player sees while the table connects: a piece of advice, and a spinner.
#pragma once

#include "engine/scene/Scene.h"

class LoadingLayer : public engine::Layer {
public:
    static LoadingLayer* create() { return engine::make<LoadingLayer>(); }
    LoadingLayer();
    // Where the layer has a progress bar.
    void switchProgress(int percent);
    void onEnter() override;
};
