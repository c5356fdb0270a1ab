#include "ui/ScreenCapture.h"

#include "engine/core/Log.h"
#include "engine/draw/Canvas.h"

void captureScreen(std::function<void(const std::string&)> onDone) {
    engine::canvas().capture("screenShot.png", [onDone = std::move(onDone)](bool saved, const std::string& path) {
        if (saved)
            onDone(path);
        else
            engine::log("captureScreen error");
    });
}
