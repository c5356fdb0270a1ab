/*
 * Starts the program and takes it through launch, background and return. startUp() stores the
 * server addresses in the bus's configuration and makes the one application; onLaunch() then sets
 * up screen, resources and commands around the loading scene. The two background methods share
 * leftAt_, from which the time away is worked out.
 */
#include "app/GameApplication.h"

#include "app/Commands.h"
#include "engine/core/Log.h"
#include "engine/draw/Texture.h"
#include "engine/scene/Director.h"
#include "engine/scene/Screen.h"
#include "engine/sound/Audio.h"
#include "engine/store/Files.h"
#include "framework/FunctionFactory.h"
#include "framework/QELDirector.h"
#include "session/SuppliedFunction.h"
#include "ui/BrowserController.h"

#include <algorithm>
#include <utility>

namespace {

constexpr engine::Size Design{1334, 750};

// What the loading screen shows.
constexpr const char* FirstPictures[] = {"bg/login.png", "ui/common.png", "ui/lobby.png", "ui/logo.png"};

GameApplication* application = nullptr;

void findResources() { engine::files().setSearchPaths({"app_resources", "main_resources"}); }

} // namespace

void startUp(const Servers& servers) {
    engine::log("The hall starts up");
    fn::FunctionFactory* bus = fn::FunctionFactory::getInstance();
    for (const auto& [key, value] : {std::pair<const char*, std::string>{"APPID", "3"},
                                     {"HOST", servers.game},
                                     {"HOST_DL", servers.game},
                                     {"HOST_UPLOAD", servers.upload},
                                     {"HOST_DNLOAD", servers.download},
                                     {"WEB_SITE", servers.webSite}})
        bus->invoke("config", "set " + std::string(key) + " " + value);
    BrowserController::trustServers();
    SuppliedFunction::makeAll(SuppliedFunction::When::StartUp);
    if (!application) application = new GameApplication;
    application->servers = servers;
}

GameApplication* GameApplication::getInstance() { return application; }

void GameApplication::fitDesign() {
    const engine::Size frame = engine::screen().frameSize();
    // A 2400 by 1080 screen has a ratio of 2.22 and keeps the height fixed; 1024 by 768 has 1.33
    // and keeps the width. The design's own 1.78 counts as not wide.
    const bool isWide = double(frame.width / frame.height) > 1.8;
    engine::screen().setDesignResolution(Design, isWide ? engine::ResolutionPolicy::FixedHeight
                                                        : engine::ResolutionPolicy::FixedWidth);
}

void GameApplication::prepareLaunch() {
    // The search paths must stand before the pictures are looked up. onLaunch() sets them again,
    // as this step may be left out.
    findResources();
    for (const char* picture : FirstPictures)
        engine::textures().prepare(picture);
}

bool GameApplication::onLaunch() {
    fitDesign();
    findResources();
    engine::director().setFrameInterval(1 / 60.f);
    qel::QELDirector* director = qel::QELDirector::getInstance();
    director->loadResource("main", "layout/resource.qel");
    director->runScene("layout/loading.qel");
    // Asks the bus, so whoever supplies "push" must have registered it before the launch. Without
    // it the application polls instead.
    const bool hasPushService = fn::FunctionFactory::getInstance()->containsFunction("push");
    registerCommands(*this, hasPushService);
    if (!hasPushService) startPushPoll();
    return true;
}

void GameApplication::onBackground() {
    // A second call without a return in between keeps the first time, so the whole absence is
    // counted.
    if (!leftAt_) leftAt_ = std::chrono::system_clock::now();
    engine::director().pause();
    engine::audio().pauseAll();
}

void GameApplication::onForeground() {
    const auto now = std::chrono::system_clock::now();
    // Takes the time and clears it in one step, ready for the next absence. If none was noted, the
    // time away is 0.
    const std::chrono::duration<double> away = now - std::exchange(leftAt_, std::nullopt).value_or(now);
    engine::director().resume(std::max(away.count(), 0.0)); // somebody may have set it back
    engine::audio().resumeAll();
}
