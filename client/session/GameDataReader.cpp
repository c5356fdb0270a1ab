// Reads what the server offers: zones, games, payments, notices, gifts, ads and products.
#include "session/UserManager.h"

#include "engine/core/Log.h"
#include "framework/FunctionFactory.h"
#include "framework/JsonUtil.h"
#include "framework/StringUtil.h"

#include <unordered_map>

using rapidjson::Value;

namespace {

// Empties the list and fills it with a record for each element; a value that is no array changes nothing.
template <class T, class Read>
void rebuild(std::vector<T*>& list, const Value& array, Read read) {
    if (!array.IsArray()) return;
    list.clear();
    for (const Value& element : array.GetArray())
        list.push_back(read(element));
}

} // namespace

Zone* UserManager::readZone(const Value& value) {
    Zone zone;
    zone.id = JsonUtil::getInt(value, "24");
    zone.minScore = JsonUtil::getInt(value, "t");
    zone.maxScore = JsonUtil::getInt(value, "u");
    zone.onlineCount = JsonUtil::getInt(value, "41");
    zone.baseScore = JsonUtil::getInt(value, "7");
    zone.textV = JsonUtil::getString(value, "v");
    zone.text11 = JsonUtil::getString(value, "11");
    zone.gameType = JsonUtil::getInt(value, "40");
    zone.kind = JsonUtil::getInt(value, "r");
    zone.capScore = JsonUtil::getInt(value, "8");
    zone.text13 = JsonUtil::getString(value, "13");
    zone.address = JsonUtil::getString(value, "42");
    zone.valueS = JsonUtil::getInt(value, "s");
    zone.valueN = JsonUtil::getInt(value, "N");
    zone.params = qel::StringUtil::stringToMap(JsonUtil::getString(value, "Y"), "\n");
    return keep(std::move(zone));
}

void UserManager::readZones(const Value& value) {
    if (!value.IsArray()) return;
    std::unordered_map<int, Zone*> known;
    for (Zone* zone : zones)
        known.emplace(zone->id, zone);
    for (const Value& element : value.GetArray()) {
        Zone*& zone = known[JsonUtil::getInt(element, "24")];
        if (zone)
            zone->onlineCount = JsonUtil::getInt(element, "41"); // the rest stays as long as he is signed in
        else
            zones.push_back(zone = readZone(element));
    }
}

// The modules of payments and ads are told their settings once they are listed: they may look themselves up.
void UserManager::readPayments(const Value& value) {
    if (!value.IsArray()) return;
    payments.clear();
    fn::FunctionFactory* bus = fn::FunctionFactory::getInstance();
    for (const Value& element : value.GetArray()) {
        const std::string type = JsonUtil::getString(element, "13");
        if (!bus->containsFunction(type)) {
            engine::log("invalid payment type %s", type.c_str());
            continue;
        }
        payments.push_back(keep(Payment{type, JsonUtil::getString(element, "W")}));
        bus->invoke(type, "init " + JsonUtil::getString(element, "Y"));
    }
}

void UserManager::readAdTypes(const Value& value) {
    if (!value.IsArray()) return;
    adTypes.clear();
    for (const Value& element : value.GetArray()) {
        const std::string name = JsonUtil::getString(element, "13");
        // These two commands run the rotation: a network of that name would make it ask itself without end.
        if (name == "videoad" || name == "showVideoAd") continue;
        AdType* network = keep(AdType{name, JsonUtil::getInt(element, "40"), JsonUtil::getInt(element, "z"),
                                      JsonUtil::getInt(element, "y"), JsonUtil::getInt(element, "x", 1)});
        adTypes.push_back(network);
        if (network->weight >= 1)
            fn::FunctionFactory::getInstance()->invoke(network->name, "init " + JsonUtil::getString(element, "Y"));
    }
}

void UserManager::readNotices(const Value& value) {
    if (!value.IsArray()) return;
    notices.clear();
    for (const Value& element : value.GetArray()) {
        Message* notice = keep(Message{JsonUtil::getInt(element, "24"), JsonUtil::getInt(element, "40", 1),
                                       JsonUtil::getString(element, "o"), JsonUtil::getString(element, "p"),
                                       JsonUtil::getString(element, "K"), JsonUtil::getString(element, "q")});
        notices[notice->kind].push_back(notice);
        noticePending = notice->kind == Message::PopupKind; // the server sends the popup last
    }
}

void UserManager::readDailyGifts(const Value& value) {
    rebuild(dailyGifts, value, [this](const Value& element) {
        return keep(Reward{JsonUtil::getInt(element, "Z"), JsonUtil::getString(element, "W"),
                           JsonUtil::getString(element, "40")});
    });
}

void UserManager::readProducts(const Value& value) {
    rebuild(products, value, [this](const Value& element) {
        Product product;
        product.id = JsonUtil::getInt(element, "24");
        product.value35 = JsonUtil::getInt(element, "35");
        product.valueQ = JsonUtil::getInt(element, "Q");
        product.value43 = JsonUtil::getInt(element, "43");
        product.tag = JsonUtil::getInt(element, "P");
        product.showButton = JsonUtil::getInt(element, "R");
        product.kind = JsonUtil::getString(element, "40");
        product.title = JsonUtil::getString(element, "W");
        product.icon = JsonUtil::getString(element, "14");
        product.detail = JsonUtil::getString(element, "11");
        return keep(std::move(product));
    });
}

void UserManager::readGameDailyData(const Value& value) {
    readNotices(JsonUtil::getValue(value, "C"));
    readDailyGifts(JsonUtil::getValue(value, "B"));
    giftDay = JsonUtil::getInt(value, "M");
}

void UserManager::readGameData(const Value& value) {
    zones.clear();
    readZones(JsonUtil::getValue(value, "50"));
    readPayments(JsonUtil::getValue(value, "w"));
    readGameDailyData(value);
    readAdTypes(JsonUtil::getValue(value, "A"));
    scrollText = JsonUtil::getString(value, "D");
    rebuild(games, JsonUtil::getValue(value, "U"), [this](const Value& element) {
        return keep(Game{JsonUtil::getInt(element, "24"), JsonUtil::getString(element, "W"),
                         JsonUtil::getInt(element, "P"), JsonUtil::getInt(element, "L"),
                         JsonUtil::getString(element, "42")});
    });

    version = nullptr;
    const Value& current = JsonUtil::getValue(value, "G");
    if (current.IsObject()) {
        version = keep(AppVersion{JsonUtil::getString(current, "13"), JsonUtil::getString(current, "E"),
                                  JsonUtil::getString(current, "F"), JsonUtil::getInt(current, "Z"),
                                  JsonUtil::getInt(current, "40")});
        engine::log("version %s %s", version->versionName.c_str(), version->command.c_str());
    }

    adItems.clear();
    const Value& banners = JsonUtil::getValue(value, "H");
    if (!banners.IsArray()) return;
    for (const Value& element : banners.GetArray()) {
        AdItem item;
        item.id = JsonUtil::getInt(element, "24");
        item.title = JsonUtil::getString(element, "W");
        item.command = JsonUtil::getString(element, "K");
        item.labelText = JsonUtil::getString(element, "15");
        item.imageUrl = JsonUtil::getString(element, "J");
        item.type = JsonUtil::getString(element, "40");
        item.placement = JsonUtil::getString(element, "I");
        adItems[item.placement] = keep(item);
    }
}
