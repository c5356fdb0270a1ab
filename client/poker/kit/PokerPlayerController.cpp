/*
 * Fills one seat's view from its layout and keeps it up to date. create ties view, controller and
 * player together and then runs base, score and avatar once; later calls change single parts.
 * Parts are looked up by name in the layout, and most calls simply skip one that is absent. The
 * weak player_ decides which texts show and takes the role flag, which animation reads before it
 * puts a face on the figure.
 */
#include "poker/kit/PokerPlayerController.h"

#include "engine/store/Files.h"
#include "engine/ui/Widget.h"
#include "poker/kit/PokerCardManager.h"
#include "poker/kit/PokerGameUtil.h"
#include "poker/kit/PokerPlayerManager.h"
#include "poker/kit/PokerSoundUtil.h"
#include "tables/AvatarAnimate.h"
#include "tables/Plate.h"
#include "tables/TableParts.h"
#include "ui/MainUtil.h"
#include "ui/ShortText.h"

#include <algorithm>
#include <utility>

using engine::Label;
using engine::Node;
using engine::Sprite;
using engine::Vec2;
using tables::Plate;

namespace {

// The figure's size at every seat; base negates the horizontal one to turn a figure round.
constexpr float FigureScale = 1.2f;
constexpr float LongestScore = 130; // a longer one would reach the next seat
constexpr float LongestName = 190;
constexpr int TitleInPlay = 225; // the opacity of a title during a hand, of 255
constexpr const char* BankerTag = "dizhuMark";
constexpr const char* Face = "face";
constexpr int AboveTheTable = 100000;

// The table lies at the left of these seats.
bool isMirrored(PokerSeat seat) { return seat == SEAT_RIGHT || seat == SEAT_TOP; }

// A figure at the side stands lower than its texts: so the table hides the hem of its robe.
float behindTheTable() { return -20 - 0.08f * tables::growth(); }
bool isAtTheSide(PokerSeat seat) { return seat == SEAT_LEFT || seat == SEAT_RIGHT; }

// Where the landlord's mark stands: on his shoulder, which no table covers.
Vec2 onRobe(PokerSeat seat) {
    if (seat == SEAT_ME) return {12, -58};
    if (isAtTheSide(seat)) return {seat == SEAT_LEFT ? -45.f : 45, -64};
    return {45, -50};
}
constexpr float MarkScale = 0.85f;

} // namespace

// The view is stored in the player before the controller is looked up, so even a view without one
// is removed together with him. player_ has to be set before base, score and avatar, because the
// texts stay hidden without it.
Node* PokerPlayerController::create(Node* parent, PokerPlayer* player) {
    Node* view = qel::QELDirector::getInstance()->addNode(parent, "layout/poker_player.qel");
    if (!view) return nullptr;
    view->setPosition(PokerPlayerManager::getPlayerPos(player->seat));
    view->setZOrder(player->seat == SEAT_ME ? 6 : 4);
    player->view = view;
    auto* controller = player->controller = qel::findController<PokerPlayerController>(view);
    if (!controller) return view;
    controller->player_ = player;
    controller->base(player);
    controller->score(player->score);
    controller->avatar(player->avatar, player->gender, player->level);
    // The callback keeps plain pointers, so the controller and the parent must live as long as the
    // button can be tapped.
    if (auto* button = engine::as<engine::Widget>(view->childByName("btn")))
        button->setOnClick([controller, parent](engine::Widget*) { controller->onTapped(parent); });
    return view;
}

void PokerPlayerController::base(const PokerPlayer* player) {
    const PokerSeat seat = player->seat;
    if (Node* figure = reader->find("avatar")) {
        // A negative horizontal scale flips the figure, so those on the right and at the top look
        // towards the middle.
        figure->setScale(isMirrored(seat) ? -FigureScale : FigureScale, FigureScale);
        figure->setPassesOpacity(true);
        if (isAtTheSide(seat) && isBehindAFront()) figure->setPositionY(behindTheTable());
    }
    if (Node* person = reader->find("person")) person->setPassesOpacity(true);
    // base may run again between hands, but arrange must not: it negates positions, so a second
    // run would turn 80, by then -80, back into 80.
    if (!std::exchange(isArranged_, true)) arrange(seat);
    for (const char* text : {"nickname", "levelName"})
        Plate::under(reader->find<Label>(text), Plate::Lake);
    Plate::under(reader->find<Label>("score"), Plate::Lake, Plate::CoinDigits,
                 isMirrored(seat) ? Plate::AtRight : Plate::AtLeft);
    if (Node* root = reader->find("root"); root && seat == SEAT_TOP) {
        root->setScale(0.8f);
        root->setOpacity(200); // its own: he is farther away, no ghost
    }
    nickname(player->nickname);
    levelName(player->levelName);
}

// What the layout has beside the figure stands towards the table. A layout may ask to have all of it mirrored; else the
// score and the ready mark keep to the figure.
void PokerPlayerController::arrange(PokerSeat seat) {
    auto* coins = reader->find<Label>("score");
    auto* name = reader->find<Label>("nickname");
    Node* mark = reader->find("ok");
    if (const Node* own = reader->find("ownReadyPlace"); own && mark && seat == SEAT_ME)
        mark->setPosition(own->position());
    if (!isMirrored(seat)) return;
    constexpr float ScoreX = -85, ReadyX = -80;
    const bool isWhole = !reader->getProperty("mirrorsTexts").empty();
    // With mirrorsTexts set, a part at 80 goes to -80; otherwise it gets the fixed x that is
    // passed in.
    const auto mirror = [isWhole](Node* part, float x) { part->setPositionX(isWhole ? -part->position().x : x); };
    if (coins) {
        mirror(coins, ScoreX);
        // Anchored at its right end, a longer score grows to the left and its near edge stays put.
        coins->setAnchorPoint({1, 0});
    }
    if (mark) mirror(mark, ReadyX);
    if (!name || !isWhole) return;
    name->setPositionX(-name->position().x);
    name->setAnchorPoint({1, 0});
}

