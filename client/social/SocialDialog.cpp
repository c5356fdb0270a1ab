/*
 * Builds a dialog from a layout, attaches itself to the root node and gives the caller a `reader`
 * for the contents; closing removes that root, and the component goes with it.
 */
#include "social/SocialDialog.h"

SocialDialog* SocialDialog::open(engine::Node* parent, const std::string& layout, const char* box, int tag) {
    qel::QELDirector* director = qel::QELDirector::getInstance();
    engine::Node* root = director->addNode(parent, layout);
    if (!root) return nullptr;
    root->setTag(tag);
    auto* dialog = engine::make<SocialDialog>();
    dialog->reader = qel::QELReader::of(root);
    root->addComponent(dialog);
    // Without such a node the dialog still opens, but dialog mode is not switched on.
    if (const engine::Node* area = dialog->reader->find(box))
        director->enableDialogMode(root, area->boundingBox(), true);
    return dialog;
}

void SocialDialog::onClick(const char* button, std::function<void()> action) {
    reader->addClickEventListener(button, [this, action = std::move(action)] {
        const auto wanted = action; // the button goes with the dialog
        close();
        if (wanted) wanted();
    });
}

void SocialDialog::close() {
    if (engine::Node* root = owner()) root->removeFromParent();
}
