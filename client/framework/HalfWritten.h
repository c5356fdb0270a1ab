// What the player had half written in a window that a card table has closed. It is there again when he opens that
// window once more: the same screen about the same thing, so a report on one player is not one on another.
//
// It is kept for as long as the scene runs over which it was written. Secrets are not kept, nor is what a screen has
// kept by itself as it left: it empties its field then.
#pragma once

namespace engine {
class Node;
class Scene;
} // namespace engine

namespace windows {

// Of a window that has just left the scene.
void keepWords(engine::Node* window, engine::Scene* scene);
// Into the fields of a window that has just opened, unless something stands there already.
void bringWords(engine::Node* window);

} // namespace windows
