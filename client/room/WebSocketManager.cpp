/*
 * Runs the room connection over a WebSocket and turns its callbacks into events for the table.
 * connectRoom() makes a new socket and a fresh stream; received data goes through recvRoom() into
 * stream_, which queues complete messages. quitRoom() asks for closing but keeps the socket, so
 * that onClose can still report it, while forgetRoom() destroys it.
 */
#include "room/WebSocketManager.h"

#include "engine/core/Log.h"
#include "framework/FunctionFactory.h"
#include "room/DDZCallback.h"
#include "room/EventManager.h"
#include "session/UserManager.h"

WebSocketManager* WebSocketManager::sharedWebSocketManager() {
    static WebSocketManager* const manager = new WebSocketManager;
    return manager;
}

void WebSocketManager::connectRoom(const std::string& address) {
    fn::FunctionFactory::getInstance()->invoke("track", "trackCustomBeginKVEvent connectRoom");
    // stop() throws away a half-read message of the last connection; start() then lets the new
    // one's bytes in.
    stream_.stop();
    stream_.start();
    socket_ = std::make_unique<engine::WebSocket>();

    const auto notify = [](EGameMessageType type) { EventManager::sharedEventManager()->in(GameMessage(type)); };
    engine::WebSocket::Listener listener;
    listener.onOpen = [notify](engine::WebSocket*) { notify(GAME_MESSAGE_ROOM_CONNECTED); };
    listener.onMessage = [this](engine::WebSocket*, const std::string& data, bool) {
        recvRoom(data.data(), data.size());
    };
    listener.onClose = [notify](engine::WebSocket*) { notify(GAME_MESSAGE_ROOM_CONNECT_FAILED); };

    const std::string& session = UserManager::getInstance()->getUser()->sessionId;
    if (!socket_->open(address + ";jsessionid=" + session, listener)) {
        engine::log("init websocket error %s", address.c_str());
        DDZCallback::callRoomConnectFailed(address, 0);
    }
}

void WebSocketManager::sendRoom(const protocol::RMessageWrapper& message) {
    if (socket_) socket_->sendBinary(RoomFrames::frame(message));
}

void WebSocketManager::recvRoom(const void* data, unsigned int length) {
    // receive() returns false just once for a broken stream, so later chunks don't ask for closing
    // again.
    if (!stream_.receive(data, length)) quitRoom();
}

void WebSocketManager::quitRoom() {
    if (socket_) socket_->close();
}

void WebSocketManager::forgetRoom() { socket_.reset(); }
