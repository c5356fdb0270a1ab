#include "app/GameApplication.h"
#include "desktop/DemoPayment.h"
#include "desktop/LayoutView.h"
#include "desktop/MainLoop.h"
#include "desktop/Phone.h"
#include "desktop/walk/Walk.h"
#include "engine/core/Loop.h"
#include "engine/draw/Canvas.h"
#include "engine/scene/Director.h"
#include "engine/store/Files.h"
#include "hall/Server.h"

#include <filesystem>

namespace {

// The resources lie beside the folder of the program, in the build as well as where it is installed.
void findResources() {
    const std::filesystem::path program = std::filesystem::read_symlink("/proc/self/exe");
    engine::files().setRoot((program.parent_path().parent_path() / "resources").string());
    engine::files().setSearchPaths({"main_resources", ""});
}

// A folder for one run, gone with it.
class VisitorsFolder {
public:
    VisitorsFolder() {
        std::string name = (std::filesystem::temp_directory_path() / "cardhall-visit-XXXXXX").string();
        if (mkdtemp(name.data())) path_ = name;
        engine::files().setWritablePath(path_.string() + "/");
    }
    ~VisitorsFolder() { std::filesystem::remove_all(path_); }

private:
    std::filesystem::path path_;
};

bool openHall(hall::Server& server, bool isKept) {
    if (isKept) server.keepIn(engine::files().writablePath() + "hall.db");
    if (!server.start()) return false;
    Phone::connect();
    DemoPayment::connect();
    startUp({.game = server.url(), .upload = server.url(), .download = server.url()});
    return engine::Application::instance()->onLaunch();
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

    const bool isWalk = !loop.walkFolder().empty();
    std::optional<VisitorsFolder> folder; // the hall is seen by a new guest, who leaves no trace
    if (isWalk) folder.emplace();
    hall::Server server;
    if (!options->layout.empty() ? !showLayout(options->layout) : !openHall(server, !isWalk)) return 1;
    exitCode = isWalk ? !Walk(server, loop.walkFolder()).run() : loop.run();
    engine::director().reset();
    engine::canvas().close();
    return exitCode;
}
