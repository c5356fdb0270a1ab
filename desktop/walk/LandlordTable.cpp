// A round at the landlord table, and one at the wildcard table. The player takes the role, follows a hint, throws a
// bomb and goes out; the cards are dealt for it.
#include "desktop/walk/Parts.h"
#include "engine/scene/Director.h"
#include "engine/ui/Menu.h"
#include "hall/Rehearsal.h"
#include "hall/landlord/Service.h"
#include "landlord/sprites/CardSprite.h"
#include "landlord/sprites/SmallCards.h"
#include "landlord/table/BaseGameLayer.h"
#include "landlord/table/GameScene.h"
#include "landlord/table/OwnHand.h"

#include <algorithm>
#include <stdexcept>

using namespace engine;

namespace {

// What the player holds, highest rank first, and what he leads with, in order. Ranks are written as on the cards; "0"
// is a ten, "s" and "b" are the jokers.
struct Evening {
    const char* game; // of its tile in the lobby
    const char* name; // of its pictures
    const char* hand; // 17 cards
    const char* bottom;
    struct Lead {
        const char* ranks;
        const char* picture = nullptr;
    };
    std::vector<Lead> leads;
    int wildcard = 0;
};

char rankOf(int card) {
    constexpr std::string_view Ranks = "A234567890JQK";
    return card == 53 ? 's' : card == 54 ? 'b' : Ranks[std::size_t(card - 1) % Ranks.size()];
}

class Table {
public:
    Table(Walk& walk, const Evening& evening)
        : walk_(walk)
        , evening_(evening) {}

    void play();

private:
    static BaseGameLayer* table() {
        const Scene* scene = director().runningScene();
        const auto* game = scene && !scene->children().empty() ? as<GameScene>(scene->children()[0]) : nullptr;
        return game ? game->table() : nullptr;
    }
    static MenuItem* button(int tag) {
        auto* item = table() ? table()->m_pButtonMenu->childByTag<MenuItem>(tag) : nullptr;
        return item && item->isVisibleInTree() ? item : nullptr;
    }
    void press(int tag) {
        if (!button(tag)) throw std::runtime_error("There is no button " + std::to_string(tag) + " at the table");
        walk_.touch(button(tag));
    }
    void waitFor(const char* what, int tag) {
        walk_.waitUntil(what, [tag] { return button(tag) != nullptr; });
        walk_.pass(0.3);
    }
    void look(const char* name) { walk_.save(std::string(evening_.name) + "-" + name); }

    void arrangeDeal();
    void bid();
    void openPanels();
    void takeTurn();
    void answerQuestion();
    bool raise(std::string_view ranks); // false when the hand does not hold them
    void raiseLowest();

