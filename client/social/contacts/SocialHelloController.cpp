#include "social/contacts/SocialHelloController.h"

#include "session/services/GameServices.h"
#include "session/services/ServiceCall.h"

void SocialHelloController::showHelloDialog(engine::Node* parent, const std::string& title, Submit onSubmit,
                                            const std::string& playerId) {
    qel::QELDirector::getInstance()->openWindow(parent, "layout/socialhello.qel",
                                                Greeting{title, std::move(onSubmit), playerId});
}

void SocialHelloController::onEnter() {
    SocialBaseController::onEnter();
    if (const auto* greeting = owner()->userData<Greeting>(); greeting && !greeting->title.empty())
        reader->setLabelString("title", greeting->title);
    reader->addClickEventListener("submit", [this] { submit(); });
    edit_ = reader->find<engine::TextInputWidget>("userNameEdit");
    if (!edit_) return;
    if (const std::string refused = service::takeDraft(GreetingDraft); !refused.empty())
        service::keepDraft({draft(), refused});
    edit_->setText(service::takeDraft(draft()));
    edit_->setOnEvent([this](auto*, engine::TextInputWidget::Event event) {
        if (event == engine::TextInputWidget::Event::Returned) submit();
    });
}

void SocialHelloController::onExit() {
    if (edit_ && !edit_->text().empty()) service::keepDraft({draft(), edit_->text()});
    SocialBaseController::onExit();
}

std::string SocialHelloController::draft() const {
    const auto* greeting = owner()->userData<Greeting>();
    return std::string(GreetingDraft) + '_' + (greeting ? greeting->playerId : "");
}

void SocialHelloController::submit() {
    const std::string written = edit_ ? edit_->text() : "";
    if (edit_) edit_->setText("");
    const auto* greeting = owner()->userData<Greeting>();
    if (greeting && greeting->onSubmit) greeting->onSubmit(written);
    owner()->removeFromParent();
}
