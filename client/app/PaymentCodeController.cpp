#include "app/PaymentCodeController.h"

#include "framework/StringUtil.h"

void PaymentCodeController::onEnter() {
    constexpr engine::Size CodeSize{300, 300};
    constexpr float PatientSeconds = 10;
    QELController::onEnter();
    const std::string content = qel::StringUtil::urlEncode(owner()->userText());
    reader->setSpriteURL("code", "/servlet/QRCodeServlet?content=" + content, CodeSize, this);
    // Nobody tells of a picture that does not come. One that comes later still covers the words.
    const auto giveUp = [this](float) {
        reader->setNodeVisiable("spinner", false);
        reader->setNodeVisiable("failure", true);
    };
    owner()->scheduleOnce("give up", giveUp, PatientSeconds);
}
