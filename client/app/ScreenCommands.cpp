/*
 * Turns commands into windows, scenes, notifications and dialogs, mostly through the director.
 * Layout names from a command pass namedLayout, which yields "" for a refused one, and the caller
 * then opens nothing. Pages go through hostOf, whose result the player sees in a question before
 * the browser opens. Callbacks that run after the player answers carry copies of the words or the
 * address, because the call itself may be over by then.
 */
#include "app/ScreenCommands.h"

#include "app/GameApplication.h"
#include "engine/core/Log.h"
#include "engine/device/Device.h"
#include "engine/draw/Label.h"
#include "engine/net/Mask.h"
#include "engine/scene/Notifications.h"
#include "engine/ui/Widget.h"
#include "framework/QELDirector.h"
#include "framework/StringUtil.h"
#include "lobby/NotificationController.h"
#include "session/UserManager.h"
#include "social/contacts/SocialHelloController.h"
#include "ui/ConfirmController.h"
#include "ui/MessageController.h"
#include "ui/NumInputCenterController.h"
#include "ui/ScreenCapture.h"
#include "ui/Texts.h"
#include "ui/WaitingController.h"

#include <algorithm>
#include <cctype>

namespace {

constexpr float SecondsOfTransition = 0.5f;
constexpr double SecondsOfVibration = 0.2;

qel::QELDirector* director() { return qel::QELDirector::getInstance(); }

std::string layoutFile(const std::string& name) { return "layout/" + name + ".qel"; }

// The layout that the call names; "" for a name that would lead out of the folder.
std::string namedLayout(const CommandCall& call) {
    // Two dots are refused wherever they stand, even in "a..b". A slash is allowed, so
    // "social/hello" becomes "layout/social/hello.qel". words[0] is read unchecked: the call must
    // have at least one word.
    if (call.words[0].find("..") == std::string::npos) return layoutFile(call.words[0]);
    engine::log("No layout's name: %s", call.words[0].c_str());
    return {};
}

// Who is asked for this page: "host" or "host:port". "" for an address that a browser might take for another host's
// than the player reads. Of a long one the end stays, which says whose it is.
std::string hostOf(std::string_view page) {
    constexpr std::size_t Longest = 32;
    const std::size_t start = page.starts_with("https://") ? 8 : page.starts_with("http://") ? 7 : 0;
    if (start == 0 && !page.starts_with("www.")) return {};
    page.remove_prefix(start);
    // The host ends at the first slash, question mark or hash, or at the end of the text:
    // "Ab.cd:80/x?y" leaves "Ab.cd:80", which the next step makes "ab.cd:80".
    std::string host(page.substr(0, page.find_first_of("/?#")));
    // The parameter is an unsigned char because tolower is undefined for the negative values that
    // bytes above 127 may have as plain char.
    std::ranges::transform(host, host.begin(), [](unsigned char character) { return char(std::tolower(character)); });

    const auto consistsOf = [](std::string_view text, std::string_view characters) {
        return text.find_first_not_of(characters) == text.npos;
    };
    const std::string_view name = std::string_view(host).substr(0, host.find(':'));
    // Without a colon the name is the whole host and name.size() + 1 lies past its end; substr
    // would throw there, so min takes it back to the end and the port is empty.
    const std::string_view port = std::string_view(host).substr(std::min(name.size() + 1, host.size()));
    // The "@" of "user@host" fails in the name, that of "user:word@host" in the port, and so does
    // a second colon. Letters outside ASCII fail too, as they can look like others.
    if (!consistsOf(name, "abcdefghijklmnopqrstuvwxyz0123456789.-") || !consistsOf(port, "0123456789")) return {};
    if (name.empty() || port.size() > 5) return {};
    // The length counts the port as well. A host of 40 characters loses its first 8 and shows the
    // last 32 behind the ellipsis.
    return host.size() <= Longest ? host : "…" + host.substr(host.size() - Longest);
}

std::string transition(const CommandCall& call) { return call.words.size() > 1 ? call.words[1] : ""; }

// The treasure box says what was won, and lets the player show it to others.
void fillTreasureBox(engine::Node* box, const std::string& prize) {
    if (auto* label = engine::as<engine::Label>(box->childByName("tip"))) label->setText(prize);
    // Both children are optional: a box without them, or with nodes of another type under these
    // names, opens unchanged.
    if (auto* button = engine::as<engine::Widget>(box->childByName("snapShare")))
        button->setOnClick([](engine::Widget*) { shareScreen(ui::text("share_treasurebox_result")); });
}

} // namespace

