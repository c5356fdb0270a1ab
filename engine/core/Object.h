// Shared objects of the engine thread: nodes, actions, components, textures.
//
// An object made with make<T>() is held by the release pool until the end of the frame. Whoever wants to keep it
// longer holds it in a Ref (a node's children, a component list) or watches it through a Weak, which yields null from
// the moment the last Ref is gone. An object that nobody holds any more is deleted at the end of the frame, never
// sooner, so a callback may remove its own node and go on using it.
//
// Objects belong to the engine thread. What other threads touch is kept in a std::shared_ptr instead.
#pragma once

#include <cstddef>
#include <memory>
#include <type_traits>
#include <utility>

namespace engine {

class Object {
public:
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;

    void retain() { ++holds_; }
    // Gives one hold back; the last one leaves the object to the release pool. Whoever holds it again before the end of
    // the frame keeps it alive.
    void release() {
        if (--holds_ == 0) fallFree();
    }

    // How many hold the object: its Refs, and the pool during the frame in which it was made.
    int holdCount() const { return holds_; }

protected:
    Object() = default;
    virtual ~Object();

private:
    friend class ReleasePool;
    template <class T>
    friend class Weak;

    // Shared with every Weak of the object; cleared when the object is deleted.
    struct Life {
        Object* object;
    };
    const std::shared_ptr<Life>& life();
    void fallFree();

    int holds_ = 1;
    bool swept_ = false; // the pool will look at it at the end of the frame
    std::shared_ptr<Life> life_;
};

// Holds the objects of the current frame. The director drains it after drawing; a test that runs no frames does so
// itself.
class ReleasePool {
public:
    // Gives back `object`'s creation hold at the end of the frame.
    static void add(Object* object);
    // Releases what was added, then deletes every object that nobody holds, also those that fall free meanwhile.
    static void drain();

private:
    friend class Object;
    static void sweep(Object* object);
};

// Makes an object that lives at least to the end of the frame.
template <class T, class... Arguments>
T* make(Arguments&&... arguments) {
    T* object = new T(std::forward<Arguments>(arguments)...);
    ReleasePool::add(object);
    return object;
}

// Holds an object.
template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* object)
        : object_(object) {
        if (object_) object_->retain();
    }
    Ref(const Ref& other)
        : Ref(other.object_) {}
    Ref(Ref&& other) noexcept
        : object_(std::exchange(other.object_, nullptr)) {}
    template <class U>
    requires std::is_convertible_v<U*, T*> Ref(const Ref<U>& other)
        : Ref(other.get()) {}
    ~Ref() {
        if (object_) object_->release();
    }
    Ref& operator=(Ref other) noexcept {
        std::swap(object_, other.object_);
        return *this;
    }

    T* get() const { return object_; }
    T* operator->() const { return object_; }
    T& operator*() const { return *object_; }
    operator T*() const { return object_; }

private:
    T* object_ = nullptr;
};

// Watches an object without holding it.
template <class T>
class Weak {
public:
    Weak() = default;
    Weak(std::nullptr_t) {}
    Weak(T* object)
        : life_(object ? static_cast<Object*>(object)->life() : nullptr)
        , object_(object) {}
    template <class U>
    requires std::is_convertible_v<U*, T*> Weak(const Ref<U>& other)
        : Weak(static_cast<T*>(other.get())) {}

    // The object, or null when it is gone.
    T* get() const { return life_ && life_->object && life_->object->holds_ > 0 ? object_ : nullptr; }
    T* operator->() const { return get(); }
    explicit operator bool() const { return get() != nullptr; }

private:
    std::shared_ptr<Object::Life> life_;
    T* object_ = nullptr;
};

// The object as a T, or null when it is none. The tables of a layout hold objects of many kinds.
template <class T, class U>
T* as(U* object) {
    return dynamic_cast<T*>(object);
}
template <class T, class U>
T* as(const Ref<U>& object) {
    return dynamic_cast<T*>(object.get());
}
template <class T, class U>
T* as(const Weak<U>& object) {
    return dynamic_cast<T*>(object.get());
}

} // namespace engine
