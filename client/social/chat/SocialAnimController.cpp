/*
 * Fills a horizontal list with the emotes and spends the chosen one's item through the player's
 * Correspondence. The chat comes from the panel's user data, and the answer decides whether the
 * panel closes or is shown again.
 */
#include "social/chat/SocialAnimController.h"

#include "engine/ui/ListView.h"
#include "framework/StringUtil.h"
#include "social/chat/Correspondence.h"
#include "ui/MainUtil.h"

void SocialAnimController::onEnter() {
    SocialBaseController::onEnter();
    if (auto* list = reader->find<engine::ListView>("listView")) {
        list->setScrollBarEnabled(false);
        list->setDirection(engine::ScrollView::Direction::Horizontal);
        list->setGravity(engine::ListView::Gravity::CenterVertical);
        MainUtil::showPropertyList("sns", list, this, [this](const std::string& code, int item) {
            send(item, qel::StringUtil::stringToInt(code));
        });
    }
    qel::QELDirector::getInstance()->enableDialogMode(reader->find("chatBg"), {}, true);
}

void SocialAnimController::send(int item, int emote) {
    const auto* chat = owner()->userData<std::shared_ptr<ChatSession>>();
    // Without a chat that has an id the panel closes before any item is spent.
    if (!chat || !*chat || (*chat)->id < 1) return leave();
    const auto close = [this, panel = engine::Weak(owner())](bool isTaken) {
        // The answer may come after the panel has gone, so this is checked before anything of the
        // controller is used.
        if (!panel || !panel->isRunning()) return;
        isTaken ? leave() : panel->setVisible(true); // he may choose another one
    };
    Correspondence::ofThePlayer()->spend(
        **chat, item, ChatMessage::make(ChatMessage::Kind::Emote, getExpName(emote), std::to_string(emote)), close);
}
