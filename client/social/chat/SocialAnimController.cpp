#include "social/chat/SocialAnimController.h"

#include "engine/ui/Layout.h"
#include "framework/StringUtil.h"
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

// "consumeSuccess <number of the emote>"
void SocialAnimController::onProperty(const std::string& answer) {
    const std::vector<std::string> words = fn::Function::splitString(answer, " ");
    if (words.size() < 2 || words[0] != "consumeSuccess") return;
    const int emote = qel::StringUtil::stringToInt(words[1]);
    auto message = std::make_shared<ChatMessage>();
    message->contentType = "exp";
    message->content = getExpName(emote);
    message->attachment = std::to_string(emote);
    finish(std::move(message));
}
