#include "social/contacts/SocialHelloController.h"

#include "session/services/GameServices.h"
#include "session/services/ServiceCall.h"

void SocialHelloController::showHelloDialog(engine::Node* parent, const std::string& title, Submit onSubmit) {
    qel::QELDirector::getInstance()->openWindow(parent, "layout/socialhello.qel", Greeting{title, std::move(onSubmit)});
}

void SocialHelloController::onEnter() {
    SocialBaseController::onEnter();
    if (const auto* greeting = owner()->userData<Greeting>(); greeting && !greeting->title.empty())
        reader->setLabelString("title", greeting->title);
    reader->addClickEventListener("submit", [this] { submit(); });
    edit_ = reader->find<engine::TextInputWidget>("userNameEdit");
    if (!edit_) return;
    edit_->setText(service::takeDraft(GreetingDraft));
    edit_->setOnEvent([this](auto*, engine::TextInputWidget::Event event) {
        if (event == engine::TextInputWidget::Event::Returned) submit();
    });
}

void SocialHelloController::onExit() {
    if (edit_ && !edit_->text().empty()) service::keepDraft({GreetingDraft, edit_->text()});
    SocialBaseController::onExit();
}

void SocialHelloController::submit() {
    const std::string written = edit_ ? edit_->text() : "";
    if (edit_) edit_->setText("");
    const auto* greeting = owner()->userData<Greeting>();
    if (greeting && greeting->onSubmit) greeting->onSubmit(written);
    owner()->removeFromParent();
}
