// The application: what happens when the program starts, goes to the background and comes back.
//
// startUp() comes first, while the library is being loaded. It tells the bus where the servers are and makes the one
// application object, which the platform then launches:
//
//     startUp({.game = hall.url()});
//     engine::Application::instance()->onLaunch();
//
// The launch fits the design to the screen, puts the named commands on the bus and shows the loading screen, which
// signs the user in.
#pragma once

#include "engine/scene/Application.h"
#include "session/services/GameServices.h"

#include <chrono>
#include <optional>
#include <string>

// Where the servers are, without a "/" at the end. Without other settings they run on this machine.
struct Servers {
    std::string game = "http://127.0.0.1:81";
    std::string upload = "http://127.0.0.1:89";
    std::string download = "http://127.0.0.1";
    std::string voice = "127.0.0.1:82"; // of the test console
    std::string webSite = "127.0.0.1";  // the host name that shared pictures carry
};

// May be called again with other servers; there is one application all the same.
void startUp(const Servers& servers = {});

class GameApplication : public engine::Application, public GameServices {
public:
    static GameApplication* getInstance(); // null before startUp()

    bool onLaunch() override;
    void onBackground() override;
    void onForeground() override;

    // Reads the pictures of the first screen, if somebody has the time before the launch: while the window opens, say.
    static void prepareLaunch();

    // Fits the design of all layouts to the screen: wide ones show all of its height, others all of its width.
    static void fitDesign();

    Servers servers; // as they were at start-up: the "config" store may say something else by now

private:
    // For the background. The steady clock stands still while a phone sleeps.
    std::optional<std::chrono::system_clock::time_point> leftAt_;
};
