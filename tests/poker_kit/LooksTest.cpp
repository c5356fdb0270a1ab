// What a table looks like on phones of both shapes.
#include "poker_kit/KitTest.h"

namespace {

// Lays out whole tables at three window sizes and checks by rectangles, scales and pixels that
// names, coins, marks and cards keep clear of one another. A test opens a table, seats players
// where it needs them, deals or plays through the card group, lets time pass and then takes
// pictures or measures. Card sprites are read back from the batches of the shared card manager,
// while texts and marks are looked up by name below the players' views.
class TableLooks : public KitTest, public testing::WithParamInterface<engine::Size> {
protected:
    // The width keeps the pictures of the window sizes apart: "seats" becomes "seats-1334".
    void look(const std::string& name) { KitTest::look(name + "-" + std::to_string(int(GetParam().width))); }

    // The best cards first, as the hall sends them.
    static Cards best(int count, int decks = 1) {
        Cards cards;
        for (int joker : {PokerCard::BigJoker, PokerCard::SmallJoker})
            cards.insert(cards.end(), std::size_t(decks), joker);
        for (int face : {2, 1, 0, 12, 11, 10, 9, 8, 7, 6, 5, 4, 3})
            for (int suit = 0; suit < 4 * decks; ++suit)
                cards.push_back(suit % 4 * PokerCard::SuitSize + face);
        // The count must stay within 54 per deck, since resize would fill up with zeros, and 0 is
        // itself a card. best(33, 2) keeps 4 jokers, 24 cards of the faces 2, 1 and 0, and 5 of
        // face 12.
        cards.resize(std::size_t(count));
        return cards;
    }
    void deal(int ownCards, int otherCards) {
        for (PokerPlayer* player : players()->getPlayers()) {
            // Own hands of more than 20 cards come from two decks. The others get -1, a number
            // that no card from best has.
            const Cards hand =
                player->seat == SEAT_ME ? best(ownCards, ownCards > 20 ? 2 : 1) : Cards(std::size_t(otherCards), -1);
            // Removing the old hand first lets a test deal again: FourPlayers gives the own seat
            // 25 cards and then 33.
            PokerCardGroup::inhandCardDelete(cards, player->seat);
            PokerCardGroup::inhandCardShow(cards, player->seat, hand);
            PokerCardGroup::inhandCardSort(cards, player->seat);
            player->controller->nickname("");
            player->controller->levelName("");
        }
    }
    void chooseBanker(PokerSeat seat) {
        manager()->setBankerSeat(seat);
        for (PokerPlayer* player : players()->getPlayers()) {
            // The other players are told as well, so a second call takes role and mark away from
            // the former banker.
            player->controller->role(player->seat == seat, player->gender);
            player->controller->bankerMark(player, player->seat == seat);
        }
    }
    static engine::Rect worldRect(const engine::Node* node) {
        return node->nodeToWorld().apply({{}, node->contentSize()});
    }
    // The first list names the cards that leave the hand, the second what they count as. Without
    // wildcards both are the same.
    void play(PokerSeat seat, const Cards& played) { PokerCardGroup::inhandCardDiscard(cards, seat, played, played); }

    // The last card of the left player lies above the own tag. The own coins stand on the front of the table alone.
    static void expectOwnTextsUncovered() {
        // Needs dealt hands and chooseBanker(SEAT_ME) first: the mark is looked up without a null
        // check, and back() needs at least one card at the left.
        engine::Node* own = players()->getMine()->view;
        EXPECT_FALSE(findBelow(own, "score")->isVisible());
        EXPECT_FALSE(worldRect(findBelow(own, "dizhuMark")).intersects(worldRect(hand(SEAT_LEFT).back())));
    }

    // The texts at each seat are inside the window, and none lies over those of another seat.
    void expectReadable() const {
        std::vector<std::pair<const PokerPlayer*, engine::Rect>> texts;
        for (const PokerPlayer* player : players()->getPlayers())
            for (const char* name : {"nickname", "levelName", "score"}) {
                const auto* label = player->controller->reader->find<engine::Label>(name);
                ASSERT_TRUE(label) << name;
                const engine::Rect rect = worldRect(label);
                EXPECT_GE(rect.x, 0) << label->text();
                EXPECT_LE(rect.maxX(), qel::QELVisibleRect::getVisibleSize().width) << label->text();
                // Each text is compared with those collected before it, which covers all pairs
                // once. Texts of the same player are let through, as only different seats must
                // keep apart.
                for (const auto& [other, taken] : texts)
                    EXPECT_TRUE(other == player || !rect.intersects(taken)) << label->text();
                texts.emplace_back(player, rect);
            }
    }
};

} // namespace

