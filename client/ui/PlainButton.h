// A button for a picture that code knows. It is one of layout/button.qel, which makes the buttons of this look click;
// other looks may have no such layout.
#pragma once

#include "engine/store/Files.h"
#include "engine/ui/Button.h"
#include "framework/layout/QELReader.h"

namespace ui {

inline engine::Button* createPlainButton() {
    constexpr const char* Own = "layout/button.qel";
    auto* own = engine::files().exists(Own) ? qel::QELReader::create()->read<engine::Button>(Own) : nullptr;
    return own ? own : engine::Button::create();
}

} // namespace ui
