// What the screens about friend rooms have in common.
#pragma once

#include "framework/QELDirector.h"

#include <rapidjson/document.h>

#include <functional>
#include <string>

namespace qel {
class QELReader;
}

namespace rooms {

// Of the hall's answer to a wish for a new room.
enum Answer { Opened = 0, ScoreTooLow = 1, ItemsMissing = 2 };

// Asks the hall for a new room. Who has too many hears so, as does who cannot reach the hall; `onEnd` is told whenever
// the hall has answered or failed, before `onAnswer`.
void open(const qel::QELDirector::Params& form, qel::Owner owner, std::function<void()> onEnd,
          std::function<void(int answer, const rapidjson::Document& reply)> onAnswer);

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
