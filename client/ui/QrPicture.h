// Codes that a phone's camera reads, as the hall draws them.
#pragma once

#include "framework/QELController.h"

#include <functional>
#include <string>

namespace ui {

// Where the hall has the picture of this content.
std::string qrPicturePath(const std::string& content);

// Shows the code in the screen's sprite "code", and "lbQrcode" with it, as soon as the picture is there; `onShown` gets
// the file. A hall that wants no codes hides the words alone.
void showQrPicture(qel::QELController* screen, const std::string& content,
                   std::function<void(const std::string& file)> onShown = {});

} // namespace ui
