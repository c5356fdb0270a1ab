// What a table looks like on phones of both shapes.
#include "pokerkit/KitTest.h"

namespace {

// Plays one round for four players and takes a picture at each stage: seated, in the middle of the
// deal, sorted with a banker, and after cards are played. The size of the phone is the parameter,
// so the same round runs once for each shape.
class TableLooks : public KitTest, public testing::WithParamInterface<engine::Size> {
protected:
    // The width goes into the name, so seats-1334 and seats-2340 do not overwrite each other.
    void look(const std::string& name) {
        KitTest::look(name + "-" + std::to_string(int(GetParam().width)));
    }
    // The best cards first, as the hall sends them.
    static Cards best(int count, int decks = 1) {
        // A card is suit times 13 plus face, with 53 and 52 above them all: best(5) is 53, 52, 2,
        // 15, 28. With two decks the suit runs to 7 and wraps round, so 2, 15, 28, 41 come twice.
        // Count must not pass 54 for each deck, or resize would fill up with zeros, and 0 is a
        // card.
        Cards cards{53, 52};
        if (decks == 2) cards = {53, 53, 52, 52};
        for (int face : {2, 1, 0, 12, 11, 10, 9, 8, 7, 6, 5, 4, 3})
            for (int suit = 0; suit < 4 * decks; ++suit)
                cards.push_back(suit % 4 * 13 + face);
        cards.resize(std::size_t(count));
        return cards;
    }
};

} // namespace

TEST_P(TableLooks, FourPlayers) {
    openTable(4, 25, GetParam());
    seat(1, "游客100201", 20000);
    seat(2, "炸弹留到过年再出的人", 3456789012);
    seat(3, "湖心亭看雪", 128000);
    seat(4, "Wintersonnenwende 2026", 98765432109);
    for (PokerPlayer* player : players()->getPlayers())
        player->controller->readyOK(player, true);
    pass(1);
    look("seats");
    for (PokerPlayer* player : players()->getPlayers()) {
        player->controller->readyOK(player, false);
        player->controller->nickname("");
        player->controller->levelName("");
        // The others get 25 times -1, since their cards are not known here.
        PokerCardGroup::inhandCardDealAnimate(cards, player->seat == SEAT_ME ? best(25, 2) : Cards(25, -1),
                                              player->seat, 0);
    }
    pass(1.5);
    look("dealing-4");
    pass(3.5);
    PokerCardGroup::inhandCardSort(cards, SEAT_ME);
    manager()->setBankerSeat(SEAT_LEFT);
    for (PokerPlayer* player : players()->getPlayers()) {
        player->controller->role(player->seat == SEAT_LEFT, player->gender);
        player->controller->bankerMark(player, player->seat == SEAT_LEFT);
    }
    pass(1);
    look("dealt-4");
    PokerCardGroup::inhandCardDiscard(cards, SEAT_RIGHT, best(10), best(10));
    PokerCardGroup::inhandCardDiscard(cards, SEAT_TOP, best(5), best(5));
    PokerCardGroup::inhandCardDiscard(cards, SEAT_LEFT, best(3), best(3));
    // Both pairs are in the hand dealt above, which holds 2 and 15 twice.
    PokerCardGroup::inhandCardDiscard(cards, SEAT_ME, Cards{2, 2, 15, 15}, Cards{2, 2, 15, 15});
    PokerCardGroup::inhandCardPull({1, 1, 0});
    pass(1);
    look("played-4");
}

INSTANTIATE_TEST_SUITE_P(Phones, TableLooks, testing::Values(engine::Size{1334, 750}, engine::Size{2340, 1080}),
                         [](const auto& info) { return std::to_string(int(info.param.width)); });
