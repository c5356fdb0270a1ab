#include "app/GameApplication.h"
#include "desktop/DemoPayment.h"
#include "desktop/LayoutView.h"
#include "desktop/MainLoop.h"
#include "desktop/Phone.h"
#include "desktop/PlayerPlace.h"
#include "desktop/walk/Walk.h"
#include "engine/core/Loop.h"
#include "engine/draw/Canvas.h"
#include "engine/scene/Director.h"
#include "engine/sound/Audio.h"
#include "engine/store/Files.h"
#include "hall/Server.h"
#include "room/NetworkManager.h"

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

bool openHall(hall::Server& server) {
    if (!server.start()) return false;
    Phone::connect();
    DemoPayment::connect();
    startUp({.game = server.url(), .upload = server.url(), .download = server.url()});
    return engine::Application::instance()->onLaunch();
}

// Nothing of the player goes on, and the next window may be his.
void closeWindow(PlayerPlace& player) {
    NetworkManager::sharedNetworkManager()->dropRoom();
    engine::audio().stopAll();
    engine::audio().stopMusic();
    engine::director().reset();
    engine::canvas().close();
    player.leave();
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
    const bool isLayout = !options->layout.empty();
    std::optional<VisitorsFolder> visit; // the hall is seen by a new guest, who leaves no trace
    PlayerPlace player;
    hall::Server server;
    if (isWalk || isLayout) {
        visit.emplace();
    } else {
        const std::string home = engine::files().writablePath();
        player.take(home);
        server.keepIn(home + "hall.db");
    }
    if (isLayout ? !showLayout(options->layout) : !openHall(server)) return 1;
    exitCode = isWalk ? !Walk(server, loop.walkFolder()).run() : loop.run();
    closeWindow(player);
    return exitCode;
}
