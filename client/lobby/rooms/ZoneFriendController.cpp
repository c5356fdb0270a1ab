/*
 * Lists the rooms that the player is in and lets him create, join, share or leave one. onEnter
 * takes the zone from its node, wires the buttons and starts the first load; the answer passes
 * through loadZoneFriendResult to fillRow, which binds a copy of the record to that row's buttons.
 * Removing goes through onRemoveClicked, with a question for the player's own room, to removeRoom,
 * which loads the list again. rooms_ must be opened before the first load, as the answer is shown
 * in it.
 */
#include "lobby/rooms/ZoneFriendController.h"

#include "engine/ui/Button.h"
#include "framework/JsonUtil.h"
#include "framework/StringUtil.h"
#include "lobby/GameTitle.h"
#include "lobby/rooms/Rooms.h"
#include "session/UserManager.h"
#include "session/services/ServiceCall.h"
#include "ui/ConfirmController.h"
#include "ui/MessageController.h"
#include "ui/ShortText.h"
#include "ui/Texts.h"
#include "wire/game2/rooms.h"

using qel::StringUtil;
using ui::text;

namespace {

constexpr int TapPause = 2; // seconds
constexpr float TypeScale = 0.55f;

// Decides between ending and leaving: the messages, the button's picture and whether a question
// comes first depend on it.
bool isOwn(const ZoneFriendController::FriendRoom& room) { return room.ownerId == UserManager::getInstance()->user.id; }

// " (3/8局)", and nothing before the first round.
std::string describeRounds(int played, int rounds) {
    if (played < 1) return "";
    // Without a limit the slash part goes: 3 played of 0 gives only the 3 and the word for rounds.
    const std::string limit = rounds >= 1 ? "/" + std::to_string(rounds) : "";
    return " (" + std::to_string(played) + limit + text("text_round") + ")";
}

// Its lines, one behind the other.
std::string describe(const rapidjson::Value& room) {
    std::string text = JsonUtil::getString(room, game2::room::Detail);
    // The search goes on from the replaced place; the new text has no line break, so the loop
    // ends.
    for (std::size_t end = text.find('\n'); end != text.npos; end = text.find('\n', end))
        text.replace(end, 1, " · ");
    return text;
}

} // namespace

void ZoneFriendController::onInviteClicked(int roomId, engine::Node* parent) {
    qel::QELDirector::getInstance()->openWindow(parent, "layout/invitetype.qel",
                                                StringUtil::fill("room %d 0 0", roomId));
}

void ZoneFriendController::onEnter() {
    QELController::onEnter();
    Zone* const* opened = owner()->userData<Zone*>();
    // Null means no zone: the title changes, and the request and the form for a new room go
    // without one.
    zone = opened ? *opened : nullptr;
    if (!zone) reader->setSpriteFrameName("title", "title_glfj.png");
    rooms::hearShareResults();

    reader->addClickDelayEventListener("create", TapPause, [this] {
        // An any that holds a null pointer would not be empty, so without a zone an empty one is
        // passed.
        qel::QELDirector::getInstance()->openWindow("layout/roomcreate.qel", zone ? std::any(zone) : std::any());
    });
    reader->addClickDelayEventListener("join", TapPause, [] { rooms::joinByNumber(nullptr, "123"); });
    rooms_.open(this, "listView", "layout/zonefriend_item.qel");
    loadZoneFriend();
}

void ZoneFriendController::loadZoneFriend() {
    qel::QELDirector::Params values;
    if (zone) values[game2::room::Zone] = std::to_string(zone->id);
    rooms_.load("/rest/game2/rooms", values, [this](const rapidjson::Document& reply) { loadZoneFriendResult(reply); });
}

void ZoneFriendController::loadZoneFriendResult(const rapidjson::Document& reply) {
    rooms_.show(JsonUtil::getArray(reply),
                [this](qel::QELReader* row, const rapidjson::Value& record) { fillRow(row, record); });
}

void ZoneFriendController::fillRow(qel::QELReader* row, const rapidjson::Value& record) {
    const FriendRoom room{JsonUtil::getInt(record, game2::Id), JsonUtil::getInt(record, game2::room::Owner),
                          JsonUtil::getInt(record, game2::room::Game),
                          JsonUtil::getInt(record, game2::room::PlayedInList),
                          JsonUtil::getInt(record, game2::room::Rounds)};
    // The layout's text serves as the prefix and is extended in place, so a row must be filled
    // only once.
    if (auto* title = row->find<engine::Label>("title"))
        title->setText(title->text() + std::to_string(room.id) + describeRounds(room.played, room.rounds));
    ui::setShortText(row->find<engine::Label>("detail"), describe(record));

    showGameTitle(row, "typeSprite", room.gameType, TypeScale);
    standBehind(row, "typeSprite", "title");
    row->setSpriteFrameName("icon", StringUtil::fill("icon_friend_cell_%d.png", room.gameType));

    // Only the picture differs for another's room; the click below is bound for both, and
    // onRemoveClicked tells them apart.
    if (auto* remove = row->find<engine::Button>("remove"); remove && !isOwn(room)) {
        remove->setNormalPicture("btn_room_exit.png", engine::PictureSource::Frame);
        remove->setPressedPicture("btn_room_exit_pressed.png", engine::PictureSource::Frame);
    }
    row->addClickDelayEventListener("remove", TapPause, [this, room] { onRemoveClicked(room); });
    row->addClickDelayEventListener("invite", TapPause, [this, room] { onInviteClicked(room.id, owner()); });
    row->addClickDelayEventListener("join", TapPause, [room] { rooms::join(std::to_string(room.id)); });
}

void ZoneFriendController::onRemoveClicked(const FriendRoom& room) {
    if (!isOwn(room)) return removeRoom(room);
    std::string question = StringUtil::fill(text("room_remove_ask"), room.id);
    if (room.played == 0) question += "\n" + text("room_remove_first");
    // With 3 of 8 rounds played the question names the 5 that are left. With rounds 0 the
    // condition fails, and no line is added.
    if (room.played > 0 && room.rounds > room.played)
        question += "\n" + StringUtil::fill(text("room_remove_rounds"), room.rounds - room.played);
    // The question may outlast this screen, so it holds a weak reference.
    ConfirmController::confirm(question, [room, self = engine::Weak(this)](engine::Widget*) {
        if (self) self->removeRoom(room);
    });
}

void ZoneFriendController::removeRoom(const FriendRoom& room) {
    // Settled before the request, so that success and failure speak of the same action.
    const bool isOwner = isOwn(room);
    const auto tell = [this](const char* key) { MessageController::tip(owner(), text(key)); };
    service::ask(
        {.method = service::Method::Delete,
         .path = "/rest/game2/room/{id}",
         .id = std::to_string(room.id),
         .keys = service::Game,
         .onAnswered = [this] { loadZoneFriend(); }, // it may be done though no answer has come
         .onSuccess = [isOwner, tell](const service::Reply&) { tell(isOwner ? "room_remove_ok" : "room_exit_ok"); },
         .failureTip = nullptr,
         .onFailed = [isOwner, tell] { tell(isOwner ? "room_remove_fail" : "room_exit_fail"); },
         .owner = this});
}
