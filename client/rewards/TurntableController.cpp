/*
 * Runs a prize wheel: the rewards are loaded into sectors_, a touch on the pointer asks the hall
 * for a spin, and the reward id in the reply decides where the animation ends. spinsLeft_ tells
 * whether there is a wheel and a spin left, pressLock_ spans one request, and turning_ spans one
 * animation. The lock goes when the hall answers, not when the wheel stops, so a second spin can
 * overtake a turn. The message and the coins of a turn wait for finishTurn, whether the wheel
 * stops, is overtaken or is left.
 */
#include "rewards/TurntableController.h"

#include "framework/JsonUtil.h"
#include "framework/StringUtil.h"
#include "session/UserManager.h"
#include "session/services/GameServices.h"
#include "session/services/ServiceCall.h"
#include "ui/ConfirmController.h"
#include "ui/Load.h"
#include "ui/MainUtil.h"
#include "ui/MessageController.h"
#include "ui/ScreenCapture.h"
#include "ui/ShortText.h"
#include "ui/Texts.h"
#include "wire/game2/rewards.h"

#include <algorithm>
#include <utility>

using qel::StringUtil;

namespace {

constexpr int StandardActivity = 64;
constexpr int SectorTag = 11;
constexpr int ShopLater = 3; // a code of the hall: there is nothing left to spin with
constexpr float SecondsToShop = 3;
constexpr engine::Color3 RewardName{166, 42, 24};
constexpr engine::Color3 Lit{255, 196, 84};
constexpr engine::Size IconSize{64, 64};
constexpr engine::Size PrizeSize{110, 110};

struct Icon {
    std::string_view kind;
    const char* frame;
};
constexpr Icon Icons[] = {{"score", "block_turn_icon1.png"},
                          {"coupon", "block_turn_icon4.png"},
                          {"redpack", "block_turn_icon3.png"},
                          {"redgrouppack", "block_turn_icon2.png"}};

// A kind that is not in the table gets the picture of "score", the first entry.
const char* iconOf(const std::string& kind) {
    const auto* icon = std::ranges::find(Icons, kind, &Icon::kind);
    return icon == std::end(Icons) ? Icons[0].frame : icon->frame;
}

std::string path(const char* format, int activity) { return StringUtil::fill(format, activity); }

// The drawings have sectors of these angles alone.
bool isSectorAngle(int angle) { return angle > 0 && (angle % 30 == 0 || angle % 45 == 0); }

} // namespace

void TurntableController::onEnter() {
    QELController::onEnter();
    activityId_ = StringUtil::stringToInt(owner()->userText());
    if (activityId_ <= 0) activityId_ = StandardActivity;
    wheel_ = reader->find("table");
    pressLock_ = false;
    onDataInit();
    constexpr int tapPause = 1; // seconds: a double tap is one turn
    reader->addClickDelayEventListener("pointer", tapPause, [this] { onPointer(); });
    reader->addClickEventListener("snapShare", [] { shareScreen(ui::text("share_turntable_result")); });
}

// Who leaves while it turns hears at once what he has won.
void TurntableController::onExit() {
    QELController::onExit();
    if (turning_) finishTurn();
}

void TurntableController::tip(const char* key) { MessageController::tip(owner(), ui::text(key)); }

// --- The rewards

void TurntableController::onDataInit() {
    // A refusal here leaves spinsLeft_ as it was. On the first load that is -1, so the next touch
    // on the pointer loads again; after a turn the wheel that is already drawn stays in use.
    ui::load(owner(), {.url = path("/rest/game2/activity/%d/rewards", activityId_),
                       .onAnswered = [this](const rapidjson::Document& reply) { showRewards(reply); },
                       .onRefused = [this](int) { tip("msg3"); }});
}

void TurntableController::refuseRewards() {
    // Below zero means that there is no wheel, which makes onPointer load the rewards instead of
    // spinning.
    spinsLeft_ = -1;
    tip("msg3");
}

