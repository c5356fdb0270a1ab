// The sounds of the poker tables, by what they are for. Voices and effects of single plays are the table's own.
#pragma once

#include <string>

class PokerSoundUtil {
public:
    static void playMusic();
    static void playEffect(const std::string& file);
    static void playBeginEffect();
    static void playCardDiscardEffect();
    static void playCardDrawEffect();
    static void playCardInsertEffect();
    static void playBtnClickEffect();
    static void playCardClickEffect();
    static void playCardCoverEffect();
    static void playClockEffect();
    static void playAutoEffect();
    static void playPlayerComeInEffect();
    static void playDealCardEffect();
    // The player says that only one or two cards are left. 1 is a woman.
    static void playDealCardLess(int gender, int cardsLeft);
    static std::string fewCardsLeft(int gender, int cardsLeft); // the file of it
};
