// The engine for a test: its own writable folder, no display, and a clock that only the test moves.
#pragma once

#include "engine/core/Loop.h"
#include "engine/core/Object.h"
#include "engine/draw/Canvas.h"
#include "engine/scene/Director.h"
#include "engine/scene/Input.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Screen.h"
#include "engine/store/Files.h"
#include "engine/store/ResourceFolder.h"

#include <gtest/gtest.h>

#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <functional>
#include <unistd.h>

class EngineTest : public testing::Test {
protected:
    EngineTest() {
        engine::enterEngineThread();
        engine::screen() = {};
        static int count = 0; // what is kept in one test's folder is not found in the next
        folder_ = std::filesystem::temp_directory_path() /
                  ("cardhall-test-" + std::to_string(::getpid()) + '-' + std::to_string(++count));
        std::filesystem::remove_all(folder_); // of a killed test whose number has come round again
        std::filesystem::create_directories(folder_);
        engine::files().setWritablePath(folder_.string() + "/");
    }
    ~EngineTest() override {
        engine::ReleasePool::drain();
        std::error_code ignored;
        std::filesystem::remove_all(folder_, ignored);
    }
    // The scenes go while what the test holds is still there: nodes may tell it that they leave.
    void TearDown() override {
        engine::director().reset();
        engine::director().step(1, false); // the first tap of the next test is no second one
        engine::ReleasePool::drain();
    }

    // The hall's own layouts, pictures and texts, as the build puts them together.
    static void useResources() { engine::files().setRoot(engine::resourceFolder().string()); }

    // The folder in which the player of this test keeps his own pictures.
    std::filesystem::path useOwnPictures() const {
        const std::filesystem::path pictures = folder() / "my pictures";
        std::filesystem::create_directories(pictures);
        std::ofstream(folder() / "user-dirs.dirs") << "XDG_PICTURES_DIR=\"" << pictures.string() << "\"\n";
        setenv("XDG_CONFIG_HOME", folder().c_str(), 1);
        return pictures;
    }

    // Draws into memory from here on: for tests that look at pixels.
    void openCanvas(engine::Size pixels = {1334, 750}) {
        ASSERT_TRUE(engine::canvas().openOffscreen(pixels));
        engine::screen().setFrameSize(pixels);
    }

    // A scene that is on screen.
    engine::Scene* runScene() {
        engine::Scene* scene = engine::Scene::create();
        engine::director().runScene(scene);
        frame();
        return scene;
    }

    // Where there is a hall, the clock stands until it has answered.
    virtual void frame(float seconds = 1 / 60.f, bool draws = true) { engine::director().step(seconds, draws); }
    void frames(int count) {
        for (int i = 0; i < count; ++i)
            frame();
    }
    // Lets the time pass in frames of a 60th second.
    void pass(double seconds) { frames(int(seconds * 60 + 0.5)); }

    // Seconds until what takes its own time must have come. The machine may be busy with other things, too.
    static constexpr int Patience = 60;

    // Runs frames until the condition holds: for answers of the network. False when they take too long.
    bool frameUntil(const std::function<bool()>& condition) {
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(Patience);
        while (!condition()) {
            if (std::chrono::steady_clock::now() > end) return false;
            engine::waitForPosted(0.05);
            frame();
        }
        return true;
    }

    static void pressBack() {
        engine::input().keyPressed(engine::KeyCode::Back);
        engine::input().keyReleased(engine::KeyCode::Back);
    }

    const std::filesystem::path& folder() const { return folder_; }

private:
    std::filesystem::path folder_;
};
