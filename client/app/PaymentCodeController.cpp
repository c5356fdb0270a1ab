#include "app/PaymentCodeController.h"

#include "framework/StringUtil.h"

void PaymentCodeController::onEnter() {
    constexpr engine::Size CodeSize{300, 300};
    QELController::onEnter();
    const std::string content = qel::StringUtil::urlEncode(owner()->userText());
    reader->setSpriteURL("code", "/servlet/QRCodeServlet?content=" + content, CodeSize, this);
}
