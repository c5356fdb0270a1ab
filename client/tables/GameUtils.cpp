/*
 * Serves the card tables with random numbers, short texts, screenshots and the rules dialog. The
 * integer and float draws advance one shared state, so a seed fixes their whole sequence only as
 * long as the order of calls stays the same. The other random helper uses the engine's generator
 * and leaves that state alone. The rules dialog is found again by its node name, which lets one
 * call both open and close it.
 */
#include "tables/GameUtils.h"

#include "engine/device/Device.h"
#include "engine/draw/Canvas.h"
#include "engine/store/Files.h"
#include "framework/QELController.h"
#include "framework/QELVisibleRect.h"
#include "framework/StringUtil.h"
#include "session/GameTypes.h"
#include "ui/MainUtil.h"

#include <algorithm>
#include <array>
#include <ctime>

std::uint32_t GameUtils::m_iSeed = 0;

std::vector<std::string> GameUtils::split(const std::string& text, const std::string& separator) {
    std::vector<std::string> pieces;
    std::size_t begin = 0;
    // The separator must not be empty: it would be found at `begin` again and again, and the loop
    // would not end. Text without a separator comes back as one piece.
    for (std::size_t end; (end = text.find(separator, begin)) != std::string::npos; begin = end + separator.size())
        pieces.push_back(text.substr(begin, end - begin));
    pieces.push_back(text.substr(begin));
    return pieces;
}

// Unsigned arithmetic wraps at 32 bits, which the generator relies on. From state 0 the first draw
// is 2531011.
std::uint32_t GameUtils::draw() { return m_iSeed = m_iSeed * 214013 + 2531011; }

void GameUtils::doRandomSeed(int seed) { m_iSeed = std::uint32_t(seed == 0 ? std::time(nullptr) : seed); }

int GameUtils::getRandomInt(int low, int high) {
    const std::uint32_t state = draw();
    // The low bits of such a generator repeat after few draws, so higher bits are mixed in before
    // the remainder is taken. `high` must not be below `low`: one below it would divide by zero.
    return low + int((state ^ (state >> 15)) % std::uint32_t(high - low + 1));
}

float GameUtils::getRandomFloat(float low, float high) {
    // The upper 16 bits give 0 to 65535, so the result moves from `low` to about `high` in steps
    // of 1/65535 of the distance.
    return low + (high - low) * (float(draw() >> 16) * (1.f / 65535));
}

float GameUtils::rangerandom(int a, int b) { return float(engine::randomInt(std::min(a, b), std::max(a, b))); }

std::string GameUtils::clockText() {
    const std::tm now = engine::device::localTime();
    return qel::StringUtil::fill("%02d:%02d", now.tm_hour, now.tm_min);
}

bool GameUtils::getScreenData(std::string& fileName) {
    const std::tm now = engine::device::localTime();
    char name[40];
    // The name takes 28 characters and its end mark, which fits into 40. Two pictures within one
    // second get the same name.
    std::strftime(name, sizeof name, "ScreenShot%Y%m%d%H%M%S.jpg", &now);
    if (!engine::canvas().drawScene().save(engine::files().writablePath() + name)) return false;
    fileName = name;
    return true;
}

std::string GameUtils::caclLevel(long long score) {
    // A score below the n-th bound has earned the n-th title; one above them all the last.
    constexpr std::array<long long, 21> bounds{100,     200,     400,     600,      1000,     2000,     4000,
                                               6000,    10000,   20000,   50000,    100000,   200000,   500000,
                                               1000000, 2000000, 5000000, 10000000, 20000000, 50000000, 100000000};
    constexpr int firstTitle = 50;
    // The first bound above the score is sought, so a score equal to a bound has passed it: 99
    // gives "msg50", 100 gives "msg51", and from 100000000 on it is "msg71".
    const auto bound = std::upper_bound(bounds.begin(), bounds.end(), score);
    return qel::QELDirector::getInstance()->getResource("ddz",
                                                        "msg" + std::to_string(firstTitle + (bound - bounds.begin())));
}

engine::Node* GameUtils::showHelp(engine::Node* parent, int gameType, int article) {
    constexpr const char* name = "ruleNode";
    constexpr int drawOrder = 6000;
    static constexpr int postGroup = 3;
    if (engine::Node* open = parent->childByName(name)) {
        open->removeFromParent();
        return nullptr;
    }
    const GameType& game = gameOfType(gameType);
    if (game.rules == 0) return nullptr;
    qel::QELDirector* director = qel::QELDirector::getInstance();
    engine::Node* dialog = director->load(qel::StringUtil::fill("layout/poker_rule_%d.qel", game.rules));
    if (!dialog) return nullptr;
    qel::QELReader* reader = qel::QELReader::of(dialog);
    parent->addChild(dialog, drawOrder, name);
    windows::ofPlayer(dialog);
    // The middle of a layout without a size is unknown: it hangs at the upper left.
    const engine::Size size = dialog->contentSize();
    // Half the size is taken off the middle: a layout of 600 by 400 is placed 300 to the left of
    // it and 200 below.
    dialog->setPosition(size.width > 0 && size.height > 0 ? qel::QELVisibleRect::center() - engine::Vec2(size) * 0.5f
                                                          : qel::QELVisibleRect::leftTop() + engine::Vec2(87, -470));
    if (auto* title = reader->find<engine::Label>("desc")) {
        const std::string& name = director->getResource("poker", game.rulesTitle);
        title->setText(name.empty() ? MainUtil::getGameNameCNByType(gameType) : name);
    }
    reader->setNodeVisiable("close", false);
    reader->setNodeVisiable("detailBtn", article >= 1 && engine::files().exists("layout/socialsharelist.qel"));
    reader->addClickEventListener("detailBtn", [article] {
        fn::FunctionFactory::getInstance()->invoke("showShare", qel::StringUtil::fill("%d %d", article, postGroup));
    });
    if (const auto* image = reader->find("image")) director->enableDialogMode(dialog, image->boundingBox(), true);
    return dialog;
}
