/*
 * Shows the styles as a horizontal list, previews the background of the selected one, and lets the
 * user buy it or put it to use. The session's stored strings hold the style in use and the bought
 * ones; selected_ is what the user is looking at, which may be another. onEnter must read both
 * before the list loads, because each row's lock, marks and selection depend on them. A purchase
 * runs straight on into use, and every change of selection goes through select, which repaints the
 * rows and the button.
 */
#include "profile/StyleController.h"

#include "engine/draw/Texture.h"
#include "engine/ui/Button.h"
#include "framework/JsonUtil.h"
#include "framework/QELVisibleRect.h"
#include "framework/StringUtil.h"
#include "session/UserManager.h"
#include "session/services/ServiceCall.h"
#include "ui/Background.h"
#include "ui/ConfirmController.h"
#include "ui/MainUtil.h"
#include "ui/MessageController.h"
#include "ui/Texts.h"
#include "wire/game2/shop.h"

using qel::StringUtil;

namespace {

constexpr engine::Size IconSize{300, 300};
constexpr int LockedOpacity = 200;

constexpr char CurrentStyle[] = "cur_style_id";
constexpr char CurrentBackground[] = "cur_background";
constexpr char BoughtStyles[] = "my_styles"; // " 5 12"

// Shared by the whole program, so what is written here outlasts this screen.
UserManager* session() { return UserManager::getInstance(); }

int styleInUse() { return StringUtil::stringToInt(session()->getStringForKey(CurrentStyle)); }

} // namespace

void StyleController::onEnter() {
    QELController::onEnter();
    myStyles_.clear();
    // Each purchase appends a space and an id, so the text may begin with a space: " 5 12" splits
    // into an empty piece, "5" and "12". The empty piece must be skipped, or it would enter the
    // set as if it were an id.
    for (const std::string& id : StringUtil::splitString(session()->getStringForKey(BoughtStyles), " "))
        if (!id.empty()) myStyles_.insert(StringUtil::stringToInt(id));
    // Just the id is known yet. The background and the row are filled in when fillRow meets the
    // record with this id and selects it.
    selected_ = {styleInUse(), "", {}};
    list_.open(this, "listView", "layout/style_item.qel", ui::RowList::Direction::Horizontal);
    if (list_.view()) list_.view()->setScrollBarEnabled(false);
    reader->setNodeVisiable("btn", false);
    reader->setNodeVisiable("usingSpr", false);
    reader->addClickEventListener("btn", [this] { onAction(); });
    MainUtil::setBackgroundImage(reader.get());
    loadStyle();
}

void StyleController::loadStyle() {
    const auto show = [this](const rapidjson::Document& reply) {
        // fillRow appends to styles_, so a second answer would leave the earlier entries in it
        // unless they were dropped first.
        styles_.clear();
        list_.show(JsonUtil::getArray(reply),
                   [this](qel::QELReader* row, const rapidjson::Value& record) { fillRow(row, record); });
    };
    list_.load("/rest/game2/styles", {}, show, {}, true);
}

// --- The rows

void StyleController::fillRow(qel::QELReader* row, const rapidjson::Value& record) {
    constexpr int LongestTitle = 100;
    const std::string name = JsonUtil::getString(record, game2::style::Name);
    const std::string fee = JsonUtil::getString(record, game2::style::Price);
    // The settings are text with one entry to a line, of which just "bg" is used here.
    const Style style{JsonUtil::getInt(record, game2::Id),
                      StringUtil::stringToMap(JsonUtil::getString(record, game2::style::Settings), "\n")["bg"], row};
    styles_.push_back(style);
    // A style without a price counts as owned. This has to come before hadStyle is asked below, or
    // a free style would be shown locked.
    if (fee.empty()) myStyles_.insert(style.id);

    row->setLabelString("title", name);
    row->setLabelString("feeDesc", fee.empty() ? name : StringUtil::format("%s(%s)", LongestTitle, name, fee));
    row->setSpriteURL("icon", MainUtil::getImageNameByNum(JsonUtil::getString(record, game2::Icon)), IconSize, this);
    onOpenLock(hadStyle(style.id), row);
    row->setNodeVisiable("frame", false);
    row->setNodeVisiable("used", style.id == styleInUse());
    // The style is captured by value: a reference into styles_ would dangle once the vector grows
    // or is cleared.
    row->addClickEventListener("visit", [this, style] {
        select(style);
        showBackground(style.background);
    });

    // Holds for one row at most, given ids from 1 up: select below puts this row's id into
    // selected_, so the next row fails the test.
    const bool isFirstEver = selected_.id < 1; // nothing was ever chosen: the first one is in use
    if (isFirstEver) {
        // Stored before select runs, because select compares each row with the stored id to place
        // the "used" mark.
        session()->setStringForKey(CurrentStyle, std::to_string(style.id));
        showBackground(style.background);
    }
    if (isFirstEver || selected_.id == style.id) select(style);
}

