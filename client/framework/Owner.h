// Whose a request, a download, a bus handler or a timer is: a controller's, a node's, or nobody's.
//
// What has an owner is dropped when the owner leaves the screen, so that no reply and no call reaches a screen that is
// gone. Only what it owns itself is dropped: the next screen may have registered under the same names already. What
// nobody owns stays until it is done, replaced or removed. A controller that belongs to several nodes leaves with the
// last of them.
//
//     QELDirector::getInstance()->httpGetJson("/rest/game2/activities", params, reply, this);
//     fn::FunctionFactory::getInstance()->addHandler("buy_callback", handler, this);
//
// An owner is made from `this` wherever one is asked for. It is a number that is never given twice, so it can be kept
// and compared when the controller or node is long gone. Owners are made on the engine thread.
#pragma once

#include <compare>
#include <cstddef>
#include <cstdint>

namespace engine {
class Node;
}

namespace qel {

class QELController;

class Owner {
public:
    Owner() = default;
    Owner(std::nullptr_t) {}
    Owner(const QELController* controller);
    Owner(engine::Node* node);

    explicit operator bool() const { return id_ != 0; }
    std::uint64_t id() const { return id_; }
    auto operator<=>(const Owner&) const = default;

    // One that nothing else is. Whoever makes it calls leave() when it is over.
    static Owner makeNew();
    // Drops everything that belongs to the owner. Controllers and nodes do so themselves when they leave.
    void leave() const;

private:
    std::uint64_t id_ = 0;
};

} // namespace qel