    Walk& walk_;
    const Evening& evening_;
    std::size_t leads_ = 0;
    bool hasFollowed_ = false;
};

// Takes cards of these ranks out of the deck.
std::vector<int> take(std::vector<int>& deck, std::string_view ranks) {
    std::vector<int> cards;
    for (const char rank : ranks) {
        const auto card = std::ranges::find(deck, rank, rankOf);
        if (card == deck.end()) throw std::logic_error("More cards are dealt than there are");
        cards.push_back(*card);
        deck.erase(card);
    }
    return cards;
}

// What is left goes to the opponents in turns, so that neither has anything strong.
void Table::arrangeDeal() {
    std::vector<int> deck(54);
    for (int i = 0; i < 54; ++i)
        deck[std::size_t(i)] = i + 1;
    hall::landlord::Deal deal;
    const auto own = std::size_t(table()->m_iPosition);
    deal.hands[own] = take(deck, evening_.hand);
    deal.bottom = take(deck, evening_.bottom);
    deal.wildcard = evening_.wildcard;
    std::ranges::stable_sort(deck, {}, CardUtils::getCardCaclPoint);
    for (std::size_t i = 0; i < deck.size(); ++i)
        deal.hands[(own + 1 + i % 2) % deal.hands.size()].push_back(deck[i]);
    walk_.server.landlord().dealNext(deal);
}

void Table::play() {
    walk_.reveal(Walk::find(evening_.game));
    walk_.take({{evening_.game, "cellBtn", "zones"}});
    walk_.touch(Walk::find("cellBtn"));
    waitFor("The table", tag::Start);
    walk_.pass(1);
    look("table");

    press(tag::Start);
    walk_.waitUntil("A seat", [] { return table() && table()->m_iTableId > 0; });
    arrangeDeal();
    walk_.waitUntil("An opponent", [] { return table()->m_pPlayerMenu->childCount() > 0; });
    walk_.pass(0.3);
    look("waiting");
    bid();
    openPanels();
    while (table()->m_bRoundRunning)
        takeTurn();

    walk_.pass(2.4);
    look("settlement");
    walk_.waitUntil("The end of the round", [] { return button(tag::Start) || table()->childByTag(tag::WinPopup); });
    walk_.pass(1);
    look("next-round");
    walk_.leaveTable();
}

void Table::bid() {
    walk_.waitUntil("The deal", [] { return table()->m_bRoundRunning; });
    walk_.pass(2);
    look("deal");
    waitFor("The bidding", tag::RobYes);
    look("bidding");
    press(tag::RobYes);
    waitFor("The doubling", tag::Double);
    look("doubling");
    press(tag::Double);
    waitFor("The lead", tag::Play);
    look("lead");
}

void Table::openPanels() {
    const auto open = [this](const char* button, const char* picture) {
        walk_.touch(Walk::find(button));
        walk_.waitForAnswers();
        look(picture);
        walk_.touch(Walk::find(button));
        walk_.pass(0.5);
    };
    open("chatTextBtn", "phrases");
    open("chatAnimBtn", "emotes");
    open("countBtn", "counter");
    walk_.touch(table()->m_pPlayerMenu->childByTag(tag::RightAvatar));
    walk_.waitUntil("The player card", [] { return Walk::find("nicknameLabel") != nullptr; });
    walk_.waitForAnswers();
    look("player");
    walk_.pressBack();
    walk_.pass(0.5);
}

// Waits for the own turn and plays: leads what is planned, or follows with the first hint.
void Table::takeTurn() {
    const auto isAsked = [] { return !table()->m_bRoundRunning || button(tag::Play); };
    walk_.waitUntil("The own turn", isAsked);
    if (!table()->m_bRoundRunning) return;
    walk_.pass(0.2);
    const bool leads = table()->isLead();
    const char* picture = nullptr;
    if (leads) {
        const bool isPlanned = leads_ < evening_.leads.size() && raise(evening_.leads[leads_].ranks);
        if (isPlanned) picture = evening_.leads[leads_].picture;
        ++leads_;
        if (!isPlanned) raiseLowest(); // a hint has taken some of them
    } else {
        press(tag::Hint);
        walk_.pass(0.3);
        if (!std::exchange(hasFollowed_, true)) look("hint");
    }
    press(tag::Play);
    answerQuestion();
    walk_.waitUntil("The play", [] { return table()->childByTag<CardShowSprite>(tag::PlayedCards + POS_SELF); });
    walk_.pass(0.8);
    if (picture) look(picture);
}

// A play with wildcards may mean more than one thing.
void Table::answerQuestion() {
    if (evening_.wildcard == 0) return;
    walk_.pass(0.5);
    const Node* question = table()->childByTag(tag::ReadingChoice);
    if (!question) return;
    look("reading");
    for (const auto& child : question->children())
        if (const auto* readings = as<Menu>(child)) return walk_.touch(readings->children().front());
}

// Cards that lie side by side are raised by one slide of the finger.
bool Table::raise(std::string_view ranks) {
    struct Place {
        int slot;
        Vec2 strip; // the part of the card that no other covers
    };
    std::vector<Place> places;
    std::string wanted(ranks);
    int below = 0;
    for (int slot = HandSlots - 1; slot >= 0; --slot) { // the lowest card lies on the others
        const CardSprite* card = table()->m_pSelfCardNode->card(slot);
        if (!card) continue;
        const std::size_t place = wanted.find(rankOf(card->card()));
        if (place != std::string::npos) {
            wanted.erase(place, 1);
            places.push_back({below, card->toWorldSpace({20, 60})});
        }
        ++below;
    }
    if (!wanted.empty()) return false;
    for (std::size_t first = 0, next; first < places.size(); first = next) {
        for (next = first + 1; next < places.size() && places[next].slot == places[next - 1].slot + 1;)
            ++next;
        walk_.slide(places[first].strip, places[next - 1].strip);
        walk_.pass(0.2);
    }
    return true;
}

void Table::raiseLowest() {
    for (int slot = HandSlots - 1; slot >= 0; --slot)
        if (const CardSprite* card = table()->m_pSelfCardNode->card(slot)) {
            raise(std::string(1, rankOf(card->card())));
            return;
        }
}

} // namespace

void walkLandlordTables(Walk& walk) {
    Table(walk, {.game = "btn_game_type_21.png",
                 .name = "landlord",
                 .hand = "b22AKQJ0988886633",
                 .bottom = "s2A",
                 .leads = {{"33"}, {"8888", "bomb"}, {"90JQK", "straight"}, {"sb", "rocket"}, {"222"}, {"66"}}})
        .play();
    Table(walk, {.game = "btn_game_type_22.png",
                 .name = "wildcards",
                 .hand = "b222AAKQJ07766533",
                 .bottom = "s44",
                 .leads = {{"33"}, {"0JQK7", "straight"}, {"sb"}, {"222"}, {"44"}, {"66"}, {"57"}},
                 .wildcard = 7})
        .play();
}
