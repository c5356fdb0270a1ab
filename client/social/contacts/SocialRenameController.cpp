#include "social/contacts/SocialRenameController.h"

#include "engine/ui/TextInput.h"
#include "session/services/ServiceCall.h"
#include "ui/MessageController.h"
#include "wire/group2.h"

void SocialRenameController::onEnter() {
    SocialBaseController::onEnter();
    const auto* given = owner()->userData<std::shared_ptr<Contact>>();
    auto* edit = reader->find<engine::TextInputWidget>("userNameEdit");
    if (!given || !*given || !edit) return;
    group = *given;
    edit->setText(group->name);
    reader->addClickEventListener("submit", [this, edit] {
        if (edit->text().empty())
            MessageController::tipRes("main", "nickname_null");
        else
            postRename(edit->text());
    });
}

void SocialRenameController::enableSubmit(bool enabled) {
    if (auto* button = reader->find<engine::Widget>("submit")) button->setEnabled(enabled);
}

void SocialRenameController::postRename(const std::string& name) {
    enableSubmit(false);
    const auto close = [this, name](const service::Reply&) {
        owner()->removeFromParent();
        MessageController::tipRes("main", "msg30");
        fn::FunctionFactory::getInstance()->invoke("rename_callback", name);
    };
    service::ask({.path = "/rest/group2/Group/{id}/name",
                  .id = std::to_string(group->id),
                  .texts = {{group2::Name, name}},
                  .keys = service::Groups,
                  .onSuccess = close,
                  .onRefused =
                      [this](const service::Reply& reply) {
                          enableSubmit(true);
                          reply.runMessage();
                          fn::FunctionFactory::getInstance()->invoke("refreshList_callback", "contacts");
                      },
                  .onFailed = [this] { enableSubmit(true); },
                  .owner = this});
}
