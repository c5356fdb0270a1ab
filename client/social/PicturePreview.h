// Shows a picture of a chat or a post large, over the screen that it stands on.
#pragma once

#include <string>

namespace engine {
class Node;
}

// `path` is where the file server keeps the picture ("/upload/..."); of anything else only the frame is shown.
void showPicturePreview(engine::Node* parent, const std::string& path);