void StyleController::onOpenLock(bool isOwned, qel::QELReader* row) {
    row->setNodeVisiable("lock", !isOwned);
    if (auto* icon = row->find("icon")) icon->setOpacity(isOwned ? 255 : LockedOpacity);
}

// Repaints all rows filled so far, not just two, so the frame and the "used" mark each move
// without anyone remembering where they were. The rows are weak references, and one that is gone
// is skipped.
void StyleController::select(const Style& style) {
    selected_ = style;
    for (const Style& each : styles_)
        if (each.row) {
            each.row->setNodeVisiable("frame", each.id == style.id);
            each.row->setNodeVisiable("used", each.id == styleInUse());
        }
    showChoice();
}

// What can be done with the selected one.
void StyleController::showChoice() {
    // Compares with the stored style, so onUseStyle must store the id before it selects; otherwise
    // the button would stay in place of the "in use" sign.
    const bool isInUse = styleInUse() == selected_.id;
    reader->setNodeVisiable("usingSpr", isInUse);
    reader->setNodeVisiable("btn", !isInUse);
    if (auto* button = reader->find<engine::Button>("btn"))
        button->setNormalPicture(hadStyle(selected_.id) ? "btn_use.png" : "btn_buy.png", engine::PictureSource::Frame);
}

void StyleController::showBackground(const std::string& background) {
    auto* sprite = reader->find<engine::Sprite>("bg");
    if (!sprite) return;
    // A web address or a path that starts with a slash is downloaded and fitted to the visible
    // size. Anything else is the name of a local picture, and one that cannot be loaded leaves the
    // sprite as it was.
    if (MainUtil::isValidUrl(background) || background.starts_with('/')) {
        qel::QELDirector::getInstance()->downloadSprite(background, sprite, qel::QELVisibleRect::getVisibleSize(),
                                                        this);
    } else if (engine::Texture* texture = background.empty() ? nullptr : engine::textures().load(background)) {
        sprite->setTexture(texture);
        ui::coverWindow(sprite);
    }
}

// --- Buying and using

void StyleController::onAction() {
    // A copy, because selected_ may change before the question is answered. The answer then still
    // concerns the style that was asked about.
    const Style style = selected_;
    if (hadStyle(style.id))
        ConfirmController::confirm(ui::text("use_style_ask"), [this, style](engine::Widget*) { onUseStyle(style); });
    else
        ConfirmController::confirm(ui::text("buy_style_ask"), [this, style](engine::Widget*) { onBuyStyle(style); });
}

// The user may look at others until the hall answers.
void StyleController::onBuyStyle(const Style& style) {
    // loadStyle accepts cached replies, so one from before the purchase could otherwise be shown
    // again.
    qel::QELDirector::getInstance()->clearHttpCache();
    service::ask({.path = "/rest/game2/style/{id}",
                  .id = std::to_string(style.id),
                  .keys = service::Game,
                  .onSuccess =
                      [this, style](const service::Reply& reply) {
                          reply.runMessage();
                          reply.takeScore(game2::Coins);
                          MessageController::tipRes("main", "buy_style_success");
                          fn::FunctionFactory::getInstance()->invoke("style_callback", std::string("buySuccess"));
                          // The row may be gone by the time the reply comes; the purchase is
                          // recorded all the same.
                          if (style.row) onOpenLock(true, style.row.get());
                          // Must precede onUseStyle, whose select picks the button's picture by
                          // asking hadStyle.
                          myStyles_.insert(style.id);
                          onUseStyle(style);
                          // Keeps the form that onEnter splits: " 5" and a purchase of 12 become "
                          // 5 12".
                          session()->setStringForKey(BoughtStyles, session()->getStringForKey(BoughtStyles) + " " +
                                                                       std::to_string(style.id));
                      },
                  .owner = this,
                  .changesCoins = true,
                  .wish = service::newWish(),
                  .outlivesProgram = true});
}

void StyleController::onUseStyle(const Style& style) {
    // Both keys describe one choice and are written together, the background for showing and the
    // id for marking the row.
    session()->setStringForKey(CurrentBackground, style.background);
    session()->setStringForKey(CurrentStyle, std::to_string(style.id));
    select(style);
    showBackground(style.background);
}
