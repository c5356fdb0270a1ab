/*
 * Keeps a pointer to the application object constructed last; destroying an older one leaves that
 * pointer alone.
 */
#include "engine/scene/Application.h"

namespace engine {

namespace {

Application* theApplication = nullptr;

}

Application::Application() { theApplication = this; }

Application::~Application() {
    if (theApplication == this) theApplication = nullptr;
}

Application* Application::instance() { return theApplication; }

} // namespace engine
