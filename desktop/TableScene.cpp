/*
 * Plays an endless round of cards with 17 sprites that are made once and reused. The constructor
 * builds the table, the seats and the face-down pile, then repeats deal(), sortHand(), play() and
 * gather() with pauses between them. The steps share hand_: its order decides a card's place and
 * its depth, and the sprite's tag holds the card's number. Each pause has to outlast the movements
 * before it, as the steps do not wait for each other.
 */
#include "desktop/TableScene.h"

#include "engine/draw/Effects.h"
#include "engine/draw/Label.h"
#include "engine/draw/ParticleSystem.h"
#include "engine/scene/Action.h"
#include "engine/scene/Screen.h"

#include <algorithm>
#include <random>

using namespace engine;

namespace {

constexpr std::size_t handSize = 17;
constexpr float handY = 130;

Vec2 middle() { return Vec2(screen().windowSize()) * 0.5f + Vec2(0, 60); }

// Each card lies a little right of and above the one before, so the pile shows its thickness: card
// 16 is off by 6.4 and 9.6.
Vec2 pilePlace(std::size_t index) { return middle() + Vec2(float(index) * 0.4f, float(index) * 0.6f); }

// Cards are named by suit and rank: 01 to 13 are the ace to the king of diamonds.
std::string cardName(int card) { return "card_" + std::string(card < 10 ? "0" : "") + std::to_string(card) + ".png"; }

// From the strongest to the weakest: twos, aces, kings and so on down to threes.
int strength(int card) {
    // Rank 0 is the ace and 1 the two; both move up by 13, behind the king's 12. Times four leaves
    // room for the suit: card 3, a three, gives 2 * 4 + 0 = 8, card 1 gives 13 * 4 + 0 = 52, and
    // the highest two, card 41, gives 14 * 4 + 3 = 59. Cards 53 and 54 get 153 and 154, above them
    // all.
    const int rank = (card - 1) % 13;
    return card > 52 ? 100 + card : (rank < 2 ? rank + 13 : rank) * 4 + (card - 1) / 13;
}

} // namespace

TableScene::TableScene() {
    // The sheets come first, because the seats and cards below look up their frames by name.
    for (const char* sheet : {"ui/cards.plist", "ui/whole_cards.plist", "ui/common.plist", "ui/levels.plist", "ui/icons.plist"})
        spriteFrames().addSheet(sheet);
    const Size window = screen().windowSize();
    Sprite* table = Sprite::create("bg/table.png");
    table->setPosition(Vec2(window) * 0.5f);
    // Scale 1 belongs to a window of 1334 by 750; otherwise width and height stretch separately to
    // fill it.
    table->setScale(window.width / 1334, window.height / 750);
    addChild(table);

    addSeat("icon_level_7_nv.png", "小荷才露尖尖角", "128,800", {130, window.height - 200});
    addSeat("icon_level_9_nan.png", "云中君", "56,320", {window.width - 130, window.height - 200});
    addSeat("icon_level_11_nan.png", "你", "9,998", {130, 190});

    for (std::size_t i = 0; i < handSize; ++i) {
        Sprite* card = Sprite::createWithFrameName("card_back.png");
        card->setPosition(pilePlace(i));
        card->setScale(0.8f);
        hand_.push_back(card);
        addChild(card, int(i) + 1);
    }
    // The last card is dealt after 0.12 * 16 + 0.65 = 2.57 seconds, within the pause of 3.2. A
    // slower deal needs a longer pause, or sorting would move cards that are still on their way.
    runAction(repeatForever(sequence({call([this] { deal(); }), wait(3.2f), call([this] { sortHand(); }), wait(1.6f),
                                      call([this] { play(); }), wait(2.5f), call([this] { gather(); }), wait(1)})));
}

void TableScene::addSeat(const char* portrait, const char* name, const char* coins, Vec2 place) {
    Node* seat = Node::create();
    seat->setPosition(place);
    addChild(seat);
    seat->addChild(Sprite::createWithFrameName(portrait));
    NineSliceSprite* plate = NineSliceSprite::create(spriteFrames().find("panel_dark.png"), {30, 30, 36, 32});
    plate->setPreferredSize({190, 76});
    plate->setPosition(0, -100);
    seat->addChild(plate);
    Label* title = Label::create(name, "", 22);
    title->setColor({0xff, 0xf3, 0xda});
    title->setPosition(0, -85);
    seat->addChild(title);
    Sprite* coin = Sprite::createWithFrameName("coin.png");
    coin->setScale(0.55f);
    coin->setPosition(-50, -114);
    seat->addChild(coin);
    Label* amount = Label::create(coins, "", 20);
    amount->setColor({0xff, 0xdf, 0x94});
    // Anchored at its left edge, so that a longer amount grows away from the coin.
    amount->setAnchorPoint({0, 0.5f});
    amount->setPosition(-32, -114);
    seat->addChild(amount);
}

