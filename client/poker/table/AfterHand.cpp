/*
 * Shows what a player can do once the result stands: continue, share, take up an offer, or look at
 * the last result and the match rank. viewResultBtns puts the three buttons back to their starting
 * state and loads the offers, and showOffers then rearranges the buttons to suit the number found
 * and whether the player won. Taking an offer leads back to viewResultBtns, so the offers are
 * loaded again and the row is built anew.
 */
#include "engine/ui/Button.h"
#include "engine/ui/RichText.h"
#include "framework/JsonUtil.h"
#include "framework/QELVisibleRect.h"
#include "framework/StringUtil.h"
#include "poker/table/PokerTableController.h"
#include "session/services/ServiceCall.h"
#include "tables/TableParts.h"
#include "ui/MainUtil.h"
#include "ui/MessageController.h"

using engine::Node;
using engine::Vec2;
using qel::QELVisibleRect;

namespace {

constexpr int HttpOk = 200;

Vec2 buttonPlace(float x) { return QELVisibleRect::center() + Vec2(x, -170); }

} // namespace

// --- What to do next: go on, share the table, or take part in something

void PokerTableController::viewResultBtns(bool localWin) {
    const auto place = [this](const char* name, float x, bool isVisible) {
        if (Node* button = reader->find(name)) {
            button->setPosition(buttonPlace(x));
            button->setVisible(isVisible);
        }
    };
    if (auto* share = reader->find<engine::Button>("shareBtn")) { // an activity may have had its place
        share->setNormalPicture("btn_xyyx.png", engine::PictureSource::Frame);
        // The offer that stood here may have been taken already and have left the button disabled.
        MainUtil::setBtnEnable(share, true);
    }
    place("continueBtn", -240, true);
    place("shareBtn", 240, true);
    place("videoAdBtn", 0, false);
    setPanelVisible("videoAdLabel", false);
    reader->addClickEventListener("continueBtn", [this] { gameContinue(); });
    reader->addClickEventListener("shareBtn", [this] { captureScreen(); });
    // Until the answer comes the row is continue and share, with the middle place empty.
    offers.load(this, [this, localWin](const std::vector<tables::Offer>& found) { showOffers(found, localWin); });
}

// A win is for sharing: there one activity stands beside it. After a loss there may be two, and no sharing.
void PokerTableController::showOffers(const std::vector<tables::Offer>& found, bool localWin) {
    // Turns a button of the layout into an offer; one already taken stays visible but disabled.
    const auto offer = [&](const char* name, const tables::Offer& offer) {
        auto* button = reader->find<engine::Button>(name);
        if (!button) return;
        button->setNormalPicture(offer.picture, engine::PictureSource::Frame);
        button->setVisible(true);
        MainUtil::setBtnEnable(button, !offer.isTaken);
        reader->addClickEventListener(name, [this, localWin, id = offer.id] {
            offers.take(this, id, [this, localWin] {
                viewResultBtns(localWin);
                refreshPlayerScore();
            });
        });
    };
    if (!found.empty()) {
        offer("videoAdBtn", found[0]);
        reader->setLabelString("videoAdLabel", found[0].text);
        setPanelVisible("videoAdLabel", true);
    }
    // After a win the row is continue at -240, the first offer at 0 and share at 240.
    if (localWin) return;
    if (found.size() > 1) return offer("shareBtn", found[1]);
    setPanelVisible("shareBtn", false);
    // After a loss without offers continue moves to the middle; with a single one that offer moves
    // to 240, opposite continue at -240.
    if (Node* button = reader->find(found.empty() ? "continueBtn" : "videoAdBtn"))
        button->setPosition(buttonPlace(found.empty() ? 0 : 240));
}

void PokerTableController::viewResultHistory() {
    // Without a kept result there is only a tip and no window.
    if (lastResultText.empty()) return MessageController::tipRes("poker", "no_result");
    qel::QELDirector::getInstance()->addNode(sceneRoot, "layout/poker_result.qel", lastResultText);
}

// Where the player stands in the match that is played at this table.
void PokerTableController::viewResultMatchRank() {
    if (table_->matchId < 1) return;
    const auto show = [this](const service::Reply& reply) {
        const int rank = JsonUtil::getInt(reply.body, "34");
        // A reply without a rank of at least 1 leaves the old line, if there is one, in place.
        if (rank < 1) return;
        // A line from an earlier reply goes first, else two ranks would lie over each other.
        tables::remove<engine::RichText>(sceneRoot, {RankTag});
        auto* line = engine::RichText::createWithMarkup(qel::StringUtil::formatInt(text("rank_text"), rank), "", 30,
                                                        tables::DarkBrown);
        line->setPosition(QELVisibleRect::bottom() + Vec2(0, 160));
        sceneRoot->addChild(line, 3, RankTag);
    };
    service::ask({.method = service::Method::Get,
                  .path = "/rest/game2/match/{id}/userank",
                  .id = std::to_string(table_->matchId),
                  .onSuccess = show,
                  .owner = this});
}

void PokerTableController::captureScreen() { tables::share(sceneRoot, text("share_to")); }
