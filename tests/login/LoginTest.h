// The first screens as a player meets them: the real layouts, touched at real places.
#pragma once

#include "engine/draw/Texture.h"
#include "engine/scene/Input.h"
#include "framework/FunctionFactory.h"
#include "framework/QELDirector.h"
#include "support/EngineTest.h"

class LoginTest : public EngineTest {
protected:
    static qel::QELDirector* director() { return qel::QELDirector::getInstance(); }
    static void config(const std::string& key, const std::string& value) {
        fn::FunctionFactory::getInstance()->invoke("config", "set " + key + " " + value);
    }

    void open(engine::Size pixels = {1334, 750}) {
        openCanvas(pixels);
        const bool isWide = pixels.width / pixels.height > 1.8f;
        engine::screen().setDesignResolution({1334, 750}, isWide ? engine::ResolutionPolicy::FixedHeight
                                                                 : engine::ResolutionPolicy::FixedWidth);
        const auto program = std::filesystem::read_symlink("/proc/self/exe");
        engine::files().setRoot((program.parent_path().parent_path() / "resources").string());
        engine::files().setSearchPaths({"app_resources", "main_resources"});
        director()->loadResource("main", "layout/resource.qel");
    }

    // With PICTURES set to a folder the test leaves there what it sees.
    static void look(const std::string& name) {
        if (const char* folder = std::getenv("PICTURES"))
            engine::canvas().readPixels().save(std::string(folder) + "/" + name + ".png");
    }
};
