#include "social/panels/SocialGivePropController.h"

#include "engine/draw/Sprite.h"
#include "framework/JsonUtil.h"
#include "framework/StringUtil.h"
#include "session/UserManager.h"
#include "ui/MainUtil.h"
#include "ui/ShortText.h"
#include "ui/Texts.h"
#include "wire/game2/shop.h"
#include "wire/user2.h"

using qel::StringUtil;

namespace {

constexpr const char* CellLayout = "layout/socialgiveprop_item.qel";
constexpr float ColumnWidth = 200;
constexpr engine::Size IconSize{66, 66};

// What can be exchanged is for its owner alone.
bool isVoucher(const rapidjson::Value& item) { return JsonUtil::getInt(item, game2::item::CanExchange) > 0; }

void showOnly(qel::QELReader* cell, std::initializer_list<const char*> shown) {
    for (const char* part : {"money", "bean", "quantity", "icon", "add"})
        cell->setNodeVisiable(part, std::ranges::find(shown, std::string_view(part)) != shown.end());
}

} // namespace

void SocialGivePropController::refreshListView() {
    UserManager* user = UserManager::getInstance();
    const int most = user->getIntegerForKey(preference::ItemsOfADay, 20);
    showTip(user->getIntegerForKey((preference::ItemsOfADay + ("_" + session->type)).c_str(), most));
    loadCells("/rest/game2/properties", ColumnWidth, [this](std::span<const rapidjson::Value> items) {
        std::vector<engine::Node*> cells;
        for (const rapidjson::Value& item : items)
            if (!isVoucher(item)) cells.push_back(createItem(item));
        cells.push_back(createShop());
        return cells;
    });
}

engine::Node* SocialGivePropController::createItem(const rapidjson::Value& item) {
    const int owned = JsonUtil::getInt(item, game2::item::Quantity);
    const auto fill = [&item, owned](qel::QELReader* cell) {
        owned >= 1 ? showOnly(cell, {"icon", "quantity"}) : showOnly(cell, {"icon"});
        cell->setLabelString("quantity", StringUtil::fill("x%d", owned));
        ui::setShortText(cell->find<engine::Label>("name"), JsonUtil::getString(item, game2::item::Name));
        auto* icon = cell->find<engine::Sprite>("icon");
        if (!icon) return;
        engine::SpriteFrame* picture =
            engine::spriteFrames().find(MainUtil::getImageNameByNum(JsonUtil::getString(item, game2::Icon)));
        if (!picture) picture = engine::spriteFrames().find("icon_property_redpack.png");
        if (picture) icon->setSpriteFrame(picture);
        icon->scaleToSize(IconSize);
    };
    return createCell(CellLayout, fill,
                      [this, type = JsonUtil::getInt(item, game2::item::Type), owned] { giveItem(type, owned); });
}

engine::Node* SocialGivePropController::createShop() {
    const auto fill = [](qel::QELReader* cell) {
        showOnly(cell, {"add"});
        cell->setLabelString("name", ui::text("social_giveprop_get_title"));
    };
    return createCell(CellLayout, fill, [this] { openShop("layout/propertymarket.qel"); });
}

// What the hall reads here it reads as several values, unless the whole is encoded.
void SocialGivePropController::giveItem(int type, int owned) {
    const auto give = [this, type](const Choice& choice) {
        const std::string item = StringUtil::fill("type=%d&quantity=1", type);
        const bool isRandom = choice.isRandom && choice.quantity >= 2;
        ChatPanel::give("give_property", isRandom ? StringUtil::urlEncode(item + "&random=true") : item,
                        choice.quantity, "social_giveprop_content");
    };
    if (isForMany())
        choose("social_giveprop_max_title", owned, give);
    else
        give({});
}
