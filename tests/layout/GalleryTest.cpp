/*
 * Reads each layout of one folder with a fresh reader and, if its root is a scene, runs it for a
 * while. Meanwhile a log sink collects the lines that sound like trouble, and there must be none
 * at the end.
 */
#include "engine/core/Log.h"
#include "layout/LayoutTest.h"

#include <gmock/gmock.h>

using namespace engine;

// The layouts in files/ show every element of the vocabulary. They are read, run and drawn without a complaint.
TEST_F(LayoutTest, ShowsEveryElement) {
    const auto source = resourceFolder() / "../../../tests/layout/files";
    useResources();
    openCanvas();

    std::vector<std::string> complaints;
    setLogSink([&](const std::string& line) {
        // 'nvalid' fits both 'Invalid' and 'invalid'.
        for (const char* word : {"can't", "Can't", "cannot", "Cannot", "left out", "nvalid", "error"})
            if (line.find(word) != line.npos) complaints.push_back(line);
    });
    for (const auto& entry : std::filesystem::directory_iterator(source)) {
        if (entry.path().extension() != ".qel") continue;
        // A layout may set search paths itself, so they are set afresh for each file.
        files().setSearchPaths({"main_resources", source.string()});
        reader = qel::QELReader::create();
        auto* root = reader->read(entry.path().string());
        ASSERT_TRUE(root) << entry.path();
        if (auto* scene = as<Scene>(root)) director().runScene(scene);
        pass(1);
    }
    setLogSink({});
    EXPECT_THAT(complaints, testing::IsEmpty());
}
