// What a node can carry beside its children: an object that learns when the node enters, leaves and passes a frame.
// One component may belong to several nodes; it then hears of each of them, and owner() is the node it hears of, or
// the last one it was added to.
#pragma once

#include "engine/core/Object.h"

#include <string>

namespace engine {

class Node;

class Component : public Object {
public:
    const std::string& name() const { return name_; }
    void setName(std::string name) { name_ = std::move(name); }
    Node* owner() const { return owner_; }
    void setOwner(Node* owner) { owner_ = owner; }
    bool isEnabled() const { return enabled_; }
    void setEnabled(bool enabled) { enabled_ = enabled; }

    virtual void onEnter() {}
    virtual void onExit() {}
    // Every frame while the owner is on screen and the component is enabled.
    virtual void update(float seconds) {}

private:
    std::string name_;
    Node* owner_ = nullptr;
    bool enabled_ = true;
};

} // namespace engine
