/*
 * Takes a picture of the screen and hands it to a window for sharing; two static weak references
 * tell whether an earlier share is still under way.
 */
#include "ui/ScreenCapture.h"

#include "engine/core/Log.h"
#include "engine/draw/Canvas.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "framework/ConfigFunction.h"
#include "framework/QELDirector.h"

#include <memory>

void captureScreen(std::function<void(const std::string&)> onDone) {
    engine::canvas().capture("screenShot.png", [onDone = std::move(onDone)](bool saved, const std::string& path) {
        if (saved)
            onDone(path);
        else
            engine::log("captureScreen error");
    });
}

void shareScreen(const std::string& text) {
    static std::weak_ptr<const std::string> beingTaken;
    static engine::Weak<engine::Node> window;
    if (!beingTaken.expired() || (window && window->isRunning())) return;
    // The callback alone keeps this string after the return, so beingTaken expires when the
    // callback is destroyed, even if a failed capture never called it.
    const auto words = std::make_shared<const std::string>("game " + text + " " + fn::config("WEB_SITE") + " ");
    beingTaken = words; // until nobody waits for the picture any more
    captureScreen([words, here = engine::Weak(engine::director().runningScene())](const std::string& picture) {
        // The scene may have changed while the picture was written; the question would then open
        // over the wrong one.
        if (here.get() != engine::director().runningScene()) return;
        window = qel::QELDirector::getInstance()->openWindow("layout/invitetype.qel", *words + picture);
        if (window) window->setName("share");
    });
}
