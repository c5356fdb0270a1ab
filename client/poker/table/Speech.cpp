/*
 * Turns a chat message into what is seen and heard at the table, choosing the form by the
 * message's number. Phrases become a bubble at once, while a voice message is kept under its
 * sound's address until onVoiceStarts reports that it plays. Animations and thrown items are
 * handed on to the shared table code. Both kinds of bubble end in showBubble, which keeps one
 * bubble for each speaker.
 */
#include "poker/table/Speech.h"

#include "engine/scene/Action.h"
#include "poker/kit/PokerPlayerManager.h"
#include "session/UserManager.h"
#include "tables/SpentItems.h"
#include "tables/TableSpeech.h"
#include "tables/ThrownItems.h"

using engine::Node;
using engine::Vec2;

namespace poker {

namespace {

constexpr int SpeechZ = 100000;

PokerPlayerManager* players() { return PokerPlayerManager::getInstance(); }

} // namespace

// The own message is reported as shown before the setting is read, so this happens even when the
// player has switched messages off.
void Speech::show(const PokerChatMessage& message) {
    if (message.senderId == UserManager::getInstance()->user.id)
        tables::SpentItems::ofTheTable()->onShown({message.value, message.text});
    if (!UserManager::getInstance()->getBoolForKey("enable_recvmesg", true)) return;
    const PokerPlayer* sender = players()->getPlayerById(message.senderId);
    if (!sender || !sender->view) return;
    if (message.value >= 1)
        return showBubble(*sender, tables::sayPhrase(message.value, sender->gender), tables::SecondsOfPhrase);
    // Voice is tested before the ranges below, so its number cannot be taken for an animation. If
    // no voice is started, nothing is stored and no bubble follows.
    if (message.value == TableMessage::Voice) {
        if (const auto voice = tables::startVoice(message.text))
            pendingVoiceMessages[voice->address] = {sender->id, float(voice->seconds)};
        return;
    }
    if (message.value == 0) return;
    // Numbers from -1 to -100 are animations on the stage; -101 and below are items thrown at
    // somebody.
    if (message.value >= -100) {
        if (Node* stage = table_.reader->find("nodeExp")) {
            stage->setZOrder(SpeechZ);
            tables::showAnimation(stage, {}, message.value);
        }
        return;
    }
    const PokerPlayer* target = players()->getPlayerById(message.targetId);
    const auto place = [](const PokerPlayer* player) { return player->view->position(); };
    // An unknown target leaves the place empty and is treated like a throw at the own player.
    tables::showItem(table_.owner(), {message.value, message.text, message.targetId},
                     {place(sender), target && target->view ? std::optional(place(target)) : std::nullopt,
                      !target || target->seat == SEAT_ME});
}

void Speech::onVoiceStarts(const std::string& argument) {
    const std::vector<std::string> words = fn::Function::splitString(argument, " ");
    if (words.size() < 2 || words[0] != "playing") return;
    // Taking the entry out means that a second start of the same sound shows no bubble. The
    // speaker was stored by id, as he may have gone in the meantime.
    const auto waiting = pendingVoiceMessages.extract(words[1]);
    if (!waiting) return;
    if (const PokerPlayer* speaker = players()->getPlayerById(waiting.mapped().speaker))
        showBubble(*speaker, qel::QELDirector::getInstance()->getResource("poker", "saying"), waiting.mapped().seconds);
}

// Beside the speaker's figure, in place of what he said before.
void Speech::showBubble(const PokerPlayer& speaker, const std::string& text, float seconds) {
    if (!speaker.view) return;
    Node* scene = table_.owner();
    // The id in the name lets a new bubble find and replace the speaker's last one, and leaves
    // those of the others alone.
    const std::string name = "words of " + std::to_string(speaker.id);
    if (Node* last = scene->childByName(name)) last->removeFromParent();
    const bool isFromRight = speaker.seat == SEAT_RIGHT || speaker.seat == SEAT_TOP;
    Node* bubble = tables::speechBubble(isFromRight ? "msg_tipbg_right.png" : "msg_tipbg.png", text);
    // Where four sit, the top player's figure stands over the place at the right player's head.
    const bool isBelowTop = speaker.seat == SEAT_RIGHT && players()->getPlayerBySeat(SEAT_TOP);
    // Beside the others it covers their coins, as half a number would be worse than none, or stands above them.
    const float height = isBelowTop ? 0 : speaker.seat == SEAT_TOP ? 60 : 108;
    // On the right the bubble is moved back by its own width. A width of 200 gives -230 for the
    // right player, or -260 at height 0 when somebody sits at the top.
    const Vec2 beside(isFromRight ? -(bubble->contentSize().width + (isBelowTop ? 60 : 30)) : 30, height);
    bubble->setPosition(speaker.view->position() + (speaker.seat == SEAT_ME ? tables::OwnWords : beside));
    bubble->runAction(engine::sequence({engine::wait(seconds), engine::removeSelf()}));
    scene->addChild(bubble, SpeechZ, name);
}

} // namespace poker
