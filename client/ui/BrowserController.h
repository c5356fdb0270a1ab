// Shows a web page, or a file of the program's own, with buttons to go back, forward and to load it again.
#pragma once

#include "framework/QELController.h"

#include <string>

class BrowserController : public qel::QELController {
public:
    // The popup's root, or null when its layout cannot be loaded.
    static engine::Node* show(engine::Node* parent, const std::string& address);
    // Whose pages are shown in the game: those of the hall's servers, as the settings name them.
    static void trustServers();

    void onEnter() override;

    QEL_COMPONENT(BrowserController)

private:
    void onLoadUrl();
    void leadAway(const std::string& address);
};
