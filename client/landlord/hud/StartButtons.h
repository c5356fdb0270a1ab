// The buttons with which a round begins: to start, to start with the cards shown, and to show them while they are
// dealt, which is worth the more the sooner it is done. They are children of the menu that a turn has its buttons in,
// so this is made wherever it is needed.
#pragma once

#include "engine/ui/Menu.h"

class StartButtons {
public:
    explicit StartButtons(engine::Menu& menu)
        : menu_(menu) {}

    struct Handlers {
        engine::MenuItem::Handler start, startShown, showCards;
    };
    // Friends have agreed on what they play for: they only start.
    void build(bool isAmongFriends, Handlers handlers);

    void show();
    void hide();
    bool areShown() const;
    // For 2, 3 or 4 times the stake. 0 takes the offer away, and any other number leaves it as it is.
    void offerToShowCards(int factor);

private:
    engine::MenuItemSprite* add(int tag, const std::string& picture, engine::Vec2 place,
                                engine::MenuItem::Handler handler);

    engine::Menu& menu_;
};
