// The picture behind a screen.
#pragma once

#include <string>

namespace engine {
class Sprite;
}

namespace ui {

// The picture covers the window, which cuts off what goes beyond. One whose density is noted beside it has its own size
// unless that is too small: more of it is seen in a larger window.
void coverWindow(engine::Sprite* picture);

// What the user or the hall has chosen for the tables: a file or an address; "" where they keep their own.
std::string tableBackground();

} // namespace ui
