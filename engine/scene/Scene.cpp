#include "engine/scene/Scene.h"

#include "engine/scene/Screen.h"

namespace engine {

Scene::Scene() { setContentSize(screen().windowSize()); }
Scene::~Scene() = default;

Layer::Layer() { setContentSize(screen().windowSize()); }

void Layer::setTouchEnabled(bool enabled) { touchEnabled_ = enabled; }
void Layer::setKeyboardEnabled(bool enabled) { keyboardEnabled_ = enabled; }

} // namespace engine
