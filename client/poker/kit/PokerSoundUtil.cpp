/*
 * Gives each event at the poker table its sound file and hands it to the director for playing. The
 * music starts directly, while the effects all pass through playEffect. Nothing is stored here.
 */
#include "poker/kit/PokerSoundUtil.h"

#include "framework/QELDirector.h"

void PokerSoundUtil::playMusic() { qel::QELDirector::getInstance()->playMusic("sound/poker_audio_bg.mp3"); }

void PokerSoundUtil::playEffect(const std::string& file) { qel::QELDirector::getInstance()->playEffect(file); }

void PokerSoundUtil::playBeginEffect() { playEffect("sound/poker_audio_begin.mp3"); }
void PokerSoundUtil::playCardDiscardEffect() { playEffect("sound/Special_give.mp3"); }
void PokerSoundUtil::playCardDrawEffect() { playEffect("sound/poker_audio_dc.mp3"); }
void PokerSoundUtil::playCardInsertEffect() { playEffect("sound/poker_audio_button_return.mp3"); }
void PokerSoundUtil::playBtnClickEffect() { playEffect("sound/poker_audio_button_click.mp3"); }
void PokerSoundUtil::playCardClickEffect() { playEffect("sound/poker_card_click.mp3"); }
void PokerSoundUtil::playCardCoverEffect() { playEffect("sound/poker_audio_ready.mp3"); }
void PokerSoundUtil::playClockEffect() { playEffect("sound/poker_audio_clock.mp3"); }
void PokerSoundUtil::playAutoEffect() { playEffect("sound/poker_audio_tg1.mp3"); }
void PokerSoundUtil::playPlayerComeInEffect() { playEffect("sound/SpecOk.mp3"); }
void PokerSoundUtil::playDealCardEffect() { playEffect("sound/Special_Dispatch.mp3"); }

// Choosing the file is separate from playing it, so the name can also be had without a sound.
void PokerSoundUtil::playDealCardLess(int gender, int cardsLeft) { playEffect(fewCardsLeft(gender, cardsLeft)); }

// Only 1 and 2 have a numbered file: gender 1 with 2 cards gives sound/Woman_baojing2.mp3, gender
// 0 with 5 gives sound/Man_baojing.mp3. Any gender other than 1 gets the man's voice.
std::string PokerSoundUtil::fewCardsLeft(int gender, int cardsLeft) {
    const std::string count = cardsLeft == 1 || cardsLeft == 2 ? std::to_string(cardsLeft) : "";
    return std::string(gender == 1 ? "sound/Woman_" : "sound/Man_") + "baojing" + count + ".mp3";
}
