/*
 * Holds what several chat screens share: a mark and layered settings read through UserManager,
 * short texts, and the way in which a panel closes. A panel calls finish() with its message, which
 * hides the panel through leave() and passes the message to messageCallback.
 */
#include "social/SocialBaseController.h"

#include "engine/scene/Action.h"
#include "framework/StringUtil.h"
#include "session/UserManager.h"
#include "social/chat/ChatSession.h"
#include "ui/Texts.h"
#include "wire/message2.h"

using qel::StringUtil;
using ui::text;

namespace {

constexpr const char* MarkedSession = "new_msg_session";

} // namespace

bool SocialBaseController::hadSessionNewMsg(const std::string& sessionKey) const {
    return UserManager::getInstance()->getStringForKey(MarkedSession) == sessionKey;
}

// One key is stored for all chats, so marking a second chat takes the mark from the first.
void SocialBaseController::setSessionNewMsg(const std::string& sessionKey, bool isOn) {
    UserManager::getInstance()->setStringForKey(MarkedSession, isOn ? sessionKey : "");
}

int SocialBaseController::keyConfigInt(const std::string& key, const std::string& sessionType, int sessionId,
                                       int fallback) const {
    const bool isOfTheHall = sessionType == message2::chat::OfGroup && sessionId <= ChatSession::LastSystemGroup;
    const std::string ofType = key + '_' + (isOfTheHall ? "sg" : sessionType);
    const std::string ofSession = key + '_' + sessionType + '_' + std::to_string(sessionId);
    int value = fallback;
    // From wide to narrow, with the value found so far as the next default. For key "k", type "g"
    // and a session 12 outside the hall's groups it asks "k", "k_g" and "k_g_12"; a name without a
    // setting leaves the wider value standing.
    for (const std::string& each : {key, ofType, ofSession})
        value = UserManager::getInstance()->getIntegerForKey(each.c_str(), value);
    return value;
}

std::string SocialBaseController::getExpName(int expression) const {
    return text("social_exp") + text("social_exp_" + std::to_string(expression));
}

// Integer division cuts and does not round: 9999 stays "9999", 19999 becomes 1 with the unit text.
std::string SocialBaseController::getStringByWan(int amount) const {
    constexpr int Wan = 10000;
    return amount < Wan ? std::to_string(amount) : std::to_string(amount / Wan) + text("text_wan");
}

void SocialBaseController::finish(std::shared_ptr<ChatMessage> message) {
    leave();
    if (messageCallback) messageCallback(std::move(message));
}

// The panel is removed only after the short wait, so finish() can still use the controller's
// messageCallback after this returns.
void SocialBaseController::leave() {
    constexpr float SecondsToLeave = 0.1f;
    engine::Node* panel = owner();
    panel->setVisible(false);
    panel->runAction(engine::sequence({engine::wait(SecondsToLeave), engine::removeSelf()}));
}
