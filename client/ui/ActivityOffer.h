// Which of the server's activities this client can take part in.
#pragma once

#include <rapidjson/document.h>

namespace ui {

// Whether somebody on the bus does the activity's part, and has what it takes: a video that is ready, a way to pay.
bool canOffer(const rapidjson::Value& activity);

} // namespace ui
