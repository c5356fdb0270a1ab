#include "desktop/LayoutView.h"
#include "desktop/MainLoop.h"
#include "desktop/TableScene.h"
#include "engine/core/Loop.h"
#include "engine/draw/Canvas.h"
#include "engine/scene/Director.h"
#include "engine/store/Files.h"

#include <filesystem>

namespace {

// The resources lie beside the folder of the program, in the build as well as where it is installed.
void findResources() {
    const std::filesystem::path program = std::filesystem::read_symlink("/proc/self/exe");
    engine::files().setRoot((program.parent_path().parent_path() / "resources").string());
    engine::files().setSearchPaths({"main_resources", ""});
}

} // namespace

int main(int count, char** arguments) {
    int exitCode = 0;
    const std::optional<Options> options = Options::read(count, arguments, exitCode);
    if (!options) return exitCode;

    engine::enterEngineThread();
    findResources();
    MainLoop loop;
    if (!loop.open(*options)) return 1;
    if (options->layout.empty())
        engine::director().runScene(TableScene::create());
    else if (!showLayout(options->layout))
        return 1;
    exitCode = loop.run();
    engine::director().reset();
    engine::canvas().close();
    return exitCode;
}
