// The application object: what the platform tells the program about its life. Constructing one makes it the engine's
// one instance.
#pragma once

namespace engine {

class Application {
public:
    Application();
    virtual ~Application();
    static Application* instance();

    // Once, on the engine thread, when the window exists and before the first frame; false ends the program.
    virtual bool onLaunch() = 0;
    virtual void onBackground() = 0;
    virtual void onForeground() = 0;
};

} // namespace engine
