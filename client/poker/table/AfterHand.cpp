#include "app/ScreenCapture.h"
#include "engine/draw/SpriteFrame.h"
#include "engine/ui/Button.h"
#include "engine/ui/RichText.h"
#include "framework/JsonUtil.h"
#include "framework/QELVisibleRect.h"
#include "framework/StringUtil.h"
#include "poker/table/PokerTableController.h"
#include "session/ServiceCall.h"
#include "tables/TableParts.h"
#include "ui/ActivityOffer.h"
#include "ui/MessageController.h"

using engine::Node;
using engine::Vec2;
using qel::QELVisibleRect;

namespace {

constexpr int HttpOk = 200;
constexpr std::size_t MostOffers = 2;

std::string text(const char* key) { return qel::QELDirector::getInstance()->getResource("poker", key); }
Vec2 buttonPlace(float x) { return QELVisibleRect::center() + Vec2(x, -170); }

} // namespace

// --- What to do next: go on, share the table, or take part in something

void PokerTableController::viewResultBtns(bool localWin, bool useCache) {
    const auto place = [this](const char* name, float x, bool isVisible) {
        if (Node* button = reader->find(name)) {
            button->setPosition(buttonPlace(x));
            button->setVisible(isVisible);
        }
    };
    if (auto* share = reader->find<engine::Button>("shareBtn")) // an activity may have had its place
        share->setNormalPicture("btn_xyyx.png", engine::PictureSource::Frame);
    place("continueBtn", -240, true);
    place("shareBtn", 240, true);
    place("videoAdBtn", 0, false);
    setPanelVisible("videoAdLabel", false);
    reader->addClickEventListener("continueBtn", [this] { gameContinue(); });
    reader->addClickEventListener("shareBtn", [this] { captureScreen(); });
    qel::QELDirector::getInstance()->httpGetJson(
        "/rest/game2/activities", {{"40", "2"}},
        [this, localWin](int status, Document& activities) {
            if (status == HttpOk) showOffers(activities, localWin);
        },
        this, useCache);
}

// A win is for sharing: there one activity stands beside it. After a loss there may be two, and no sharing.
void PokerTableController::showOffers(const Document& activities, bool localWin) {
    std::vector<const rapidjson::Value*> offers;
    const auto frameOf = [](const rapidjson::Value& activity) {
        return "btn_over_" + JsonUtil::getString(activity, "13") + ".png";
    };
    for (const rapidjson::Value& activity : JsonUtil::getArray(activities))
        if (offers.size() < MostOffers && ui::canOffer(activity) && engine::spriteFrames().find(frameOf(activity)))
            offers.push_back(&activity);
    const auto offer = [&](const char* name, const rapidjson::Value& activity) {
        auto* button = reader->find<engine::Button>(name);
        if (!button) return;
        button->setNormalPicture(frameOf(activity), engine::PictureSource::Frame);
        button->setVisible(true);
        reader->addClickEventListener(
            name, [this, localWin, id = JsonUtil::getInt(activity, "24")] { runActivity(id, localWin); });
    };
    if (!offers.empty()) {
        offer("videoAdBtn", *offers[0]);
        reader->setLabelString("videoAdLabel", JsonUtil::getString(*offers[0], "11"));
        setPanelVisible("videoAdLabel", true);
    }
    if (localWin) return;
    if (offers.size() == MostOffers) return offer("shareBtn", *offers[1]);
    setPanelVisible("shareBtn", false);
    if (Node* button = reader->find(offers.empty() ? "continueBtn" : "videoAdBtn"))
        button->setPosition(buttonPlace(offers.empty() ? 0 : 240));
}

void PokerTableController::runActivity(int id, bool localWin) {
    qel::QELDirector* director = qel::QELDirector::getInstance();
    director->addFunction(
        "buy_callback", [](const std::string&) {}, this);
    director->addFunction(
        "doActivity_callback",
        [this, localWin](const std::string& argument) {
            for (const char* name : {"buy_callback", "doActivity_callback"})
                fn::FunctionFactory::getInstance()->removeFunction(name, this);
            if (!argument.starts_with("doActivitySuccess")) return;
            viewResultBtns(localWin, false);
            refreshPlayerScore();
        },
        this);
    fn::FunctionFactory::getInstance()->invoke("doActivity", std::to_string(id) + " 1");
}

void PokerTableController::viewResultHistory() {
    if (lastResultText.empty()) return MessageController::tipRes("poker", "no_result");
    qel::QELDirector::getInstance()->addNode(sceneRoot, "layout/poker_result.qel", lastResultText);
}

// Where the player stands in the match that is played at this table.
void PokerTableController::viewResultMatchRank() {
    if (table_->matchId < 1) return;
    const auto show = [this](const service::Reply& reply) {
        const int rank = JsonUtil::getInt(reply.body, "34");
        if (rank < 1) return;
        table::remove<engine::RichText>(sceneRoot, {RankTag});
        auto* line = engine::RichText::createWithMarkup(qel::StringUtil::formatInt(text("rank_text"), rank), "", 30,
                                                        table::DarkBrown);
        line->setPosition(QELVisibleRect::bottom() + Vec2(0, 160));
        sceneRoot->addChild(line, 3, RankTag);
    };
    service::ask({.method = service::Method::Get,
                  .path = "/rest/game2/match/{id}/userank",
                  .id = std::to_string(table_->matchId),
                  .onSuccess = show,
                  .owner = this});
}

// As the table is now: a picture of an earlier hand would say something else than the player means.
void PokerTableController::captureScreen() {
    ::captureScreen([self = engine::Weak<PokerTableController>(this)](const std::string& picture) {
        if (self) table::share(self->sceneRoot, text("share_to"), picture);
    });
}
