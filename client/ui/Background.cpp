#include "ui/Background.h"

#include "engine/draw/Sprite.h"
#include "engine/draw/Texture.h"
#include "engine/store/Files.h"
#include "framework/ConfigFunction.h"
#include "framework/QELDirector.h"
#include "framework/QELVisibleRect.h"
#include "framework/layout/QELReader.h"
#include "session/UserManager.h"
#include "ui/MainUtil.h"

#include <algorithm>

void ui::coverWindow(engine::Sprite* picture) {
    const engine::Size window = qel::QELVisibleRect::getVisibleSize();
    const engine::Size size = picture->contentSize();
    if (size.width <= 0 || size.height <= 0) return;
    constexpr float Spare = 2; // or the last column of pixels stays black at some sizes
    const float scale = std::max((window.width + Spare) / size.width, (window.height + Spare) / size.height);
    const engine::SpriteFrame* frame = picture->spriteFrame();
    const std::string file = frame ? engine::textures().keyOf(frame->texture) : "";
    const bool hasOwnSize = engine::files().exists(file + ".density");
    picture->setScale(hasOwnSize ? std::max(1.f, scale) : scale);
}

namespace {

// What the user or the hall has chosen; "" where each screen keeps its own picture.
std::string chosenBackground() {
    constexpr char Evening[] = "bg/main.png"; // the light in which all screens are painted
    const std::string standard = fn::config("BACKGROUND");
    const std::string picture = UserManager::getInstance()->getStringForKey("cur_background", standard);
    return picture == Evening ? "" : picture;
}

void showBackground(engine::Sprite* sprite, const std::string& picture) {
    ui::coverWindow(sprite);
    if (picture.empty()) return;
    if (MainUtil::isPictureAddress(picture)) {
        // Ends with the sprite: the screen may be gone when the picture arrives.
        qel::QELDirector::getInstance()->downloadSprite(picture, sprite, qel::QELVisibleRect::getVisibleSize(), sprite);
    } else if (engine::Texture* texture = engine::textures().load(picture)) {
        sprite->setTexture(texture);
        ui::coverWindow(sprite);
    }
}

} // namespace

// The same light, painted as one sees it from a table: "bg/lake_dawn_table.jpg" beside "bg/lake_dawn.jpg".
std::string ui::tableBackground() {
    const std::string picture = chosenBackground();
    std::string painted = picture;
    painted.insert(std::min(picture.rfind('.'), picture.size()), "_table");
    return engine::files().exists(painted) ? painted : picture;
}

void MainUtil::setBackgroundImage(qel::QELReader* reader) {
    if (auto* sprite = reader->find<engine::Sprite>("bg")) showBackground(sprite, chosenBackground());
}

// Tables have no layout to find it in: they bring the lake that they stand before.
void MainUtil::setBackgroundImage(engine::Sprite* sprite) {
    if (sprite) showBackground(sprite, ui::tableBackground());
}
