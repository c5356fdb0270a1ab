/*
 * Carries the room connection over one of two transports and remembers in transport_ which one
 * sends and closes must use. connectRoom() first clears what an earlier connection left, then
 * chooses by the beginning of the address. For the Java socket, callbacks and bytes pass through
 * stream_, which filters them by its state and fills the event queue; WebSocketManager does the
 * same work for the other transport. A table leaves through quitRoom() and waits for the closing
 * notice, or through dropRoom() and waits for nothing.
 */
#include "room/NetworkManager.h"

#include "engine/core/Log.h"
#include "engine/core/Loop.h"
#include "framework/FunctionFactory.h"
#include "framework/Jni.h"
#include "framework/StringUtil.h"
#include "framework/URL.h"
#include "room/DDZCallback.h"
#include "room/EventManager.h"
#include "room/WebSocketManager.h"

namespace {

// Keeps the socket of the "socket" addresses, and tells how it goes on through the functions in PlatformImpl.cpp.
constexpr const char* JavaSide = "com/zundrel/game/ddz/PlatformImpl";

} // namespace

NetworkManager* NetworkManager::sharedNetworkManager() {
    static NetworkManager* const manager = new NetworkManager;
    return manager;
}

void NetworkManager::connectRoom(const std::string& address) {
    fn::FunctionFactory::getInstance()->invoke("track", "trackCustomBeginKVEvent connectRoom");
    engine::log("connectRoom %s", address.c_str());
    forgetRoom();
    if (address.starts_with("socket")) {
        transport_ = Transport::JavaSocket;
        connectJavaSocket(address);
    } else if (address.starts_with("ws")) {
        transport_ = Transport::WebSocket;
        WebSocketManager::sharedWebSocketManager()->connectRoom(address);
    } else {
        engine::log("No way to reach a room at %s", address.c_str());
        DDZCallback::callRoomConnectFailed(address, 0);
    }
}

void NetworkManager::forgetRoom() {
    // The stream stops before the queue is emptied: a chunk arriving in between would otherwise
    // put an old message back.
    stream_.stop();
    WebSocketManager::sharedWebSocketManager()->forgetRoom();
    EventManager::sharedEventManager()->dropRoomEvents();
}

void NetworkManager::connectJavaSocket(const std::string& address) {
    const URL url(address);
    const int port = qel::StringUtil::stringToInt(url.port);
    // The Java side may report the result before its call returns, and a stopped stream would
    // ignore it.
    stream_.expect();
    // A port below 1 fails here without a call to the Java side.
    if (port < 1 || !jni::callVoid(JavaSide, "connectRoom", {url.host, port})) {
        stream_.stop();
        DDZCallback::callRoomConnectFailed(url.host, port);
    } else {
        stream_.start(); // from now on the Java side speaks of this connection only
    }
}

void NetworkManager::sendRoom(const protocol::RMessageWrapper& message) {
    if (transport_ == Transport::JavaSocket) {
        const std::string frame = RoomFrames::frame(message);
        jni::callVoid(JavaSide, "sendRoom", {jni::Bytes(frame.begin(), frame.end())});
    } else if (transport_ == Transport::WebSocket) {
        WebSocketManager::sharedWebSocketManager()->sendRoom(message);
    }
}

void NetworkManager::onRoomConnected() { stream_.open(GameMessage(GAME_MESSAGE_ROOM_CONNECTED)); }

void NetworkManager::onRoomConnectFailed() { stream_.open(GameMessage(GAME_MESSAGE_ROOM_CONNECT_FAILED)); }

void NetworkManager::onRoomDisconnected(bool flag) {
    stream_.end(GameMessage(GAME_MESSAGE_ROOM_DISCONNECTED, flag ? "true" : ""));
}

void NetworkManager::recvRoom(const void* data, unsigned int length) {
    if (stream_.receive(data, length)) return;
    // Chunks come on the Java side's thread, but transport_ belongs to the engine thread, so the
    // closing is posted there.
    engine::post([this] {
        if (stream_.isBroken()) quitRoom(); // unless the next connection has begun meanwhile
    });
}

void NetworkManager::quitRoom() {
    if (transport_ == Transport::JavaSocket) {
        // The table waits for the notice that the room is closed; without a Java side nobody else would give it.
        if (!jni::callVoid(JavaSide, "disconnectRoom", {})) DDZCallback::callRoomDisconnected(false);
    } else if (transport_ == Transport::WebSocket) {
        WebSocketManager::sharedWebSocketManager()->quitRoom();
    }
}

void NetworkManager::dropRoom() {
    // Closing comes first: forgetRoom() destroys the WebSocket, and quitRoom() would then find
    // nothing to close.
    quitRoom();
    forgetRoom();
}
