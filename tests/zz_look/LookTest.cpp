/*
 * Plays rounds at a card table on the test's own server and calls look with a name at chosen
 * moments, then measures what the frames after a round cost. Environment variables set the window
 * size, zone, seed, coins and name prefix, so a run can be varied without a rebuild. The tests
 * first call open to reach the table; two then let act make the moves until the round stops, while
 * the third hands made-up plays straight to the table.
 */
#include "landlord/TableTest.h"
#include "hall/Routes.h"
#include "landlord/sprites/SmallCards.h"
#include "landlord/table/OtherPlayer.h"
#include <set>
#include <cstdlib>
namespace {
// A variable that is set but isn't a number gives 0, not d, since atoi reports no failure.
int env(const char* n, int d) { const char* v = std::getenv(n); return v ? std::atoi(v) : d; }
std::string word(const char* n, const char* d) { const char* v = std::getenv(n); return v ? v : d; }
}
class Look : public TableTest {
protected:
    engine::Size size() { return {float(env("W", 1334)), float(env("H", 750))}; }
    std::set<std::string> seen;
    std::string prefix = word("GAME", "");
    // The condition is tested before the insert, so a name isn't used up while its moment has yet
    // to come.
    void once(const char* what, bool is) {
        if (is && seen.insert(what).second) look(prefix + what);
    }
    // Makes at most one step a call, in order of urgency: an open choice of readings blocks all
    // else, then come bidding and doubling, then the cards.
    void act() {
        BaseGameLayer* t = table();
        const auto press = [this](int tag) { return this->press(tag); };
        if (t->childByTag(tag::ReadingChoice)) {
            for (const auto& child : t->childByTag(tag::ReadingChoice)->children())
                if (const auto* readings = engine::as<engine::Menu>(child)) return tap(readings->children().front());
            return;
        }
        if (press(tag::RobYes) || press(tag::Double)) return;
        if (t->m_pButtonMenu->childByTag(tag::Play) && t->isLead()) {
            int point = 0;
            // Walks from the last slot down and raises the cards of the first point it meets. With
            // points 3, 3, 4 from that end it raises both 3s and stops at the 4. Empty slots are
            // passed over.
            for (int slot = HandSlots - 1; slot >= 0; --slot)
                if (CardSprite* card = t->m_pSelfCardNode->card(slot)) {
                    const int p = CardUtils::getCardCaclPoint(card->card());
                    if (point && p != point) break;
                    point = p;
                    card->setPulled(true, false);
                }
            press(tag::Play);
            return;
        }
        // Following takes two calls: one presses Hint, and the next presses Play once cards are
        // raised. Round looks at the raised cards in between.
        if (t->m_pSelfCardNode->raised().empty()) press(tag::Hint);
        else press(tag::Play);
    }
    // Sets the score in the server's account and in the client's session, so that both agree. It
    // needs a signed-in user, whose id finds the account.
    void rich() {
        server.visit([](hall::Hall& hall) { hall.accounts.byId(session()->user.id)->score = env("COINS", 45800); });
        session()->user.score = env("COINS", 45800);
    }
    void open(int zone) {
        drawnFrames_ = 100000;
        server.landlord().seed(unsigned(env("SEED", 7)));
        openWindow(size());
        signIn();
        loadGameData();
        rich();
        enterTable(zone);
    }
    // Builds a result message and gives it to the table's handler without the server. The value of
    // left travels in the tableid field.
    void play(int seat, std::vector<int> cards, int type, int left) {
        protocol::RCardActionResult r;
        r.set_positionid(seat);
        r.set_tableid(left);
        r.set_cardactiontype(protocol::RCardActionResult::CARD_CHU);
        r.set_cardtype(type);
        r.set_isfirstcard(true);
        r.set_end(false);
        for (int c : cards) r.mutable_cardchu()->add_card(c);
        table()->onCardActionResult(r);
    }
};
TEST_F(Look, Round) {
    open(env("ZONE", 101));
    pass(1);
    once("00-before", true);
    ASSERT_TRUE(press(tag::Start));
    ASSERT_TRUE(playUntil([this] { return table() && table()->m_bRoundRunning; }));
    int frames = 0;
    int turns = 0;
    // Looks at remainder 59 come one call before act at remainder 0, so they show the table before
    // the move: call 119 looks, call 120 acts.
    ASSERT_TRUE(playUntil([&] {
        ++frames;
        once("01-dealing", frames == 120);
        once("02-bidding", button(tag::RobYes) && frames % 60 == 59);
        if (button(tag::Double)) once("03-doubling", frames % 60 == 59);
        if (!button(tag::Play) && !button(tag::RobYes) && table()->m_iDizhuPosition >= 0 && !button(tag::Double)) once("03b-others-turn", frames % 60 == 59 && table()->childByTag<CardShowSprite>(tag::PlayedCards + POS_LEFT) );
        if (button(tag::Play) && frames % 60 == 59) {
            once("04-lead", !button(tag::Hint));
            if (button(tag::Hint) && !table()->m_pSelfCardNode->raised().empty() && turns < 4) look(prefix + "05-follow" + std::to_string(turns++));
        }
        if (table()->childByTag(tag::NoOverCard)) once("06-noover", frames % 60 == 30);
        once("07-reading", table()->childByTag(tag::ReadingChoice) && frames % 60 == 50);
        if (frames % 60 == 0) act();
        return !table()->m_bRoundRunning;
    }, 1500));
    // The names add up the passes: 0.8, then 1.5, 2.5 and 3.5.
    pass(0.8); look(prefix + "08-end0.8");
    pass(0.7); look(prefix + "08-end1.5");
    pass(1.0); look(prefix + "08-end2.5");
    pass(1.0); look(prefix + "08-end3.5");
    ASSERT_TRUE(playUntil([this] { return button(tag::Start) || table()->childByTag(tag::WinPopup); }, 20));
    pass(1.0); look(prefix + "09-after");
}
// Long plays of all, on a running round.
TEST_F(Look, Long) {
    open(env("ZONE", 101));
    ASSERT_TRUE(press(tag::Start));
    ASSERT_TRUE(playUntil([this] { return table() && table()->m_bRoundRunning; }));
    ASSERT_TRUE(playUntil([&] { return button(tag::RobYes) != nullptr; }));
    pass(0.5);
    press(tag::RobYes);
    // Doubling is answered inside the condition, as the wait could not otherwise get past it.
    ASSERT_TRUE(playUntil([&] { if (button(tag::Double)) press(tag::Double); return table()->m_iDizhuPosition >= 0 && (button(tag::Play) || table()->childByTag<CardShowSprite>(tag::PlayedCards + POS_LEFT)  || table()->childByTag<CardShowSprite>(tag::PlayedCards + POS_RIGHT)); }));
    pass(0.3);
    // Seats wrap at three: for own 2, next is 0 and prev is 1.
    const int own = table()->m_iPosition, next = (own + 1) % 3, prev = (own + 2) % 3;
    std::vector<int> straight{3, 17, 31, 45, 7, 21, 35, 49, 11, 25};      // 3..Q
    std::vector<int> twelve{3, 17, 31, 45, 7, 21, 35, 49, 11, 25, 39, 1};      // 3..A
    std::vector<int> plane{3, 16, 29, 4, 17, 30, 5, 18, 31, 6, 19, 32, 20, 8, 9, 10};
    std::vector<int> pairs{3, 16, 4, 17, 5, 18, 6, 19, 7, 20, 8, 21};
    play(next, straight, 5, 7); pass(1.0); look(prefix + "20-straight10-right");
    play(prev, twelve, 5, 5); pass(1.0); look(prefix + "21-straight12-left");
    play(own, {4, 5, 6, 7, 8}, 5, 5); pass(1.0); look(prefix + "22-own5");
    play(next, pairs, 11, 7); pass(1.0); look(prefix + "23-pairs");
    play(prev, plane, 1, 1); pass(0.4); look(prefix + "24-plane0.4"); pass(1.4); look(prefix + "24-plane");
    play(own, twelve, 5, 5); pass(1.0); look(prefix + "25-own12");
    play(next, {9, 22, 35, 48}, 6, 3); pass(0.7); look(prefix + "26-bomb0.7"); pass(0.5); look(prefix + "26-bomb1.2"); pass(0.6); look(prefix + "26-bomb1.8"); pass(1);
    play(prev, {53, 54}, 7, 2); pass(0.7); look(prefix + "27-rocket0.7"); pass(0.6); look(prefix + "27-rocket1.3"); pass(1.5); look(prefix + "27-after");
}
#include "bench/Frames.h"
#include "engine/scene/Node.h"
#include <typeinfo>
// Counts visible nodes with running actions by path. A hidden node drops its whole subtree, and
// path is passed by value so that siblings don't extend each other's.
static void busy(const engine::Node* n, std::string path, std::map<std::string,int>& out) {
    if (!n->isVisible()) return;
    path += "/" + std::string(typeid(*n).name()).substr(0, 22) + "#" + std::to_string(n->tag()) + n->name();
    if (n->hasRunningActions()) out[path]++;
    for (const auto& c : n->children()) busy(c, path, out);
}
TEST_F(Look, Cost) {
    open(env("ZONE", 101));
    ASSERT_TRUE(press(tag::Start));
    ASSERT_TRUE(playUntil([this] { return table() && table()->m_bRoundRunning; }));
    int frames = 0;
    ASSERT_TRUE(playUntil([&] { if (++frames % 60 == 0) act(); return !table()->m_bRoundRunning; }, 1500));
    if (env("MEDAL", 0)) { table()->clearTable(); pass(5); table()->showWins(5); pass(1); look(prefix + "30-medal"); table()->showWeeklyWins(960); pass(1); look(prefix + "31-medal"); }
    // Each bin is 15 frames of 1/60, a quarter second, so 24 bins cover six.
    for (int bin = 0; bin < 24; ++bin) {
        double worst = 0, sum = 0;
        for (int i = 0; i < 15; ++i) {
            // This clock counts the CPU time of the whole process, so sleeping adds nothing; the
            // server's advance is included.
            double b = workedSoFar(CLOCK_PROCESS_CPUTIME_ID);
            frame(1 / 60.f, true); server.landlord().advance(1 / 60.);
            double t = workedSoFar(CLOCK_PROCESS_CPUTIME_ID) - b;
            worst = std::max(worst, t); sum += t;
        }
        std::map<std::string,int> who; busy(engine::director().runningScene(), "", who);
        std::printf("%.2f s: mean %.1f worst %.1f ms\n", (bin + 1) * .25, sum / 15, worst);
        // Every second bin lists the busy paths, cut to their last 120 characters, where the node
        // itself stands. The size test keeps the unsigned subtraction from wrapping on shorter
        // paths.
        if (bin % 2) for (auto& [p, c] : who) std::printf("      %s\n", p.substr(p.size() > 120 ? p.size() - 120 : 0).c_str());
    }
}
