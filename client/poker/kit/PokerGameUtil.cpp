#include "poker/kit/PokerGameUtil.h"

#include "engine/store/Files.h"
#include "framework/QELDirector.h"
#include "framework/QELVisibleRect.h"
#include "framework/StringUtil.h"
#include "framework/layout/QELReader.h"

#include <algorithm>

namespace {

constexpr const char* Name = "ruleNode";
constexpr int DrawOrder = 6000;
constexpr int PostGroup = 3;

struct Rules {
    int gameType;
    int layout;
    const char* title;
};
constexpr Rules allRules[] = {
    {1, 1, "game_type_3p"},       {2, 1, "game_type_3p_lz"}, {21, 1, "game_type_3p"}, {22, 1, "game_type_3p_lz"},
    {23, 1, "game_type_3p_tdlz"}, {24, 1, "game_type_2p"},   {25, 2, "game_type_4p"}, {26, 3, "game_type_pdk"},
};

} // namespace

engine::Node* PokerGameUtil::showHelp(engine::Node* parent, int gameType, int article) {
    if (engine::Node* open = parent->childByName(Name)) {
        open->removeFromParent();
        return nullptr;
    }
    const auto* rules = std::find_if(std::begin(allRules), std::end(allRules),
                                     [&](const Rules& other) { return other.gameType == gameType; });
    if (rules == std::end(allRules)) return nullptr;
    auto* reader = qel::QELReader::create();
    auto* dialog = reader->read(qel::StringUtil::fill("layout/poker_rule_%d.qel", rules->layout));
    if (!dialog) return nullptr;
    qel::QELDirector* director = qel::QELDirector::getInstance();
    parent->addChild(dialog, DrawOrder, Name);
    dialog->setPosition(87, qel::QELVisibleRect::getVisibleSize().height - 470);
    if (auto* title = reader->find<engine::Label>("desc")) {
        title->setFontName(qel::QELReader::getFontName());
        title->setText(director->getResource("poker", rules->title));
    }
    reader->setNodeVisiable("close", false);
    reader->setNodeVisiable("detailBtn", article >= 1 && engine::files().exists("layout/socialsharelist.qel"));
    reader->addClickEventListener("detailBtn", [article] {
        fn::FunctionFactory::getInstance()->invoke("showShare", qel::StringUtil::fill("%d %d", article, PostGroup));
    });
    if (const auto* image = reader->find("image")) director->enableDialogMode(dialog, image->boundingBox(), true);
    return dialog;
}
