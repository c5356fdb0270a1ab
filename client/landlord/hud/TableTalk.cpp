/*
 * Turns a game message into something seen at the table, chosen by its content index in show(). A
 * voice message takes a detour: playVoice() stores a changed copy under the address of its sound,
 * and onVoiceBegins() sends that copy through show() once the sound plays. Bubbles and thrown
 * items need the figure of a player, so what comes from someone who has no figure here is not
 * drawn. Seats, figures and the felt are read from the table, which must outlive this object.
 */
#include "landlord/hud/TableTalk.h"

#include "engine/core/Log.h"
#include "engine/scene/Action.h"
#include "framework/QELDirector.h"
#include "framework/StringUtil.h"
#include "landlord/sprites/SelfSprite.h"
#include "landlord/table/BaseGameLayer.h"
#include "landlord/table/LandlordParts.h"
#include "landlord/table/OtherPlayer.h"
#include "landlord/table/OwnPlayer.h"
#include "session/UserManager.h"
#include "tables/SpentItems.h"
#include "tables/TableSpeech.h"
#include "tables/ThrownItems.h"
#include "ui/MainUtil.h"

#include <algorithm>

using engine::Node;
using engine::Vec2;

namespace {

constexpr int VoiceNotice = -1001; // made of a voice message when its sound begins
constexpr int LongestVoice = 60;   // seconds
// Above the cards and the menus, which the layer adds at 100 and 850.
constexpr int BubbleZ = 1000;

} // namespace

// The figure of that player, or null when he does not sit here.
Node* TableTalk::figureOf(std::int64_t player) const {
    if (player == UserManager::getInstance()->user.id) return table_.self().figure();
    // The id 0 stands for nobody, so it finds no figure even if a seat holds 0.
    for (int seat : table_.otherSeats())
        if (player != 0 && table_.m_arrPlayerId[std::size_t(seat)] == player) return table_.other(seat).figure();
    return nullptr;
}

void TableTalk::show(const protocol::RGameMessage& message) {
    const int code = message.contentidx();
    // Comes before the setting is asked: the player's own items are reported as shown even if he
    // has switched messages off.
    if (message.userid() == UserManager::getInstance()->user.id)
        tables::SpentItems::ofTheTable()->onShown({code, message.content()});
    if (!UserManager::getInstance()->getBoolForKey("enable_recvmesg", true)) return;
    // The order of the tests matters. 5 is a phrase, -50 an animation and -500 an item, but the
    // voice code and VoiceNotice must be caught before the ranges they would fall into: -1001
    // would otherwise fly as an item.
    if (code >= 1) return showPhrase(message);
    if (code == TableMessage::Voice) return playVoice(message);
    if (code == VoiceNotice) {
        engine::log("map size==%d", int(m_mapVoiceMessage.size()));
        // The content comes from a message, so the time is kept in bounds: "75" stays for 60
        // seconds and "-3" for 0.
        const int seconds = std::clamp(qel::StringUtil::stringToInt(message.content()), 0, LongestVoice);
        return showBubble(message.userid(), tables::resource("saying"), float(seconds));
    }
    if (code >= -100) return showAnimation(code);

    const Node* sender = figureOf(message.userid());
    if (!sender) return;
    // For an item the sender field holds the id of the player it is thrown at, as text, while for
    // a phrase it holds a name.
    const int to = qel::StringUtil::stringToInt(message.sender());
    const Node* target = figureOf(to);
    // An item whose target does not sit here also counts as one for this player, and goes without
    // a target place.
    const bool isForMe = !target || to == UserManager::getInstance()->user.id;
    tables::showItem(&table_, {code, message.content(), to},
                     {sender->position(), target ? std::optional(target->position()) : std::nullopt, isForMe});
}

// --- What is said

void TableTalk::showPhrase(const protocol::RGameMessage& message) {
    const std::string text = tables::sayPhrase(message.contentidx(), message.gender());
    if (!text.empty()) {
        // Each phrase adds two contents, the text and then the name with a colon, but one name:
        // phrase n has contents 2n and 2n + 1.
        m_vecChatContents.push_back(text);
        m_vecChatContents.push_back(message.sender() + ":");
        m_vecChatNames.push_back(message.sender());
    }
    showBubble(message.userid(), text, tables::SecondsOfPhrase);
}

// The phone fetches the sound first.
void TableTalk::playVoice(const protocol::RGameMessage& message) {
    const std::optional<tables::Voice> voice = tables::startVoice(message.content());
    if (!voice) return;
    // A second message with the same address takes the place of the first. The code and the
    // content are replaced so that show() later goes to the bubble and reads the seconds from the
    // content.
    protocol::RGameMessage& notice = m_mapVoiceMessage[voice->address];
    notice = message;
    notice.set_contentidx(VoiceNotice);
    notice.set_content(std::to_string(voice->seconds));
}

void TableTalk::onVoiceBegins(const std::string& address) {
    // Taking the entry out makes the bubble appear once, even if the same sound is played again.
    // An unknown address gives an empty handle.
    const auto voice = m_mapVoiceMessage.extract(address);
    if (!voice) return;
    engine::log("audioPlayer_callback playing fileUrl==%s", address.c_str());
    show(voice.mapped());
}

// Stands beside the speaker's figure, in place of what he said before.
void TableTalk::showBubble(std::int64_t speaker, const std::string& text, float seconds) {
    const Node* figure = figureOf(speaker);
    if (!figure) return;
    // The name holds the speaker's id, so each speaker has one bubble at a time and the bubbles of
    // others stay.
    const std::string name = "words of " + std::to_string(speaker);
    if (Node* last = table_.childByName(name)) last->removeFromParent();
    // On the right the bubble is moved left by its own width and 50 more, 250 for a width of 200,
    // to keep it on the table.
    const bool isRight = figure->tag() == tag::RightAvatar;
    Node* bubble = tables::speechBubble(isRight ? "msg_tipbg_right.png" : "msg_tipbg.png", text);
    // Below the bottom cards, which don't rise with those who sit at the sides.
    const Vec2 beside(isRight ? -(bubble->contentSize().width + 50) : 30, 146 - tables::riseOfSides());
    bubble->setPosition(figure->position() + (figure->tag() == tag::OwnAvatar ? tables::OwnWords : beside));
    bubble->runAction(engine::sequence({engine::wait(seconds), engine::removeSelf()}));
    bubble->setTag(tag::ChatBubble);
    table_.addChild(bubble, BubbleZ, name);
}

// In the middle of the table. The table is stretched over a wide screen, what plays on it is not.
void TableTalk::showAnimation(int code) {
    const engine::Sprite* felt = table_.m_pTableSprite;
    // The node undoes the sideways stretch it inherits. With scales of 1.5 and 1.2 the stretch is
    // 1.25 and the node gets 0.8, and 1.5 * 0.8 is 1.2 again. The place is multiplied by the
    // stretch because the node's own scale shrinks it: half the width * 1.25 * 0.8 is still the
    // middle.
    const float stretch = felt->scaleX() / felt->scaleY();
    const engine::Size size = felt->contentSize();
    table_.m_pTableMessageNode->setScaleX(1 / stretch);
    tables::showAnimation(table_.m_pTableMessageNode, {size.width * 0.5f * stretch, size.height * 4 / 5 + 50}, code);
}
