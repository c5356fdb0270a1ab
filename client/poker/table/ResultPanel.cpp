/*
 * Draws the end of a hand into the layout's node "nodeResult" and takes it away again. open has to
 * succeed before amounts and the verdict are shown, since these are added to the panel without a
 * check. A medal waits on a timer and later replaces the verdict; secondsUntilButtons looks for
 * that timer, so the medal has to be ordered before the delay is read. The buttons come last and
 * are rearranged once the offers are loaded.
 */
#include "poker/table/ResultPanel.h"

#include "engine/scene/Action.h"
#include "engine/ui/Button.h"
#include "engine/ui/RichText.h"
#include "framework/QELVisibleRect.h"
#include "framework/StringUtil.h"
#include "poker/kit/PokerCardGroup.h"
#include "poker/kit/PokerCardManager.h"
#include "poker/table/PokerTable.h"
#include "tables/TableEffects.h"
#include "tables/TableParts.h"
#include "tables/Verdict.h"
#include "ui/MainUtil.h"
#include "ui/ShortText.h"

#include <algorithm>

using engine::Node;
using engine::Vec2;
using qel::QELVisibleRect;

namespace poker {

namespace {

// Position 2 gives the tags 1002 and 1012. The two ranges stay apart up to position 10: 11 would
// give 1011, the name tag of position 1.
constexpr int ChangeTag = 1000; // and the position: what a seat has won or lost
constexpr int NameTag = 1010;   // and the position: whose cards lie open
constexpr int MedalTag = 454;
constexpr int UnderTheButtons = -1; // a medal's draw order: its rays shine across no button
constexpr int RankTag = 463;
constexpr const char* Verdict = "coin";
// Names both the medal's node and the timer that brings it, so close has to undo both.
constexpr const char* MedalName = "liansheng";
// Their widths.
constexpr float RibbonOfVerdict = 400;
constexpr float RibbonOfMedal = 460;

Vec2 buttonPlace(float x) { return QELVisibleRect::center() + Vec2(x, -170); }

// Four players need another arrangement: verdict, tips and the player's own amount get other
// places or sizes, and the open hands of the others get names.
bool hasRoom() { return PokerCardManager::getInstance()->getPlayerCount() < 4; }

} // namespace

// Short tips stand there while the result is shown: over the stars of a medal, or, of four players, between the verdict
// and the cards, where a line has room from the left player's coins to the figure at the top.
void ResultPanel::placeTips(Node* panel) {
    constexpr const char* TipPlace = "tipPlace";
    if (panel->childByName(TipPlace)) return; // the layout's, or the last round's
    const auto place = Node::create();
    panel->addChild(place, 0, TipPlace);
    place->setPosition(QELVisibleRect::top() + (hasRoom() ? Vec2(0, -74) : Vec2(-48, -238)));
    place->setScale(0.66f);
}

Node* ResultPanel::panel() const { return table_.reader->find("nodeResult"); }

bool ResultPanel::open() {
    Node* panel = this->panel();
    if (panel) {
        panel->setVisible(true);
        placeTips(panel);
    }
    // They wait for showButtons. The search goes through the whole layout, so they are hidden even
    // when there is no panel.
    for (const char* button : {"continueBtn", "shareBtn", "videoAdBtn"})
        table_.reader->setNodeVisiable(button, false);
    return panel;
}

void ResultPanel::close() {
    Node* panel = this->panel();
    if (!panel) return;
    panel->setVisible(false);
    // A medal that is still on its way would otherwise be put on the closed panel and show at the
    // next open.
    panel->unschedule(MedalName);
    for (int position = 1; position <= PokerTable::MostPlayers; ++position)
        removeChange(position);
    for (const char* name : {Verdict, MedalName})
        if (Node* node = panel->childByName(name)) node->removeFromParent();
}

// --- Of a seat

void ResultPanel::showChange(const PokerPlayer& player, std::int64_t change) {
    // A seat has one amount at a time, so the old one goes first, even if the player has no view
    // and gets no new one.
    removeChange(player.position);
    if (!player.view) return;
    const bool isOwn = player.seat == SEAT_ME;
    engine::Label* amount = isOwn && hasRoom() ? tables::verdictAmount(change) : tables::changeLabel(change);
    if (!isOwn) {
        amount->setScale(tables::OthersAmount);
        // This is the place of the cards after gathering, so discardCardGather has to run before
        // this method. An area with x 100 and width 80 puts the amount at x 140, 27 below its
        // lower edge.
        const engine::Rect left = PokerCardGroup::gatheredArea(player.seat); // the cards that he still had
        amount->setPosition(left.x + left.width / 2, left.y - 27);
        if (!hasRoom()) nameHand(player, left);
    } else if (!hasRoom()) { // beside his figure
        constexpr float Left = 134, Widest = 160, Largest = 0.85f, OverTheHand = 192;
        // A width of 200 gives 160 / 200 = 0.8; a width of 100 would give 1.6 and is held at 0.85.
        // The 1 keeps an empty label from dividing by zero. The x below is 134 + 80 = 214.
        amount->setScale(std::min(Largest, Widest / std::max(1.f, amount->contentSize().width)));
        amount->setPosition({Left + Widest / 2, OverTheHand});
    }
    amount->runAction(tables::showInItsTurn(amount));
    panel()->addChild(amount, 0, ChangeTag + player.position);
}

void ResultPanel::nameHand(const PokerPlayer& player, const engine::Rect& cards) {
    constexpr float OverCards = 22, Longest = 150;
    engine::Label* name = tables::plateText(ui::onOneLine(player.nickname), 18, {});
    ui::cutToWidth(name, Longest);
    name->setPosition({cards.x + cards.width / 2, cards.maxY() + OverCards});
    // isNamed looks for this tag, and showNames then does not write the name at the seat as well.
    panel()->addChild(name, 0, NameTag + player.position);
}

// The name goes together with the amount, so isNamed answers false again afterwards.
void ResultPanel::removeChange(int position) {
    tables::remove<engine::Label>(panel(), {ChangeTag + position, NameTag + position});
}

// --- Of the player himself

void ResultPanel::showOutcome(tables::Outcome outcome) {
    // The outcome's number is the index: 0 lost, 1 even, 2 won. A change in the order of that enum
    // has to be followed here. The losing ribbon is the substitute handed to frameOr.
    constexpr const char* ribbons[] = {"game_lose.png", "game_even.png", "game_win.png"};
    const std::string ribbon = tables::frameOr(ribbons[int(outcome)], "game_lose.png");
    panel()->addChild(tables::verdict(outcome, ribbon, hasRoom()), 5, Verdict);
}

void ResultPanel::showMedal(tables::Medal earned) {
    Node* panel = this->panel();
    // An empty medal means that nothing was earned, and the verdict stays.
    if (!panel || !earned) return;
    panel->scheduleOnce(
        MedalName,
        [panel, earned](float) {
            // The medal stands lower than the verdict: it has no ribbon below it, and stars above.
            constexpr float Lower = 90;
            // Makes the medal's ribbon as wide as the verdict's. With a verdict scale of 1 this is
            // 400 / 460, about 0.87, and the medal then stands about 78 lower.
            const float scale = tables::verdictScale(hasRoom()) * RibbonOfVerdict / RibbonOfMedal;
            Node* medal = earned.create(tables::verdictPlace(hasRoom()) - Vec2(0, Lower * scale));
            medal->setScale(scale);
            medal->setName(MedalName);
            panel->addChild(medal, UnderTheButtons, MedalTag);
            // It goes in the same step in which the medal comes, so the place is not empty in
            // between.
            if (Node* verdict = panel->childByName(Verdict)) verdict->removeFromParent();
        },
        tables::secondsUntilMedal());
}

float ResultPanel::secondsUntilButtons() const {
    const Node* panel = this->panel();
    // With a medal due, the buttons wait for it; otherwise they wait for the effects that still
    // run. The timer is there from showMedal until the medal appears, so this is to be asked right
    // after the results were shown.
    return panel && panel->isScheduled(MedalName) ? tables::secondsUntilMedal() : TableEffect::secondsLeft();
}

bool ResultPanel::isNamed(const PokerPlayer& player) const {
    const Node* panel = this->panel();
    return panel && panel->childByTag(NameTag + player.position);
}

void ResultPanel::showMatchRank(int rank) {
    // Without this a second call would leave two lines with the same tag. It also makes the fees
    // visible, which is why they are hidden at the end.
    removeMatchRank();
    Node* fees = table_.reader->find("ticketLabel");
    if (!fees) return;
    const std::string text = qel::QELDirector::getInstance()->getResource("poker", "rank_text");
    auto* line = engine::RichText::createWithMarkup(qel::StringUtil::formatInt(text, rank), "", 22, tables::DarkBrown);
    // Anchor, position, parent and draw order are taken from the fees, so that the line stands
    // where they stood.
    line->setAnchorPoint(fees->anchorPoint());
    line->setPosition(fees->position());
    fees->parent()->addChild(line, fees->zOrder(), RankTag);
    fees->setVisible(false);
}

void ResultPanel::removeMatchRank() {
    Node* fees = table_.reader->find("ticketLabel");
    if (!fees) return;
    tables::remove<engine::RichText>(fees->parent(), {RankTag});
    fees->setVisible(true);
}

// --- What to do next

void ResultPanel::showButtons(bool hasWon) {
    qel::QELReader* layout = table_.reader.get();
    const auto place = [layout](const char* name, float x, bool isVisible) {
        if (Node* button = layout->find(name)) {
            button->setPosition(buttonPlace(x));
            button->setVisible(isVisible);
        }
    };
    if (auto* share = layout->find<engine::Button>("shareBtn")) { // an offer may have had its place
        share->setNormalPicture("btn_xyyx.png", engine::PictureSource::Frame);
        MainUtil::setBtnEnable(share, true);
    }
    // Counted from the centre: after a win "continueBtn" is at -240 and "shareBtn" at 240, with
    // the middle left free for an offer. After a loss "continueBtn" has the middle until
    // showOffers moves it.
    place("continueBtn", hasWon ? -240 : 0, true); // who has lost has nothing to share
    place("shareBtn", 240, hasWon);
    place("videoAdBtn", 0, false);
    layout->setNodeVisiable("videoAdLabel", false);
    layout->addClickEventListener("continueBtn", listener_.onContinue);
    layout->addClickEventListener("shareBtn", listener_.onShare);
    // The buttons are placed without waiting for the offers; the answer changes them afterwards.
    offers_.load(&table_, [this, hasWon](const std::vector<tables::Offer>& found) { showOffers(found, hasWon); });
}

void ResultPanel::showOffers(const std::vector<tables::Offer>& found, bool hasWon) {
    qel::QELReader* layout = table_.reader.get();
    const auto show = [&](const char* name, const tables::Offer& offer) {
        auto* button = layout->find<engine::Button>(name);
        if (!button) return;
        button->setNormalPicture(offer.picture, engine::PictureSource::Frame);
        button->setVisible(true);
        MainUtil::setBtnEnable(button, !offer.isTaken);
        // Taking an offer sets up all buttons anew, which loads the offers again too. The id is
        // copied, because the click comes long after the list was handed over.
        layout->addClickEventListener(name, [this, hasWon, id = offer.id] {
            offers_.take(&table_, id, [this, hasWon] {
                showButtons(hasWon);
                listener_.onTaken();
            });
        });
    };
    if (!found.empty()) {
        show("videoAdBtn", found[0]);
        constexpr float WidestOffer = 190; // a wider text would reach the right player's amount
        ui::shrinkTo(layout->setLabelString("videoAdLabel", found[0].text), WidestOffer);
        layout->setNodeVisiable("videoAdLabel", true);
    }
    if (hasWon) return;
    if (found.empty()) return;
    // After a loss a single offer stands at 240. With two, the first keeps the middle and the
    // second takes over the share button at 240.
    if (Node* button = layout->find("continueBtn")) button->setPosition(buttonPlace(-240));
    if (found.size() > 1) return show("shareBtn", found[1]);
    if (Node* button = layout->find("videoAdBtn")) button->setPosition(buttonPlace(240));
}

} // namespace poker
