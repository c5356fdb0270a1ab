// The user's pictures as a list, the newest first: for a desktop that has no dialog to ask for one.
#pragma once

#include "framework/QELController.h"
#include "ui/RowList.h"

#include <functional>
#include <string>

class PictureFolder : public qel::QELController {
public:
    // Told the picture's path, or "" when the user closes the list.
    using Chosen = std::function<void(const std::string& file)>;
    static void show(const std::string& folder, Chosen onChosen);
    // Where this desktop keeps pictures.
    static std::string standard();

    void onEnter() override;
    void onExit() override;

    QEL_COMPONENT(PictureFolder)

private:
    struct Question {
        std::string folder;
        Chosen onChosen;
    };
    void choose(const std::string& file);

    ui::RowList pictures_;
    Chosen onChosen_;
};
