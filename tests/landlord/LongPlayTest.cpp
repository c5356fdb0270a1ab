// Evenings at the table: players who touch whatever they may, and lines that are cut at any moment.
#include "support/LongPlay.h"
#include "engine/ui/ListView.h"
#include "hall/Routes.h"
#include "landlord/TableTest.h"
#include "landlord/table/DDZGameLauncher.h"
#include "room/NetworkManager.h"

using testing::IsEmpty;

namespace {

// What the command of that name does in the application.
struct Launcher : fn::Function {
    std::string invoke(const std::string& line) override {
        return DDZGameLauncher().invoke(line.substr(line.find("  ") + 2));
    }
};

class LongPlayTest : public TableTest, public LongPlay, public testing::WithParamInterface<int> {
protected:
    static constexpr double OnABusyMachine = 60; // seconds until the zones and the table are there again

    void SetUp() override {
        server.landlord().seed(seed_);
        drawnFrames_ = Seldom;
        bus()->addFunction("launcher", std::make_shared<Launcher>());
        openTable(GetParam());
        session()->setIntegerForKey("zone_type", gameType());
    }
    void TearDown() override {
        bus()->removeFunction("launcher");
        TableTest::TearDown();
    }

    bool isRunning() const { return table() && table()->m_bRoundRunning; }
    bool isBidding() const { return table()->m_iDizhuPosition == Round::NoSeat; }
    bool isSettled() const { return table() && table()->isScheduled("restart"); }

    // --- What the player does

    // The next sensible touch, wherever he is.
    void goOn() {
        if (!table()) return returnToTable();
        if (engine::Node* popup = table()->childByTag(tag::WinPopup)) {
            for (const auto& child : popup->children())
                if (const auto* menu = engine::as<engine::Menu>(child)) return tap(menu->children().front());
        } else if (button(tag::Start)) {
            refill();
            press(chance(80) ? tag::Start : tag::ShownCardsStart);
        } else if (!chooseForRound() && (button(tag::Play) || button(tag::Pass))) {
            takeTurn();
        }
    }
    bool chooseForRound() {
        for (int item : {tag::ShowCards, tag::RobYes, tag::RobNo, tag::Double, tag::NoDouble})
            if (button(item) && chance(50)) return press(item);
        return false;
    }
    void takeTurn() {
        if (table()->isLead())
            raiseLowest();
        else if (button(tag::Hint) && chance(80))
            press(tag::Hint);
        else if (button(tag::Pass) && chance(20))
            press(tag::Pass);
        press(tag::Play);
    }
    // One card, or all of the lowest rank.
    void raiseLowest() {
        std::vector<CardSprite*> cards;
        for (int slot = 0; slot < HandSlots; ++slot)
            if (CardSprite* card = table()->m_pSelfCardNode->card(slot)) cards.push_back(card);
        if (cards.empty()) return;
        const auto point = [](const CardSprite* card) { return CardUtils::getCardCaclPoint(card->card()); };
        CardSprite* lowest =
            *std::min_element(cards.begin(), cards.end(), [&](auto* a, auto* b) { return point(a) < point(b); });
        const bool all = chance(70);
        for (CardSprite* card : cards)
            card->setPulled(card == lowest || (all && point(card) == point(lowest)), false);
    }
    // From a popup, the zones or wherever a touch has led.
    void returnToTable() {
        if (isShown("ok")) {
            tap("ok");
            return frames(20); // it takes its time to go, and the table none
        }
        if (engine::director().isInTransition() || isOnTheWay()) return;
        if (find("popup")) return pressBack();
        const auto* zones = find<engine::ListView>("listView");
        const engine::Node* zone =
            zones && !zones->items().empty() ? findBelow(zones->items().front(), "cellBtn") : nullptr;
        if (!zone) return openZones();
        refill();
        tap(zone);
    }
    // As the game's button in the lobby does.
    void openZones() {
        session()->setIntegerForKey("zone_type", gameType());
        show("zone");
    }
    static int gameType() { return session()->getZone(GetParam())->gameType; }
    // The table's scene is there, and the table itself is still to come.
    static bool isOnTheWay() {
        const engine::Scene* scene = engine::director().runningScene();
        return !scene || scene->children().empty() || engine::as<GameScene>(scene->children()[0]);
    }
    // Nobody is refused for want of coins, or for having too many.
    void refill() {
        constexpr int Enough = 45000;
        server.visit([](hall::Hall& hall) { hall.accounts.byId(session()->user.id)->score = Enough; });
        session()->user.score = Enough;
    }

