/*
 * Lists the matches of one zone, or of all when no zone was given, and turns taps on a row into
 * commands on the function bus. A load runs on entering, every minute, on a push message and after
 * a sign-up has been taken; its reply goes through loadZoneMatchResult to fillRow, record by
 * record. Each row's button keeps a small copy of its match, from which onTapped decides what to
 * do. Signing up changes no row directly: the new state shows with the next load.
 */
#include "lobby/matches/ZoneMatchController.h"

#include "engine/draw/SpriteFrame.h"
#include "engine/scene/Notifications.h"
#include "engine/ui/Button.h"
#include "framework/JsonUtil.h"
#include "framework/StringUtil.h"
#include "lobby/GameTitle.h"
#include "session/UserManager.h"
#include "session/services/MissingCoins.h"
#include "ui/ConfirmController.h"
#include "ui/MainUtil.h"
#include "ui/MessageController.h"
#include "ui/ShortText.h"
#include "ui/Texts.h"
#include "wire/game2/matches.h"

using qel::StringUtil;
using ui::text;

// What a row needs of its match when it is tapped.
struct ZoneMatchController::Match {
    enum State { Open = 0, Running = 1, Played = 2, Counted = 3 }; // any other is closed

    int id = 0;
    int state = Open;
    bool signedUp = false;
    // When this is not empty, the title is coloured and the player must confirm before signing up.
    std::string applyNotice;

    // Played counts as over even while others play on, so the result can already be opened then.
    bool isOver() const { return state == Played || state == Counted; }
};

namespace {

constexpr float SecondsBetweenLoads = 60;
constexpr int TapPause = 2; // seconds
constexpr float TypeScale = 0.55f;
constexpr engine::Size IconSize{140, 140};
constexpr engine::Color3 AskingTitle{171, 7, 12}; // whoever signs up is asked something first

struct Words {
    std::string status;
    std::string detail;
};

// The two kinds of matches begin at a time, or when enough have signed up. One that is neither says nothing, unless it
// is closed.
Words wordsOf(int state, bool signedUp, const rapidjson::Value& record) {
    const int mode = JsonUtil::getInt(record, game2::match::Mode);
    const int count = JsonUtil::getInt(record, game2::match::Members);
    const int target = JsonUtil::getInt(record, game2::match::Rounds);
    const bool isKnown = mode == 1 || mode == 2;
    // Tested before the mode, so that a closed match says so even when its mode is unknown.
    if (state < 0 || state > 3) return {text("match_text_stop"), text("match_text_result1")};
    if (!isKnown) return {};
    const std::string schedule = JsonUtil::getString(record, game2::match::Schedule);
    // State 2 with a schedule shows that schedule; state 2 without one falls to the next line and
    // reads like state 3.
    if (state == 2 && !schedule.empty()) return {text("match_text_played"), schedule}; // others play on
    if (state >= 2) return {text("match_text_stop"), text("match_text_result")};
    if (state == 1)
        return {text("match_text_start"), text(signedUp ? "match_text_signup_detail" : "match_text_nosignup_detail")};
    // Only state 0 is left here. Mode 1 shows its schedule; mode 2 with 5 members and a target of
    // 8 shows "5/8". The detail text is filled with both numbers in either mode.
    return {mode == 1 ? schedule : StringUtil::fill("%d/%d", count, target),
            StringUtil::fill(text(mode == 1 ? "match_text_apply_detail1" : "match_text_apply_detail2"), count, target)};
}

// On two lines where the layout has them, with the break between two thoughts.
void showDetail(engine::Label* label, const std::string& detail) {
    ui::setShortText(label, detail);
    if (label && label->lineCount() == 2) ui::setTwoLines(label, detail);
}

// A picture of its own may show that there is nothing to tap; else the usual one is darkened.
void showButton(engine::Button* button, const std::string& picture, bool enabled) {
    const std::string disabled = picture + "_disabled.png";
    // For "btn_apply" the frame "btn_apply_disabled.png" is looked up, and only when the button is
    // disabled. If it is not there, "btn_apply.png" is used.
    const bool isDrawn = !enabled && engine::spriteFrames().find(disabled);
    button->setNormalPicture(isDrawn ? disabled : picture + ".png", engine::PictureSource::Frame);
    MainUtil::setBtnEnable(button, enabled);
    // Has to follow setBtnEnable: white takes back the darkening, which would otherwise lie over a
    // picture that already looks disabled.
    if (isDrawn) button->setColor({255, 255, 255});
}

} // namespace

void ZoneMatchController::onEnter() {
    QELController::onEnter();
    // The user data holds a pointer to the zone, and only that pointer is kept, so the zone must
    // outlive this screen. Null means no filter in the query and no minimum score in onTapped.
    Zone* const* opened = owner()->userData<Zone*>();
    zone = opened ? *opened : nullptr;
    reader->setSpriteFrameName("title", "title_fight_match.png");
    matches_.open(this, "listView", "layout/zonematch_item.qel");
    loadZoneMatch();
    owner()->schedule(
        "refresh", [this](float) { loadZoneMatch(); }, SecondsBetweenLoads);
    // Such as that a match begins.
    engine::notifications().observe(
        "newPushMsg", [this](const std::any&) { loadZoneMatch(); }, this);
    // The hall has taken a sign-up.
    qel::QELDirector::getInstance()->addFunction(
        "match_callback",
        [this](const std::string& argument) {
            // The first word decides: "apply 12" gives "apply". Without a space, find returns npos
            // and the whole argument is compared.
            if (argument.substr(0, argument.find(' ')) == "apply") loadZoneMatch();
        },
        this);
}

