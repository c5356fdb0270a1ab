/*
 * Gives out owner numbers and drops what is registered under them. A controller brings its own
 * number; a node gets an OwnerMark when first converted, and later conversions find that mark by
 * name and copy the same number.
 */
#include "framework/Owner.h"

#include "engine/scene/Component.h"
#include "engine/scene/Node.h"
#include "framework/FunctionFactory.h"
#include "framework/QELController.h"
#include "framework/QELDirector.h"

namespace qel {

namespace {

// Marks a node as an owner, and leaves with it.
class OwnerMark : public engine::Component {
public:
    static constexpr const char* Name = "owner";

    OwnerMark() { setName(Name); }
    // Also covers a node that is destroyed without having left a scene; after onExit it simply
    // drops again under the same number.
    ~OwnerMark() override { self.leave(); }
    void onExit() override { self.leave(); }

    const Owner self = Owner::makeNew();
};

} // namespace

Owner Owner::makeNew() {
    static std::uint64_t last = 0;
    Owner owner;
    // Counting starts at 1, since 0 means nobody.
    owner.id_ = ++last;
    return owner;
}

Owner::Owner(const QELController* controller) {
    if (controller) *this = controller->self_;
}

Owner::Owner(engine::Node* node) {
    if (!node) return;
    auto* mark = engine::as<OwnerMark>(node->component(OwnerMark::Name));
    if (!mark) node->addComponent(mark = engine::make<OwnerMark>());
    *this = mark->self;
}

void Owner::leave() const {
    if (!*this) return;
    QELDirector::getInstance()->drop(*this);
    fn::FunctionFactory::getInstance()->removeFunctions(*this);
}

} // namespace qel
