/*
 * Holds what the panels have in common: the entry, taken from the node's user data on entering,
 * and the ways from there to the hall, the chat and the contact list. The entry is shared with the
 * list, so a change made here shows in its row too. The list is looked up through the parent nodes
 * whenever it is needed.
 */
#include "social/contacts/ContactPanel.h"

#include "social/contacts/SocialFriendListController.h"
#include "ui/Load.h"
#include "ui/MainUtil.h"

namespace {

constexpr int NotFound = 404;

} // namespace

void ContactPanel::onEnter() {
    SocialBaseController::onEnter();
    if (const auto* given = owner()->userData<std::shared_ptr<FriendSession>>()) entry = *given;
}

// The entry must be there, since its id ends the address. A panel calls this after onEnter has
// found one.
void ContactPanel::load(const std::string& path, const qel::QELDirector::Params& values,
                        std::function<void(const rapidjson::Document&)> show) {
    ui::load(owner(), {.url = path + std::to_string(entry->id),
                       .values = values,
                       .onAnswered =
                           [this, show = std::move(show)](const rapidjson::Document& reply) {
                               reader->setNodeVisiable("known", true);
                               show(reply);
                           },
                       .onRefused =
                           [this](int status) {
                               // Of the refusals, 404 alone is passed on as the end of the entry;
                               // any other status says nothing about whether it still exists.
                               if (status == NotFound) onGone();
                           },
                       .owner = this});
}

SocialFriendListController* ContactPanel::list() const {
    // The nearest list above the panel is the one that is meant.
    for (const engine::Node* node = owner(); node; node = node->parent())
        if (auto* contacts = qel::findController<SocialFriendListController>(node)) return contacts;
    return nullptr;
}

void ContactPanel::onGone() const {
    if (auto* contacts = list()) contacts->onGone(entry->key);
}

void ContactPanel::offerChat(const char* button, const char* type) {
    // The key is put together now and kept by the handler: type "u" and id 100201 give "u:100201".
    reader->addClickEventListener(button, [this, key = std::string(type) + ":" + std::to_string(entry->id)] {
        call("showChat", key);
        // The panel stands below the list and goes with it, so this comes last.
        if (auto* contacts = list()) contacts->owner()->removeFromParent();
    });
}

// The change shows at once; when the hall does not take it, the contact list takes it back.
void ContactPanel::offerBlock(const char* name) {
    blockButton_ = reader->find<engine::Button>(name);
    showBlock();
    reader->addClickEventListener(name, [this] {
        // The call is chosen from the state before the change: an entry that is not blocked sends
        // addBlock, and then becomes blocked. The other way round, the hall would be asked for the
        // opposite.
        call(entry->blocked ? "deleteBlock" : "addBlock", entry->key);
        entry->block(!entry->blocked);
        showBlock();
    });
}

void ContactPanel::showBlock() { MainUtil::setBlockBtn(blockButton_.get(), entry->blocked); }
