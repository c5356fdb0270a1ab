/*
 * Has the hall draw a text as a code, and loads the picture into the screen's sprite. The words
 * beside it and the caller's callback wait for the file.
 */
#include "ui/QrPicture.h"

#include "framework/ConfigFunction.h"
#include "framework/StringUtil.h"

// Encoded, so that a content with "&" or "=" of its own stays one parameter.
std::string ui::qrPicturePath(const std::string& content) {
    return "/servlet/QRCodeServlet?content=" + qel::StringUtil::urlEncode(content);
}

void ui::showQrPicture(qel::QELController* screen, const std::string& content,
                       std::function<void(const std::string& file)> onShown) {
    constexpr engine::Size Size{210, 210};
    screen->reader->setNodeVisiable("lbQrcode", false);
    // Only the exact value "false" turns the codes off. The words are hidden by then, and neither
    // the sprite nor `onShown` is touched.
    if (fn::config("USER_QRCODE") == "false") return;
    auto* code = screen->reader->find<engine::Sprite>("code");
    if (!code) return;
    code->setVisible(false);
    const auto show = [screen, onShown = std::move(onShown)](const std::string& file) {
        screen->reader->setNodeVisiable("lbQrcode", true);
        if (onShown) onShown(file);
    };
    qel::QELDirector::getInstance()->downloadSprite(qrPicturePath(content), code, Size, show, screen);
}
