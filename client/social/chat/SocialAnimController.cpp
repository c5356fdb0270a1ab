#include "social/chat/SocialAnimController.h"

#include "engine/ui/Layout.h"
#include "ui/MainUtil.h"

void SocialAnimController::onEnter() {
    SocialBaseController::onEnter();
    if (auto* list = reader->find<engine::ListView>("listView")) {
        list->setScrollBarEnabled(false);
        list->setDirection(engine::ScrollView::Direction::Horizontal);
        list->setGravity(engine::ListView::Gravity::CenterVertical);
        MainUtil::showPropertyList("sns", list, this);
    }
    qel::QELDirector::getInstance()->enableDialogMode(reader->find("chatBg"), {}, true);
    const auto answer = [this](const std::string& text) {
        onProperty(text);
        return std::string();
    };
    fn::FunctionFactory::getInstance()->addHandler("property_callback", answer, this);
}

void SocialAnimController::onProperty(const std::string& answer) {
    if (std::shared_ptr<ChatMessage> emote = readEmote(answer)) finish(std::move(emote));
}
