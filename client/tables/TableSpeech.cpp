/*
 * Turns what a player has said into sound and into something to show. A phrase is played from a
 * numbered file and its words are given back; a voice message is taken apart, handed to the phone
 * and described to the caller. The bubble is built separately from any text, and the caller adds
 * and removes it.
 */
#include "tables/TableSpeech.h"

#include "engine/draw/Label.h"
#include "framework/QELDirector.h"
#include "framework/StringUtil.h"
#include "framework/layout/QELReader.h"
#include "session/UserManager.h"
#include "ui/MainUtil.h"

#include <algorithm>
#include <cstdint>

namespace tables {

namespace {

constexpr int Female = 1;
constexpr int LongestVoice = 60; // seconds
constexpr float TwoLines = 76;   // what a bubble holds above its tail
constexpr float LongestLine = 340;
constexpr float NarrowestBubble = 250;

} // namespace

std::string sayPhrase(int number, int gender) {
    // Phrases count from 1, so the first is 2000.mp3 for a woman and 1000.mp3 for anybody else.
    const std::int64_t first = gender == Female ? 1999 : 999;
    qel::QELDirector::getInstance()->playEffect("sound/" + std::to_string(first + number) + ".mp3");
    const std::vector<std::string>& phrases = UserManager::getInstance()->chatPhrases;
    // The test for 1 comes before the casts, as 0 or less would become a huge index.
    return number >= 1 && std::size_t(number) <= phrases.size() ? phrases[std::size_t(number) - 1] : "";
}

std::optional<Voice> startVoice(const std::string& text) {
    // The text is the length and then the file, parted by a space. With fewer than two words
    // nothing is played.
    const std::vector<std::string> words = fn::Function::splitString(text, " ");
    if (words.size() < 2) return {};
    const std::string address = MainUtil::getDownloadAudioUrl("game", words[1], 6);
    fn::FunctionFactory::getInstance()->invoke("platform", "audioPlayer start " + address);
    // The length comes from the sender, so it is held within 0 and 60: "90" becomes 60.
    return Voice{address, std::clamp(qel::StringUtil::stringToInt(words[0]), 0, LongestVoice)};
}

engine::Node* speechBubble(const std::string& frame, const std::string& text) {
    auto* words = engine::Label::create(text, qel::QELReader::getFontName(), 30, {}, engine::HorizontalAlign::Center);
    // Has to be set before the width is read below, since it breaks the lines.
    words->setMaxLineWidth(LongestLine);
    words->setColor({86, 25, 0});
    auto* bubble = engine::NineSliceSprite::create(engine::spriteFrames().find(frame));
    bubble->setAnchorPoint({0, 0.5f});
    const float height = bubble->contentSize().height;
    // Words 100 wide would need 140 and get the least, 250; a full line of 340 gets 380.
    const float width = std::max(NarrowestBubble, words->contentSize().width + 40);
    bubble->setPreferredSize({width, height});
    words->setPosition(width / 2, height - TwoLines / 2 - 10);
    bubble->addChild(words);
    return bubble;
}

} // namespace tables
