#include "landlord/TableTest.h"

using testing::IsEmpty;

namespace {

// Plays on as a person does who always takes the first hint.
void act(const std::function<bool(int)>& press, BaseGameLayer* table) {
    if (press(tag::RobYes) || press(tag::Double)) return;
    if (table->m_pButtonMenu->childByTag(tag::Play) && table->cardsToBeat().empty()) {
        for (int slot = HAND_SLOTS - 1; slot >= 0; --slot)
            if (CardSprite* card = table->handCard(slot)) {
                card->setPulled(true, false);
                break;
            }
        press(tag::Play);
        return;
    }
    if (press(tag::Hint)) press(tag::Play);
}

} // namespace

class GamesTest : public TableTest, public testing::WithParamInterface<int> {};

TEST_P(GamesTest, AWholeRoundIsPlayedAndTheNextOneCanBegin) {
    openTable(GetParam());
    ASSERT_TRUE(press(tag::Start));
    ASSERT_TRUE(playUntil([this] { return table() && table()->m_bRoundRunning; }));
    int frames = 0;
    ASSERT_TRUE(playUntil([&] {
        if (++frames % 60 == 0) act([this](int tag) { return press(tag); }, table());
        return !table()->m_bRoundRunning;
    }));
    ASSERT_TRUE(playUntil([this] { return button(tag::Start) || table()->childByTag(tag::WinPopup); }));
    EXPECT_THAT(server.complaints(), IsEmpty());
}

INSTANTIATE_TEST_SUITE_P(Both, GamesTest, testing::Values(TableTest::NormalZone, TableTest::WildcardZone));
