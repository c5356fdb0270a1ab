/*
 * Puts up to three buttons into a menu that belongs to somebody else and switches between them.
 * build() creates them under fixed tags, and the other methods find them again by these tags, so
 * an object holds nothing but the reference to the menu, which must outlive it. show() and
 * offerToShowCards() lead to opposite states: either the start buttons are seen or the offer is.
 */
#include "landlord/hud/StartButtons.h"

#include "engine/scene/Action.h"
#include "landlord/table/TableTags.h"
#include "landlord/table/VisibleRect.h"
#include "tables/TableParts.h"

using engine::Label;
using engine::Vec2;

namespace {

// Also the factor the offer falls back to when it is taken away. build() writes the same number as
// the text "4", so the two must change together.
constexpr int DearestOffer = 4;

Label* multiple(const char* digit, Vec2 place) {
    Label* label = tables::number("font/num_coin_hover.png", 40, 50, U'0', digit);
    label->setPosition(place);
    return label;
}

} // namespace

// The item is returned so that build() can hang pictures on it and move it.
engine::MenuItemSprite* StartButtons::add(int tag, const std::string& picture, Vec2 place,
                                          engine::MenuItem::Handler handler) {
    engine::MenuItemSprite* item = tables::button(picture, place, std::move(handler));
    menu_.addChild(item, 1, tag);
    return item;
}

// Among friends the other two buttons are not created at all, which is why the later methods must
// cope with a missing child.
void StartButtons::build(bool isAmongFriends, Handlers handlers) {
    engine::MenuItem* start =
        add(tag::Start, "game_big_button", VisibleRect::center() + Vec2(0, -110), std::move(handlers.start));
    const engine::Size size = start->contentSize();
    const float middle = size.height / 2;
    start->addChild(tables::picture("startgame.png", {size.width / 2, middle}));
    if (isAmongFriends) return;

    // Half a button and 30 more to each side of the middle: a width of 200 gives 130, which leaves
    // a gap of 60 between two buttons of that width.
    const float aside = size.width / 2 + 30;
    start->setPosition(start->position() + Vec2(aside, 0));
    engine::MenuItem* shown = add(tag::ShownCardsStart, tables::buttonOr("game_big_button_no", "game_big_button"),
                                  VisibleRect::center() + Vec2(-aside, -110), std::move(handlers.startShown));
    shown->addChild(tables::picture("mingpaistart.png", {88, middle}));
    shown->addChild(tables::picture("chengyi.png", {176, middle}));
    shown->addChild(multiple("5", {190, middle - 25}));

    engine::MenuItem* show = add(tag::ShowCards, tables::buttonOr("game_big_button_no", "game_big_button"),
                                 VisibleRect::center() + Vec2(0, -98), std::move(handlers.showCards));
    show->addChild(tables::picture("mingpai.png", {80, middle}));
    show->addChild(tables::picture("chengyi.png", {152, middle}));
    Label* factor = multiple("4", {190, middle});
    factor->setAnchorPoint({0.5f, 0.5f});
    show->addChild(factor, 1, tag::ShowCardsFactor);
    // The button carries its factor as user data, and offerToShowCards() keeps it in step with the
    // digit.
    show->setUserData(DearestOffer);
    show->setVisible(false);
}

void StartButtons::show() {
    tables::setVisible(&menu_, {tag::ShownCardsStart, tag::Start}, true);
    tables::setVisible(&menu_, {tag::ShowCards}, false);
}

void StartButtons::hide() { tables::setVisible(&menu_, {tag::ShownCardsStart, tag::Start, tag::ShowCards}, false); }

// The start button speaks for both, since show() and hide() switch the pair together. Before
// build() the answer is false.
bool StartButtons::areShown() const {
    const engine::Node* start = menu_.childByTag(tag::Start);
    return start && start->isVisible();
}

// The start buttons go whatever the factor is, even if it is ignored or there is no button to
// offer.
void StartButtons::offerToShowCards(int factor) {
    tables::setVisible(&menu_, {tag::ShownCardsStart, tag::Start}, false);
    engine::Node* button = menu_.childByTag(tag::ShowCards);
    // 2, 3 and 4 are offers. 1, 5 or -1 are neither an offer nor the 0 that ends one, so the
    // button stays as it was.
    const bool isOffer = factor >= 2 && factor <= DearestOffer;
    if (!button || (factor != 0 && !isOffer)) return;
    button->setVisible(isOffer);
    button->setUserData(isOffer ? factor : DearestOffer);
    auto* digit = button->childByTag<Label>(tag::ShowCardsFactor);
    if (!digit) return;
    digit->setText(std::to_string(isOffer ? factor : DearestOffer));
    if (!isOffer || factor == DearestOffer) return; // it was not there before, or has not changed
    // A cheaper offer, say 3 after 4, jumps to double size and shrinks back within 0.2 seconds.
    digit->setScale(2);
    digit->runAction(engine::scaleTo(0.2f, 1));
}