Vec2 TableScene::handPlace(std::size_t index) const {
    const float left = 325;
    // 17 cards have 16 gaps. In a window 1334 wide the step is (1334 - 120 - 325) / 16, about
    // 55.6, and the last card stands at 1214.
    const float step = (screen().windowSize().width - 120 - left) / float(handSize - 1);
    return {left + float(index) * step, handY};
}

void TableScene::deal() {
    std::vector<int> deck(54);
    for (int i = 0; i < 54; ++i)
        deck[std::size_t(i)] = i + 1;
    std::shuffle(deck.begin(), deck.end(), std::mt19937(std::random_device()()));
    for (std::size_t i = 0; i < hand_.size(); ++i) {
        Sprite* card = hand_[i];
        // The tag is set at once, though the face shows later; sortHand() goes by it.
        card->setTag(deck[i]);
        SpriteFrame* face = spriteFrames().find(cardName(deck[i]));
        // A card shows its face half way through its turn.
        card->runAction(
            sequence({wait(0.12f * float(i)),
                      together({ease(Ease::CubicOut, moveTo(0.45f, handPlace(i))),
                                ease(Ease::CubicOut, rotateTo(0.45f, 0)), scaleTo(0.45f, 1)}),
                      scaleTo(0.1f, 0, 1), call([card, face] { card->setSpriteFrame(face); }), scaleTo(0.1f, 1, 1)}));
    }
}

void TableScene::sortHand() {
    // The vector itself is reordered, so the weakest cards end up last, where play() takes them
    // from. The new order also holds for gather() and the next deal.
    std::stable_sort(hand_.begin(), hand_.end(),
                     [](Sprite* a, Sprite* b) { return strength(a->tag()) > strength(b->tag()); });
    for (std::size_t i = 0; i < hand_.size(); ++i) {
        hand_[i]->setZOrder(int(i) + 1);
        hand_[i]->runAction(ease(Ease::BackOut, moveTo(0.5f, handPlace(i))));
    }
}

void TableScene::play() {
    // The five weakest are thrown into the middle.
    constexpr std::size_t played = 5;
    for (std::size_t i = 0; i < played; ++i) {
        Sprite* card = hand_[handSize - played + i];
        // Counts from the middle card: -2 to 2, which gives offsets from -124 to 124 and tilts
        // from -8 to 8.
        const float side = float(i) - float(played - 1) / 2;
        card->runAction(sequence({wait(0.06f * float(i)), moveBy(0.12f, {0, 24}),
                                  together({ease(Ease::CubicOut, moveTo(0.35f, middle() + Vec2(side * 62, 0))),
                                            scaleTo(0.35f, 0.8f), rotateTo(0.35f, side * 4)})}));
    }
    ParticleSystem* sparks = ParticleSystem::create(ParticleSystem::Preset::Explosion);
    sparks->setPosition(middle());
    sparks->setRemovesItself(true);
    // Until the call adds it to the scene the system has no parent; the Ref in the callback keeps
    // it alive through the wait. Depth 100 puts it above the cards, which go up to 17.
    runAction(sequence({wait(0.5f), call([this, sparks = Ref<ParticleSystem>(sparks)] { addChild(sparks, 100); })}));
}

void TableScene::gather() {
    SpriteFrame* back = spriteFrames().find("card_back.png");
    for (std::size_t i = 0; i < hand_.size(); ++i) {
        Sprite* card = hand_[i];
        // The tilt goes through -4, -2, 0, 2 and 4, so the pile looks untidy; deal() turns the
        // cards straight again.
        card->runAction(sequence({together({ease(Ease::CubicIn, moveTo(0.4f, pilePlace(i))), scaleTo(0.4f, 0.8f),
                                            rotateTo(0.4f, float(i % 5) * 2 - 4)}),
                                  call([card, back] { card->setSpriteFrame(back); })}));
    }
}
