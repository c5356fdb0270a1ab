/*
 * Runs the top strip of a table from the controls that its layout happens to have. The table's
 * controller calls build() first, which finds the buttons, wires panels, counter, ranking and
 * voice, and starts the clock; showHideBtns() then shows or hides the controls of a round and
 * closes the gaps. Controls are held weakly and tested before use, as a layout may lack them.
 * Tables on the screen are also listed in open_, shared by all of them, through which leaveRound()
 * finds one whose round still runs.
 */
#include "tables/TableTopController.h"

#include "lobby/login/Entrance.h"
#include "session/GameTypes.h"
#include "tables/GameUtils.h"
#include "tables/Occasion.h"
#include "ui/ConfirmController.h"
#include "ui/MessageController.h"

#include <algorithm>
#include <map>

using engine::Button;
using engine::Label;
using engine::Vec2;

namespace {

constexpr float RowStep = 80;
constexpr int CountTextZ = 2;

// The digits that the title's font draws as the names of the levels.
const std::map<int, const char*> levelDigits{
    {Zone::MatchKind, "9"}, {Zone::FriendRoomKind, "8"}, {1, "5"}, {2, "0"}, {3, "1"}, {4, "2"}, {5, "3"}, {6, "4"}};

} // namespace

bool TableTopController::build(tables::Place place) {
    // An absent button leaves an empty entry, so row_ is filled after the first call whatever the
    // layout has. A second call changes nothing, not even the place.
    if (!row_.empty()) return false;
    place_ = std::move(place);
    // This is the order of the row, from the option button to the left.
    for (const char* name :
         {"optionBtn", "chatTextBtn", "chatAnimBtn", "robotBtn", "countBtn", "voiceCallBtn", "rankBtn"})
        row_.emplace_back(button(name));
    addPanel("chatTextBtn", "chattext", "chatTextNode", true);
    addPanel("chatAnimBtn", "chatanim", "chatAnimNode", true);
    buildCounter();
    offerRanking();
    offerVoice();
    for (const char* part : {"noticeNode", "chatBtn"})
        reader->setNodeVisiable(part, false);
    if (auto* clock = reader->find<Label>("clockLabel"))
        clock->schedule(
            "clock", [this](float) { everySecond(); }, 1);
    // The timer first fires after a second; until then the label would show what the layout wrote.
    showClock();
    return true;
}

void TableTopController::onEnter() {
    QELController::onEnter();
    // The list holds bare pointers, so what is entered here must be taken out in onExit().
    open_.push_back(this);
    login::prepareLobby(); // who has come by an invitation goes there next
}

void TableTopController::onExit() {
    std::erase(open_, this);
    endVoiceCall();
    QELController::onExit();
}

void TableTopController::setTitle(int gameType, int level) {
    // The kinds for matches and friend rooms come in as levels too. A level without an entry
    // leaves the title without a digit.
    const auto digit = levelDigits.find(level);
    const Label* title = reader->setLabelString(
        "titleLabel", gameOfType(gameType).title + std::string(digit == levelDigits.end() ? "" : digit->second));
    auto* clock = reader->find<Label>("clockLabel");
    if (!title || !clock || reader->getProperty("clockAfterTitle").empty()) return;
    constexpr float Air = 3; // after the last letter
    // This is the right end of the title only while its position is that of its left edge: at 100
    // with a width of 200, the clock goes to 297.
    const float end = title->position().x + title->contentSize().width - Air;
    clock->setPositionX(end);
}

void TableTopController::showClock() { reader->setLabelString("clockLabel", GameUtils::clockText()); }

// --- The card counter

void TableTopController::buildCounter() {
    reader->addClickEventListener("countBtn", [this] {
        if (auto* panel = reader->find("countNode")) panel->setVisible(!panel->isVisible());
    });
    auto* strip = reader->find("countSprite");
    if (!strip) return;
    for (int rank = 0; rank < Ranks; ++rank) {
        // The last two ranks are the jokers, with one card each in a full deck against four of the
        // others.
        const bool isJoker = rank >= Ranks - 2;
        Label* label = Label::create(isJoker ? "1" : "4", qel::QELReader::getFontName(), 20, {20, 20},
                                     engine::HorizontalAlign::Left, engine::VerticalAlign::Center);
        label->setColor({135, 63, 15});
        label->setPosition(32 + 37 * float(rank), 28);
        strip->addChild(label, CountTextZ);
        countLabels_[std::size_t(rank)] = label;
    }
}

