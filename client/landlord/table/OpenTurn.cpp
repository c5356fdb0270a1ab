/*
 * Puts up the clock, the halo and the answers of a turn, and takes clock, notice and answers down
 * again by their tags. Both waitFor and ask get their clock from showClock, which hangs it in the
 * table under tag::Clock. The answers are placed from that clock, so ask has to come before offer.
 */
#include "landlord/table/OpenTurn.h"

#include "landlord/table/TableTags.h"
#include "landlord/table/VisibleRect.h"
#include "tables/ClockSprite.h"
#include "tables/TableParts.h"
#include "tables/TurnHalo.h"
#include "wire/landlordtable.h"

using engine::Vec2;

ClockSprite* OpenTurn::showClock(Vec2 place, int seconds, bool isOwn, int z) {
    ClockSprite* clock = ClockSprite::create(seconds, isOwn);
    clock->setPosition(place);
    table_.addChild(clock, z, tag::Clock);
    return clock;
}

void OpenTurn::waitFor(int position) {
    constexpr float BesideTheCards = 345; // that he holds
    const Vec2 place = position == POS_LEFT ? VisibleRect::left() + Vec2(BesideTheCards, 20)
                                            : VisibleRect::right() + Vec2(-BesideTheCards, 20);
    engine::Node* clock = showClock(place, landlordtable::TurnSeconds, false, BeforeCards);
    // This halo hangs in the figure itself, so its place is the middle of the figure's own size;
    // that of ask hangs in the table and takes the figure's position.
    if (engine::Node* figure = figures_.childByTag(sideAt(position).avatar))
        tables::lightUp(figure, Vec2(figure->contentSize()) * 0.5f, -1, clock);
}

void OpenTurn::ask(Vec2 place, int seconds, int z) {
    constexpr int BehindTheHand = 50;
    ClockSprite* clock = showClock(VisibleRect::bottom() + place, seconds, true, z);
    clock->callPlayer();
    if (const engine::Node* figure = table_.childByTag(tag::OwnAvatar))
        tables::lightUp(&table_, figure->position(), BehindTheHand, clock);
}

void OpenTurn::offer(engine::MenuItem* answer, float beside, int tag) {
    // The clock must hang in the table by now: -150 puts the answer 150 to the left of it, at the
    // same height.
    answer->setPosition(table_.childByTag(tag::Clock)->position() + Vec2(beside, 0));
    answers_.addChild(answer, 3, tag);
}

void OpenTurn::close() {
    tables::remove<ClockSprite>(&table_, {tag::Clock});
    tables::remove<engine::Sprite>(&table_, {tag::NoOverCard});
    tables::remove(&answers_, {tag::RobNo, tag::RobYes, tag::NoDouble, tag::Double, tag::Play, tag::Pass, tag::Hint});
}
