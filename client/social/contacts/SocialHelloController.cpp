#include "social/contacts/SocialHelloController.h"

#include "engine/ui/TextInput.h"

void SocialHelloController::showHelloDialog(engine::Node* parent, const std::string& title, Submit onSubmit) {
    qel::QELDirector::getInstance()->openWindow(parent, "layout/socialhello.qel", Greeting{title, std::move(onSubmit)});
}

void SocialHelloController::onEnter() {
    SocialBaseController::onEnter();
    if (const auto* greeting = owner()->userData<Greeting>(); greeting && !greeting->title.empty())
        reader->setLabelString("title", greeting->title);
    reader->addClickEventListener("submit", [this] { submit(); });
    if (auto* edit = reader->find<engine::TextInputWidget>("userNameEdit"))
        edit->setOnEvent([this](auto*, engine::TextInputWidget::Event event) {
            if (event == engine::TextInputWidget::Event::Returned) submit();
        });
}

void SocialHelloController::submit() {
    const auto* edit = reader->find<engine::TextInputWidget>("userNameEdit");
    const auto* greeting = owner()->userData<Greeting>();
    if (greeting && greeting->onSubmit) greeting->onSubmit(edit ? edit->text() : "");
    owner()->removeFromParent();
}
