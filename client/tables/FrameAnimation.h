// Frame animations of pictures that are numbered: "bomb%02d.png" from 1 to 14.
#pragma once

#include "engine/draw/Sprite.h"
#include "engine/scene/Action.h"

#include <string>
#include <vector>

// Shows the pictures of these numbers, one after another. Numbers without a picture are left out.
engine::FiniteAction* playFrames(const std::string& pattern, const std::vector<int>& numbers, float secondsPerFrame,
                                 bool restoresFirstPicture = false);
engine::FiniteAction* playFrames(const std::string& pattern, int first, int last, float secondsPerFrame,
                                 bool restoresFirstPicture = false);
