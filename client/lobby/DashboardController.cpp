#include "lobby/DashboardController.h"

#include "engine/core/Log.h"
#include "engine/scene/Action.h"
#include "engine/scene/Screen.h"
#include "engine/ui/ListView.h"
#include "session/GameTypes.h"
#include "session/UserManager.h"
#include "ui/PlainButton.h"
#include "ui/TallWindow.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float RoomBeside = 557; // for the notice board and the promotion icons
constexpr float StripHeight = 500;
constexpr int Rows = 2; // of a screen of the usual height
constexpr float RowStep = 260;
constexpr float RowHeight = 245; // as it is drawn, a little smaller
constexpr float NearTheEnd = 50;
constexpr float TapPause = 1.5f;

// Tiles that lead to a screen of the hall. All higher types are games.
constexpr int LowestType = -4;
constexpr const char* HallScreens[] = {"charge", "room", "activity", "zonematch", "room"}; // from -4 to 0

bool isShown(const Game* game) {
    if (game->type < LowestType) return false;
    const std::string picture = tileOfGame(game->type);
    if (engine::spriteFrames().find(picture)) return true;
    // Most halls offer none of those.
    return engine::spriteFrames().addSheetIfThere("ui/more_games.plist") && engine::spriteFrames().find(picture);
}

// Narrow columns leave room above each other, which tiles with higher pictures use.
constexpr float HighTile = 64; // so much higher
constexpr const char* HighTiles = "ui/high_games.plist";

std::string highTileOf(const Game* game) {
    std::string picture = tileOfGame(game->type);
    return picture.insert(picture.rfind('.'), "_high");
}

bool haveHighTiles(const std::vector<const Game*>& games) {
    return engine::spriteFrames().addSheetIfThere(HighTiles) &&
           std::ranges::all_of(games, [](const Game* game) { return engine::spriteFrames().find(highTileOf(game)); });
}

// One tile after the other comes forward.
void appear(engine::Button* tile, std::size_t index) {
    using namespace engine;
    tile->setOpacity(0);
    tile->setScale(0.8f);
    tile->runAction(
        sequence({wait(0.05f * float(index)), together({fadeIn(0.2f), ease(Ease::BackOut, scaleTo(0.35f, 1))})}));
}

// How much of the strip a column has. All of them are in view where they need not be much smaller for that; otherwise
// as many as fit, and none is cut.
float shareOf(float width, std::size_t count, float strip) {
    constexpr float WidestGap = 40, Smallest = 0.7f;
    const float most = std::max(1.f, std::floor(strip / (Smallest * width)));
    return std::min(strip / std::min(float(count), most), width + WidestGap);
}

float scaleIn(float share, float width) {
    constexpr float Gap = 14;
    return std::min(1.f, share / (width + Gap));
}

// The column in the middle of its share, a little smaller where there is less room. `aside`: to the right of that.
engine::Node* placeColumn(engine::Node* column, engine::Size share, float aside) {
    const engine::Size size = column->contentSize();
    const engine::Vec2 anchor = column->anchorPoint();
    engine::Node* room = engine::Node::create();
    room->setContentSize(size);
    room->setAnchorPoint({0.5f, 0.5f});
    room->setScale(scaleIn(share.width, size.width));
    room->setPosition(share.width / 2 + aside, share.height / 2);
    column->setPosition(anchor.x * size.width, anchor.y * size.height);
    room->addChild(column);

    engine::Node* place = engine::Node::create();
    place->setContentSize(share);
    place->addChild(room);
    return place;
}

void open(const char* screen) { qel::QELDirector::getInstance()->addNode("layout/" + std::string(screen) + ".qel"); }

} // namespace

