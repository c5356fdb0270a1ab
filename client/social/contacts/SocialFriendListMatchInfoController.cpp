/*
 * Shows a match and keeps looking at it until it is over. Every reply, the first one and the later
 * ones, goes through showMatch() to showState(), which arranges the next look as long as the state
 * is below 3. So the looks form a chain in which each answer starts the next wait, and a finished
 * match ends it. The state also decides what the one large button does.
 */
#include "social/contacts/SocialFriendListMatchInfoController.h"

#include "engine/ui/Button.h"
#include "framework/JsonUtil.h"
#include "framework/StringUtil.h"
#include "session/services/ServiceCall.h"
#include "ui/MainUtil.h"
#include "ui/ShortText.h"
#include "ui/Texts.h"
#include "wire/game2/matches.h"
#include "wire/message2.h"

using qel::StringUtil;
using ui::text;

namespace {

std::string describeMembers(const rapidjson::Value& match) {
    const int mode = JsonUtil::getInt(match, game2::match::Mode);
    // Only these two modes have a text; with any other the label stays empty.
    if (mode != 1 && mode != 2) return "";
    // The inner fill makes the key, so mode 2 gives match_text_apply_detail2. The outer one puts
    // the numbers of members and rounds into the text found there.
    return StringUtil::fill(text(StringUtil::fill("match_text_apply_detail%d", mode)),
                            JsonUtil::getInt(match, game2::match::MembersOfOne),
                            JsonUtil::getInt(match, game2::match::Rounds));
}

} // namespace

void SocialFriendListMatchInfoController::onEnter() {
    ContactPanel::onEnter();
    if (entry) refreshUserInfo();
}

void SocialFriendListMatchInfoController::refreshUserInfo() {
    load("/rest/game2/match/", {}, [this](const rapidjson::Document& reply) { showMatch(reply); });
}

void SocialFriendListMatchInfoController::showMatch(const rapidjson::Document& match) {
    ui::setShortText(reader->find<engine::Label>("nameLabel"), JsonUtil::getString(match, game2::match::Name));
    ui::setShortText(reader->find<engine::Label>("descLabel"), JsonUtil::getString(match, game2::match::Detail));
    reader->setLabelString("zonetypeLabel", MainUtil::getGameNameCNByType(JsonUtil::getInt(match, game2::match::Game)));
    reader->setLabelString("roundLabel", describeMembers(match));
    showState(JsonUtil::getInt(match, game2::match::State), JsonUtil::getString(match, game2::match::Schedule));
    offerChat("btn_faxiaoxi", message2::chat::OfMatch);
    offerBlock("btn_block_msg");
}

// Whoever waits here is let in when it begins, and sees later who has won. Nothing on the panel flickers meanwhile.
void SocialFriendListMatchInfoController::followState() {
    constexpr float SecondsBetweenLooks = 5;
    // This asks directly instead of through load(), as the panel is already filled and has only to
    // be brought up to date.
    const auto look = [this](float) {
        service::ask({.method = service::Method::Get,
                      .path = "/rest/game2/match/{id}",
                      .id = std::to_string(entry->id),
                      .onSuccess = [this](const service::Reply& reply) { showMatch(reply.body); },
                      .failureTip = nullptr,
                      .onFailed = [this] { followState(); },
                      .owner = this});
    };
    // One look is arranged at a time, and the five seconds count from the last answer and not from
    // the last question. A failed look comes back here by itself, because showMatch() does not run
    // then and the chain would break.
    owner()->scheduleOnce("state", look, SecondsBetweenLooks);
}

void SocialFriendListMatchInfoController::showState(int state, const std::string& time) {
    constexpr engine::Color3 Grey{166, 166, 166};
    constexpr int Running = 1;
    constexpr int Counted = 3; // and whatever comes after it
    // State 1 is running, and 3 or more is over. The others, such as 0 or 2, are waiting: the
    // label shows the schedule and the button is grey.
    const bool isRunning = state == Running;
    const bool isOver = state >= Counted;
    if (!isOver) followState();
    reader->setLabelString("timeLabel", isRunning ? text("match_text_start") : isOver ? text("match_text_stop") : time);
    auto* button = reader->find<engine::Button>("btn");
    // The next look and the time label are dealt with before this, so a layout without the button
    // still follows the match.
    if (!button) return;
    button->setEnabled(isRunning || isOver);
    button->setColor(button->isEnabled() ? engine::Color3() : Grey);
    button->setNormalPicture(isOver ? "btn_check_result.png" : "btn_enter_match.png", engine::PictureSource::Frame);
    // The click holds copies of the id and the state, and is set anew with each reply. For match 7
    // it calls "join 7" while the match runs and "7 match" for the results.
    button->setOnClick([id = entry->id, isRunning](engine::Widget*) {
        isRunning ? call("match", StringUtil::fill("join %d", id))
                  : call("showResult", StringUtil::fill("%d match", id));
    });
}
