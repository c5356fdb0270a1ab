/*
 * Checks a name and a card number, sends them to the account service and notes the new binding in
 * the session. submit refuses what is plainly incomplete and keeps the rest in cardName_ and
 * idNumber_, from which bindIDcard builds its request. While that request is open, canSubmit_
 * blocks another. On success the form removes itself.
 */
#include "profile/IDcardController.h"

#include "engine/scene/Notifications.h"
#include "engine/ui/TextInput.h"
#include "session/UserManager.h"
#include "session/services/ServiceCall.h"
#include "ui/FieldOrder.h"
#include "ui/MessageController.h"
#include "ui/Texts.h"
#include "ui/WaitingController.h"
#include "wire/user2.h"

#include <algorithm>

using ui::text;

namespace {

constexpr std::size_t ShortestNumber = 15; // those of the last century
constexpr std::size_t LongestNumber = 18;

// The number may have landed in the field of the name.
bool hasDigits(const std::string& name) { return name.find_first_of("0123456789") != name.npos; }

} // namespace

void IDcardController::onEnter() {
    QELController::onEnter();
    for (const char* name : {"username", "usernum"}) {
        auto* field = reader->find<engine::TextInputWidget>(name);
        if (!field) continue;
        field->setPlaceHolder(text(std::string("idcard_") + name));
        field->setOnTouch([](engine::Widget* sender, engine::TouchPhase phase) {
            // A touch empties the field, so text is typed anew rather than corrected.
            if (phase == engine::TouchPhase::Began) static_cast<engine::TextInputWidget*>(sender)->setText("");
        });
    }
    reader->addClickEventListener("submit", [this] { submit(); });
    ui::linkFields(reader.get(), {"username", "usernum"}, reader->find<engine::Widget>("submit"));
}

void IDcardController::onExit() {
    QELController::onExit();
    // Posted whenever the form closes, also when nothing was bound.
    engine::notifications().post("refreshUserBinds");
}

void IDcardController::tip(const char* key) { MessageController::tip(owner(), text(key)); }

void IDcardController::submit() {
    const auto typed = [this](const char* name) {
        const auto* field = reader->find<engine::TextInputWidget>(name);
        return field ? field->text() : std::string();
    };
    const std::string name = typed("username");
    const std::string number = typed("usernum");
    // A name with a digit in it, such as "Anna7", gets the same tip as an empty one.
    if (name.empty() || hasDigits(name)) return tip("idcard_username_null");
    if (number.empty()) return tip("idcard_usernum_null");
    // Only the length in bytes is compared, both ends included: 14 and 19 are refused, 15 and 18
    // go on.
    if (number.size() < ShortestNumber || number.size() > LongestNumber) return tip("idcard_usernum_rule");
    cardName_ = name;
    idNumber_ = number;
    bindIDcard();
}

void IDcardController::bindIDcard() {
    // A second tap during an open request is dropped without a tip.
    if (!canSubmit_) return;
    canSubmit_ = false;
    WaitingController::showDataWaiting(owner());
    const auto answered = [this] {
        canSubmit_ = true;
        WaitingController::hideDataWaiting(owner());
    };
    const auto bound = [this](const service::Reply&) {
        UserManager* session = UserManager::getInstance();
        constexpr int JustBound = 1; // the badge comes with the next list of the hall
        // Keeps a single entry for the identity card: a list that already has one stays as it is.
        // The list holds pointers, so the session has to keep the new entry itself.
        if (std::ranges::none_of(session->userBinders, [](const UserBinder* binder) {
                return binder->bindType == user2::binding::IdentityCard;
            }))
            session->userBinders.push_back(session->keep(UserBinder{user2::binding::IdentityCard, JustBound}));
        // Goes to "main" and not to the owner, which the next line removes.
        MessageController::tipRes("main", "idcard_ok");
        owner()->removeFromParent();
    };
    service::ask({.path = "/rest/user2/binder",
                  .texts = {{user2::CardName, cardName_},
                            {user2::Proof, idNumber_},
                            {user2::Kind, std::to_string(user2::binding::IdentityCard)}},
                  .keys = service::Account,
                  .onAnswered = answered,
                  .onSuccess = bound,
                  .owner = this});
}
