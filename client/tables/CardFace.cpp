/*
 * A face is a set of places and scales, and print uses it to build a card's picture from child
 * sprites. Each child carries a fixed tag, by which the next print finds and removes it and
 * showCorner hides it. The three faces differ only in their numbers.
 */
#include "tables/CardFace.h"

#include "framework/StringUtil.h"
#include "tables/TableParts.h"

namespace {

// Codes below this are suited cards, 13 to a suit; from here on they are jokers.
constexpr int SmallJoker = 53;
constexpr int Jack = 11;
constexpr float FigureScale = 0.87f; // neither its hat nor its feet show where other cards cover it

void put(engine::Sprite* card, const std::string& frame, engine::Vec2 place, float scale, int z, int tag) {
    const bool isDecoration = tag == CardFace::GroundTag || tag == CardFace::CornerTag;
    engine::Sprite* picture = isDecoration ? tables::decoration(frame, place) : tables::picture(frame, place);
    picture->setScale(scale);
    card->addChild(picture, z, tag);
}

} // namespace

const CardFace largeFace{{30, 107}, {30, 150}, {117, 54}, {75.5f, 98}, 1.2f, 1.2f, 1, 1};
// As large as the tightest fan leaves them whole.
const CardFace tableFace{{32.9f, 107}, {33.6f, 152}, {117, 54}, {84.6f, 94}, 1.25f, 1.45f, 1.12f, 1};
// In a fan 28 of it are seen: ranks stand in the middle of that, as far below the edge as on a large one.
const CardFace smallFace{{15, 45.4f}, {15, 64}, {46, 22}, {34.8f, 41.6f}, 0.52f, 0.52f, 0.433f, 0.4f};

// Does nothing on a card without a corner picture. As print replaces the corner, hiding it has to
// be repeated after each print.
void CardFace::showCorner(const engine::Sprite* card, bool isSeen) {
    if (engine::Node* corner = card->childByTag(CornerTag)) corner->setVisible(isSeen);
}

void CardFace::print(engine::Sprite* card, int code, bool isWildcard) const {
    // The old parts go first, even for code 0, or repeated printing would pile pictures on each
    // other.
    for (const int part : {GroundTag, SuitTag, RankTag, CornerTag})
        if (engine::Node* old = card->childByTag(part)) old->removeFromParent();
    if (code <= 0) return;
    const auto picture = [](const char* frame, int number) { return qel::StringUtil::fill(frame, number); };
    const engine::Vec2 middle = engine::Vec2(card->contentSize()) * 0.5f;
    // Lies at z 0, under all the other parts.
    if (isWildcard) put(card, "card_wild.png", middle, wholeScale, 0, GroundTag);
    if (code >= SmallJoker) {
        // A joker has no rank. His picture takes the suit's tag, so the next print clears it like
        // any other part.
        put(card, picture(isWildcard ? "card_laizi_%02d.png" : "card_%02d.png", code), joker, jokerScale, 1, SuitTag);
        return put(card, picture("card_large_%d.png", code), corner, wholeScale, 1, CornerTag);
    }
    // Counting starts at 1, hence the shift: code 13 is suit 1, rank 13, and code 28 is suit 3,
    // rank 2. Without it, 13 would fall into suit 2. Odd suits take the red ranks.
    const int suitNumber = (code - 1) / 13 + 1;
    const int rankNumber = (code - 1) % 13 + 1;
    const char* ranks = isWildcard       ? "card_laizi_%02d.png"
                        : suitNumber % 2 ? "card_red_%02d.png"
                                         : "card_black_%02d.png";
    put(card, isWildcard ? "laizi.png" : picture("card_pic_%d.png", suitNumber), suit, suitScale, 2, SuitTag);
    put(card, picture(ranks, rankNumber), rank, rankScale, 3, RankTag);
    if (isWildcard)
        put(card, "card_large_wild.png", corner, wholeScale, 1, CornerTag);
    else if (rankNumber >= Jack)
        put(card, picture("card_figure_%d.png", rankNumber), corner, FigureScale * wholeScale, 1, CornerTag);
    else
        put(card, picture("card_large_%d.png", suitNumber), corner, wholeScale, 1, CornerTag);
}
