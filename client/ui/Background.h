// The picture behind a screen.
#pragma once

#include <string>

namespace engine {
class Sprite;
}

namespace ui {

// The picture is larger than the window, which cuts out its own shape. A small one grows.
void coverWindow(engine::Sprite* picture);

// What the user or the hall has chosen for the tables: a file or an address; "" where they keep their own.
std::string tableBackground();

} // namespace ui
