// The last child of a layout's root. It draws nothing: it holds the reader as long as the tree stands, and runs the
// layout's "onEnter" and "onExit" handlers. When the layout comes on screen it brings the nodes to where the animations
// that were started begin, so that they are not drawn elsewhere first. Whoever empties a layout's root leaves this node
// in place.
#pragma once

#include "engine/scene/Node.h"
#include "framework/layout/QELReader.h"

namespace qel {

class CleanUpNode : public engine::Node {
public:
    static CleanUpNode* create(QELReader* reader) { return engine::make<CleanUpNode>(reader); }
    explicit CleanUpNode(QELReader* reader);

    QELReader* reader() const { return reader_; }

    void onEnter() override;
    void onExit() override;

private:
    void runHandlers(std::string_view eventName);
    engine::Ref<QELReader> reader_;
};

} // namespace qel
