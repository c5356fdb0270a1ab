// Who somebody at the table is, and what can be thrown at him.
//
// The popup's user data is the `User` of the seat. The card asks the hall for that player; until it has answered,
// nobody can be asked to become a friend.
#pragma once

#include "session/User.h"
#include "tables/SpentItems.h"
#include "tables/TablePopup.h"

#include <rapidjson/document.h>

class PlayerCard : public TablePopup {
public:
    void onEnter() override;
    void loadPlayerInfo(const User& player);
    void loadPropertyData(const rapidjson::Value& items);

protected:
    using TablePopup::TablePopup;

private:
    void askFor(int id);
    engine::Node* createItem(const rapidjson::Value& item);
    void throwItem(int id, int code, int price);

    const std::shared_ptr<tables::SpentItems> spent_ = tables::SpentItems::ofTheTable();
    User player_; // as the hall knows him; the id 0 until it has answered
};
