/*
 * A first-in, first-out queue behind one mutex. Only messages of the server are subject to the
 * limit; notices get in even when it is reached, so a flood cannot hide that the connection has
 * closed.
 */
#include "room/EventManager.h"

namespace {

bool isAboutRoom(const std::unique_ptr<GameEvent>& event) {
    const GameMessage* notice = event->getGameMessage();
    // What is no notice is a message of the server, and so belongs to the room.
    if (!notice) return true;
    const EGameMessageType type = notice->getMessageType();
    // Relies on the three room notices having neighbouring values, 3 to 5.
    return type >= GAME_MESSAGE_ROOM_CONNECTED && type <= GAME_MESSAGE_ROOM_CONNECT_FAILED;
}

} // namespace

EventManager* EventManager::sharedEventManager() {
    static EventManager* const manager = new EventManager;
    return manager;
}

void EventManager::in(std::unique_ptr<GameEvent> event) {
    const std::lock_guard lock(mutex_);
    events_.push_back(std::move(event));
}

bool EventManager::in(std::unique_ptr<protocol::RMessageWrapper> message) {
    const std::lock_guard lock(mutex_);
    if (events_.size() >= MostMessages) return false;
    events_.push_back(std::make_unique<GameEvent>(std::move(message)));
    return true;
}

std::unique_ptr<GameEvent> EventManager::out() {
    const std::lock_guard lock(mutex_);
    if (events_.empty()) return nullptr;
    std::unique_ptr<GameEvent> event = std::move(events_.front());
    events_.pop_front();
    return event;
}

void EventManager::dropRoomEvents() {
    const std::lock_guard lock(mutex_);
    std::erase_if(events_, isAboutRoom);
}
