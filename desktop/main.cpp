#include "app/GameApplication.h"
#include "desktop/DemoPayment.h"
#include "desktop/LayoutView.h"
#include "desktop/MainLoop.h"
#include "desktop/Phone.h"
#include "desktop/PlayerPlace.h"
#include "desktop/walk/Walk.h"
#include "engine/core/LogFile.h"
#include "engine/core/Loop.h"
#include "engine/store/Files.h"
#include "engine/store/ResourceFolder.h"
#include "hall/LastRounds.h"
#include "hall/Rehearsal.h"
#include "hall/Terminal.h"

#include <cerrno>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <malloc.h>
#include <unistd.h>

namespace {

void findResources() {
    engine::files().setRoot(engine::resourceFolder().string());
    engine::files().setSearchPaths({"main_resources", ""});
}

// Room for a picture goes back to the machine with the picture. Left alone, the library would keep ever more of it once
// the first large ones have gone. What each frame needs stays: to get it anew costs more than to draw without a chip.
void giveMemoryBack() {
    mallopt(M_MMAP_THRESHOLD, 1 << 20);
    mallopt(M_TRIM_THRESHOLD, 16 << 20);
}

// A folder for one run, gone with it.
class VisitorsFolder {
public:
    // False when there can be none, which is said.
    bool open() {
        std::error_code error;
        const std::filesystem::path place = std::filesystem::temp_directory_path(error);
        std::string name = (place / "cardhall-visit-XXXXXX").string();
        if (!error && mkdtemp(name.data())) path_ = name;
        if (!path_.empty() && engine::files().setWritablePath(path_ + "/")) return true;
        std::fputs("There is no folder for a visit. TMPDIR may name one, without a blank.\n", stderr);
        return false;
    }
    ~VisitorsFolder() {
        std::error_code ignored;
        if (!path_.empty()) std::filesystem::remove_all(path_, ignored);
    }

private:
    std::string path_;
};

// Whether the hall and its players can be kept there. Else it is said why.
bool canKeepIn(const std::string& home) {
    if (::access(home.c_str(), W_OK | X_OK) == 0) return true;
    if (errno != ENOENT) // else the log says why there is no such folder
        hall::terminal().warn("Nothing can be written to " + home + ": " + std::strerror(errno));
    return false;
}

// People read the terminal: the codes for phones, and what goes wrong.
void keepLog(const std::string& folder) {
    constexpr std::size_t Limit = 2'000'000;
    std::error_code error;
    std::filesystem::create_directories(folder, error);
    const std::string file = folder + "log.txt";
    const bool isKept = engine::logToFile(file, Limit);
    hall::terminal().warn((isKept ? "What the program does is written to " : "No log can be written to ") + file);
}

bool openHall(hall::Server& server) {
    if (!server.start()) return false;
    Phone::connect();
    DemoPayment::connect();
    startUp({.game = server.url(), .upload = server.url(), .download = server.url()});
    return engine::Application::instance()->onLaunch();
}

// The next window may be his.
void closeWindow(PlayerPlace& player) {
    MainLoop::close();
    player.leave();
}

// The hall is seen by a new guest, who leaves no trace. The exit code of the program.
int walkThrough(const std::string& folder, PlayerPlace& player) {
    VisitorsFolder visit;
    if (!visit.open()) return 1;
    keepLog(folder + "/");
    hall::Rehearsal server;
    if (!openHall(server)) return 1;
    const bool isWhole = Walk(server, folder).run();
    closeWindow(player);
    return isWhole ? 0 : 1;
}

} // namespace

int main(int count, char** arguments) {
    int exitCode = 0;
    const std::optional<Options> options = Options::read(count, arguments, exitCode);
    if (!options) return exitCode;

    giveMemoryBack();
    engine::enterEngineThread();
    findResources();
    const bool isLayout = !options->layout.empty();
    if (!isLayout) GameApplication::prepareLaunch();
    MainLoop loop;
    if (!loop.open(*options)) return 1;

    PlayerPlace player;
    if (!loop.walkFolder().empty()) return walkThrough(loop.walkFolder(), player);
    VisitorsFolder visit;
    hall::Server server;
    if (isLayout) {
        if (!visit.open() || !showLayout(options->layout)) return 1;
    } else {
        const std::string home = engine::files().writablePath();
        if (!canKeepIn(home)) return 1;
        player.take(home);
        server.keepIn(home + "hall.db");
        keepLog(home);
        if (!openHall(server)) return 1;
    }
    exitCode = loop.run();
    closeWindow(player);
    if (!isLayout) hall::finishRounds(server);
    return exitCode;
}
