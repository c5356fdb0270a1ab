#include "social/chat/SocialAnimController.h"

#include "engine/ui/Layout.h"
#include "social/chat/ChatSession.h"
#include "ui/MainUtil.h"

void SocialAnimController::onEnter() {
    SocialBaseController::onEnter();
    if (auto* list = reader->find<engine::ListView>("listView")) {
        list->setScrollBarEnabled(false);
        list->setDirection(engine::ScrollView::Direction::Horizontal);
        list->setGravity(engine::ListView::Gravity::CenterVertical);
        const auto* chat = owner()->userData<std::shared_ptr<ChatSession>>();
        MainUtil::showPropertyList("sns", list, this, chat && *chat ? (*chat)->key : "");
    }
    qel::QELDirector::getInstance()->enableDialogMode(reader->find("chatBg"), {}, true);
    const auto answer = [this](const std::string& text) {
        onProperty(text);
        return std::string();
    };
    fn::FunctionFactory::getInstance()->addHandler("property_callback", answer, this);
}

void SocialAnimController::onProperty(const std::string& answer) {
    if (answer.starts_with("consumeFault")) owner()->setVisible(true); // the player may choose another one
    if (std::shared_ptr<ChatMessage> emote = readEmote(answer)) finish(std::move(emote));
}
