#include "poker/table/ResultPanel.h"

#include "engine/scene/Action.h"
#include "engine/ui/Button.h"
#include "engine/ui/RichText.h"
#include "framework/QELVisibleRect.h"
#include "framework/StringUtil.h"
#include "poker/kit/PokerPlayerManager.h"
#include "poker/table/PokerTable.h"
#include "tables/TableParts.h"
#include "ui/MainUtil.h"

#include <algorithm>

using engine::Node;
using engine::Vec2;
using qel::QELVisibleRect;

namespace poker {

namespace {

constexpr int ChangeTag = 1000; // and the position: of the labels that rise over the seats
constexpr float ChangeScale = 0.75f;
constexpr float WidestChange = 178; // between the own figure and the button beside it
constexpr int MedalTag = 454;
constexpr int UnderTheButtons = -1; // across which its rays would shine
constexpr int RankTag = 463;
constexpr int RankZ = 11; // over the felt and the cards, below the panel
constexpr const char* MedalName = "liansheng";
constexpr float EmblemSeconds = 3; // in which it stands in the middle
constexpr float MoveSeconds = 0.3f;
constexpr float SmallEmblem = 0.33f;

Vec2 buttonPlace(float x) { return QELVisibleRect::center() + Vec2(x, -170); }

// Where the change of a score comes to rest, seen from the player's figure: beside the own one and who sits at the top.
// At the sides it stands so far below the middle of the screen, under the cards that they had left. It begins so much
// lower.
struct ChangePlace {
    Vec2 aside;
    float edge; // of the text that stands there: 0 its left one
    float rise;
};
ChangePlace changePlace(PokerSeat seat) {
    switch (seat) {
    case SEAT_RIGHT:
        return {{-94, -82}, 1, 40};
    case SEAT_TOP:
        return {{64, 44}, 0, 0};
    case SEAT_LEFT:
        return {{94, -82}, 0, 40};
    default:
        return {{55, 50}, 0, 0};
    }
}

// Where somebody sits at the top his cards lie open there. What is celebrated stands on the felt below them, and
// smaller.
bool isSkyFree() { return !PokerPlayerManager::getInstance()->getPlayerBySeat(SEAT_TOP); }

engine::FiniteAction* makeRoom(Vec2 place, float scale = SmallEmblem) {
    return engine::sequence({engine::wait(EmblemSeconds), engine::together({engine::moveTo(MoveSeconds, place),
                                                                            engine::scaleTo(MoveSeconds, scale)})});
}

} // namespace

Node* ResultPanel::panel() const { return table_.reader->find("nodeResult"); }

bool ResultPanel::open() {
    Node* panel = this->panel();
    if (panel) panel->setVisible(true);
    return panel;
}

void ResultPanel::close() {
    Node* panel = this->panel();
    if (!panel) return;
    panel->setVisible(false);
    for (int position = 1; position <= PokerTable::MostPlayers; ++position)
        removeChange(position);
    for (const char* name : {"coin", MedalName})
        if (Node* node = panel->childByName(name)) node->removeFromParent();
}

// --- Of a seat

void ResultPanel::showChange(const PokerPlayer& player, std::int64_t change) {
    removeChange(player.position);
    if (!player.view) return;
    engine::Label* label = tables::changeLabel(change);
    const auto [aside, edge, rise] = changePlace(player.seat);
    Vec2 place = player.view->position() + aside;
    if (player.seat == SEAT_LEFT || player.seat == SEAT_RIGHT) place.y = QELVisibleRect::center().y + aside.y;
    label->setScale(std::min(ChangeScale, WidestChange / std::max(1.f, label->contentSize().width)));
    label->setAnchorPoint({edge, 0.5f});
    label->setPosition(place - Vec2(0, rise));
    label->runAction(engine::moveTo(2, place));
    panel()->addChild(label, 0, ChangeTag + player.position);
}

void ResultPanel::removeChange(int position) { tables::remove<engine::Label>(panel(), {ChangeTag + position}); }

// --- Of the player himself

void ResultPanel::showOutcome(bool hasWon, bool hasRoom) {
    tables::sound(hasWon ? "sound/MusicEx_Win.mp3" : "sound/MusicEx_Lose.mp3");
    auto* coin = tables::picture(hasWon ? "goodcoin.png" : "lose_coin.png", {});
    const engine::Size size = coin->contentSize();
    coin->setPosition(QELVisibleRect::top() + Vec2(0, size.height + (hasWon ? 0.f : 100)));
    coin->addChild(tables::picture(hasWon ? "game_win.png" : "game_lose.png", {size.width / 2, -30}));
    coin->setScale(isSkyFree() ? 1 : 0.62f);
    coin->runAction(
        engine::sequence({engine::moveTo(0.6f, QELVisibleRect::center() + Vec2(0, isSkyFree() ? 150 : 25)),
                          makeRoom(QELVisibleRect::leftBottom() + Vec2(213, 92), hasRoom ? SmallEmblem : 0)}));
    panel()->addChild(coin, 5, "coin");
}

void ResultPanel::showMedal(tables::Medal earned) {
    Node* panel = this->panel();
    if (!panel || !earned) return;
    Node* medal = earned.create(QELVisibleRect::center() + Vec2(0, isSkyFree() ? 80 : -14));
    medal->setScale(isSkyFree() ? 1 : 0.54f);
    medal->setName(MedalName);
    medal->setVisible(false); // until the outcome has made room
    medal->runAction(engine::sequence({engine::wait(EmblemSeconds + MoveSeconds), engine::show(),
                                       makeRoom(QELVisibleRect::leftBottom() + Vec2(370, 80))}));
    panel->addChild(medal, UnderTheButtons, MedalTag);
}

void ResultPanel::showMatchRank(int rank) {
    removeMatchRank();
    const std::string text = qel::QELDirector::getInstance()->getResource("poker", "rank_text");
    auto* line = engine::RichText::createWithMarkup(qel::StringUtil::formatInt(text, rank), "", 30, tables::DarkBrown);
    line->setPosition(QELVisibleRect::center() - Vec2(0, 55)); // over the buttons
    table_.owner()->addChild(line, RankZ, RankTag);
}

void ResultPanel::removeMatchRank() { tables::remove<engine::RichText>(table_.owner(), {RankTag}); }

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
    place("continueBtn", -240, true);
    place("shareBtn", 240, true);
    place("videoAdBtn", 0, false);
    layout->setNodeVisiable("videoAdLabel", false);
    layout->addClickEventListener("continueBtn", listener_.onContinue);
    layout->addClickEventListener("shareBtn", listener_.onShare);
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
        layout->addClickEventListener(name, [this, hasWon, id = offer.id] {
            offers_.take(&table_, id, [this, hasWon] {
                showButtons(hasWon);
                listener_.onTaken();
            });
        });
    };
    if (!found.empty()) {
        show("videoAdBtn", found[0]);
        layout->setLabelString("videoAdLabel", found[0].text);
        layout->setNodeVisiable("videoAdLabel", true);
    }
    if (hasWon) return;
    if (found.size() > 1) return show("shareBtn", found[1]);
    layout->setNodeVisiable("shareBtn", false);
    if (Node* button = layout->find(found.empty() ? "continueBtn" : "videoAdBtn"))
        button->setPosition(buttonPlace(found.empty() ? 0 : 240));
}

} // namespace poker
