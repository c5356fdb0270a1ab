// The desktop's own dialog that asks for a picture. It is a program of the desktop; the game goes on meanwhile.
#pragma once

#include "framework/Owner.h"

#include <functional>
#include <string>
#include <sys/types.h>

class PictureDialog {
public:
    ~PictureDialog() { close(); }

    // Told the picture's path, or "" when the user closes the dialog.
    using Chosen = std::function<void(const std::string& file)>;
    // False when this desktop has no such dialog. One that is open already closes, as if by the user.
    bool open(const std::string& folder, Chosen onChosen);
    void close();

private:
    void read();

    const qel::Owner self_ = qel::Owner::makeNew();
    Chosen onChosen_;
    pid_t program_ = 0;
    int output_ = -1;
    std::string path_; // as far as it has come
};