TEST_P(TableLooks, LongNamesAndFortunesStandBesideEachOther) {
    openTable(4, 25, GetParam());
    seat(1, "游客100201", 98765432109);
    seat(2, "炸弹留到过年再出的人", 3456789012);
    seat(3, "湖心亭看雪湖心亭看雪", 1284567890123);
    seat(4, "Wintersonnenwende 2026", 9999);
    for (PokerPlayer* player : players()->getPlayers())
        player->controller->readyOK(player, true);
    pass(1);
    look("seats");
    expectReadable();
}

// What the table covers changes when there is none.
TEST_P(TableLooks, TheRimHidesNoFaceAndNoWord) {
    openTable(4, 25, GetParam());
    openCanvas(GetParam());
    for (int position = 1; position <= 4; ++position)
        seat(position, "湖心亭", 20000);
    std::vector<std::pair<std::string, engine::Vec2>> places;
    for (PokerSeat seat : {SEAT_LEFT, SEAT_RIGHT}) {
        const PokerPlayer* player = players()->getPlayerBySeat(seat);
        player->controller->readyOK(player, true);
        const engine::Vec2 head = player->view->position() + PokerPlayerController::headPlace(seat);
        const std::string name = seat == SEAT_LEFT ? "left" : "right";
        // The point lies 40 units from the centre of the head towards the middle of the table, the
        // side on which the rim could cover the face.
        places.emplace_back(name + " eye", head + engine::Vec2(seat == SEAT_LEFT ? 40 : -40, 0));
        const engine::Rect ready = worldRect(player->controller->reader->find("ok"));
        // Two points on the ready sign, at a quarter and three quarters of its width. With the eye
        // that makes three places a seat, six in all.
        for (const float x : {0.25f, 0.75f})
            places.emplace_back(name + " ready",
                                engine::Vec2(ready.x + x * ready.width, ready.y + 0.42f * ready.height));
    }
    pass(1);
    const auto colors = [&] {
        // A new frame has to be drawn before reading, or hiding the felt would not show in the
        // second picture.
        frame();
        const engine::Image picture = engine::canvas().readPixels();
        std::vector<std::vector<int>> colors;
        for (const auto& [name, place] : places) {
            const engine::Vec2 point = place * engine::screen().scaleX();
            // Scene heights grow upwards and picture rows downwards, hence the flip: in a picture
            // 750 pixels high, height 0 is row 749.
            const std::uint8_t* pixel = picture.at(int(point.x), picture.height - 1 - int(point.y));
            colors.emplace_back(pixel, pixel + 3);
        }
        return colors;
    };
    const auto withTable = colors();
    felt->setVisible(false);
    const auto without = colors();
    // The tolerance grows with the brightness: a channel of 200 without the felt may differ by 43,
    // one of 0 by only 3. An opaque rim would usually change more than that.
    for (std::size_t i = 0; i < places.size(); ++i)
        for (std::size_t color = 0; color < 3; ++color) // its shadow may fall there
            EXPECT_NEAR(withTable[i][color], without[i][color], 3 + 0.2 * without[i][color]) << places[i].first;
}

TEST_P(TableLooks, FourPlayers) {
    openTable(4, 25, GetParam());
    for (int position = 1; position <= 4; ++position)
        seat(position, "湖心亭", 20000 * position);
    deal(25, 25);
    look("4-dealt");
    deal(33, 25);
    chooseBanker(SEAT_ME);
    expectOwnTextsUncovered();
    play(SEAT_RIGHT, best(10));
    play(SEAT_TOP, best(5));
    play(SEAT_LEFT, best(3));
    pass(1);
    look("4-played");
    // 25 cards were dealt and 10 played. The second deal changed the own hand to 33 but left this
    // one at 25.
    EXPECT_EQ(hand(SEAT_RIGHT).size(), 15u);
    const engine::Rect count = worldRect(findBelow(cards->childByName("card_num_2"), "plate"));
    const engine::Rect coins =
        worldRect(findBelow(findBelow(players()->getPlayerBySeat(SEAT_TOP)->view, "score"), "plate"));
    for (const auto& card : manager()->getCardBatchData(SEAT_TOP, BATCH_DISCARD)->sprites) {
        EXPECT_FALSE(count.intersects(card->boundingBox())) << "the play hides how many cards are left";
        EXPECT_FALSE(coins.intersects(card->boundingBox())) << "the play hides the coins";
    }
    // Counted before the removal, so the exact difference shows both nodes left behind and nodes
    // removed by mistake.
    const std::size_t nodes = cards->childCount();
    PokerCardGroup::discardCardDelete(cards, SEAT_TOP);
    EXPECT_EQ(cards->childCount(), nodes - 5 - 1) << "the cards, and what points to their player";
}

