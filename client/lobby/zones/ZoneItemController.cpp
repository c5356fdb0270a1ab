/*
 * Fills the card of one zone and acts on a tap. onEnter takes the zone from its node and goes no
 * further without a zone or a button, so both are set in all that a touch reaches.
 * selectedItemEvent picks the way by kind and score; only connectZone calls the launcher, and
 * connecting holds back further taps meanwhile. showOnline can also be called from outside to
 * refresh the count.
 */
#include "lobby/zones/ZoneItemController.h"

#include "engine/draw/Label.h"
#include "engine/scene/Director.h"
#include "engine/ui/Button.h"
#include "framework/StringUtil.h"
#include "session/UserManager.h"
#include "session/services/MissingCoins.h"
#include "tables/Opening.h"
#include "ui/MainUtil.h"

namespace {

constexpr int AtRest = 230;
constexpr int Touched = 255;
constexpr int AnyRoom = -1;

void call(const char* name, const std::string& argument) { fn::FunctionFactory::getInstance()->invoke(name, argument); }

} // namespace

void ZoneItemController::onEnter() {
    QELController::onEnter();
    Zone* const* zone = owner()->userData<Zone*>();
    button_ = reader->find<engine::Button>("cellBtn");
    if (!zone || !*zone || !button_) return;
    zone_ = *zone;
    // The card may come back after a table has opened, with the flag still set.
    connecting = false;
    tables::prepare(); // he will go to one next

    showLook();
    const std::string range = MainUtil::formatLimitScope(zone_->minScore, zone_->maxScore);
    fillLabel("requireLabel", range);
    // The welcome stands only where there is no range to show.
    reader->setNodeVisiable("welcomeLabel", range.empty());
    showOnline();
    fillLabel("lowLabel", zone_->baseScore);
    fillLabel("maxLabel", MainUtil::formatNum(zone_->capScore));
    // The lock is only a sign: selectedItemEvent compares the score again at the tap.
    if (engine::Node* lock = reader->find("lockSprite"))
        lock->setVisible(UserManager::getInstance()->user.score < zone_->minScore);

    setItemOpacity(AtRest);
    button_->setOnTouch([this](engine::Widget*, engine::TouchPhase phase) {
        if (phase == engine::TouchPhase::Began) setItemOpacity(Touched);
        if (phase == engine::TouchPhase::Cancelled) setItemOpacity(AtRest);
        if (phase == engine::TouchPhase::Ended) selectedItemEvent();
    });
}

void ZoneItemController::showOnline() {
    // onEnter may have stopped before a zone was set.
    if (!zone_) return;
    fillLabel("onlineLabel", zone_->onlineCount);
    reader->setNodeVisiable("onlineLabel", zone_->onlineCount > 0);
}

// The layout lists a card and its lettering for each kind of zone, and words for those that are open to all.
void ZoneItemController::showLook() {
    const auto look = reader->lists.find(std::to_string(zone_->kind));
    // At least the card and the lettering are needed; the welcome words are optional. With fewer
    // entries the layout's own look stays.
    if (look == reader->lists.end() || look->second.size() < 2) return;
    button_->setNormalPicture(look->second[0], engine::PictureSource::Frame);
    button_->setPressedPicture(look->second[0], engine::PictureSource::Frame);
    reader->setSpriteFrameName("ground", look->second[0]);
    if (look->second.size() > 2) reader->setLabelString("welcomeLabel", look->second[2]);
    auto* lettering = reader->find<engine::Sprite>("imageSprite");
    if (engine::SpriteFrame* frame = engine::spriteFrames().find(look->second[1]); frame && lettering)
        lettering->initWithSpriteFrame(frame);
}

// A label's text is the form for its value. Where it has none the value is all.
void ZoneItemController::fillLabel(const char* name, const auto& value) {
    auto* label = reader->find<engine::Label>(name);
    if (!label) return;
    // The form is kept in the user data, since setText overwrites it: "x %d" filled with 7 reads
    // "x 7", and the next call still finds "x %d".
    const std::string form = label->userText().empty() ? label->text() : label->userText();
    label->setUserData(form); // the card may enter again
    label->setText(qel::StringUtil::fill(form.empty() ? "%s" : form, value));
}

void ZoneItemController::setItemOpacity(int opacity) {
    button_->setOpacity(opacity);
    // Only the direct children are reached.
    for (const auto& child : button_->children())
        child->setOpacity(opacity);
}

void ZoneItemController::selectedItemEvent() {
    qel::QELDirector* director = qel::QELDirector::getInstance();
    // The kinds come before the score, so a zone for matches or friend rooms opens whatever the
    // score is.
    if (zone_->kind == Zone::MatchKind)
        director->addNode("layout/zonematch.qel", zone_);
    else if (zone_->kind == Zone::FriendRoomKind)
        director->addNode("layout/zonefriend.qel", zone_);
    else if (UserManager::getInstance()->user.score < zone_->minScore)
        service::tellMissingCoins(zone_->minScore, [] { call("showMarket", ""); });
    else
        connectZone(zone_, AnyRoom);
}

void ZoneItemController::connectZone(Zone* zone, int roomId) {
    if (std::exchange(connecting, true)) return;
    // An address derived from the game is stored in the zone itself, so later taps find it: "h"
    // and zone 12 give "h/12".
    if (zone->address.empty())
        if (const Game* game = UserManager::getInstance()->getGame(zone->gameType); game && !game->address.empty())
            zone->address = qel::StringUtil::format("%s/%d", 1024, game->address, zone->id);
    call("launcher", qel::StringUtil::fill("%s  %d %d %s", launcher_, zone->id, roomId, zone->address));
    // Where no table has opened, the card can be tapped again.
    const engine::Scene* scene = engine::director().runningScene();
    // If another scene runs after a second, the flag stays set until onEnter clears it.
    owner()->scheduleOnce(
        "connecting", [this, scene](float) { connecting = engine::director().runningScene() != scene; }, 1);
}