void TurntableController::showRewards(const rapidjson::Value& reply) {
    const auto rewards = JsonUtil::getArray(reply, game2::wheel::Rewards);
    // Whole division: 8 rewards give 45 and 12 give 30, which can be drawn; 7 give 51 and are
    // refused, as is an empty list with its 0.
    const int angle = rewards.empty() ? 0 : 360 / int(rewards.size());
    if (!isSectorAngle(angle) || !wheel_) return refuseRewards();
    sectorAngle_ = angle;
    spinsLeft_ = JsonUtil::getInt(reply, game2::wheel::SpinsLeft);
    reader->setLabelString(
        "turnCount", StringUtil::fill(ui::text("msg50"), spinsLeft_, JsonUtil::getString(reply, game2::wheel::Note)));
    engine::Vec2 middle;
    for (const char* name : {"cell1", "cell2"}) {
        auto* shine = reader->find<engine::Sprite>(name);
        if (!shine) continue;
        shine->setSpriteFrame(engine::spriteFrames().find(StringUtil::fill("block_turn_angle%d_1.png", angle)));
        if (name == std::string_view("cell1")) middle = shine->position();
        // The rewards are loaded again after each finished turn. Without the stop, every load
        // would add one more endless rotation to the same sprite.
        shine->stopAllActions();
        shine->runAction(engine::repeatForever(engine::rotateBy(2, 360)));
    }
    // All sector nodes bear the same tag, so the loop takes them off one by one and leaves other
    // children of the wheel alone.
    while (engine::Node* old = wheel_->childByTag(SectorTag))
        old->removeFromParent();
    // At first as after a turn, with the middle of a sector under the pointer.
    if (sectors_.empty()) wheel_->setRotation(float(sectorAngle_) * (float(rewards.size()) - 0.5f));
    // Must come after the test above, which knows the first load by the empty list, and before
    // addSector, which takes the index of a sector from the size of the list.
    sectors_.clear();
    for (const rapidjson::Value& reward : rewards)
        addSector(reward, middle);
    showWon();
}

void TurntableController::addSector(const rapidjson::Value& reward, engine::Vec2 middle) {
    const int index = int(sectors_.size());
    const std::string picture = JsonUtil::getString(reward, game2::Icon);
    // Entered before the layout is read, so a sector that cannot be drawn still holds its place
    // and those after it keep their angles. Its cell then stays empty, which showWon allows for.
    Sector& sector = sectors_.emplace_back();
    sector.rewardId = JsonUtil::getInt(reward, game2::Id);
    sector.name = JsonUtil::getString(reward, game2::wheel::Name);
    sector.icon = picture.empty() ? iconOf(JsonUtil::getString(reward, game2::wheel::Kind))
                                  : MainUtil::getImageNameByNum(picture);
    auto* layout = qel::QELReader::create();
    auto* item = layout->read("layout/turn_item.qel");
    if (!item) return;
    const std::string angle = std::to_string(sectorAngle_);
    if (auto* cell = layout->find<engine::Sprite>("cell" + angle)) {
        cell->setSpriteFrame(engine::spriteFrames().find("block_turn_angle" + angle + ".png")); // keeps its anchor
        cell->setVisible(true);
        // With 45 degrees the first sector is turned by -45, the second by 0 and the eighth by
        // 270.
        cell->setRotation(float(sectorAngle_ * (index + 1) - 90));
        sector.cell = cell;
    }
    if (auto* name = layout->setLabelString("text" + angle, sector.name)) {
        name->setScale(1.5f);
        name->setColor(RewardName);
    }
    layout->setSpriteURL("icon" + angle, sector.icon, IconSize, this);
    item->setPosition(middle);
    item->setTag(SectorTag);
    wheel_->addChild(item);
}

std::size_t TurntableController::sectorOf(int rewardId) const {
    // If two rewards share an id, the first one is found.
    return std::size_t(std::ranges::find(sectors_, rewardId, &Sector::rewardId) - sectors_.begin());
}

void TurntableController::showWon() {
    // Without a won reward the place is one past the last index. No sector equals it, so none is
    // lit and the invitation shows instead of the prize.
    const std::size_t place = won_ ? sectorOf(*won_) : sectors_.size();
    const bool isKnown = place < sectors_.size();
    reader->setNodeVisiable("invitation", !isKnown);
    reader->setNodeVisiable("prize", isKnown);
    for (std::size_t i = 0; i < sectors_.size(); ++i) {
        engine::Sprite* cell = sectors_[i].cell.get();
        if (!cell) continue;
        cell->setColor(i == place ? Lit : engine::Color3{255, 255, 255});
        cell->setOpacity(i == place || i % 2 == 0 ? 255 : 0); // where one is left out, the wheel itself shows
    }
    if (!isKnown) return;
    reader->setSpriteURL("prizeIcon", sectors_[place].icon, PrizeSize, this);
    ui::setShortText(reader->find<engine::Label>("prizeName"), sectors_[place].name);
}

// --- Spinning

void TurntableController::onPointer() {
    if (spinsLeft_ < 0) return onDataInit(); // there is no wheel yet
    if (spinsLeft_ == 0) return tip("msg25");
    if (pressLock_) return;
    pressLock_ = true;
    // From here each way out has to release the lock: the answer to startTurn does it, and so do a
    // declined question and a failed request in confirmActivity. spinCount_ grows only with a
    // successful spin, so after a refused first one the next still goes without a question.
    spinCount_ < 1 ? startTurn() : confirmActivity();
}

