/*
 * Shows the player what he can do on his turn, and the clocks beside the seats. offerActions and
 * offerPlay clear the panel and fill it again, and a tap goes to listener_. Buttons that may not
 * be used for now are hidden rather than removed, so that showChoice can bring them back after
 * automatic play or a refused play. The hints of the current turn serve both the hint button and
 * completeRaised.
 */
#include "poker/table/TurnPanel.h"

#include "engine/core/Log.h"
#include "engine/scene/Action.h"
#include "engine/ui/Button.h"
#include "framework/QELVisibleRect.h"
#include "poker/kit/PokerCardGroup.h"
#include "poker/kit/PokerCardManager.h"
#include "poker/kit/PokerClockSprite.h"
#include "poker/kit/PokerPlayerController.h"
#include "poker/kit/PokerPlayerManager.h"
#include "tables/TableParts.h"
#include "tables/TurnHalo.h"

#include <algorithm>
#include <map>

using engine::Node;
using engine::Vec2;
using qel::QELVisibleRect;
using namespace pokertable;

namespace poker {

namespace {

// Lies above the buttons, whose order does not go beyond 100.
constexpr int NoticeZ = 880;
constexpr const char* Notice = "notice";
constexpr const char* Clock = "clock"; // the clock of the own turn to play
constexpr float SecondsOfOffer = 1.2f;

Vec2 overHand(float x) { return QELVisibleRect::bottom() + Vec2(x, tables::OverTheHand); }

Vec2 overAnswers() { return QELVisibleRect::bottom() + Vec2(0, tables::OverTheAnswers); }

// Of a side seat: beside the lower end of his cards.
Vec2 clockPlace(PokerSeat seat) {
    return seat == SEAT_RIGHT ? QELVisibleRect::right() + Vec2(-363, -25) : QELVisibleRect::left() + Vec2(363, -25);
}

std::string clockName(PokerSeat seat) { return "clock_" + std::to_string(int(seat)); }

struct Look {
    const char* button = ""; // "": that of an answer, on which its words stand
    const char* caption = "";
};
// offerActions skips an action whose kind is not listed here.
const std::map<int, Look> looks{
    {Call, {"", "jiaodizhu.png"}},   {NoCall, {"", "bujiao.png"}}, {Rob, {"", "qiangdizhu.png"}},
    {NoRob, {"", "buqiang.png"}},    {Double, {"btn_double"}},     {NoDouble, {"btn_nodouble"}},
    {ShowHand, {"game_big_button"}},
};

bool isYes(int kind) { return kind == Call || kind == Rob || kind == Double; }

std::string buttonOf(int kind, const Look& look) {
    if (kind == ShowHand) return tables::buttonOr("game_big_button_no", look.button);
    return *look.button ? look.button : tables::answerButton(isYes(kind));
}

// Agreeing stands on the left at -160, refusing on the right at 160, and showing the hand in the
// middle.
Vec2 buttonPlace(int kind) { return overHand(kind == ShowHand ? 0 : isYes(kind) ? -160 : 160); }

// The offers to show the hand come one after the other, each worth less than the one before.
void offerInTurn(engine::Button* button, int multiple, int index) {
    const float middle = button->contentSize().height / 2;
    button->addChild(tables::picture("mingpai.png", {80, middle}));
    button->addChild(tables::picture("chengyi.png", {152, middle}));
    auto* number = tables::number("font/num_coin_hover.png", 40, 50, U'0', std::to_string(multiple));
    number->setAnchorPoint({0.5f, 0.5f});
    number->setPosition(190, middle);
    number->setScale(2);
    // The number shrinks to its normal size at the very moment its button appears.
    number->runAction(engine::sequence({engine::wait(float(index) * SecondsOfOffer), engine::scaleTo(0.2f, 1)}));
    button->addChild(number, 1, "doubleLabel");
    button->setZOrder(100 - index);
    button->setVisible(false);
    // The offer with index 2 appears after 2.4 seconds and is gone after 3.6, just when the next
    // one comes.
    button->runAction(engine::sequence({engine::wait(float(index) * SecondsOfOffer), engine::show(),
                                        engine::wait(SecondsOfOffer), engine::removeSelf()}));
}

} // namespace

Vec2 TurnPanel::placeOf(PokerSeat seat) {
    // Of four players one sits at the top, under whom the words of the right one would seem to be his.
    const Vec2 overClock = PokerCardManager::getInstance()->getPlayerCount() == 4 ? Vec2(-35, 14) : Vec2(25, 45);
    switch (seat) {
    case SEAT_RIGHT:
    case SEAT_LEFT:
        // The shift is mirrored for the two sides. With three players the right words stand at
        // (-388, 20) from the right edge and the left ones at (388, 20) from the left edge.
        return clockPlace(seat) + Vec2(seat == SEAT_RIGHT ? -overClock.x : overClock.x, overClock.y);
    case SEAT_TOP:
        return QELVisibleRect::top() + Vec2(186, -208);
    default:
        return overHand(0);
    }
}

Vec2 TurnPanel::placeOfWords(PokerSeat seat) {
    // Of four players the one at the top has his cards in the middle, and the own words would stand right under them.
    const bool isCrowded = seat == SEAT_ME && PokerCardManager::getInstance()->getPlayerCount() == 4;
    return isCrowded ? QELVisibleRect::bottom() + Vec2(-185, 264) : placeOf(seat);
}

Node* TurnPanel::panel() const { return table_.reader->find("nodeActionTab"); }

void TurnPanel::close() {
    if (Node* panel = this->panel()) panel->removeAllChildren();
    // The list must go with the buttons: while it has entries, hideChoice does nothing, and the
    // next buttons would stay visible.
    hiddenButtons_.clear();
}

// --- The clocks

void TurnPanel::showClock(PokerSeat seat) {
    Node* panel = this->panel();
    // A seat that already has its clock keeps it, so a repeated call does not start the time
    // again.
    if (!panel || turnSeconds < 1 || panel->childByName(clockName(seat))) return;
    const bool isSide = seat == SEAT_RIGHT || seat == SEAT_LEFT;
    addClock(seat, isSide ? clockPlace(seat) : placeOf(seat), 0, clockName(seat));
}

// Uses the panel without a test, so callers must have made sure that it exists.
void TurnPanel::addClock(PokerSeat seat, Vec2 place, int z, const std::string& name) {
    auto* clock = PokerClockSprite::create(turnSeconds, true);
    clock->setPosition(place);
    panel()->addChild(clock, z, name);
    if (seat == SEAT_ME) clock->callPlayer();
    const PokerPlayer* player = PokerPlayerManager::getInstance()->getPlayerBySeat(seat);
    if (player && player->controller)
        tables::lightUp(player->controller->reader->find("person"), PokerPlayerController::headPlace(seat), -1, clock);
}

void TurnPanel::hideClock(PokerSeat seat) {
    // Finds clocks by the name of their seat. The clock of the own play has another name and goes
    // with close.
    const Node* panel = this->panel();
    if (Node* clock = panel ? panel->childByName(clockName(seat)) : nullptr) clock->removeFromParent();
}

// --- Bids, doubles and shown hands

void TurnPanel::offerActions(const std::vector<PokerAction>& actions) {
    close();
    Node* panel = this->panel();
    if (!panel) return;
    // Counts the buttons really made. Skipped actions take no turn, so they leave no gap between
    // the offers to show the hand.
    int made = 0;
    bool showsHand = false;
    for (const PokerAction& action : actions) {
        const auto look = looks.find(action.kind);
        if (look == looks.end()) continue;
        const std::string picture = buttonOf(action.kind, look->second);
        if (!engine::spriteFrames().find(picture + ".png")) continue;
        // The value is copied, because the list of actions may be gone by the time of the tap.
        engine::Button* button = tables::touchButton(picture, buttonPlace(action.kind), [this, value = action.value] {
            close();
            listener_.onAction(value);
        });
        panel->addChild(button, 2);
        if (action.kind == ShowHand) {
            offerInTurn(button, action.number, made);
            showsHand = true;
        } else if (engine::spriteFrames().find(look->second.caption)) {
            button->addChild(tables::picture(look->second.caption, Vec2(button->contentSize()) / 2), 1);
        }
        ++made;
    }
    // Offers to show the hand run out by themselves and need no clock.
    if (!showsHand) showClock(SEAT_ME);
    // During automatic play the buttons are still made and then hidden, so that they can appear
    // when it is switched off.
    if (isAutoPlay_) hideChoice();
}

// --- A play

void TurnPanel::offerPlay(const std::vector<Cards>& hints, bool isLead, bool canPass) {
    // Whoever leads has nothing to beat, so completeRaised gets no lists then, even if there are
    // hints for the button.
    relateLists = isLead ? std::vector<Cards>() : hints;
    hintIndex = 0;
    close();
    Node* panel = this->panel();
    if (!panel) return;

    const bool nothingBeats = !isLead && hints.empty();
    canPass &= !isLead;
    // With hints and the right to pass, the clock stands at -100, pass at -250, hint at 50 and
    // play at 250. When leading, the clock is at 0, hint at -150 and play at 150. If nothing beats
    // the play, the clock is at -100 and pass at 50.
    const float clockX = isLead || (!canPass && !nothingBeats) ? 0 : -100;
    const float playX = canPass ? clockX + 350 : 150;
    const float hintX = canPass ? clockX + 150 : -150;
    const float passX = clockX + (nothingBeats ? 150 : -150);

    addClock(SEAT_ME, overHand(clockX), 5, Clock);
    const auto add = [panel](const char* name, float x, bool isVisible, std::function<void()> onClick) {
        engine::Button* button = tables::touchButton(name, overHand(x), std::move(onClick));
        button->setVisible(isVisible);
        panel->addChild(button, 3, name);
    };
    add("gameb_chupai", playX, !nothingBeats, listener_.onPlay);
    // The button keeps its own copy of the hints, so it goes on working after forgetHints has
    // emptied relateLists.
    add("gameb_tishi", hintX, !hints.empty(), [this, hints] { raiseNext(hints); });
    // Raised cards are lowered before the pass is reported. The same steps serve the button and
    // passSoon.
    const auto pass = [this] {
        PokerCardGroup::inhandCardPullReset();
        listener_.onPass();
        close();
    };
    add("gameb_buchu", passX, canPass, pass);
    if (nothingBeats) {
        if (canPass) tables::passSoon(panel->childByName("gameb_buchu"), pass);
        // Without a right to pass, the picture takes the place of the hidden button; otherwise it
        // moves beside it.
        panel->addChild(tables::picture("noovercard.png", overHand(passX + (canPass ? tables::BesideTheAnswer : 0))),
                        NoticeZ);
    }
    if (isAutoPlay_) hideChoice();
}

// --- With nothing to choose

void TurnPanel::hideChoice() {
    const Node* panel = this->panel();
    // A second call while something is hidden would store the middle as the clock's place, and
    // showChoice could not move it back.
    if (!panel || !hiddenButtons_.empty()) return;
    for (const auto& child : panel->children()) {
        if (child->name() == Clock) {
            savedClockPosition = child->position();
            child->stopAllActions();
            // Only what is visible is noted, so showChoice does not reveal buttons that offerPlay
            // had left out. Clocks stay in sight.
            child->setPosition(overHand(0));
        } else if (child->isVisible() && !engine::as<PokerClockSprite>(child.get())) {
            child->setVisible(false);
            hiddenButtons_.emplace_back(child.get());
        }
    }
}

void TurnPanel::showChoice() {
    for (const auto& button : hiddenButtons_)
        if (button) button->setVisible(true);
    const Node* panel = this->panel();
    // The clock moves back only if something was hidden; otherwise the stored place may belong to
    // an earlier turn.
    if (Node* clock = panel ? panel->childByName(Clock) : nullptr; clock && !hiddenButtons_.empty())
        clock->setPosition(savedClockPosition);
    hiddenButtons_.clear();
}

void TurnPanel::setAutoPlay(bool isOn) {
    // Setting the same value again changes nothing, so a choice hidden for another reason stays
    // hidden.
    if (std::exchange(isAutoPlay_, isOn) == isOn) return;
    isOn ? hideChoice() : showChoice();
}

void TurnPanel::waitForAnswer() { hideChoice(); }

void TurnPanel::tell(const char* frame) {
    Node* panel = this->panel();
    if (!panel) return;
    if (Node* last = panel->childByName(Notice)) last->removeFromParent();
    auto* notice = tables::picture(frame, overAnswers());
    notice->runAction(engine::sequence({engine::wait(2), engine::removeSelf()}));
    panel->addChild(notice, NoticeZ, Notice);
}

void TurnPanel::refusePlay() {
    if (!panel()) return;
    tell(tables::NoSuchPlay);
    PokerCardGroup::inhandCardPullReset();
    // During automatic play the buttons stay hidden even after a refusal.
    if (!isAutoPlay_) showChoice();
}

// --- Hints

void TurnPanel::raiseNext(const std::vector<Cards>& hints) {
    // The restart mark is tested first, so it is used up by each call. Three hints come as 0, 1, 2
    // and then 0 again.
    if (std::exchange(hintRestart, false) || hintIndex >= int(hints.size())) hintIndex = 0;
    if (hints.empty()) return;
    PokerCardGroup::inhandCardPull(hints[std::size_t(hintIndex)]);
    ++hintIndex;
    engine::log("tishiCount==%d", hintIndex);
}

// Looks for the first hint that contains all raised cards and completes it. With nothing raised,
// the first hint fits.
void TurnPanel::completeRaised() const {
    Cards raised = PokerCardGroup::inhandCardPulled();
    std::ranges::sort(raised);
    for (const Cards& hint : relateLists) {
        Cards whole = hint;
        std::ranges::sort(whole);
        // The comparison needs both sides sorted, so copies are sorted and the hint itself is
        // passed on in its own order.
        if (std::ranges::includes(whole, raised)) return PokerCardGroup::inhandCardComplete(hint);
    }
}

void TurnPanel::forgetHints(bool beginsAnew) {
    // With true, the next tap on the hint button begins at the first hint; with false, a mark set
    // earlier is lifted.
    hintRestart = beginsAnew;
    relateLists.clear();
}

} // namespace poker