TEST_P(TableLooks, PlaysNeverMeet) {
    openTable(3, 17, GetParam());
    // No player is seated here: the card group lays out plays from the seat and the number of
    // players alone.
    PokerCardGroup::discardCardShow(cards, SEAT_ME, best(20), {});
    float ownTop = 0;
    for (const auto& card : manager()->getCardBatchData(SEAT_ME, BATCH_DISCARD)->sprites)
        ownTop = std::max(ownTop, card->boundingBox().maxY());
    for (int count : {8, 10, 20}) {
        // The infinite starting values let the first card set the minimum. The limits cover both
        // side plays together, so one card too far in or too low is enough to fail.
        float leftEnd = 0, rightBegin = INFINITY, lowest = INFINITY;
        for (PokerSeat seat : {SEAT_LEFT, SEAT_RIGHT}) {
            PokerCardGroup::discardCardShow(cards, seat, best(count), {});
            for (const auto& card : manager()->getCardBatchData(seat, BATCH_DISCARD)->sprites) {
                const engine::Rect place = card->boundingBox();
                lowest = std::min(lowest, place.y);
                if (seat == SEAT_LEFT)
                    leftEnd = std::max(leftEnd, place.maxX());
                else
                    rightBegin = std::min(rightBegin, place.x);
            }
        }
        EXPECT_LT(leftEnd, rightBegin) << count;
        // Plays at the sides may touch the height of the own play but not go below it, while left
        // and right need a real gap.
        EXPECT_LE(ownTop, lowest) << count;
    }
}

TEST_P(TableLooks, LongPlaysOfFourPlayersHaveTheRoomThatOthersLeave) {
    openTable(4, 25, GetParam());
    for (int position = 1; position <= 4; ++position)
        seat(position, "湖心亭", 20000);
    deal(25, 25);
    // Spans the play from its first card, taken as the upper left one, to its last, taken as the
    // lower right one. A first card at x 300 and a last one ending at 700 give a width of 400.
    const auto area = [](PokerSeat seat) {
        const auto& sprites = manager()->getCardBatchData(seat, BATCH_DISCARD)->sprites;
        const engine::Rect first = sprites.front()->boundingBox(), last = sprites.back()->boundingBox();
        return engine::Rect{first.x, last.y, last.maxX() - first.x, first.maxY() - last.y};
    };
    play(SEAT_TOP, best(10));
    pass(0.5);
    // Measured while the neighbours have nothing on the table, as the width to compare with once
    // both have played ten cards.
    const float alone = area(SEAT_TOP).width;
    play(SEAT_LEFT, best(10));
    play(SEAT_RIGHT, best(10));
    pass(0.5);
    look("4-long-plays");
    EXPECT_LT(area(SEAT_TOP).width, alone);
    EXPECT_LT(area(SEAT_LEFT).maxX(), area(SEAT_TOP).x);
    EXPECT_LT(area(SEAT_TOP).maxX(), area(SEAT_RIGHT).x);
}

TEST_P(TableLooks, PlaysOfFourPlayersStepBackOnlyWhenTheyAreBeaten) {
    openTable(4, 25, GetParam());
    for (int position = 1; position <= 4; ++position)
        seat(position, "湖心亭", 20000);
    deal(25, 25);
    // The scale of the first card stands for the whole play.
    const auto size = [](PokerSeat seat) {
        return manager()->getCardBatchData(seat, BATCH_DISCARD)->sprites.front()->scaleX();
    };
    play(SEAT_RIGHT, best(3));
    pass(0.5);
    // Kept while this is the only play, so it is the full size that the restored plays must reach
    // again.
    const float highest = size(SEAT_RIGHT);
    play(SEAT_TOP, best(3));
    pass(0.5);
    EXPECT_LT(size(SEAT_RIGHT), highest);
    // After a cut line nobody knows any more which one was the highest.
    for (PokerSeat seat : manager()->getSeats())
        PokerCardGroup::discardCardRestore(cards, seat, best(3), best(3));
    pass(0.5);
    look("4-returned");
    EXPECT_FLOAT_EQ(size(SEAT_RIGHT), highest);
}

