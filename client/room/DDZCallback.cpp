/*
 * Stateless entry points, of which most put one typed notice into the event queue, with any detail
 * as text in its body. Room data takes another way and goes straight to the NetworkManager. The
 * connection callbacks also send "track" commands over the function bus, before the notice is
 * queued.
 */
#include "room/DDZCallback.h"

#include "framework/FunctionFactory.h"
#include "room/EventManager.h"
#include "room/NetworkManager.h"

namespace {

void track(const char* event) { fn::FunctionFactory::getInstance()->invoke("track", event); }

void notify(EGameMessageType type, std::string body = {}) {
    EventManager::sharedEventManager()->in(GameMessage(type, std::move(body)));
}

} // namespace

void DDZCallback::callRoomConnected(const std::string& host, int port) {
    track("trackCustomEndKVEvent connectRoom");
    notify(GAME_MESSAGE_ROOM_CONNECTED);
}

void DDZCallback::callRoomConnectFailed(const std::string& host, int port) {
    track("trackCustomKVEvent roomConnectFailed");
    // The connectRoom event is ended on failure as on success, so neither outcome leaves it open.
    track("trackCustomEndKVEvent connectRoom");
    notify(GAME_MESSAGE_ROOM_CONNECT_FAILED);
}

// The flag travels as text: "true" when set, an empty body otherwise.
void DDZCallback::callRoomDisconnected(bool flag) { notify(GAME_MESSAGE_ROOM_DISCONNECTED, flag ? "true" : ""); }

void DDZCallback::callRoomDataRecv(const void* data, unsigned int length) {
    NetworkManager::sharedNetworkManager()->recvRoom(data, length);
}

void DDZCallback::callMasterConnected() {
    track("trackCustomEndKVEvent connectMaster");
    notify(GAME_MESSAGE_MASTER_CONNECTED);
}

void DDZCallback::callMasterConnectFailed(const std::string& host, int port) {
    track("trackCustomKVEvent masterConnectFailed");
    // A failed connection ends the login event as well; callMasterConnected leaves that one alone.
    track("trackCustomEndKVEvent login");
    track("trackCustomEndKVEvent connectMaster");
    notify(GAME_MESSAGE_MASTER_CONNECT_FAILED);
}

void DDZCallback::callMasterDisconnected() { notify(GAME_MESSAGE_MASTER_DISCONNECTED); }

void DDZCallback::callRemoveChargeLoading() { notify(GAME_MESSAGE_REMOVE_CHARGE_LOADING); }

void DDZCallback::callAvatarChange(const void* data, int length) {
    // The length is passed on because the data are bytes: a zero among them does not end the
    // string. The copy also makes the notice independent of the caller's buffer.
    notify(GAME_MESSAGE_AVATAR_CHANGE, std::string(static_cast<const char*>(data), length));
}

void DDZCallback::callWeixinLoginSuccess(const std::string& code, const std::string& state) {
    // Only the exact state "login" signs in; an empty or unknown one counts as WEIXIN_AUTH.
    notify(state == "login" ? GAME_MESSAGE_WEIXIN_LOGIN : GAME_MESSAGE_WEIXIN_AUTH, code);
}

void DDZCallback::callWeixinLoginRetrun() { notify(GAME_MESSAGE_WEIXIN_LOGIN_RETURN); }

void DDZCallback::callWeixinShareSuccess(const std::string& share) { notify(GAME_MESSAGE_WEIXIN_SHARE_SUCCESS); }

void DDZCallback::callWeixinPaySuccess(const std::string& payment) { notify(GAME_MESSAGE_WEIXIN_PAY_SUCCESS, payment); }
