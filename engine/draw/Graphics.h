// What the drawing classes know of the graphics chip.
#pragma once

namespace engine {

// Counts the canvases that were opened; 0 while none is open. Without one textures keep their sizes and no picture, so
// that whatever only measures and lays out runs on a machine without graphics.
int graphicsSession();

// Counts whatever changes how a texture looks: a frame of the same shapes is not the same picture then.
int textureChanges();

} // namespace engine