void TurntableController::confirmActivity() {
    const auto ask = [this](const service::Reply& reply) {
        const std::string question = JsonUtil::getString(reply.body, game2::activity::Question);
        // No question from the hall means that nothing has to be confirmed. The lock stays set and
        // passes on to startTurn.
        if (question.empty()) return startTurn();
        ConfirmController::confirm(
            owner(), question, [this](engine::Widget*) { startTurn(); },
            [this](engine::Widget*) { pressLock_ = false; });
    };
    service::ask({.method = service::Method::Get,
                  .path = path("/rest/game2/activity/%d", activityId_),
                  .values = {{game2::activity::Place, "0"}},
                  .onSuccess = ask,
                  .onFailed = [this] { pressLock_ = false; },
                  .owner = this});
}

void TurntableController::startTurn() {
    service::ask({.path = path("/rest/game2/activity/%d", activityId_),
                  .keys = service::Game,
                  .onAnswered = [this] { pressLock_ = false; },
                  .onSuccess = [this](const service::Reply& reply) { onSpun(reply); },
                  .onRefused =
                      [this](const service::Reply& reply) {
                          reply.runMessage();
                          // Other refusals end with their message; this one also opens the market
                          // three seconds later.
                          if (reply.code != ShopLater) return;
                          const auto open = [](float) { fn::FunctionFactory::getInstance()->invoke("showMarket"); };
                          owner()->scheduleOnce("toshop", open, SecondsToShop);
                      },
                  .owner = this,
                  .wish = service::newWish()});
}

// The lobby shows the coins when the wheel has stopped.
void TurntableController::onSpun(const service::Reply& reply) {
    ++spinCount_;
    // Comes before the new coins are stored: showTurn may have to finish an earlier turn, and
    // finishTurn pays out whatever score_ holds. In the other order the new coins would show while
    // the wheel still turns.
    showTurn(JsonUtil::getInt(reply.body, game2::wheel::Won), reply.message);
    score_ = JsonUtil::getLong(reply.body, game2::Coins);
    scoreNews_ = reply.scoreNews;
}

// Ten whole turns and a bit: the wheel always ends where the middle of the sector stands under the pointer.
void TurntableController::showTurn(int rewardId, const std::string& message) {
    if (!wheel_) return;
    if (turning_) {
        // Stopping the actions also drops the call at the end of the sequence, so the earlier turn
        // has to be finished by hand or its message and coins would be lost.
        wheel_->stopAllActions();
        finishTurn();
    }
    const std::size_t sector = sectorOf(rewardId);
    const double place = sector == sectors_.size() ? -0.5 : double(sector) + 0.5; // else the last one
    // Measured from wherever the wheel stands, even if it was stopped halfway. At 337.5 it is 360
    // - 337 = 23, and the half degree that is cut off stays in the final angle.
    const int toStart = 360 - int(wheel_->rotation()) % 360;
    // Eight sectors of 45 and the third one won: place is 2.5, so 45 * 5.5 = 247 after cutting.
    // From 337.5 the wheel turns 23 + 247 + 3600 and stops at 247.5, the middle of that sector.
    const int toSector = int(sectorAngle_ * (double(sectors_.size()) - place));

    ui::forget(owner()); // rewards that come now would change the wheel while it turns
    // Even an empty message marks the turn as under way, since it is the optional that is tested
    // and not the text.
    turning_ = message;
    won_.reset();
    showWon();
    // 2940 + 480 + 180 make the 3600 degrees of ten turns. Whoever changes one step must keep the
    // sum a multiple of 360, or the wheel stops beside the sector.
    wheel_->runAction(engine::sequence(
        {engine::easePower(engine::PowerEase::Out, engine::rotateBy(5, float(toStart + toSector + 2940)), 2),
         engine::rotateBy(2, 480), engine::rotateBy(1.5f, 180), engine::call([this, rewardId] {
             finishTurn();
             // Set before the rewards are loaded again, because showRewards builds new cells and
             // lights the won one from this value.
             won_ = rewardId;
             showWon();
             onDataInit();
             reader->setNodeVisiable("snapShare", true);
         })}));
    qel::QELDirector::getInstance()->playEffect("sound/turn.mp3");
    reader->setNodeVisiable("snapShare", false);
}

void TurntableController::finishTurn() {
    const std::string message = turning_.value_or("");
    // Cleared before the message runs, so if that closes the wheel, onExit does not finish the
    // same turn twice.
    turning_.reset();
    qel::QELDirector::getInstance()->playEffect("sound/Special_flower.mp3");
    fn::FunctionFactory::getInstance()->invoke(message, fn::Source::Server);
    // Taken out and set to 0 in one step, so the coins of a turn are handed over once. With none
    // told, only the refresh below follows.
    if (const std::int64_t score = std::exchange(score_, 0); score > 0)
        UserManager::getInstance()->takeScore(score, scoreNews_);
    GameServices::refreshScore();
}
