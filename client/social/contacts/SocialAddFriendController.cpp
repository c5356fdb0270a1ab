/*
 * Collects a player's number and asks for his friendship. Typed digits and a scanned code both end
 * in input, which showInput displays and add sends through askToBeFriends. The answer comes back
 * as requestFriend_callback and closes the dialog if input is still the number that was asked for.
 * Beside this it offers the player's own number, the invitation and the code, as far as the
 * configuration lets them show.
 */
#include "social/contacts/SocialAddFriendController.h"

#include "framework/ConfigFunction.h"
#include "framework/StringUtil.h"
#include "session/UserManager.h"
#include "social/contacts/AddMenu.h"
#include "ui/MessageController.h"
#include "ui/NumberKeys.h"
#include "ui/Texts.h"

void SocialAddFriendController::onEnter() {
    QELController::onEnter();
    ui::addNumberPad(
        reader.get(), input, [this] { showInput(); }, "add");
    showInput();
    reader->addClickDelayEventListener("add", 1, [this] { add(); });
    reader->addClickEventListener("scan", [] { fn::FunctionFactory::getInstance()->invoke("platform", "openScanQR"); });
    // A scanned number replaces the typed digits and is sent without another tap. input must be
    // set first, since add reads it from there.
    onScannedPlayer(this, [this](const std::string& id) {
        input = id;
        showInput();
        add();
    });
    qel::QELDirector::getInstance()->addFunction(
        "requestFriend_callback",
        [this](const std::string&) {
            // If 100201 was asked for and the field now holds 1002, the dialog stays open for the
            // new number.
            if (input == asked_) owner()->removeFromParent(); // else he has typed the next number
        },
        this);
    offerInvitations();
}

void SocialAddFriendController::showInput() {
    reader->setLabelString("result", input);
    reader->setNodeVisiable("resultTip", input.empty());
}

void SocialAddFriendController::add() {
    if (input.empty()) return MessageController::tip(owner()->parent(), ui::text("room_num_null"));
    // Noted before the call, so that an answer finds it even if it comes during the call.
    asked_ = input;
    askToBeFriends(input);
}

// Others find the player by his own number, or by an invitation that carries it.
void SocialAddFriendController::offerInvitations() {
    const int own = UserManager::getInstance()->getUser()->id;
    reader->setLabelFormatString("ownNumber", std::to_string(own));
    reader->addClickEventListener("invite", [this, own] {
        // For player 100201 the dialog receives "friend 100201 0 0".
        qel::QELDirector::getInstance()->addNode(owner(), "layout/invitetype.qel",
                                                 qel::StringUtil::fill("friend %d 0 0", own));
    });
    // The exact word "false" hides a part; any other value leaves it on offer.
    const auto isOffered = [](const char* key) { return fn::config(key) != "false"; };
    if (!isOffered("SHOW_INVITE")) reader->setNodeVisiable("invite", false);
    for (const char* part : {"qrcodeOpenLabel", "qrcodeOpenBtn"})
        reader->setNodeVisiable(part, isOffered("USER_QRCODE"));
}