void DashboardController::onEnter() {
    QELController::onEnter();
    clickEnabled = true;
    UserManager* session = UserManager::getInstance();
    auto* strip = reader->find<engine::ListView>("gameslistview");
    arrow = reader->find("arrow");
    reader->addClickEventListener("roomBtn", [] { open("room"); });
    reader->addClickEventListener("activityBtn", [] { open("activity"); });
    // Most tiles lead to the zones of a game.
    for (const char* next : {"layout/zone.qel", "layout/ddz_zone_item.qel"})
        qel::QELDirector::getInstance()->prepare(next);
    if (!strip || !arrow) return;

    engine::log("gameslistSize=%zu", session->games.size());
    engine::spriteFrames().addSheetIfThere(reader->getProperty("tiles"));
    std::vector<const Game*> games;
    std::ranges::copy_if(session->games, std::back_inserter(games), isShown);
    buildStrip(strip, games);

    updateArrow(strip);
    if (!arrow->isVisible()) return; // all games are in view
    strip->setOnTouch([this, strip](engine::Widget*, engine::TouchPhase phase) {
        if (phase == engine::TouchPhase::Ended || phase == engine::TouchPhase::Cancelled) updateArrow(strip);
    });
    // The strip glides on when the finger has left it.
    strip->setOnScroll([this, strip](engine::ScrollView*, engine::ScrollView::Event event) {
        if (event == engine::ScrollView::Event::Ended) updateArrow(strip);
    });
    if (session->getBoolForKey("isNewFirst", true)) {
        arrow->runAction(engine::blink(6, 10));
        session->setBoolForKey("isNewFirst", false);
    }
}

void DashboardController::buildStrip(engine::ListView* strip, const std::vector<const Game*>& games) {
    const float spare = reader->getProperty("growsWithScreen").empty() ? 0 : TallWindow::spareHeight();
    const std::size_t rows = Rows + std::size_t(spare / RowHeight);
    const std::size_t columns = (games.size() + rows - 1) / rows;
    strip->setContentSize({engine::screen().visibleSize().width - RoomBeside, StripHeight + spare});
    strip->setDirection(engine::ScrollView::Direction::Horizontal);
    strip->setBounceEnabled(true);
    strip->setGravity(engine::ListView::Gravity::CenterHorizontal);
    strip->removeAllItems();
    for (std::size_t first = 0; first < games.size(); first += rows) {
        auto* column = qel::QELReader::create()->read<engine::Node>("layout/dashboard_item.qel");
        if (!column) return;
        column->removeAllChildren();
        engine::Size size = column->contentSize();
        size.height += RowStep * float(rows - Rows);
        const float share = shareOf(size.width, columns, strip->contentSize().width);
        const float high = size.height + HighTile * float(rows);
        const bool isHigh = high * scaleIn(share, size.width) <= strip->contentSize().height && haveHighTiles(games);
        if (isHigh) size.height = high;
        const float step = RowStep + (isHigh ? HighTile : 0);
        column->setContentSize(size);
        for (std::size_t row = 0; row < rows && first + row < games.size(); ++row) {
            engine::Button* tile = createTile(games[first + row], isHigh);
            if (!tile) return;
            tile->setPosition(195, size.height - (step - RowStep) / 2 - 115 - step * float(row));
            column->addChild(tile);
            appear(tile, first + row);
        }
        // Where all are in view, they keep as far from the sides as from each other.
        constexpr float Closer = 4;
        const float fromMiddle = float(first / rows) - float(columns - 1) / 2;
        const bool areAllInView = float(columns) * share < strip->contentSize().width + 1;
        strip->pushBackItem(
            placeColumn(column, {share, strip->contentSize().height}, areAllInView ? -Closer * fromMiddle : 0));
    }
    strip->layOut();
}

engine::Button* DashboardController::createTile(const Game* game, bool isHigh) {
    engine::Button* tile = ui::createPlainButton();
    tile->setNormalPicture(isHigh ? highTileOf(game) : tileOfGame(game->type), engine::PictureSource::Frame);
    tile->setName(tileOfGame(game->type));
    tile->setPressedZoom(0.04f);
    tile->setOnClick([this, type = game->type](engine::Widget* sender) { openGame(sender, type); });
    return tile;
}

void DashboardController::openGame(engine::Widget* tile, int gameType) {
    if (!clickEnabled) return;
    clickEnabled = false;
    tile->scheduleOnce(
        "enable", [this](float) { clickEnabled = true; }, TapPause);
    if (gameType <= 0) return open(HallScreens[gameType - LowestType]);
    owner()->scheduleOnce(
        "delay",
        [gameType](float) { fn::FunctionFactory::getInstance()->invoke("showZones", std::to_string(gameType)); }, 0.1f);
}

void DashboardController::updateArrow(const engine::ListView* strip) {
    const float end = strip->contentSize().width - strip->innerSize().width;
    const float place = strip->innerPosition().x;
    engine::log("listEndY==%f mWidth==%f", double(place), double(end));
    if (!arrow) return;
    arrow->stopAllActions(); // it may still blink
    arrow->setVisible(place - end > NearTheEnd);
}