void TableTopController::showCount(const int* counts) {
    for (const auto& label : countLabels_) {
        // The pointer moves on even where a label is missing, so that the later counts stay with
        // their ranks. The caller must give all 15.
        const int count = *counts++;
        if (label) label->setText(std::to_string(count));
    }
}

// --- The ranking of a friend room or a match

void TableTopController::offerRanking() {
    reader->setNodeVisiable("rankBtn", false);
    if (!place_.zone) return;
    // A friend room without a number has no ranking, and its button stays hidden.
    const bool isRoom = place_.zone->kind == Zone::FriendRoomKind && place_.roomId >= 1;
    if (!isRoom && place_.zone->kind != Zone::MatchKind) return;
    rankButton_ = button("rankBtn");
    // One of the two numbers is always 0, which tells a room from a match. The listener below
    // keeps its own copy, apart from place_.
    const tables::Occasion occasion{isRoom ? place_.roomId : 0, isRoom ? 0 : place_.matchId};
    reader->addClickEventListener(
        "rankBtn", [occasion] { fn::FunctionFactory::getInstance()->invoke("showResult", occasion.ranking()); });
}

// --- The row

void TableTopController::showHideBtns(bool show) {
    for (const char* name : {"robotBtn", "chatTextBtn", "chatAnimBtn"})
        reader->setNodeVisiable(name, show);
    // Asked for at each call, so a table that changes canCount_ during a round has to call this
    // again.
    reader->setNodeVisiable("countBtn", show && canCount_);
    if (rankButton_) rankButton_->setVisible(show);
    buttonsShown_ = show;
    showRecorder();
    // Comes last, as the row is laid out by what is visible by then.
    layOutRow();
}

void TableTopController::askToLeave(engine::Node* parent, std::function<void()> leave) {
    // The question is remembered so that forgetQuestion() can take it away when the round ends
    // first.
    question_ = ConfirmController::confirm(parent, game_.text("msg84"),
                                           [leave = std::move(leave)](engine::Widget*) { leave(); });
}

void TableTopController::leaveRound(const TableGame& next, std::function<void()> goOn) {
    // Without a running round the player goes on at once. At a table of the same game he only gets
    // a tip, and goOn is dropped; otherwise it waits for his answer.
    const auto playing = std::ranges::find_if(open_, &TableTopController::isInRound);
    if (playing == open_.end()) return goOn();
    // Games are told apart by address, not by name, so all tables of a kind must share one
    // TableGame.
    if (&(*playing)->game_ == &next) return MessageController::tipRes("main", "finish_round_first");
    (*playing)->askToLeave(nullptr, std::move(goOn));
}

void TableTopController::forgetQuestion() {
    if (question_) question_->removeFromParent();
}

void TableTopController::layOutRow() {
    const Button* first = button("optionBtn");
    if (!first) return;
    // The option button is itself the first of the row, so it keeps its place and the next visible
    // ones follow: 700, 620, 540. When it is hidden, the next takes its place.
    Vec2 place = first->position();
    for (const auto& next : row_)
        if (next && next->isVisible()) {
            next->setPosition(place);
            place.x -= RowStep;
        }
}

// --- The chat panels

void TableTopController::addPanel(const char* name, const char* part, const char* place, bool isForChat) {
    panels_.push_back({button(name), game_.layout(part), reader->find(place), isForChat, nullptr});
    // The listener keeps an index, since a pointer into panels_ would dangle once the vector
    // grows.
    reader->addClickEventListener(name, [this, index = panels_.size() - 1] { togglePanel(index); });
}

void TableTopController::togglePanel(std::size_t index) {
    Panel& panel = panels_[index];
    // A panel that waits for the hall to take an item is hidden, and gives way to a new one.
    const bool isOpen = panel.root && panel.root->isRunning() && panel.root->isVisible();
    if (panel.root) panel.root->removeFromParent();
    if (isOpen) return;
    panel.root = qel::QELDirector::getInstance()->openWindow(owner(), panel.layout);
    if (panel.root && panel.place) panel.root->setPosition(panel.place->position());
}

void TableTopController::hideChat() {
    for (const Panel& panel : panels_) {
        // Other panels, such as those a table has added for itself, stay open and keep their
        // buttons.
        if (!panel.isForChat) continue;
        if (panel.button) panel.button->setVisible(false);
        if (panel.root) panel.root->removeFromParent();
    }
    reader->setNodeVisiable("countNode", false);
}
