// Brings files to the hall's file server, as the phone's own side does for the screens.
#pragma once

#include <functional>
#include <string>

// Told the file's path on the server; "" when it did not arrive there.
using Uploaded = std::function<void(const std::string& path)>;

void uploadBytes(const std::string& address, std::string bytes, Uploaded onUploaded);

// Of a picture only what can be seen goes out, at the size of a screen; `isSquare` cuts off what an avatar has no room
// for. What is no picture goes nowhere.
void uploadPicture(const std::string& address, const std::string& file, bool isSquare, Uploaded onUploaded);
