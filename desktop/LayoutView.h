// Shows one layout file in place of the hall, for those who draw and write layouts: its controllers, events and
// animations are at work as on a screen of the hall.
#pragma once

#include <string>

// A path of the file system or the name of a resource ("layout/main.qel"). False with a log line when there is none.
bool showLayout(const std::string& file);
