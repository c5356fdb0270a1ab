// Layouts for a test, written out beside what is expected of them.
#pragma once

#include "framework/layout/QELReader.h"
#include "support/EngineTest.h"

#include <fstream>

class LayoutTest : public EngineTest {
protected:
    // A layout file of that content.
    std::string file(const std::string& content) {
        const std::string path = (folder() / (std::to_string(++files_) + ".qel")).string();
        std::ofstream(path) << content;
        return path;
    }

    // The root of a layout of that content, or the one node in it that the test is about.
    template <class T = engine::Node>
    T* read(const std::string& content, engine::Object* parent = nullptr) {
        return engine::as<T>(reader->read(parent, file(content)));
    }

    // Reads the layout into a scene that is on screen.
    engine::Scene* show(const std::string& content) {
        engine::Scene* scene = runScene();
        read(content, scene);
        return scene;
    }

    engine::Ref<qel::QELReader> reader = qel::QELReader::create();

private:
    int files_ = 0;
};
