// The names by which layouts call keys.
#pragma once

#include "engine/scene/KeyCode.h"

#include <string_view>

// The code of "KEY_BACK", "KEY_F1" or "KEY_A"; None for a name that is none.
engine::KeyCode getKeyCode(std::string_view keyName);