// The front of the table hides the hem of those at its sides, and has the own name and coins on it.
bool PokerPlayerController::isBehindAFront() const { return !reader->getProperty("tableHasFront").empty(); }

// False also when the player is gone or not yet set, which hides name and score.
bool PokerPlayerController::hasTextsAtSeat() const {
    return player_ && !(player_->seat == SEAT_ME && isBehindAFront());
}

void PokerPlayerController::nickname(const std::string& text) {
    auto* label = reader->find<Label>("nickname");
    if (!label) return;
    label->setText(ui::onOneLine(text));
    // Cutting has to follow setText, which would otherwise put the full name back.
    ui::cutToWidth(label, LongestName);
    label->setVisible(!text.empty() && hasTextsAtSeat());
}

void PokerPlayerController::levelName(const std::string& text) {
    auto* label = reader->find<Label>("levelName");
    if (!label) return;
    label->setVisible(true);
    // An empty title keeps the last text and only dims it, so the title stays readable during the
    // hand.
    if (!text.empty()) label->setText(text);
    label->setOpacity(text.empty() ? TitleInPlay : 255);
}

// The number is shortened first and the label shrunk after that: 12345678 becomes 1234.6 with its
// unit, and only if this is wider than LongestScore does the size matter.
void PokerPlayerController::score(long long score) {
    ui::shrinkTo(reader->setLabelString("score", PokerGameUtil::getStringByWanDot(score)), LongestScore);
    reader->setNodeVisiable("score", score != -1 && hasTextsAtSeat());
}

// --- The figure

void PokerPlayerController::avatar(const std::string&, int gender, int level) {
    // Passing false clears the role flag, so animation does nothing until role is called again.
    showFigure(MainUtil::getLevelAvatarName(gender, level, ""), false);
}

void PokerPlayerController::role(bool landlord, int gender, int alike) {
    // Kept because animation later builds the faces from it; they have to match the figure shown
    // here.
    character_ = {.isMale = gender == 0, .isLandlord = landlord, .alike = alike};
    showFigure(roleFrame(character_), true);
}

void PokerPlayerController::showFigure(const std::string& frame, bool isRole) {
    if (player_) player_->roleFlag = isRole;
    Sprite* figure = reader->setSpriteFrameName("avatar", frame);
    // A face belongs to the figure it was made for; left in place, it would lie over the new one.
    if (Node* face = figure ? figure->childByName(Face) : nullptr) face->removeFromParent();
    Node* root = reader->find("root");
    const bool isWaiting = player_ && player_->position < 1; // who has no position yet is seen at once
    if (!root || isWaiting) return;
    if (Node* cloud = qel::QELDirector::getInstance()->addNode(root, "anim/cloud.qel")) cloud->setZOrder(1);
}

void PokerPlayerController::animation(const PokerPlayer* player, int kind) {
    auto* figure = reader->find<Sprite>("avatar");
    // The flag is read from the player passed in, while the face comes from this controller's own
    // character_, so pass the player of this seat.
    if (!figure || !player->roleFlag || kind < Normal || kind > Smile) return;
    const EAvatarType face = kind == Cry ? AVATAR_CRY : kind == Smile ? AVATAR_SMILE : AVATAR_NORMAL;
    // Faces share one name, so the old one goes first and they don't pile up.
    if (Node* old = figure->childByName(Face)) old->removeFromParent();
    figure->addChild(AvatarAnimate::create(character_, face), 1, Face);
}

// --- Marks

void PokerPlayerController::bankerMark(const PokerPlayer* player, bool show) {
    Node* root = reader->find("root");
    if (!root) return;
    // Removing first makes repeated calls harmless: there is one mark at most, and hiding is this
    // step alone.
    if (Node* old = root->childByName(BankerTag)) old->removeFromParent();
    if (!show) return;
    Sprite* mark = tables::picture("icon_tag_dz.png", onRobe(player->seat));
    mark->setScale(MarkScale);
    root->addChild(mark, 900, BankerTag);
}

Vec2 PokerPlayerController::headPlace(PokerSeat seat) { return {isMirrored(seat) ? 16.f : -16, 5}; }

void PokerPlayerController::readyOK(const PokerPlayer* player, bool show) {
    Node* mark = reader->find("ok");
    if (!mark) return;
    mark->setVisible(show);
}

void PokerPlayerController::leave(const PokerPlayer* player) {
    // This takes the seat's view off the table and drops the manager's hold on the player, so do
    // nothing with this controller afterwards.
    PokerPlayerManager::getInstance()->deletePlayer(player);
}

// --- A tap on the seat

void PokerPlayerController::onTapped(Node* table) {
    // The player is held weakly and may have left while his view can still be tapped.
    if (!player_) return;
    PokerSoundUtil::playBtnClickEffect();
    qel::QELDirector* director = qel::QELDirector::getInstance();
    if (player_->seat == SEAT_ME) {
        if (engine::files().exists("layout/userinfo.qel")) director->openWindow("layout/userinfo.qel");
        return;
    }
    // A copy of the User part alone, so that realName can carry the table's nickname without
    // changing the player himself.
    User user = *player_.get();
    user.realName = player_->nickname;
    if (Node* card = director->openWindow(table, "layout/poker_playerinfo.qel", user)) card->setZOrder(AboveTheTable);
}
