// Reads what the server offers: zones, games, payments, notices, gifts, ads and products.
#include "session/UserManager.h"

#include "engine/core/Log.h"
#include "framework/FunctionFactory.h"
#include "framework/JsonUtil.h"
#include "framework/StringUtil.h"
#include "wire/game2/shop.h"

#include <unordered_map>

using rapidjson::Value;

namespace {

// Empties the list and fills it with a record for each element; a value that is no array changes nothing.
template <class T, class Read>
void rebuild(std::vector<T*>& list, const Value& array, Read read) {
    if (!array.IsArray()) return;
    // Only the pointers go. The records themselves belong to keep(), so a screen that still holds
    // one is not left with a dangling pointer.
    list.clear();
    for (const Value& element : array.GetArray())
        list.push_back(read(element));
}

} // namespace

// Fills a local record and hands it to keep(), whose pointer is what the lists store. It doesn't
// add the zone to a list itself; that is left to the caller.
Zone* UserManager::readZone(const Value& value) {
    Zone zone;
    zone.id = JsonUtil::getInt(value, game2::Id);
    zone.minScore = JsonUtil::getInt(value, game2::zone::Minimum);
    zone.maxScore = JsonUtil::getInt(value, game2::zone::Maximum);
    zone.onlineCount = JsonUtil::getInt(value, game2::zone::Online);
    zone.baseScore = JsonUtil::getInt(value, game2::zone::Stake);
    zone.textV = JsonUtil::getString(value, game2::zone::TextV);
    zone.text11 = JsonUtil::getString(value, game2::zone::Text11);
    zone.gameType = JsonUtil::getInt(value, game2::zone::Game);
    zone.kind = JsonUtil::getInt(value, game2::zone::Kind);
    zone.capScore = JsonUtil::getInt(value, game2::zone::Cap);
    zone.text13 = JsonUtil::getString(value, game2::zone::Text13);
    zone.address = JsonUtil::getString(value, game2::zone::Address);
    zone.valueS = JsonUtil::getInt(value, game2::zone::Offset);
    zone.valueN = JsonUtil::getInt(value, game2::zone::ValueN);
    // The settings come as one text with a line for each entry.
    zone.params = qel::StringUtil::stringToMap(JsonUtil::getString(value, game2::zone::Settings), "\n");
    return keep(std::move(zone));
}

// Merges zones into the list instead of rebuilding it: a known id gets a new online count, an
// unknown one is read in full and appended. Zones that the array leaves out stay in the list.
void UserManager::readZones(const Value& value) {
    if (!value.IsArray()) return;
    std::unordered_map<int, Zone*> known;
    for (Zone* zone : zones)
        known.emplace(zone->id, zone);
    for (const Value& element : value.GetArray()) {
        // The reference points into the map, and an unknown id gets a null entry there. Storing
        // the new zone through it makes the id known at once. With zone 1 listed and the ids 1, 2,
        // 2 arriving, 1 is updated, the first 2 is appended and the second 2 merely updates its
        // count.
        Zone*& zone = known[JsonUtil::getInt(element, game2::Id)];
        if (zone)
            zone->onlineCount =
                JsonUtil::getInt(element, game2::zone::Online); // the rest stays as long as he is signed in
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
        const std::string type = JsonUtil::getString(element, game2::provider::Name);
        // A payment can be used only through its module on the bus, so a type that has none is
        // logged and left out.
        if (!bus->containsFunction(type)) {
            engine::log("invalid payment type %s", type.c_str());
            continue;
        }
        payments.push_back(keep(Payment{type, JsonUtil::getString(element, game2::provider::Title)}));
        bus->invoke(type, "init " + JsonUtil::getString(element, game2::provider::Settings));
    }
}

void UserManager::readAdTypes(const Value& value) {
    if (!value.IsArray()) return;
    adTypes.clear();
    for (const Value& element : value.GetArray()) {
        const std::string name = JsonUtil::getString(element, game2::provider::Name);
        // These two commands run the rotation: a network of that name would make it ask itself without end.
        if (name == "videoad" || name == "showVideoAd") continue;
        // A network that names no weight gets 1 and so takes part in the rotation.
        AdType* network = keep(AdType{name, JsonUtil::getInt(element, game2::provider::Place),
                                      JsonUtil::getInt(element, game2::provider::ValueZ),
                                      JsonUtil::getInt(element, game2::provider::CoolDown),
                                      JsonUtil::getInt(element, game2::provider::Weight, 1)});
        adTypes.push_back(network);
        // A network with a weight below 1 stays listed, but its module gets no settings here, and
        // showAd() never draws it.
        if (network->weight >= 1)
            fn::FunctionFactory::getInstance()->invoke(
                network->name, "init " + JsonUtil::getString(element, game2::provider::Settings));
    }
}

