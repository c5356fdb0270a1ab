// The picture behind a screen.
#pragma once

namespace engine {
class Sprite;
}

namespace ui {

// The picture is larger than the window, which cuts out its own shape. A small one grows.
void coverWindow(engine::Sprite* picture);

} // namespace ui
