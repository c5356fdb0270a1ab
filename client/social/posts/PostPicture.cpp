/*
 * Fills sprites of a fixed size with pictures from the file server or from this machine. Both ways
 * end in cutTo, which keeps the middle of the picture in the proportion of the place and scales it
 * to fit. Local files are decoded aside, and the sprite is touched only after the work has been
 * posted back.
 */
#include "social/posts/PostPicture.h"

#include "engine/core/Loop.h"
#include "engine/draw/Photo.h"
#include "engine/draw/Sprite.h"
#include "engine/store/Files.h"
#include "framework/QELDirector.h"
#include "ui/MainUtil.h"

#include <algorithm>

namespace {

constexpr int Height = 250; // asked of the file server
constexpr float Density = 2;

} // namespace

void cutTo(engine::Sprite* sprite, engine::Size size) {
    const engine::SpriteFrame* frame = sprite->spriteFrame();
    if (!frame || !frame->texture || size.height <= 0) return;
    const engine::Size whole = frame->texture->size();
    const float proportion = size.width / size.height;
    // A picture of 400 by 300 for a square place keeps 300 by 300, and the corner lies at (50, 0),
    // so 50 go at either side.
    const engine::Size part{std::min(whole.width, whole.height * proportion),
                            std::min(whole.height, whole.width / proportion)};
    const engine::Vec2 corner((whole.width - part.width) / 2, (whole.height - part.height) / 2);
    // Holds the texture while the sprite gives up the frame through which it was reached.
    const engine::Ref<engine::Texture> texture = frame->texture;
    sprite->initWithSpriteFrame(engine::SpriteFrame::create(texture.get(), engine::Rect(corner, part)));
    sprite->scaleToSize(size);
}

bool isOnServer(const std::string& path) {
    return path.starts_with("/upload") || path.starts_with("http://") || path.starts_with("https://");
}

void showPostPicture(engine::Sprite* sprite, const std::string& path, engine::Size size) {
    if (!sprite || !isOnServer(path)) return;
    const std::string address = path.starts_with('/') ? MainUtil::getDownloadThumbnailUrl(path, Height) : path;
    qel::QELDirector::getInstance()->downloadSprite(
        address, sprite, size, [sprite, size](const std::string&) { cutTo(sprite, size); }, sprite);
}

void showLocalPicture(engine::Sprite* sprite, const std::string& file, engine::Size size) {
    if (!sprite) return;
    engine::runAside([file, size, target = engine::Weak<engine::Sprite>(sprite)] {
        engine::Image picture = engine::decodePhoto(engine::files().readBytes(file), engine::OwnPhoto);
        // A place of 120 by 130 allows 480 by 260 pixels; the ample width leaves something for
        // cutTo to take from wide pictures.
        picture = picture.fitInto(int(4 * size.width), int(Density * size.height));
        engine::post([target, size, picture = std::move(picture)] {
            // The sprite may have gone during the decoding.
            engine::Texture* texture = target ? engine::Texture::create(picture) : nullptr;
            if (!texture) return;
            target->initWithSpriteFrame(engine::SpriteFrame::create(texture));
            cutTo(target.get(), size);
        });
    });
}
