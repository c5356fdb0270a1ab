// Nothing that one wants to read or touch lies under something else, from the first turn of a round to its last amount.
#include "support/Overlaps.h"
#include "hall/Routes.h"
#include "landlord/TableTest.h"
#include "landlord/table/CardColumn.h"
#include "ui/MessageController.h"

namespace {

// Collects the visible parts of a table as named rectangles and expects that none covers another,
// on several screens and in two zones. One test plays two rounds and checks at each turn, the
// other tells the table made-up results and checks what is shown between rounds. things() looks at
// the table afresh for each check, so rest() or settle() has to come first, while nothing moves
// any more.
class LandlordOverlaps : public Overlaps<TableTest>, public testing::WithParamInterface<TableOnScreen> {
protected:
    // Cards of one hand or one play share a name, while labels and buttons carry their tag in it,
    // so that a failure tells which one is meant.
    std::vector<Thing> things() override {
        std::vector<Thing> things;
        const BaseGameLayer& layer = *table();
        const auto addAll = [&](const std::string& name, const engine::Node* parent) {
            // A parent that is not there counts as one without children, since plays and leftover
            // cards come and go during a round.
            for (const auto& card : parent ? parent->children() : std::vector<engine::Ref<engine::Node>>())
                add(things, name, card);
        };
        const auto addLabels = [&](const engine::Node* parent, std::initializer_list<int> tags) {
            for (int tag : tags)
                add(things, "label " + std::to_string(tag) + ' ', parent->childByTag<engine::Label>(tag));
        };
        addAll("hand 0", layer.m_pSelfCardNode);
        addAll("hand " + std::to_string(POS_LEFT), layer.m_pPrevCardNode);
        addAll("hand " + std::to_string(POS_RIGHT), layer.m_pNextCardNode);
        for (int position : {POS_SELF, POS_LEFT, POS_RIGHT})
            addAll("play " + std::to_string(position), layer.childByTag<CardShowSprite>(tag::PlayedCards + position));
        for (int rest : {tag::OwnLeftOver, tag::LeftLeftOver, tag::RightLeftOver})
            addAll("rest " + std::to_string(rest) + ' ', layer.childByTag<CardShowSprite>(rest));
        for (int card = 0; card < 3; ++card)
            add(things, "bottom cards", layer.childByTag<engine::Sprite>(tag::BottomCard + card));
        add(things, "wildcard", layer.childByTag<engine::Sprite>(tag::WildcardIndicator));
        addLabels(&layer, {tag::CoinLabel, tag::StakeLabel, tag::TicketLabel, tag::OwnName, tag::OwnLevel});
        addLabels(layer.m_pPlayerNode,
                  {tag::LeftName, tag::RightName, tag::LeftScore, tag::RightScore, tag::LeftLevel, tag::RightLevel});
        // Amounts are recognised by their name and type, having no tag of their own to ask for.
        for (const auto& part : layer.children())
            if (part->name() == Amounts::Amount && engine::as<engine::Label>(part.get())) addAmount(things, part.get());
        // While a round runs, or "restart" is scheduled, notices, offers and medals are left out
        // of the comparison.
        if (!layer.m_bRoundRunning && !layer.isScheduled("restart")) addNews(things);
        for (const auto& item : layer.m_pButtonMenu->children())
            if (engine::as<engine::MenuItem>(item.get()))
                add(things, "button " + std::to_string(item->tag()) + ' ', item);
        return things;
    }

    // The number in the name is the length of the list so far, which tells several amounts apart:
    // with 12 things collected the next is "amount 12".
    static void addAmount(std::vector<Thing>& things, const engine::Node* amount) {
        add(things, "amount " + std::to_string(things.size()) + ' ', amount);
        add(things, "player " + std::to_string(things.size()) + ' ', amount->childByName(Amounts::Player));
    }
    // What there is between two rounds.
    void addNews(std::vector<Thing>& things) const {
        add(things, "match rank", table()->childByTag(tag::MatchRank));
        add(things, "notice", find("noticeNode"));
        // The tip itself is not measured, only its panel.
        if (const engine::Node* tip = find("tip")) add(things, "tip", tip->childByName("panel"));
        if (const engine::Node* offers = table()->childByName("iconList"))
            for (const auto& offer : offers->children())
                if (const engine::Node* icon = findBelow(offer, "icon")) {
                    const engine::Size size = icon->contentSize(); // with a rim that shows nothing
                    // An eighth is cut off on each side: an icon of 80 by 80 counts as 60 by 60,
                    // beginning at 10, 10.
                    things.push_back({"offer", icon->nodeToWorld().apply({size.width / 8, size.height / 8,
                                                                          size.width * 3 / 4, size.height * 3 / 4})});
                }
        const engine::Node* medal = table()->childByTag(tag::WinPopup);
        add(things, "medal", medal);
        // The items of the medal's menus are added one by one, beside the medal's own rectangle.
        for (const auto& part : medal ? medal->children() : std::vector<engine::Ref<engine::Node>>())
            if (engine::as<engine::Menu>(part.get()))
                for (const auto& item : part->children())
                    add(things, "medal", item);
    }