void UserManager::readNotices(const Value& value) {
    if (!value.IsArray()) return;
    // All kinds are emptied together, so a kind that is absent from the new array doesn't keep its
    // old notices.
    notices.clear();
    for (const Value& element : value.GetArray()) {
        // A notice without a kind counts as kind 1, which is BoardKind.
        Message* notice =
            keep(Message{JsonUtil::getInt(element, game2::Id), JsonUtil::getInt(element, game2::notice::Kind, 1),
                         JsonUtil::getString(element, game2::notice::TextO), JsonUtil::getString(element, game2::Text),
                         JsonUtil::getString(element, game2::notice::Command),
                         JsonUtil::getString(element, game2::notice::Argument)});
        notices[notice->kind].push_back(notice);
        // Set anew for each notice, so the last one decides: the kinds 1, 6, 5 end with true.
        noticePending = notice->kind == Message::PopupKind; // the server sends the popup last
    }
}

// Goes through rebuild(), so data without a list of gifts leaves the present ones standing.
void UserManager::readDailyGifts(const Value& value) {
    rebuild(dailyGifts, value, [this](const Value& element) {
        return keep(Reward{JsonUtil::getInt(element, game2::gift::Amount),
                           JsonUtil::getString(element, game2::gift::Title),
                           JsonUtil::getString(element, game2::gift::Kind)});
    });
}

void UserManager::readProducts(const Value& value) {
    rebuild(products, value, [this](const Value& element) {
        Product product;
        product.id = JsonUtil::getInt(element, game2::Id);
        product.value35 = JsonUtil::getInt(element, game2::product::Price);
        product.valueQ = JsonUtil::getInt(element, game2::product::ValueQ);
        product.value43 = JsonUtil::getInt(element, game2::product::Value43);
        product.tag = JsonUtil::getInt(element, game2::Tag);
        product.showButton = JsonUtil::getInt(element, game2::product::HasDescription);
        product.kind = JsonUtil::getString(element, game2::product::Kind);
        product.title = JsonUtil::getString(element, game2::product::Title);
        product.icon = JsonUtil::getString(element, game2::Icon);
        product.detail = JsonUtil::getString(element, game2::product::Detail);
        return keep(std::move(product));
    });
}

// The part of the game data that can also be read by itself: notices, gifts and the gift day.
// Zones, payments and ads are not touched, so their modules are not started again.
void UserManager::readGameDailyData(const Value& value) {
    readNotices(JsonUtil::getValue(value, game2::data::Notices));
    readDailyGifts(JsonUtil::getValue(value, game2::data::Gifts));
    giftDay = JsonUtil::getInt(value, game2::data::GiftDay);
}

// Reads the whole of the game data. Lists whose value is no array mostly keep what they had, but
// zones, the version and the banners are reset first and end up empty without new data.
void UserManager::readGameData(const Value& value) {
    // Without this, readZones() would find the old ids and refresh nothing but their online
    // counts. Emptied first, the list is built anew with all fields, in the order of the data.
    zones.clear();
    readZones(JsonUtil::getValue(value, game2::data::Zones));
    readPayments(JsonUtil::getValue(value, game2::data::Payments));
    readGameDailyData(value);
    readAdTypes(JsonUtil::getValue(value, game2::data::Ads));
    scrollText = JsonUtil::getString(value, game2::data::Marquee);
    rebuild(games, JsonUtil::getValue(value, game2::data::Games), [this](const Value& element) {
        return keep(Game{JsonUtil::getInt(element, game2::game::Type), JsonUtil::getString(element, game2::game::Name),
                         JsonUtil::getInt(element, game2::game::ValueP), JsonUtil::getInt(element, game2::game::ValueL),
                         JsonUtil::getString(element, game2::game::Address)});
    });

    // Null means that the data names no version. The earlier record isn't freed here, just no
    // longer pointed to.
    version = nullptr;
    const Value& current = JsonUtil::getValue(value, game2::data::Version);
    if (current.IsObject()) {
        version = keep(AppVersion{
            JsonUtil::getString(current, game2::version::Name), JsonUtil::getString(current, game2::version::Command),
            JsonUtil::getString(current, game2::version::TextF), JsonUtil::getInt(current, game2::version::Number),
            JsonUtil::getInt(current, game2::version::Mode)});
        engine::log("version %s %s", version->versionName.c_str(), version->command.c_str());
    }

    // Emptied before the array check, unlike in rebuild(): without a list of banners none is
    // shown, rather than the old ones.
    adItems.clear();
    const Value& banners = JsonUtil::getValue(value, game2::data::Banners);
    if (!banners.IsArray()) return;
    for (const Value& element : banners.GetArray()) {
        AdItem item;
        item.id = JsonUtil::getInt(element, game2::Id);
        item.title = JsonUtil::getString(element, game2::banner::Title);
        item.command = JsonUtil::getString(element, game2::banner::Command);
        item.labelText = JsonUtil::getString(element, game2::banner::Label);
        item.imageUrl = JsonUtil::getString(element, game2::banner::Picture);
        item.type = JsonUtil::getString(element, game2::banner::Kind);
        item.placement = JsonUtil::getString(element, game2::banner::Place);
        // There is one banner for each placement; if two elements name the same one, the later
        // takes its place.
        adItems[item.placement] = keep(item);
    }
}
