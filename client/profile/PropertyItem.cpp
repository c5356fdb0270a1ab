#include "profile/PropertyItem.h"

#include "framework/JsonUtil.h"
#include "framework/StringUtil.h"
#include "framework/layout/QELReader.h"
#include "ui/MainUtil.h"
#include "ui/ShortText.h"

PropertyItem::PropertyItem(const rapidjson::Value& record)
    : name(JsonUtil::getString(record, "13"))
    , detail(JsonUtil::getString(record, "15"))
    , icon(JsonUtil::getString(record, "14"))
    , quantity(JsonUtil::getInt(record, "35"))
    , type(JsonUtil::getInt(record, "40"))
    , exchangeKind(JsonUtil::getInt(record, "b"))
    , exchangeable(JsonUtil::getInt(record, "a"))
    , id(JsonUtil::getInt(record, "24"))
    , count(JsonUtil::getInt(record, "c"))
    , tag(JsonUtil::getInt(record, "P"))
    , price(JsonUtil::getInt(record, "e")) {}

void PropertyItem::show(qel::QELReader* row, int number, float iconSide) const {
    ui::setShortText(row->find<engine::Label>("title"), name, qel::StringUtil::fill("  x%d", number));
    ui::setShortText(row->find<engine::Label>("detail"), detail);
    auto* picture = row->find<engine::Sprite>("icon");
    if (!picture) return;
    engine::SpriteFrame* frame = engine::spriteFrames().find(MainUtil::getImageNameByNum(icon));
    if (!frame) frame = engine::spriteFrames().find("icon_property_redpack.png");
    if (frame) picture->setSpriteFrame(frame);
    picture->scaleToSize({iconSide, iconSide});
}
