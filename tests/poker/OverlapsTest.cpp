// Nothing that one wants to read or touch lies under something else, from the first turn of a hand to its last amount.
#include "hall/Routes.h"
#include "poker/PokerTest.h"

#include <set>

namespace {

struct Table {
    const char* name;
    int zone;
    engine::Size pixels;
};

std::ostream& operator<<(std::ostream& out, const Table& table) {
    return out << table.name << " at " << table.pixels.width;
}

std::vector<Table> allTables() {
    std::vector<Table> tables;
    for (const engine::Size& pixels : {engine::Size{1334, 750}, engine::Size{2340, 1080}, engine::Size{2048, 1536}})
        for (const auto& [name, zone] :
             {std::pair("two", PokerTest::TwoPlayers), std::pair("three", PokerTest::ThreePlayers),
              std::pair("four", PokerTest::FourPlayers), std::pair("fast", PokerTest::FastGame)})
            tables.push_back({name, zone, pixels});
    return tables;
}

class PokerOverlaps : public PokerTest, public testing::WithParamInterface<Table> {
protected:
    static constexpr float Allowed = 16; // pictures have soft edges, and fonts some air

    // What belongs together may lie over each other: the cards of a hand, or a button and its words.
    struct Thing {
        std::string name;
        engine::Rect area;
    };

    static bool isSeen(const engine::Node* node) { return node && node->isVisibleInTree() && node->opacity() > 0; }
    static void add(std::vector<Thing>& things, const std::string& name, const engine::Node* node) {
        if (!isSeen(node)) return;
        if (const auto* label = engine::as<const engine::Label>(node)) {
            if (label->text().empty()) return;
            if (const engine::Node* plate = node->childByName("plate")) node = plate;
        }
        things.push_back({name, node->nodeToWorld().apply({{}, node->contentSize()})});
    }
    static std::vector<Thing> things() {
        std::vector<Thing> things;
        for (const PokerPlayer* player : PokerPlayerManager::getInstance()->getPlayers()) {
            const std::string seat = " of seat " + std::to_string(player->seat);
            for (const PokerBatch batch : {BATCH_INHAND, BATCH_DISCARD})
                for (const auto& card : PokerCardManager::getInstance()->getCardBatchData(player->seat, batch)->sprites)
                    add(things, (batch == BATCH_INHAND ? "hand" : "play") + seat, card);
            for (const char* text : {"nickname", "levelName", "score"})
                add(things, text + seat, findBelow(player->view, text));
        }
        for (const char* panel : {"nodeActionTab", "nodeResult"})
            for (const auto& child : find(panel)->children()) {
                // The verdict and the notices have more air around them than they are high.
                if (!engine::as<engine::Label>(child.get()) && !engine::as<engine::Button>(child.get())) continue;
                add(things, panel + ("/" + child->name()) + std::to_string(things.size()), child.get());
            }
        return things;
    }
    // Plays are on their way for a while, and others may play meanwhile.
    void rest() {
        const auto areas = [] {
            std::vector<engine::Rect> areas;
            for (const Thing& thing : things())
                areas.push_back(thing.area);
            return areas;
        };
        std::vector<engine::Rect> before;
        do {
            before = areas();
            pass(0.4);
        } while (areas() != before);
    }
    // A long play reaches over the backs of the hand from which it comes.
    static bool isOfOneHand(const std::string& hand, const std::string& play) {
        return hand.starts_with("hand") && play.starts_with("play") && hand.back() == play.back() && hand.back() != '0';
    }
    void expectNothingCovered(const std::string& when) {
        frame(0); // plates fit themselves to their words when they are drawn
        const std::vector<Thing> all = things();
        std::set<std::string> told;
        for (auto one = all.begin(); one != all.end(); ++one)
            for (auto other = one + 1; other != all.end(); ++other) {
                if (one->name == other->name || isOfOneHand(one->name, other->name)) continue;
                const float width =
                    std::min(one->area.maxX(), other->area.maxX()) - std::max(one->area.x, other->area.x);
                const float height =
                    std::min(one->area.maxY(), other->area.maxY()) - std::max(one->area.y, other->area.y);
                const std::string pair = one->name + " and " + other->name;
                if (std::min(width, height) > Allowed && told.insert(pair).second)
                    ADD_FAILURE() << when << ": " << pair << " share " << width << " x " << height;
            }
    }
};

} // namespace

TEST_P(PokerOverlaps, NothingLiesOnAnythingElse) {
    drawnFrames_ = 1000;
    openTable(GetParam().zone, GetParam().pixels);
    for (int hand = 1; hand <= 4; ++hand) {
        server.visit([](hall::Hall& hall) { hall.accounts.byId(session()->user.id)->score = 50000; });
        session()->user.score = 50000;
        tap(hand == 1 ? "startBtn" : "continueBtn");
        ASSERT_TRUE(playUntil([] { return table()->table()->inHand; }));
        for (int turn = 1; table()->table()->inHand; ++turn) {
            playUntil([] { return !table()->table()->inHand || !actions()->children().empty(); });
            rest();
            if (!table()->table()->inHand) break;
            const std::string when = "hand " + std::to_string(hand) + ", turn " + std::to_string(turn);
            expectNothingCovered(when);
            look("overlap-" + std::to_string(hand) + "-" + std::to_string(turn));
            act();
        }
        ASSERT_TRUE(playUntil([] { return isShown("continueBtn"); }));
        pass(4);
        look(std::string("end-") + GetParam().name + std::to_string(int(GetParam().pixels.width)) + "-" +
             std::to_string(hand));
        expectNothingCovered("the end of hand " + std::to_string(hand));
    }
}

INSTANTIATE_TEST_SUITE_P(All, PokerOverlaps, testing::ValuesIn(allTables()), [](const auto& info) {
    return std::string(info.param.name) + std::to_string(int(info.param.pixels.width));
});
