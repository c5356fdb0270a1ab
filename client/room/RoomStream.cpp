/*
 * Decides by one state which reports of a connection reach the event queue. Usually stop()
 * silences the old connection, expect() lets an opening notice in, open() or start() lets bytes
 * through, and end() passes on the closing. One mutex guards the state and the unread bytes, so a
 * chunk is handled wholly before or wholly after a stop().
 */
#include "room/RoomStream.h"

#include "engine/core/Log.h"
#include "room/EventManager.h"

void RoomStream::stop() {
    const std::lock_guard lock(mutex_);
    state_ = State::Stopped;
    frames_.clear();
}

void RoomStream::expect() {
    const std::lock_guard lock(mutex_);
    state_ = State::Expected;
}

void RoomStream::start() {
    const std::lock_guard lock(mutex_);
    // After open(), chunks may already have come and broken the stream before start() is reached;
    // that must not be undone.
    if (state_ != State::Broken) state_ = State::Running;
}

void RoomStream::open(GameMessage notice) {
    const std::lock_guard lock(mutex_);
    if (state_ == State::Stopped) return;
    state_ = State::Running;
    EventManager::sharedEventManager()->in(std::move(notice));
}

void RoomStream::end(GameMessage notice) {
    const std::lock_guard lock(mutex_);
    // While a connection is still expected, an end can only be the earlier one's, so it stays
    // unheard.
    if (state_ == State::Running || state_ == State::Broken) EventManager::sharedEventManager()->in(std::move(notice));
}

bool RoomStream::isBroken() const {
    const std::lock_guard lock(mutex_);
    return state_ == State::Broken;
}

bool RoomStream::receive(const void* data, std::size_t length) {
    const std::lock_guard lock(mutex_);
    if (state_ != State::Running) return true;
    frames_.add(data, length);
    const char* fault = queueMessages();
    if (!fault) return true;
    engine::log("The room server's stream is broken: %s", fault);
    state_ = State::Broken;
    frames_.clear();
    return false;
}

// Hands over every message that is complete. Tells what is wrong with the stream, if anything is.
const char* RoomStream::queueMessages() {
    while (const auto body = frames_.next()) {
        auto message = RoomFrames::read(*body);
        // An unreadable body is skipped without breaking the stream: its size still tells where
        // the next message begins.
        if (!message) {
            engine::log("Room message phrase fail");
        } else if (!EventManager::sharedEventManager()->in(std::move(message))) {
            return "too many messages wait";
        }
    }
    return frames_.fault();
}
