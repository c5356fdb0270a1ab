/*
 * Shows one player in a popup, from which he can be befriended, reported or thrown at. onEnter()
 * sets up the buttons and, if the popup carries a User, asks the hall through askFor(). The answer
 * fills player_, then the friend button, then the list, whose rows createItem() builds. A touch on
 * a row goes through throwItem() to the shared SpentItems, which hides the popup until the hall
 * has answered.
 */
#include "tables/PlayerCard.h"

#include "engine/scene/Action.h"
#include "engine/ui/ListView.h"
#include "framework/JsonUtil.h"
#include "framework/StringUtil.h"
#include "ui/Load.h"
#include "ui/MainUtil.h"
#include "ui/PlayerProfile.h"
#include "ui/WaitingController.h"
#include "wire/user2.h"

#include <algorithm>

using engine::Sprite;

namespace {

constexpr engine::Size ItemSize{70, 70};
constexpr int LastLevelPicture = 10;

// First as it is, then what it does.
void show(Sprite* icon, int code) {
    if (!icon) return;
    if (engine::SpriteFrame* first = engine::spriteFrames().find(MainUtil::getAnimFrame0(code)))
        icon->setSpriteFrame(first);
    icon->runAction(engine::sequence(
        {engine::wait(1.5f), engine::call([icon, code] { MainUtil::playFrameAnimation(icon, code); })}));
}

void call(const char* name, const std::string& argument) { fn::FunctionFactory::getInstance()->invoke(name, argument); }

} // namespace

void PlayerCard::onEnter() {
    TablePopup::onEnter();
    if (auto* list = reader->find<engine::ListView>("listView")) {
        list->setDirection(engine::ScrollView::Direction::Horizontal);
        list->setGravity(engine::ListView::Gravity::CenterVertical);
    }
    reader->addClickEventListener("submit", [this] {
        // player_ has the id 0 until the hall has answered, and a request with that would name
        // nobody.
        if (player_.id < 1) return;
        reader->setBtnEnableDelay("submit", 2);
        call("requestFriend", std::to_string(player_.id) + " 0");
    });
    const User* seated = owner()->userData<User>();
    if (!seated) return;
    // Copies the id, so that a report needs neither the hall's answer nor the seat's User any
    // more.
    reader->addClickEventListener("reportBtn", [id = seated->id] { call("show", "report " + std::to_string(id)); });
    askFor(seated->id);
}

void PlayerCard::askFor(int id) {
    const auto show = [this](const rapidjson::Document& reply) {
        // Comes first, for the rows made below throw at player_.id.
        loadPlayerInfo(ui::readPlayer(reply));
        if (auto* avatar = reader->find("avatar")) MainUtil::showUserMedals(avatar, reply);
        reader->setNodeVisiable("submit", JsonUtil::getInt(reply, user2::Relation) == 1);
        loadPropertyData(JsonUtil::getValue(reply, user2::Throwables));
    };
    ui::load(reader->find("bg"), {.url = "/rest/user2/user/" + std::to_string(id),
                                  .values = {{user2::Place, "1"}, {user2::Screen, "game"}, {user2::Edition, "1"}},
                                  .onAnswered = show,
                                  .owner = this});
}

void PlayerCard::loadPlayerInfo(const User& player) {
    player_ = player;
    User shown = player;
    // The pictures end at level 10: a player of level 14 is shown with 10, while player_ keeps the
    // 14.
    shown.level = std::min(player.level, LastLevelPicture);
    ui::showPlayer(reader.get(), shown, this);
}

// --- What can be thrown at him

void PlayerCard::loadPropertyData(const rapidjson::Value& items) {
    auto* list = reader->find<engine::ListView>("listView");
    // Anything but an array leaves the list as it is; an empty array clears it and turns on the
    // sign for no data.
    if (!list || !items.IsArray()) return;
    list->removeAllItems();
    float width = 0;
    for (const rapidjson::Value& item : items.GetArray()) {
        engine::Node* row = createItem(item);
        if (!row) break;
        list->pushBackItem(row);
        // The rows lie side by side, so the inner width is their sum: three of 80 give 240.
        width += row->contentSize().width;
    }
    list->setInnerSize({width, list->contentSize().height});
    WaitingController::showDataNone(list, 0.5f, items.Empty());
}

engine::Node* PlayerCard::createItem(const rapidjson::Value& item) {
    auto* row = qel::QELReader::create();
    auto* root = row->read(game_.layout("playerinfo_item"));
    const int owned = JsonUtil::getInt(item, user2::Owned);
    const int price = JsonUtil::getInt(item, user2::Price);
    const int tag = JsonUtil::getInt(item, user2::Tag);
    row->setLabelString("money", std::to_string(price));
    row->setLabelString("quantity", "x" + std::to_string(owned));
    // Who owns at least one sees how many; otherwise the price stands there with its "bean".
    row->setNodeVisiable("quantity", owned >= 1);
    row->setNodeVisiable("bean", owned < 1);
    row->setNodeVisiable("money", owned < 1);
    row->setNodeVisiable("tag", tag >= 1);
    if (tag >= 1) row->setSpriteFrameName("tag", "icon_tag_" + std::to_string(tag) + ".png");

    auto* icon = row->find<Sprite>("icon");
    const std::string kind = JsonUtil::getString(item, user2::Animation);
    // An address gives a picture and no listener on "btn"; a number gives an animation and a
    // throw; an empty kind gives neither.
    if (kind.starts_with("http://") || kind.starts_with("https://")) {
        if (icon) qel::QELDirector::getInstance()->downloadSprite(kind, icon, ItemSize, this);
    } else if (!kind.empty()) {
        const int code = qel::StringUtil::stringToInt(kind);
        show(icon, code);
        row->addClickEventListener(
            "btn", [this, id = JsonUtil::getInt(item, user2::Number), code, price] { throwItem(id, code, price); });
    }
    // Comes after show(), which may have changed the frame and with it the size to scale from.
    if (icon) icon->scaleToSize(ItemSize);
    return root;
}

void PlayerCard::throwItem(int id, int code, int price) {
    // At a price of 500 and for player 42 a red packet reads "500 1 42". An empty gift makes
    // SpentItems skip the gift step.
    const std::string gift = MainUtil::isRedPacket(code) ? qel::StringUtil::fill("%d 1 %d", price, player_.id) : "";
    spent_->spend(game_, {std::to_string(code), id, {code, "", player_.id}, gift}, owner());
}
