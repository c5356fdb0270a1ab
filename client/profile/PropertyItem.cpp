/*
 * Turns one JSON record into plain fields and paints them on a list row. The constructor reads the
 * keys of an owned item and of an offer alike, whichever the record is, so a caller uses the
 * fields that suit its record and hands show the number to print after the name.
 */
#include "profile/PropertyItem.h"

#include "framework/JsonUtil.h"
#include "framework/StringUtil.h"
#include "framework/layout/QELReader.h"
#include "ui/MainUtil.h"
#include "ui/ShortText.h"
#include "wire/game2/shop.h"

PropertyItem::PropertyItem(const rapidjson::Value& record)
    : name(JsonUtil::getString(record, game2::item::Name))
    , detail(JsonUtil::getString(record, game2::item::Detail))
    , icon(JsonUtil::getString(record, game2::Icon))
    , quantity(JsonUtil::getInt(record, game2::item::Quantity))
    , type(JsonUtil::getInt(record, game2::item::Type))
    , exchangeKind(JsonUtil::getInt(record, game2::item::ExchangeKind))
    , exchangeable(JsonUtil::getInt(record, game2::item::CanExchange))
    , id(JsonUtil::getInt(record, game2::Id))
    , count(JsonUtil::getInt(record, game2::item::Count))
    , tag(JsonUtil::getInt(record, game2::Tag))
    , price(JsonUtil::getInt(record, game2::item::Price)) {}

void PropertyItem::show(qel::QELReader* row, int number, float iconSide) const {
    ui::setShortText(row->find<engine::Label>("title"), name, qel::StringUtil::fill("  x%d", number));
    ui::setShortText(row->find<engine::Label>("detail"), detail);
    auto* picture = row->find<engine::Sprite>("icon");
    if (!picture) return;
    // A frame that is not among the loaded ones gives way to a common picture. If that is absent
    // too, the sprite keeps what it had and is just scaled.
    engine::SpriteFrame* frame = engine::spriteFrames().find(MainUtil::getImageNameByNum(icon));
    if (!frame) frame = engine::spriteFrames().find("icon_property_redpack.png");
    if (frame) picture->setSpriteFrame(frame);
    picture->scaleToSize({iconSide, iconSide});
}
