// A whole hand at each table of the poker family, by touches alone.
#include "desktop/walk/Parts.h"

#include "engine/core/Loop.h"
#include "engine/scene/Director.h"
#include "engine/ui/Button.h"
#include "hall/Rehearsal.h"
#include "hall/Routes.h"
#include "poker/kit/PokerCardManager.h"
#include "poker/table/PokerTable.h"
#include "session/UserManager.h"

#include <algorithm>
#include <set>

namespace {

// One hand at one table. play() hands act() to a wait as part of its condition, so the hand is
// played while the walk waits for its end. seen_ holds the names of the pictures saved so far, and
// act() also reads it to decide what is still to be looked at.
class Visit {
public:
    Visit(Walk& walk, const char* game)
        : walk_(walk)
        , game_(game) {}

    void play() {
        walk_.touch(Walk::find("startBtn"));
        walk_.waitUntil("the cards", [] {
            PokerCardManager* cards = PokerCardManager::getInstance();
            return table()->inHand && std::ranges::none_of(cards->getSeats(), [cards](PokerSeat seat) {
                       return cards->getCardBatchData(seat, BATCH_INHAND)->sprites.empty();
                   });
        });
        walk_.pass(5.2);
        lookOnce("dealt");
        // The condition touches buttons and lets frames pass itself. The thirty seconds of
        // waitUntil() therefore cover the whole hand, counted in real time.
        walk_.waitUntil("the end of the hand", [this] {
            act();
            return !table()->inHand;
        });
        walk_.pass(5);
        lookOnce("result");
    }

private:
    static std::shared_ptr<PokerTable> table() { return PokerTableManager::getInstance()->getTable(); }

    // insert() reports true just for a name that is new, so act() may come by the same state often
    // and still save one "fast-turn".
    void lookOnce(const std::string& what) {
        if (seen_.insert(what).second) walk_.save(std::string(game_) + "-" + what);
    }
    bool touch(const char* name) {
        const engine::Node* node = Walk::find(name);
        if (node) walk_.touch(node);
        return node;
    }
    // Answers what the table asks at this moment, at most one question a call. The order counts:
    // the hint is touched before the play button, passing comes when there is nothing to play, and
    // other choices come last.
    void act() {
        walk_.pass(0.8);
        engine::waitForPosted(0.01); // the line takes its own time, while the clock of the hall runs with the steps
        const engine::Node* panel = Walk::find("nodeActionTab");
        // Without buttons, or with the hand over, there is nothing to answer; the wait in play()
        // calls again.
        if (!panel || panel->children().empty() || !table()->inHand) return;
        if (Walk::find("gameb_chupai")) {
            touch("gameb_tishi");
            walk_.pass(0.4);
            lookOnce("turn");
            touch("gameb_chupai");
        } else if (touch("gameb_buchu")) {
            return;
        } else if (const engine::Node* choice = firstChoice(panel)) {
            lookOnce("choice");
            // The table may destroy the button while the walk waits. The weak reference is empty
            // then, which counts as answered, as does a button that is hidden.
            const engine::Weak<engine::Node> touched(const_cast<engine::Node*>(choice));
            walk_.touch(choice);
            // It stays until the hall has heard it, and is not meant twice.
            walk_.waitUntil("the answer to a choice", [&] { return !touched || !touched->isVisibleInTree(); });
        } else if (!seen_.contains("player") && seen_.contains("turn")) {
            // Reached while no button asks for anything. "player" is the last picture taken there,
            // so its name in seen_ keeps this from running twice.
            lookAtPanels();
        }
    }
    static const engine::Node* firstChoice(const engine::Node* panel) {
        for (const auto& child : panel->children())
            if (engine::as<engine::Button>(child.get()) && child->isVisible()) return child.get();
        return nullptr;
    }
    void lookAtPanels() {
        const auto look = [this](const char* what) {
            walk_.pass(0.5);
            walk_.waitForAnswers();
            lookOnce(what);
        };
        touch("chatTextBtn");
        look("chat");
        touch("chatTextBtn");
        walk_.pass(0.5);
        touch("btn"); // the first seat
        look("player");
        walk_.pressBack();
        walk_.pass(0.5);
    }

    Walk& walk_;
    const char* game_;
    std::set<std::string> seen_;
};

// The cards are dealt by chance: nobody may be too poor for the next table, nor too rich.
void settleAccounts(Walk& walk) {
    constexpr int Enough = 25000;
    UserManager* session = UserManager::getInstance();
    walk.server.visit([id = session->user.id](hall::Hall& hall) {
        hall::Account* account = hall.accounts.byId(id);
        // With 30000 the account pays 5000. With 20000 it is asked to pay -5000, and when it
        // refuses, it earns 5000 instead.
        if (!account->pay(account->score - Enough, "兑换道具")) account->earn(Enough - account->score, "活动奖励");
    });
    session->takeScore(Enough);
}

} // namespace

void walkPokerTables(Walk& walk) {
    struct Game {
        const char* tile;
        const char* name;
    };
    for (const auto& [tile, name] : {Game{"btn_game_type_26.png", "fast"}, Game{"btn_game_type_24.png", "two"},
                                     Game{"btn_game_type_25.png", "four"}, Game{"btn_game_type_23.png", "three"}}) {
        // Before each game, since the hand before has moved the score.
        settleAccounts(walk);
        walk.reveal(Walk::find(tile));
        walk.take({{tile, "cellBtn"}, {"cellBtn", "startBtn"}});
        Visit(walk, name).play();
        walk.leaveTable();
    }
}