TEST_P(TableLooks, WhatMakesAPlayLiesBeforeWhatGoesWithIt) {
    openTable(2, 17, GetParam());
    // Returns a copy of the list as the batch has ordered it, so the next call cannot change a
    // result already taken.
    const auto laid = [this](Cards faces) {
        PokerCardGroup::discardCardRestore(cards, SEAT_ME, faces, faces);
        return manager()->getCardBatchData(SEAT_ME, BATCH_DISCARD)->cards;
    };
    // Cards 13 apart share a face: 3, 16, 29 and 42 are the four, and 12 and 11 are the cards that
    // go with it.
    EXPECT_EQ(laid({12, 3, 16, 29, 42, 11}), (Cards{3, 16, 29, 42, 12, 11})) << "four with two";
    // The triples of face 9 and face 8 lead, the higher one first. The four cards of face 3 count
    // only as two pairs here and go last, although four alike would lead in the case above.
    EXPECT_EQ(laid({3, 16, 29, 42, 8, 21, 34, 9, 22, 35}), (Cards{9, 22, 35, 8, 21, 34, 3, 16, 29, 42}))
        << "two triples with two pairs, which are alike";
}

// Hands of every size, and the place in which each player has them.
TEST_P(TableLooks, OpenHandsLieBesideEachOther) {
    openTable(4, 25, GetParam());
    for (int position = 1; position <= 4; ++position)
        seat(position, "湖心亭", 20000 * position);
    for (const int left : {25, 17, 4}) {
        for (const PokerPlayer* player : players()->getPlayers())
            PokerCardGroup::discardCardShow(cards, player->seat, best(left, 2), {});
        for (const PokerPlayer* player : players()->getPlayers())
            PokerCardGroup::discardCardGather(player->seat);
        pass(1);
        look("open-" + std::to_string(left));
        std::vector<std::pair<PokerSeat, engine::Rect>> places;
        for (PokerSeat seat : manager()->getSeats())
            for (const auto& card : manager()->getCardBatchData(seat, BATCH_DISCARD)->sprites) {
                const engine::Rect place = card->boundingBox();
                // Cards of one hand may overlap, so only those of different seats are compared.
                // The assertion ends the test at the first collision instead of reporting up to
                // thousands of pairs.
                for (const auto& [other, taken] : places)
                    ASSERT_TRUE(seat == other || !place.intersects(taken)) << left << ": " << seat << ", " << other;
                places.emplace_back(seat, place);
            }
    }
}

TEST_P(TableLooks, ThreePlayers) {
    openTable(3, 17, GetParam());
    for (int position = 1; position <= 3; ++position)
        seat(position, "湖心亭", 20000 * position);
    // 17 and 20 cards come from one deck, 27 from two.
    for (int count : {17, 20, 27}) {
        deal(count, 17);
        pass(1);
        look("3-hand-" + std::to_string(count));
    }
    deal(20, 17);
    chooseBanker(SEAT_ME);
    expectOwnTextsUncovered();
    look("3-landlord");
    chooseBanker(SEAT_LEFT);
    manager()->setLaizis({1, PokerCard::BigJoker});
    // The hand was laid before the wildcards were set, so its sprites have to be brought up to
    // date.
    PokerCardGroup::batchCardUpdateLaizi(SEAT_ME, BATCH_INHAND);
    // Card 1 is among the wildcards and is played as 28, which has the same face as 2 and 15: the
    // play counts as three alike.
    PokerCardGroup::inhandCardDiscard(cards, SEAT_ME, {2, 15, 1}, {2, 15, 28});
    PokerCardGroup::inhandCardPull({14, 27});
    play(SEAT_LEFT, best(12));
    pass(1);
    look("3-wildcards");
    // 20 dealt less 3 played. Pulling 14 and 27 only moves them within the hand.
    EXPECT_EQ(hand().size(), 17u);
}

TEST_P(TableLooks, TwoPlayers) {
    openTable(2, 17, GetParam());
    seat(1, "湖心亭", 20000);
    seat(2, "云中君", 40000);
    deal(20, 17);
    chooseBanker(SEAT_ME);
    // The number counts cards from the front of the hand: 3 darkens the indexes 0 to 2, so index 3
    // is the first with its plain colour.
    PokerCardGroup::inhandCardDark(SEAT_TOP, 3);
    PokerCardGroup::inhandCardDark(SEAT_ME, 2);
    pass(1);
    look("2-dark");
    EXPECT_EQ(hand(SEAT_TOP)[2]->color(), (engine::Color3{200, 200, 200}));
    EXPECT_EQ(hand(SEAT_TOP)[3]->color(), engine::Color3());
}

// The width serves as test name and must differ between sizes, as GoogleTest wants unique names.
// The shapes run from 4:3 at 1024 to more than 2:1 at 2340.
INSTANTIATE_TEST_SUITE_P(Phones, TableLooks,
                         testing::Values(engine::Size{1334, 750}, engine::Size{2340, 1080}, engine::Size{1024, 768}),
                         [](const auto& info) { return std::to_string(int(info.param.width)); });
