#include "social/contacts/SocialHelloController.h"

#include "engine/ui/TextInput.h"
#include "session/Greeting.h"

void SocialHelloController::onEnter() {
    SocialBaseController::onEnter();
    if (const auto* greeting = owner()->userData<Greeting>(); greeting && !greeting->title.empty())
        reader->setLabelString("title", greeting->title);
    reader->addClickEventListener("submit", [this] { submit(); });
}

void SocialHelloController::submit() {
    const auto* edit = reader->find<engine::TextInputWidget>("userNameEdit");
    const auto* greeting = owner()->userData<Greeting>();
    if (greeting && greeting->onSubmit) greeting->onSubmit(edit ? edit->text() : "");
    owner()->removeFromParent();
}
