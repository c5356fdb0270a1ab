// Brings files to the hall's file server, as the phone's own side does for the screens.
#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <optional>
#include <string>

// Told the file's path on the server; "" when it did not arrive there.
using Uploaded = std::function<void(const std::string& path)>;

// While the line is gone, the file is kept and sent again; after some minutes it is given up, and at once when the
// server refuses it. The player hears why.
void uploadBytes(const std::string& address, std::string bytes, Uploaded onUploaded);

// A voice as it is. Of a picture only what can be seen goes out, at the size of a screen; `isSquare` cuts off what an
// avatar has no room for. Anything else goes nowhere.
void uploadFile(const std::string& address, const std::string& file, bool isSquare, Uploaded onUploaded);

// One upload may overtake another, but the screens are told in the order in which they have asked.
class UploadTurns {
public:
    explicit UploadTurns(Uploaded tell)
        : queue_(std::make_shared<Queue>(Queue{std::move(tell), {}})) {}

    // What hears of the next upload. It has to be told, also of a failure. `onTold` follows when its turn has come.
    Uploaded next(Uploaded onTold = {});

private:
    struct Turn {
        Uploaded onTold;
        std::optional<std::string> path; // nothing while the upload is under way
    };
    struct Queue {
        Uploaded tell;
        std::deque<std::shared_ptr<Turn>> turns;
    };
    std::shared_ptr<Queue> queue_;
};
