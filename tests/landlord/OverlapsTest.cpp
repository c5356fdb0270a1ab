// Nothing that one wants to read or touch lies under something else, from the first turn of a round to its last amount.
#include "support/Overlaps.h"
#include "hall/Routes.h"
#include "landlord/TableTest.h"
#include "landlord/table/CardColumn.h"
#include "landlord/table/LandlordParts.h"

namespace {

class LandlordOverlaps : public Overlaps<TableTest>, public testing::WithParamInterface<TableOnScreen> {
protected:
    std::vector<Thing> things() override {
        std::vector<Thing> things;
        const BaseGameLayer& layer = *table();
        const auto addAll = [&](const std::string& name, const engine::Node* parent) {
            for (const auto& card : parent ? parent->children() : std::vector<engine::Ref<engine::Node>>())
                add(things, name, card);
        };
        const auto addLabels = [&](const engine::Node* parent, std::initializer_list<int> tags) {
            for (int tag : tags)
                add(things, "label " + std::to_string(tag) + ' ', parent->childByTag<engine::Label>(tag));
        };
        addAll("hand 0", layer.m_pSelfCardNode);
        addAll("hand " + std::to_string(POS_LEFT), layer.m_pPrevCardNode);
        addAll("hand " + std::to_string(POS_RIGHT), layer.m_pNextCardNode);
        for (int position : {POS_SELF, POS_LEFT, POS_RIGHT})
            addAll("play " + std::to_string(position), layer.childByTag<CardShowSprite>(tag::PlayedCards + position));
        for (int rest : {tag::OwnLeftOver, tag::LeftLeftOver, tag::RightLeftOver})
            addAll("rest " + std::to_string(rest) + ' ', layer.childByTag<CardShowSprite>(rest));
        for (int card = 0; card < 3; ++card)
            add(things, "bottom cards", layer.childByTag<engine::Sprite>(tag::BottomCard + card));
        add(things, "wildcard", layer.childByTag<engine::Sprite>(tag::WildcardIndicator));
        addLabels(&layer, {tag::CoinLabel, tag::StakeLabel, tag::TicketLabel, tag::OwnName, tag::OwnLevel});
        addLabels(layer.m_pPlayerNode,
                  {tag::LeftName, tag::RightName, tag::LeftScore, tag::RightScore, tag::LeftLevel, tag::RightLevel});
        for (const auto& part : layer.children())
            if (part->name() == tables::PartOfResult && engine::as<engine::Label>(part.get()))
                add(things, "amount " + std::to_string(things.size()) + ' ', part);
        for (const auto& item : layer.m_pButtonMenu->children())
            if (engine::as<engine::MenuItem>(item.get()))
                add(things, "button " + std::to_string(item->tag()) + ' ', item);
        return things;
    }

    // Past what praises him after a round.
    void goOn() {
        if (engine::Node* popup = table()->childByTag(tag::WinPopup))
            for (const auto& child : popup->children())
                if (const auto* menu = engine::as<engine::Menu>(child)) return tap(menu->children().front());
    }
    void raiseMost() {
        std::map<int, std::vector<CardSprite*>> ranks;
        for (int slot = 0; slot < HandSlots; ++slot)
            if (CardSprite* card = table()->m_pSelfCardNode->card(slot))
                ranks[CardUtils::getCardCaclPoint(card->card())].push_back(card);
        const auto most = std::ranges::max_element(
            ranks, {}, [](const auto& rank) { return rank.second.size() < 4 ? rank.second.size() : 0; });
        if (most == ranks.end()) return;
        for (CardSprite* card : most->second)
            card->setPulled(true, false);
    }
    bool isAsked() const {
        return button(tag::Play) || button(tag::Pass) || button(tag::RobYes) || button(tag::Double) ||
               button(tag::ShowCards);
    }
    // Plays on as a person does who takes the first hint, and leads with what he has most of.
    void act(bool robs) {
        for (int answer : {robs ? tag::RobYes : tag::RobNo, tag::NoDouble})
            if (press(answer)) return;
        if (!press(tag::Hint)) raiseMost();
        if (!press(tag::Play)) press(tag::Pass);
    }
};

} // namespace

TEST_P(LandlordOverlaps, NothingLiesOnAnythingElse) {
    drawnFrames_ = 1000;
    openTable(GetParam().zone, GetParam().pixels);
    for (int round = 1; round <= 2; ++round) {
        server.visit([](hall::Hall& hall) { hall.accounts.byId(session()->user.id)->score = 50000; });
        ASSERT_TRUE(playUntil([this] { return goOn(), button(tag::Start); }, 30));
        rest();
        expectNothingCovered("before round " + std::to_string(round));
        press(tag::Start);
        ASSERT_TRUE(playUntil([this] { return table()->m_bRoundRunning; }));
        for (int turn = 1; table()->m_bRoundRunning; ++turn) {
            playUntil([this] { return !table()->m_bRoundRunning || isAsked(); });
            rest();
            if (!table()->m_bRoundRunning) break;
            const std::string when = "round " + std::to_string(round) + ", turn " + std::to_string(turn);
            look("landlord-" + GetParam().title() + "-" + std::to_string(round) + "-" + std::to_string(turn));
            expectNothingCovered(when);
            act(round == 1);
        }
        pass(2.5);
        look("landlord-end-" + GetParam().title() + "-" + std::to_string(round));
        expectNothingCovered("the end of round " + std::to_string(round));
    }
}

INSTANTIATE_TEST_SUITE_P(All, LandlordOverlaps,
                         testing::ValuesIn(onAllScreens({{"plain", TableTest::NormalZone},
                                                         {"wild", TableTest::WildcardZone}})),
                         [](const auto& info) { return info.param.title(); });