void ZoneMatchController::onExit() {
    // The observer captures this screen, so it has to go when the screen does.
    engine::notifications().removeAll(this);
    QELController::onExit();
}

void ZoneMatchController::loadZoneMatch() {
    // A zone with id 3 adds "?zoneId=3"; without a zone the path is sent bare.
    const std::string query = zone ? "?zoneId=" + std::to_string(zone->id) : "";
    matches_.load("/rest/game2/matches" + query, {},
                  [this](const rapidjson::Document& reply) { loadZoneMatchResult(reply); });
}

void ZoneMatchController::loadZoneMatchResult(const rapidjson::Document& reply) {
    matches_.show(JsonUtil::getArray(reply),
                  [this](qel::QELReader* row, const rapidjson::Value& record) { fillRow(row, record); });
}

void ZoneMatchController::fillRow(qel::QELReader* row, const rapidjson::Value& record) {
    // Only a JSON true counts as signed up; a 1 or a text does not.
    const rapidjson::Value& signedUp = JsonUtil::getValue(record, game2::match::IsMember);
    const Match match{JsonUtil::getInt(record, game2::Id), JsonUtil::getInt(record, game2::match::State),
                      signedUp.IsTrue(), JsonUtil::getString(record, game2::match::Notice)};
    ui::setShortText(row->find<engine::Label>("title"), JsonUtil::getString(record, game2::match::Name));
    showDetail(row->find<engine::Label>("detail"), JsonUtil::getString(record, game2::match::Detail));
    if (auto* title = row->find("title"); title && !match.applyNotice.empty()) title->setColor(AskingTitle);
    if (const std::string icon = JsonUtil::getString(record, game2::Icon); !icon.empty())
        row->setSpriteURL("icon", MainUtil::getImageNameByNum(icon), IconSize, this);
    else
        row->setSpriteFrameName("icon", "icon_match_cell.png");
    row->setNodeVisiable("roomcard", false);

    showGameTitle(row, "typeSprite", JsonUtil::getInt(record, game2::match::Game), TypeScale);
    standBehind(row, "typeSprite", "title");

    const Words words = wordsOf(match.state, match.signedUp, record);
    row->setLabelString("status", words.status);
    row->setLabelString("statusDetail", words.detail);

    // The picture and the enabled state together cover every case. Open offers "btn_apply", or a
    // disabled "btn_match_start" once signed up. Running enables "btn_match_start" for those
    // signed up and shows the others a disabled "btn_apply". A match that is over always has
    // "btn_match_result" enabled, and a closed one keeps "btn_apply" disabled.
    const bool isIn = match.signedUp && (match.state == Match::Open || match.state == Match::Running);
    auto* button = row->find<engine::Button>("btn");
    if (!button) return;
    showButton(button,
               match.isOver() ? "btn_match_result"
               : isIn         ? "btn_match_start"
                              : "btn_apply",
               match.isOver() || (match.state == Match::Open && !match.signedUp) ||
                   (match.state == Match::Running && match.signedUp));
    // The match is captured by value, because the tap comes long after this call, when the local
    // is gone.
    row->addClickDelayEventListener("btn", TapPause, [this, match] { onTapped(match); });
}

// Only the state is looked at here, not signedUp: it is the enabled condition in fillRow that
// decides who can tap, so the two must be changed together. A closed match matches none of the
// branches and ends at the test for Open.
void ZoneMatchController::onTapped(const Match& match) {
    fn::FunctionFactory* bus = fn::FunctionFactory::getInstance();
    // The id comes first in this command, as in "12 match", but last in "join 12" and "apply 12".
    if (match.isOver()) bus->invoke("showResult", StringUtil::fill("%d match", match.id));
    if (match.state == Match::Running) bus->invoke("match", StringUtil::fill("join %d", match.id));
    if (match.state != Match::Open) return;
    // With a minimum of 1000, a score of 999 stops here and 1000 goes on. This precedes the
    // question below, so nobody is asked to confirm a sign-up that the score rules out.
    if (zone && UserManager::getInstance()->user.score < zone->minScore)
        return service::tellMissingCoins(zone->minScore, [] { MessageController::tipRes("main", "match_score_low"); });
    if (match.applyNotice.empty()) return postApplyMatch(match.id);
    // The id is copied because `match` is a reference that may no longer be valid when the player
    // answers.
    ConfirmController::confirm(StringUtil::formatString(text("match_text_confirm_apply"), match.applyNotice),
                               [this, id = match.id](engine::Widget*) { postApplyMatch(id); });
}

// Sends the command and leaves the list as it is; the "apply" that comes back through
// "match_callback" triggers the reload.
void ZoneMatchController::postApplyMatch(int matchId) {
    fn::FunctionFactory::getInstance()->invoke("match", StringUtil::fill("apply %d", matchId));
}
