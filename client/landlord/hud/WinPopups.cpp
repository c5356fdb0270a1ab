/*
 * Shows a medal for a streak of wins or a high multiple over the table, with a button to go on and
 * one to share. Both entry points lead to showMedal(), which replaces an earlier popup and hides
 * the title on the felt. onContinueGame() is its counterpart: it removes the popup, brings the
 * title back and updates the start button.
 */
#include "framework/StringUtil.h"
#include "landlord/table/BaseGameLayer.h"
#include "landlord/table/LandlordParts.h"
#include "landlord/table/VisibleRect.h"
#include "social/posts/InviteTypeController.h"
#include "ui/ScreenCapture.h"
#include "ui/Texts.h"

using engine::Sprite;
using engine::Vec2;

namespace {

// Needs two frames for each name, the plain one and one ending in _s for the second state.
engine::MenuItemSprite* popupButton(const std::string& name, Vec2 place, engine::MenuItem::Handler handler) {
    auto* item = engine::MenuItemSprite::create(Sprite::createWithFrameName(name + ".png"),
                                                Sprite::createWithFrameName(name + "_s.png"), nullptr,
                                                tables::withClick(std::move(handler)));
    item->setPosition(place);
    return item;
}

} // namespace

void BaseGameLayer::showWins(int count) { showMedal({tables::Medal::WinStreak, count}); }

void BaseGameLayer::showWeeklyWins(int multiple) { showMedal({tables::Medal::BestMultiple, multiple}); }

void BaseGameLayer::showMedal(tables::Medal medal) {
    // Two medals can follow each other without a tap, and the tag must lead to one popup.
    tables::remove(this, {tag::WinPopup});
    Sprite* popup = medal.create(VisibleRect::center() + Vec2(0, 100));
    const engine::Size size = popup->contentSize();
    addChild(popup, 1000, tag::WinPopup);
    showFeltTitle(false);
    engine::Menu* menu = engine::Menu::create();
    menu->setAnchorPoint({0, 0});
    menu->setPosition(0, 0);
    popup->addChild(menu, 10);
    const bool canShare = InviteTypeController::isOffered("game");
    // With sharing, the buttons stand 140 to each side of the middle: at 60 and 340 on a popup 400
    // wide. Without it, this one stands alone in the middle.
    menu->addChild(popupButton("btn_jixuyouxi", {size.width / 2 - (canShare ? 140.f : 0), -80},
                               [this](engine::MenuItem* sender) { onContinueGame(sender); }));
    // The medal is captured by value, because the tap comes long after showMedal() has returned.
    engine::MenuItem* share = popupButton("btn_xyyx", {size.width / 2 + 140, -80}, [medal](engine::MenuItem*) {
        const bool isStreak = medal.kind == tables::Medal::WinStreak;
        shareScreen(qel::StringUtil::fill(ui::text(isStreak ? "share_win_count" : "share_win_bet"), medal.number));
    });
    // The button is hidden, not left out, so the menu has its child with tag 1 in either case.
    share->setVisible(canShare);
    menu->addChild(share, 0, 1);
    auto* tipPlace = engine::make<engine::Node>(); // short tips stand below the buttons
    tipPlace->setPosition(size.width / 2, -155);
    tipPlace->setScale(0.66f);
    popup->addChild(tipPlace, 0, "tipPlace");
}

void BaseGameLayer::onContinueGame(engine::MenuItem*) {
    tables::remove(this, {tag::WinPopup});
    showFeltTitle(true);
    updateButtonStart();
}
