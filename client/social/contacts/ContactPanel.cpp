#include "social/contacts/ContactPanel.h"

#include "social/contacts/SocialFriendListController.h"
#include "ui/MainUtil.h"

void ContactPanel::onEnter() {
    SocialBaseController::onEnter();
    if (const auto* given = owner()->userData<std::shared_ptr<FriendSession>>()) entry = *given;
}

void ContactPanel::load(const std::string& path, const qel::QELDirector::Params& values,
                        std::function<void(const rapidjson::Document&)> show) {
    const auto answer = [=, this](int status, rapidjson::Document& reply) {
        if (!askAgain_.isAnswer(status, owner(), [=, this] { load(path, values, show); })) return;
        reader->setNodeVisiable("known", true);
        show(reply);
    };
    qel::QELDirector::getInstance()->httpGetJson(path + std::to_string(entry->id), values, answer, this);
}

SocialFriendListController* ContactPanel::list() const {
    for (const engine::Node* node = owner(); node; node = node->parent())
        if (auto* contacts = qel::findController<SocialFriendListController>(node)) return contacts;
    return nullptr;
}

void ContactPanel::offerChat(const char* button, const char* type) {
    reader->addClickEventListener(button, [this, key = std::string(type) + ":" + std::to_string(entry->id)] {
        call("showChat", key);
        if (auto* contacts = list()) contacts->owner()->removeFromParent();
    });
}

// The change shows at once; when the hall does not take it, the contact list takes it back.
void ContactPanel::offerBlock(const char* name) {
    blockButton_ = reader->find<engine::Button>(name);
    showBlock();
    reader->addClickEventListener(name, [this] {
        call(entry->blocked ? "deleteBlock" : "addBlock", entry->key);
        entry->block(!entry->blocked);
        showBlock();
    });
}

void ContactPanel::showBlock() { MainUtil::setBlockBtn(blockButton_.get(), entry->blocked); }