    std::int64_t scoreInHall() {
        std::int64_t score = 0;
        server.visit([&](hall::Hall& hall) { score = hall.accounts.byId(session()->user.id)->score; });
        return score;
    }

    // How the round stands, as far as the player can see.
    std::string standing() {
        std::vector<int> hand;
        for (int card : table()->m_arrCards)
            if (card) hand.push_back(card);
        std::sort(hand.begin(), hand.end());
        std::ostringstream text;
        for (int card : hand)
            text << card << ' ';
        text << "bet " << table()->m_iBet << " landlord " << table()->m_iDizhuPosition << " seat "
             << table()->m_iPosition;
        for (int seat = 0; seat < Round::Seats; ++seat)
            if (!table()->isOwnSeat(seat)) text << " left " << table()->cardsLeft[std::size_t(seat)];
        if (isBidding()) text << (table()->m_bRobbed ? " called" : " not called");
        if (button(tag::RobYes)) text << ", own turn";
        if (button(tag::Play) || button(tag::Pass)) {
            text << " own turn, to beat";
            for (int card : table()->toBeat().cards)
                text << ' ' << card;
        }
        return text.str();
    }
};

} // namespace

TEST_P(LongPlayTest, RoundsGoOnWhateverThePlayerTouches) {
    SCOPED_TRACE("SEED=" + std::to_string(seed_));
    const auto touch = [&] {
        if (chance(3)) goOn();
        if (random(300) == 0) touchAnywhere([this] { tick(); });
        if (random(2000) == 0) pressBack();
    };
    for (int round = 0; round < longer(2); ++round) {
        SCOPED_TRACE(round);
        ASSERT_TRUE(playUntil([&] { return touch(), isRunning(); }));
        ASSERT_TRUE(playUntil([&] { return touch(), isSettled(); }, 1200));
        ASSERT_THAT(server.complaints(), IsEmpty());
    }
}

TEST_P(LongPlayTest, ARoundOutlivesCutLines) {
    SCOPED_TRACE("SEED=" + std::to_string(seed_));
    for (int cut = 0; cut < longer(2); ++cut) {
        SCOPED_TRACE(cut);
        const bool isForBidding = chance(40);
        const auto play = [&] {
            if (chance(3)) goOn();
            return isRunning() && !table()->isScheduled("deal") && isBidding() == isForBidding && chance(1);
        };
        ASSERT_TRUE(playUntil(play, 1200));
        passHere([] { return false; }, 0.2);
        if (!isRunning() || table()->childByTag(tag::ReadingChoice)) continue;
        if (table()->handSize() == 0) continue; // nobody wanted to be landlord, and new cards are still to come
        if (session()->user.score != scoreInHall()) continue; // it is settled, and the news are on their way
        const std::string before = standing();
        NetworkManager::sharedNetworkManager()->quitRoom();
        ASSERT_TRUE(passHere([&] { return !table() || isShown("ok"); }, OnABusyMachine));
        const auto isBack = [&] {
            if (!table() || isShown("ok")) returnToTable();
            return table() && button(tag::Start);
        };
        ASSERT_TRUE(passHere(isBack, OnABusyMachine));
        press(tag::Start);
        ASSERT_TRUE(passHere([&] { return isRunning(); }, OnABusyMachine));
        EXPECT_EQ(standing(), before);
        ASSERT_THAT(server.complaints(), IsEmpty());
    }
    ASSERT_TRUE(playUntil(
        [&] {
            if (chance(3)) goOn();
            return isSettled();
        },
        1200));
    EXPECT_EQ(session()->user.score, scoreInHall());
}

INSTANTIATE_TEST_SUITE_P(Both, LongPlayTest, testing::Values(TableTest::NormalZone, TableTest::WildcardZone));
