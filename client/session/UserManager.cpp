/*
 * Holds the one session model and answers for its user, records, coins and settings. The user's id
 * is part of each settings key, so the same call reads another value after a change of user. Two
 * counters spot what comes too late: scoreNews_ for answers about coins, and visit_ for callbacks
 * from an earlier sign-in. emptyUser resets the model between users without replacing the object.
 */
#include "session/UserManager.h"

#include "engine/scene/Notifications.h"
#include "engine/store/Secrets.h"
#include "engine/store/Settings.h"

#include <algorithm>
#include <cstdio>
#include <utility>

namespace {

UserManager* instance = nullptr;

template <class T, class Matches>
T* findFirst(const std::vector<T*>& records, Matches matches) {
    for (T* record : records)
        if (matches(*record)) return record;
    return nullptr;
}

} // namespace

UserManager* UserManager::getInstance() {
    if (!instance) instance = new UserManager;
    return instance;
}

void UserManager::purgeDataManager() {
    // The old object is let go but not destroyed, so what belongs to the sign-in has to be
    // released here.
    if (instance) instance->belongings_.clear();
    instance = nullptr; // screens may still hold its records
}

Zone* UserManager::getZone(int id) const {
    return findFirst(zones, [id](const Zone& zone) { return zone.id == id; });
}

Game* UserManager::getGame(int type) const {
    return findFirst(games, [type](const Game& game) { return game.type == type; });
}

UserService* UserManager::getUserService(int type) const {
    return findFirst(userServices, [type](const UserService& service) { return service.type == type; });
}

void UserManager::pushZone(Zone* zone) {
    // Null is ignored, and so is a zone whose id is known: the first one stays.
    if (zone && !getZone(zone->id)) zones.push_back(zone);
}

std::string UserManager::getUserServiceDesc() const {
    std::string text;
    for (const UserService* service : userServices) {
        if (service->description.empty()) continue;
        text += service->description;
        if (service != userServices.back()) text += '\n';
    }
    return text;
}

bool UserManager::takeScore(std::int64_t score, unsigned newsBefore) {
    // With scoreNews_ at 5, an answer asked for at 4 is turned down and changes nothing.
    if (newsBefore != scoreNews_) return false;
    // Counts even when the amount is the same, so that other answers still under way count as old.
    ++scoreNews_;
    // A negative score is stored as 0, and listeners are called only if the stored amount really
    // changed.
    const std::int64_t before = std::exchange(user.score, std::max<std::int64_t>(score, 0));
    if (user.score != before) engine::notifications().post("refreshData");
    return true;
}

void UserManager::emptyUser() {
    // Released while `user` still holds the one who leaves.
    belongings_.clear();
    User signedOut;
    // Rescued before the fresh record replaces the old one; everything else in it, the id
    // included, goes back to its default.
    signedOut.medals = std::move(user.medals);
    signedOut.medalId = user.medalId;
    user = std::move(signedOut);
    // Lets forThisUser tell two visits of one user apart: when user 7 leaves and returns, the id
    // matches again but the visit does not.
    ++visit_;
    hallKnowsWishes = false;
    adEnabled = true;
    adItems.clear();
    // The lists of pointers free no records. Those made by keep live on, so a screen that still
    // shows one can go on reading it.
    rooms.clear();
    games.clear();
    zones.clear();
    products.clear();
    payments.clear();
    adTypes.clear();
    notices.clear();
    userBinders.clear();
    scoreRanks.clear();
    dailyGifts.clear();
    chatPhrases.clear();
    adClickTimes.clear();
    userServices.clear();
}

// The length is that of the keys which earlier versions stored.
std::string UserManager::getNewKey(const char* name) const {
    char key[128];
    // "push_msg_id" of user 7 becomes "push_msg_id_7". The buffer holds 127 characters and the
    // end, so a name must leave room for the id.
    std::snprintf(key, sizeof key, "%s_%d", name, user.id);
    return key;
}

bool UserManager::getBoolForKey(const char* name, bool fallback) const {
    return engine::settings().getBool(getNewKey(name), fallback);
}

int UserManager::getIntegerForKey(const char* name, int fallback) const {
    return engine::settings().getInt(getNewKey(name), fallback);
}

float UserManager::getFloatForKey(const char* name, float fallback) const {
    return engine::settings().getFloat(getNewKey(name), fallback);
}

double UserManager::getDoubleForKey(const char* name, double fallback) const {
    return engine::settings().getDouble(getNewKey(name), fallback);
}

std::string UserManager::getStringForKey(const char* name, const std::string& fallback) const {
    return engine::settings().getString(getNewKey(name), fallback);
}

void UserManager::setBoolForKey(const char* name, bool value) { engine::settings().setBool(getNewKey(name), value); }

void UserManager::setIntegerForKey(const char* name, int value) { engine::settings().setInt(getNewKey(name), value); }

void UserManager::setFloatForKey(const char* name, float value) { engine::settings().setFloat(getNewKey(name), value); }

void UserManager::setDoubleForKey(const char* name, double value) {
    engine::settings().setDouble(getNewKey(name), value);
}

void UserManager::setStringForKey(const char* name, const std::string& value) {
    engine::settings().setString(getNewKey(name), value);
}

std::string UserManager::getSecretForKey(const char* name) const { return engine::secrets().get(getNewKey(name)); }

void UserManager::setSecretForKey(const char* name, const std::string& value) {
    engine::secrets().set(getNewKey(name), value);
}
