// Leads to the game's account in the messenger: its name goes to the clipboard, and a little later the messenger opens.
#include "framework/QELController.h"
#include "ui/MessageController.h"
#include "ui/Texts.h"

class WechatServiceController : public qel::QELController {
public:
    void onEnter() override;

    QEL_COMPONENT(WechatServiceController)

private:
    void visit();
};

void WechatServiceController::onEnter() {
    QELController::onEnter();
    reader->addClickEventListener("visit", [this] { visit(); });
}

void WechatServiceController::visit() {
    constexpr float TimeToRead = 5;
    constexpr const char* Account = "jumpToBiz lakeside_cards";
    fn::FunctionFactory* bus = fn::FunctionFactory::getInstance();
    bus->invoke("platform", "pasteBoard " + ui::text("wechat_service_name"));
    MessageController::tip(owner(), ui::text("wechat_service_name_copy"));
    owner()->runAction(engine::sequence(
        {engine::wait(TimeToRead), engine::call([bus] { bus->invoke("weixin", std::string(Account)); })}));
}
