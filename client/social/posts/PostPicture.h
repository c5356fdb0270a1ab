// Pictures of posts and chats in places of a fixed size: what is too wide or too high for the place is cut off at its
// edges.
#pragma once

#include "engine/core/Geometry.h"

#include <string>

namespace engine {
class Sprite;
}

// `path` is where the file server keeps the picture ("/upload/..."), or its whole address. The sprite comes into sight
// with it.
void showPostPicture(engine::Sprite* sprite, const std::string& path, engine::Size size);

// A picture of this machine, which is read without holding up the frames.
void showLocalPicture(engine::Sprite* sprite, const std::string& file, engine::Size size);

// The same for the picture that a sprite shows already. It hangs by its middle then, as after any new picture.
void cutTo(engine::Sprite* sprite, engine::Size size);

// Whether others can see the picture at this path; one of this machine has to be uploaded first.
bool isOnServer(const std::string& path);