    // Past what praises him after a round.
    void goOn() {
        // Without a popup this does nothing, so it can be called again and again while waiting. It
        // returns right after the tap, because the tap may take away the popup whose children are
        // being walked through.
        if (engine::Node* popup = table()->childByTag(tag::WinPopup))
            for (const auto& child : popup->children())
                if (const auto* menu = engine::as<engine::Menu>(child)) return tap(menu->children().front());
    }
    // Pulls up the largest group of equal cards in the own hand, for a lead where no hint is
    // offered. With a pair, a triple and four of a kind it takes the triple.
    void raiseMost() {
        std::map<int, std::vector<CardSprite*>> ranks;
        for (int slot = 0; slot < HandSlots; ++slot)
            if (CardSprite* card = table()->m_pSelfCardNode->card(slot))
                ranks[CardUtils::getCardCaclPoint(card->card())].push_back(card);
        // Four of a kind counts as 0 and is kept back unless the hand holds nothing else. Among
        // groups of equal size the lowest point wins, as the map is ordered and max_element
        // returns the first of equals.
        const auto most = std::ranges::max_element(
            ranks, {}, [](const auto& rank) { return rank.second.size() < 4 ? rank.second.size() : 0; });
        // An empty hand has no groups, and the end iterator must not be read.
        if (most == ranks.end()) return;
        for (CardSprite* card : most->second)
            card->setPulled(true, false);
    }
    bool isAsked() const {
        return button(tag::Play) || button(tag::Pass) || button(tag::RobYes) || button(tag::Double) ||
               button(tag::ShowCards);
    }
    // Plays on as a person does who takes the first hint, and leads with what he has most of.
    void act(bool robs) {
        // Calling and doubling come before any play. The first answer that can be pressed is the
        // whole move.
        for (int answer : {robs ? tag::RobYes : tag::RobNo, tag::NoDouble})
            if (press(answer)) return;
        // Where no hint can be pressed he leads, so cards have to be pulled up by hand before Play
        // is tried. If Play cannot be pressed either, he passes.
        if (!press(tag::Hint)) raiseMost();
        if (!press(tag::Play)) press(tag::Pass);
    }
};

} // namespace

TEST_P(LandlordOverlaps, NothingLiesOnAnythingElse) {
    drawnFrames_ = 1000;
    openTable(GetParam().zone, GetParam().pixels);
    for (int round = 1; round <= 2; ++round) {
        // Both rounds start from 50000 coins in the hall's account, whatever the first one has
        // cost or brought.
        server.visit([](hall::Hall& hall) { hall.accounts.byId(session()->user.id)->score = 50000; });
        // The comma lets goOn() run at each check and then yields the Start button, so a medal in
        // the way is tapped aside while waiting.
        ASSERT_TRUE(playUntil([this] { return goOn(), button(tag::Start); }, 30));
        rest();
        expectNothingCovered("before round " + std::to_string(round));
        press(tag::Start);
        ASSERT_TRUE(playUntil([this] { return table()->m_bRoundRunning; }));
        for (int turn = 1; table()->m_bRoundRunning; ++turn) {
            // The wait ends with a question or with the round, and the round may also end during
            // rest(). That is why it is asked once more before the turn is checked.
            playUntil([this] { return !table()->m_bRoundRunning || isAsked(); });
            rest();
            if (!table()->m_bRoundRunning) break;
            const std::string when = "round " + std::to_string(round) + ", turn " + std::to_string(turn);
            look("landlord-" + GetParam().title() + "-" + std::to_string(round) + "-" + std::to_string(turn));
            expectNothingCovered(when);
            // He calls in the first round and declines in the second, which leads through
            // different buttons.
            act(round == 1);
        }
        pass(2.5);
        look("landlord-end-" + GetParam().title() + "-" + std::to_string(round));
        expectNothingCovered("the end of round " + std::to_string(round));
    }
}

