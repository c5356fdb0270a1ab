#include "desktop/LayoutView.h"

#include "engine/draw/ColorLayer.h"
#include "engine/scene/Director.h"
#include "framework/QELDirector.h"

#include <filesystem>

using namespace engine;

namespace {

// Rows and popups have no ground of their own.
const Color4 Ground{0x17, 0x63, 0x5c};

// A part of a screen that says nothing about its place stands in the middle.
void placeInMiddle(Node* part, Size window) {
    const Size size = part->contentSize();
    if (part->position() != Vec2() || size.width <= 0 || size.height <= 0) return;
    part->setPosition(Vec2(window) / 2 - part->boundingBox().center());
}

} // namespace

bool showLayout(const std::string& file) {
    const std::string path = std::filesystem::exists(file) ? std::filesystem::absolute(file).string() : file;
    Node* root = qel::QELDirector::load(path);
    if (!root) return false;
    auto* scene = as<Scene>(root);
    if (!scene) {
        scene = Scene::create();
        scene->addChild(ColorLayer::create(Ground));
        scene->addChild(root);
        placeInMiddle(root, scene->contentSize());
    }
    director().runScene(scene);
    return true;
}
