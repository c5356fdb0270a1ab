// What the phone brings to the file server for a screen: a picture that the user picks, a file, a recording.
//
// The phone answers to a name on the bus and not to a screen: "imagePicker_callback", "upload_callback" and
// "audioRecorder_callback", each in the order in which it was asked. As not every phone keeps to that, it is given one
// file at a time. Here stands who has asked, so that a new avatar does not end in the chat that was opened meanwhile.
// The answer to a screen that has left reaches nobody, and neither does that to a user who has signed out.
#pragma once

#include <functional>
#include <string>

namespace engine {
class Node;
}

namespace uploads {

// Told the path on the file server, "" when nothing has come of it.
using Arrived = std::function<void(const std::string& path)>;

struct Pick {
    std::string way = "pick"; // or "take", with the camera; "pickAvatar" and "takeAvatar" cut it square
    std::string folder;       // of the file server
    // The picture is on its way; `file` is where the phone keeps it, if it tells. Some phones tell nothing at all.
    std::function<void(const std::string& file)> onChosen = {};
    Arrived onArrived;
};

// `asker` is a node that stays for as long as the screen wants the answer; null: the user wants it on any screen.
void pickPicture(engine::Node* asker, Pick pick);
void sendFile(engine::Node* asker, const std::string& file, const std::string& folder, Arrived onArrived);
// Ends the recording that is under way. Returns the file in which the phone keeps it until it has arrived, "" if it
// tells none.
std::string sendRecording(engine::Node* asker, const std::string& folder, Arrived onArrived);

} // namespace uploads
