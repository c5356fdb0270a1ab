// Who somebody at the table is, and what can be thrown at him.
//
// The popup's user data is the `User` of the seat. The card asks the hall for that player; until it has answered,
// nobody can be asked to become a friend.
#pragma once

#include "session/User.h"
#include "tables/ItemPopup.h"

#include <rapidjson/document.h>

class PlayerCard : public ItemPopup {
public:
    void onEnter() override;
    void loadPlayerInfo(const User& player);
    void loadPropertyData(const rapidjson::Value& items);

protected:
    using ItemPopup::ItemPopup;
    bool isMine(const std::string& item) const override;
    void onSpent(const std::string& item) override;

private:
    void askFor(int id);
    engine::Node* createItem(const rapidjson::Value& item);
    void throwItem(int id, int code, int price);

    User player_;      // as the hall knows him; the id 0 until it has answered
    std::string gift_; // what a red packet holds, and for whom
};
