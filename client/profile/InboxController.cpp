/*
 * Shows the messages of the hall in a list and carries out what their two buttons ask for. The
 * first button calls the message's function at once and then reports to the hall, whose reply may
 * bring coins and one more function to call. The second deletes the message. Both load the list
 * again once the hall has answered, so the rows follow the hall's state and are not edited here.
 * isPending_ and removed_ keep a message from being dealt with twice in the meantime.
 */
#include "profile/InboxController.h"

#include "engine/scene/Notifications.h"
#include "engine/ui/Button.h"
#include "framework/JsonUtil.h"
#include "session/UserManager.h"
#include "session/services/ServiceCall.h"
#include "ui/MessageController.h"
#include "ui/ShortText.h"
#include "ui/Texts.h"
#include "ui/WaitingController.h"
#include "wire/message2.h"

#include <algorithm>

namespace {

namespace mail = message2::mail;

struct Buttons {
    std::string_view kind;
    const char* visit; // null: there is nothing to do but to read
    const char* remove;
};
// The last entry must stay last, because buttonsOf falls back on it.
constexpr Buttons Kinds[] = {
    {"accept", "btn_accept.png", "btn_del.png"},      {"confirm", "btn_ok1.png", "btn_cancel1.png"},
    {"enterRoom", "btn_enter.png", "btn_ignore.png"}, {"notice", nullptr, "btn_del.png"},
    {"", "btn_msg_check.png", "btn_del.png"}, // any other
};

const Buttons& buttonsOf(const std::string& kind) {
    // A kind that is not in the table, say "gift", runs to the end and gets the entry before it,
    // the one with the empty kind.
    const auto* buttons = std::ranges::find(Kinds, kind, &Buttons::kind);
    return buttons == std::end(Kinds) ? *std::prev(std::end(Kinds)) : *buttons;
}

void setPicture(qel::QELReader* row, const char* name, const char* picture) {
    auto* button = row->find<engine::Button>(name);
    if (!button) return;
    // A null picture hides the button, as with the first one of a "notice". A row is set both
    // ways, so a button hidden before comes back.
    button->setVisible(picture != nullptr);
    if (picture) button->setNormalPicture(picture, engine::PictureSource::Frame);
}

} // namespace

void InboxController::onEnter() {
    QELController::onEnter();
    messages_.open(this, "listView", "layout/inbox_item.qel");
    loadInbox(false);
}

void InboxController::onExit() {
    QELController::onExit();
    engine::notifications().post("refreshData");
}

void InboxController::loadInbox(bool useCache) {
    // Every load frees the first buttons again; after onOKClicked this is what ends the wait.
    isPending_ = false;
    const auto show = [this](const rapidjson::Document& reply) {
        // Emptied only when a fresh list is about to be shown. Until then the old rows can still
        // be tapped, and their ids have to stay known.
        removed_.clear();
        messages_.show(JsonUtil::getArray(reply, message2::Mails),
                       [this](qel::QELReader* row, const rapidjson::Value& record) { fillRow(row, record); });
    };
    const auto sayNothing = [this](int) { WaitingController::showDataNone(owner(), 0.5f, true); };
    messages_.load("/rest/message2/messages", {}, show, sayNothing, useCache);
}

// The record is copied into a PushMessage, and each listener holds its own copy, so a later tap
// does not depend on the reply the row was filled from.
void InboxController::fillRow(qel::QELReader* row, const rapidjson::Value& record) {
    const PushMessage message{JsonUtil::getInt(record, mail::Id), JsonUtil::getString(record, mail::Title),
                              JsonUtil::getString(record, mail::Text), JsonUtil::getString(record, mail::Kind),
                              JsonUtil::getString(record, mail::Argument)};
    ui::setShortText(row->find<engine::Label>("title"), message.title);
    ui::setShortText(row->find<engine::Label>("detail"), message.detail);
    // One with a single line stands in the middle of its row.
    if (const auto* detail = row->find<engine::Label>("detail"); detail && detail->lineCount() <= 1)
        for (const char* name : {"title", "detail"})
            if (auto* text = row->find(name))
                text->setPositionY(text->position().y - row->getPropertyFloat("shortLetterSinks"));
    const Buttons& buttons = buttonsOf(message.kind);
    setPicture(row, "visit", buttons.visit);
    setPicture(row, "delete", buttons.remove);
    row->addClickEventListener("visit", [this, message] { onOKClicked(message); });
    row->addClickEventListener("delete", [this, message] { onDeleteClicked(message); });
}

void InboxController::executeInbox(const std::string& kind, const std::string& action) {
    if (!action.empty()) fn::FunctionFactory::getInstance()->invoke(kind, action);
}

void InboxController::onOKClicked(const PushMessage& message) {
    // One message at a time, whichever row is tapped: the flag belongs to the whole list.
    if (isPending_) return MessageController::tip(owner(), ui::text("msg2"));
    isPending_ = true;
    // Runs before the hall is asked, so it does not wait for the answer or depend on it.
    executeInbox(message.kind, message.action);
    service::ask({.path = "/rest/message2/message/{id}",
                  .id = std::to_string(message.id),
                  .keys = {mail::Code, mail::Kind},
                  .onAnswered = [this] { loadInbox(false); },
                  .onSuccess =
                      [this](const service::Reply& reply) {
                          reply.takeScore(mail::Coins);
                          // Here the reply's message is the name of the function and the body
                          // holds its argument; with an empty argument nothing is called.
                          executeInbox(reply.message, JsonUtil::getString(reply.body, mail::Argument));
                      },
                  .owner = this,
                  .changesCoins = true,
                  .wish = service::newWish()});
}

void InboxController::onDeleteClicked(const PushMessage& message) {
    // The insertion fails for an id that is already in the set: the first tap on message 42 sends
    // the request, the second ends here.
    if (!removed_.insert(message.id).second) return; // tapped twice
    service::ask(
        {.method = service::Method::Delete,
         .path = "/rest/message2/message/{id}",
         .id = std::to_string(message.id),
         .keys = {mail::Code, mail::Kind},
         .onAnswered = [this] { loadInbox(false); },
         .onSuccess = [this](const service::Reply&) { MessageController::tip(owner(), ui::text("inbox_clear")); },
         .failureTip = nullptr,
         .owner = this,
         .changesCoins = true}); // what came with it is not lost
}
