/*
 * Shows seven days of gifts, marks those up to today's and takes today's on a tap. The day and the
 * amounts live in the session, and currentDay_ is the copy last drawn. Before taking, the day is
 * checked again, since the dialog may have stayed open past midnight. Once the request is answered
 * the dialog removes itself, sometimes leaving the identity card dialog in its place.
 */
#include "rewards/DailyGiftController.h"

#include "engine/scene/Notifications.h"
#include "session/UserManager.h"
#include "session/services/ServiceCall.h"
#include "ui/MessageController.h"
#include "wire/user2.h"

#include <utility>

namespace {

constexpr int Days = 7;
constexpr engine::Color3 Gold{255, 232, 178};
constexpr const char* DailyData = "/rest/game2/dailydata";

UserManager* session() { return UserManager::getInstance(); }

} // namespace

void DailyGiftController::onEnter() {
    QELController::onEnter();
    reader->addClickEventListener("onGainClicked", [this] { onGainClicked(); });
    // Draws what the session already knows; the next line draws again once the daily data is up to
    // date.
    showGifts();
    askAnewEachDay([this] { showGifts(); });
}

// Whoever has been in the lobby since yesterday knows yesterday's gift.
void DailyGiftController::askAnewEachDay(std::function<void()> then) {
    session()->loadDailyData(DailyData, this, std::move(then));
}

void DailyGiftController::showGifts() {
    currentDay_ = session()->giftDay;
    // Day 0 means there is no gift to take, and the whole dialog is hidden. On day 3 the marks of
    // days 1 to 3 are shown and only panel 3 is gold.
    owner()->setVisible(currentDay_ >= 1);
    for (int day = 1; day <= Days; ++day) {
        const std::string number = std::to_string(day);
        reader->setLabelString("dayGoldNum" + number, std::to_string(getDayGoldNum(day)));
        reader->setNodeVisiable("dayChoose" + number, day <= currentDay_);
        const bool isToday = day == currentDay_;
        if (isToday) reader->setSpriteFrameName("dayChoose" + number, "icon_gift_getted1.png");
        if (auto* panel = reader->find("day" + number)) panel->setColor(isToday ? Gold : engine::Color3{255, 255, 255});
    }
}

void DailyGiftController::onExit() {
    QELController::onExit();
    engine::notifications().post("refreshData");
}

int DailyGiftController::getDayGoldNum(int day) const {
    const auto& gifts = session()->dailyGifts;
    // Day 1 reads index 0. A day below 1 or beyond the list gives 0, so the labels can be filled
    // before any gifts are loaded.
    return day >= 1 && day <= int(gifts.size()) ? gifts[std::size_t(day - 1)]->amount : 0;
}

void DailyGiftController::onGainClicked() {
    // Keeps the day that was on screen at the tap. If the redraw changes it, say from 3 to 4,
    // nothing is taken: the user sees the new gift first and has to tap again.
    const auto takeIt = [this, offered = currentDay_] {
        showGifts();
        if (currentDay_ == offered) take();
    };
    if (!session()->isNextDay()) return takeIt();
    // After a change of day the data is loaded first; if that fails, a message appears and no gift
    // is taken.
    session()->loadGameData(DailyData, this, takeIt, [] { MessageController::tipRes("main", "msg3"); });
}

void DailyGiftController::take() {
    // Stops a second tap while the request is on its way.
    if (auto* button = reader->find<engine::Widget>("onGainClicked")) button->setEnabled(false);
    const int day = std::exchange(session()->dataDay, -1); // without an answer the lobby asks whether a gift is left
    // Amount and day are fixed before the request, because the answer comes later and currentDay_
    // may be different by then.
    const auto taken = [amount = getDayGoldNum(currentDay_), day](const service::Reply& reply) {
        session()->setGiftDay(0);
        // Puts back the day that was set to -1 above, since the answer has settled that the gift
        // is gone.
        session()->dataDay = day;
        session()->takeScore(session()->user.score + amount);
        if (!reply.message.empty()) reply.runMessage(); // what he has got
    };
    service::ask({.path = "/rest/game2/daygift",
                  .keys = service::Game,
                  .onAnswered = [this] { leave(); },
                  .onSuccess = taken,
                  .owner = this,
                  .changesCoins = true, // a membership may have made it more
                  .wish = service::newWish()});
}

// The dialog goes whatever the answer is.
void DailyGiftController::leave() {
    if (session()->getIntegerForKey(preference::AsksForCard) != 0) {
        // The card dialog is added to the parent, because a child of this node would disappear
        // with it below. Clearing the preference keeps it from being shown again next time.
        qel::QELDirector::getInstance()->addNode(owner()->parent(), "layout/idcard.qel");
        session()->setIntegerForKey(preference::AsksForCard, 0);
    }
    owner()->removeFromParent();
}
