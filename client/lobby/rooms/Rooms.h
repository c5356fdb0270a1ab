// What the screens about friend rooms have in common.
#pragma once

#include "framework/QELDirector.h"

#include <functional>
#include <string>

namespace qel {
class QELReader;
}

namespace rooms {

// Asks the hall for a new room. Who gets none hears why. `onEnd` is told whenever the hall has answered or failed,
// before the others.
struct Wish {
    qel::QELDirector::Params form;
    qel::Owner owner;
    std::function<void()> onEnd = {};
    std::function<void(const std::string& number)> onOpened;
    std::function<void(int code)> onRefused = [](int) {}; // see service::Refusal
};
void open(Wish wish);

// Takes the player to the table of that room.
void join(const std::string& number);
// Asks for the room's number first. Without a parent the pad stands on the running scene.
void joinByNumber(engine::Node* parent, const std::string& mode);

// Tells the player how it went when he shares a room, also long after the screen has gone where he began to.
void hearShareResults();

// A row that is one picture to tap: its button "visit" takes the name of the picture, and is a little
// darker under the finger.
void fillPictureRow(qel::QELReader* row, const std::string& frame, std::function<void()> onTap);

} // namespace rooms