void show(const CommandCall& call) {
    const std::string layout = namedLayout(call);
    if (layout.empty()) return;
    if (call.words.size() == 1) {
        director()->openWindow(layout);
        return;
    }
    // Only the second word reaches the popup, so a text with blanks would be cut at the first one.
    engine::Node* popup = director()->openWindow(layout, call.words[1]);
    if (popup && call.words[0] == "treasurebox") fillTreasureBox(windows::ofOthers(popup), call.words[1]);
}

void replaceScene(const CommandCall& call) {
    const std::string layout = namedLayout(call);
    if (!layout.empty()) director()->replaceScene(layout, transition(call), SecondsOfTransition);
}

void pushScene(const CommandCall& call) {
    const std::string layout = namedLayout(call);
    if (!layout.empty()) director()->pushScene(layout, transition(call), SecondsOfTransition);
}

void openWithText(const char* layout, const CommandCall& call) {
    director()->openWindow(layoutFile(layout), call.text);
}

void showNotification(const CommandCall& call) {
    UserManager* session = UserManager::getInstance();
    const bool isChat = call.words.size() > 1;
    // Who does not want to hear of chats still finds them marked.
    if (!call.words.empty() && (!isChat || session->getBoolForKey("enable_chat_notice", true))) {
        // Reached by a plain message whatever the chat setting says, and by a chat only while that
        // setting is on, which it is by default.
        engine::Node* news = director()->addNode("layout/notification.qel", call.words[0]);
        if (news) news->setZOrder(news->zOrder() + MessageController::AboveAll);
        auto* controller = qel::findController<NotificationController>(news);
        if (controller && isChat) controller->setChat(call.words[1]);
        if (session->getBoolForKey("enable_vibrate", true)) engine::device::vibrate(SecondsOfVibration);
    }
    // Stored even when no popup was shown, and before the post below, so that a listener can
    // already read which chat the news belongs to.
    if (isChat) session->setStringForKey("push_msg_session", call.words[1]);
    engine::notifications().post("newPushMsg");
}

void showMarket(const CommandCall&) {
    const bool hasShop = !UserManager::getInstance()->payments.empty();
    fn::FunctionFactory::getInstance()->invoke("show", hasShop ? "charge" : "activity");
}

void showPaymentCode(const CommandCall& call) {
    // Comes before the check of the text, so an empty one still ends the waiting.
    WaitingController::hideGlobalWaitting();
    if (!call.text.empty()) director()->addNode(layoutFile("charge_qrcode"), call.text);
}

void enterInviter(const CommandCall& call) {
    NumInputCenterController::showSelectRoom(
        nullptr, "fbinviter",
        [&application = call.application](const std::string&) { application.onActivityCallback(true); });
}

void requestFriend(const CommandCall& call) {
    // The words are copied because the greeting comes later, when the call may be gone. The
    // application is held by reference and must outlive the dialog. Without words the dialog still
    // opens, but its greeting goes nowhere; without a second word the mode is "1".
    const auto send = [&application = call.application, words = call.words](const std::string& greeting) {
        engine::log("social hello == %zu bytes", greeting.size());
        if (!words.empty()) application.requestFriend(words[0], words.size() > 1 ? words[1] : "1", greeting);
    };
    SocialHelloController::showHelloDialog(nullptr, "", send, call.words.empty() ? "" : call.words[0]);
}

void offerPage(const CommandCall& call) {
    const std::string host = hostOf(call.text);
    if (host.empty()) return MessageController::tipRes("main", "page_unclear");
    // The question shows only the host, while the callback keeps its own copy of the full address
    // for the moment of the click.
    ConfirmController::confirm(qel::StringUtil::fill(ui::text("page_ask"), host),
                               [page = call.text](engine::Widget*) { engine::device::openAddress(page); });
}

void openSignedIn(const CommandCall& call) {
    const std::string& session = UserManager::getInstance()->user.sessionId;
    if (session.empty() || call.text.empty()) return;
    const std::string host = call.text.starts_with("https://") ? hostOf(call.text) : "";
    if (host.empty()) {
        // What follows the question mark is left out of the log, and the rest is masked.
        engine::log("No page to sign in at: %s", engine::maskSession(call.text.substr(0, call.text.find('?'))).c_str());
        return;
    }
    const std::string question = host + "\n" + ui::text("msg60");
    // The session is copied into the new address here, so the callback does not depend on the
    // reference above.
    ConfirmController::confirm(question, [page = call.text + "?accessToken=" + session](engine::Widget*) {
        engine::device::openAddress(page);
    });
}