// What a round has brought stays on the table, between all that the hall shows there until the next one.
TEST_P(LandlordOverlaps, TheAmountsHaveRoomOfTheirOwn) {
    constexpr int WildFriendZone = 209;
    constexpr int Rounds = 4;
    const bool isWild = GetParam().zone == WildcardZone;
    const int friendZone = isWild ? WildFriendZone : FriendZone;
    openTable(GetParam().zone, GetParam().pixels);
    const qel::Owner application = qel::Owner::makeNew(); // by which one gets what is offered
    bus()->addHandler(
        "doActivity", [](const std::string&) { return std::string(); }, application);
    const int me = session()->user.id;
    int room = 0;
    int match = 0;
    server.visit([&](hall::Hall& hall) {
        room = *hall.rooms.open({.owner = me, .zone = friendZone, .rounds = Rounds, .stake = 10});
        const auto next = hall.matches.visibleTo(me, hall.now()).back();
        match = next.id;
        // Joining comes before the hall's clock is moved to one second past the beginning. The
        // counted round then gives him a place in the ranking.
        hall.matches.join(match, me);
        // The beginning is copied into the clock, because next ends with this visit while the
        // clock is read long after it.
        hall.now = [begins = next.begins] { return begins + 1; };
        hall.matches.countRound(match, {{me, 10}});
    });
    const auto goTo = [this](int zone, int friendRoom, int matchId) {
        // An empty scene first lets the old table go before the next one is entered.
        engine::director().runScene(engine::Scene::create());
        passQuickly(0.2);
        enterTable(zone, friendRoom, matchId);
        passQuickly(1.5);
        settle();
    };
    // The hall's own round stands still meanwhile.
    const auto expectRoom = [&](const std::string& when, const std::array<int, Round::Seats>& changes,
                                float seconds = 8) {
        tellRound(changes, "三缺一等我等到天亮也行", "炸弹留到过年才舍得打");
        table()->onNotice("恭喜湖心亭在经典新手场连赢十局，获得一万金币的奖励，大家快来沾沾喜气吧", "");
        passQuickly(3);
        look("amounts-" + GetParam().title() + '-' + when + "-at-first");
        settle();
        passQuickly(seconds - 3);
        look("amounts-" + GetParam().title() + '-' + when);
        EXPECT_THAT(amounts(), testing::SizeIs(Round::Seats)) << when;
        expectNothingCovered(when);
    };
    expectRoom("loss", {-2400, 1200, 1200});
    EXPECT_TRUE(isShown("visit")) << "no offer";
    // A row of two wins makes the next won round bring the medal. It is set back to 0 below, so
    // that the later results come without one.
    session()->setIntegerForKey("continue_win", 2);
    expectRoom("medal", {1'200'000, -2'400'000, 1'200'000});
    EXPECT_TRUE(table()->childByTag(tag::WinPopup));
    MessageController::tip(nullptr, "三缺一等我等到天亮也行、炸弹留到过年才舍得打在等您打下一局");
    passQuickly(1);
    look("amounts-" + GetParam().title() + "-called");
    ASSERT_TRUE(find("tip"));
    expectNothingCovered("called while he looks at his medal");
    session()->setIntegerForKey("continue_win", 0);
    // The match is played only in the plain run.
    if (!isWild) {
        goTo(MatchZone, -1, match);
        expectRoom("match", {200, -400, 200});
        EXPECT_TRUE(table()->childByTag(tag::MatchRank));
    }
    goTo(friendZone, room, -1);
    expectRoom("friends", {-2400, 4800, -2400});
    protocol::RPlayerJoin next;
    // The seat after the own one, wrapping round: from seat 2 of three it is seat 0.
    next.set_positionid((table()->m_iPosition + 1) % Round::Seats);
    next.set_nickname("湖边散步的老王");
    next.set_score(2'001'200);
    table()->onPlayerEnter(next);
    look("amounts-" + GetParam().title() + "-joined");
    expectNothingCovered("when the next one sits down there");
    // Counting all four rounds uses the room up, so the last result must leave no Start button.
    server.visit([&](hall::Hall& hall) {
        for (int round = 0; round < Rounds; ++round)
            hall.rooms.countRound(room, {{me, 10}});
    });
    expectRoom("last", {4800, -2400, -2400}, 5.5f);
    EXPECT_FALSE(button(tag::Start));
}

// Each screen is combined with both zones. The title becomes part of the test's name, which
// googletest wants to be unique.
INSTANTIATE_TEST_SUITE_P(All, LandlordOverlaps,
                         testing::ValuesIn(onAllScreens({{"plain", TableTest::NormalZone},
                                                         {"wild", TableTest::WildcardZone}})),
                         [](const auto& info) { return info.param.title(); });
