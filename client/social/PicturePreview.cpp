/*
 * Opens a dialog whose placeholder pulses while the picture is downloaded, and starts a timer that
 * tells the player when this takes long. The finished download leads to fit(), which ends the
 * timer and the pulse and sizes the picture to the frame.
 */
#include "social/PicturePreview.h"

#include "engine/draw/Sprite.h"
#include "engine/scene/Action.h"
#include "social/SocialDialog.h"
#include "social/posts/PostPicture.h"
#include "ui/MainUtil.h"
#include "ui/MessageController.h"

#include <algorithm>

namespace {

constexpr int Height = 700;       // asked of the file server
constexpr float HalfPulse = 0.5f; // while the picture is on its way
constexpr const char* Slow = "slow";
constexpr float SecondsToWait = 5; // until the player is told why nothing comes

// Shrinks to the tighter side and never enlarges: 1400 x 700 in a room of 700 x 700 gives min(1,
// 0.5, 1) = 0.5.
void fit(engine::Sprite* preview, engine::Size room) {
    preview->unschedule(Slow);
    // The endless pulse would otherwise go on overwriting the scale set below.
    preview->stopAllActions();
    const engine::Size size = preview->contentSize();
    preview->setScale(std::min({1.f, room.width / size.width, room.height / size.height}));
}

} // namespace

void showPicturePreview(engine::Node* parent, const std::string& path) {
    SocialDialog* dialog = SocialDialog::open(parent, "layout/socialpreviewimage.qel", "rect", SocialDialog::CardTag);
    if (!dialog) return;
    dialog->onClick("close", {});
    auto* preview = dialog->reader->find<engine::Sprite>("preview");
    const engine::Node* rect = dialog->reader->find("rect");
    if (!preview || !rect) return;
    preview->runAction(
        engine::repeatForever(engine::sequence({engine::scaleTo(HalfPulse, 0.95f), engine::scaleTo(HalfPulse, 1)})));
    // Leaves before the timer is set, as no download will follow.
    if (!isOnServer(path)) return;
    preview->scheduleOnce(
        Slow, [](float) { MessageController::tipRes("main", "msg3"); }, SecondsToWait);
    // The callback keeps a copy of the frame's size and so needs no pointer to `rect`.
    qel::QELDirector::getInstance()->downloadSprite(
        MainUtil::getDownloadThumbnailUrl(path, Height), preview, {},
        [preview, room = rect->contentSize()](const std::string&) { fit(preview, room); }, dialog);
}
