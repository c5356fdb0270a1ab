// Reads the user that the server sends with a sign-in or a refresh.
#include "session/UserManager.h"

#include "engine/core/Log.h"
#include "framework/FunctionFactory.h"
#include "framework/JsonUtil.h"
#include "framework/QELDirector.h"
#include "framework/StringUtil.h"
#include "wire/user2.h"

namespace {

std::vector<int> readMedals(const rapidjson::Value& value) {
    std::vector<int> medals;
    if (value.IsArray())
        for (const rapidjson::Value& medal : value.GetArray())
            if (medal.IsInt()) medals.push_back(medal.GetInt());
    return medals;
}

void setAudioType(int type) {
    qel::QELDirector::getInstance()->audioType = type;
    engine::log("setAudioType %d", type);
}

// The server's preference for the user becomes one of the user's settings here.
void storePreference(const std::string& name, const rapidjson::Value& value) {
    UserManager* session = UserManager::getInstance();
    const bool isAudioType = name == "audio_type";
    if (value.IsString()) {
        engine::log("read string prefer %s %s", name.c_str(), value.GetString());
        session->setStringForKey(name.c_str(), value.GetString());
        if (isAudioType) setAudioType(qel::StringUtil::stringToInt(value.GetString()));
    } else if (value.IsInt()) {
        engine::log("read int prefer %s %d", name.c_str(), value.GetInt());
        session->setIntegerForKey(name.c_str(), value.GetInt());
        if (isAudioType) setAudioType(value.GetInt());
    } else if (value.IsBool()) {
        engine::log("read bool prefer %s %d", name.c_str(), value.GetBool());
        session->setBoolForKey(name.c_str(), value.GetBool());
    }
}

// False when the server has sent none.
bool readPreferences(const rapidjson::Value& user) {
    const rapidjson::Value& preferences = JsonUtil::getValue(user, user2::Preferences);
    if (!preferences.IsObject()) return false;
    for (const auto& preference : preferences.GetObject())
        storePreference(preference.name.GetString(), preference.value);
    return true;
}

void registerForPush(const User& user) {
    fn::FunctionFactory* bus = fn::FunctionFactory::getInstance();
    bus->invoke("push", "account " + std::to_string(user.id));
    bus->invoke("push", "tag type" + std::to_string(user.userType));
    bus->invoke("push", "tag gender" + std::to_string(user.gender));
}

} // namespace

void UserManager::readUser(const rapidjson::Value& value) {
    needRefresh = false;
    user.userType = JsonUtil::getInt(value, user2::Kind);
    user.account = JsonUtil::getString(value, user2::Account);
    user.realName = JsonUtil::getString(value, user2::Name);
    user.avatar = JsonUtil::getString(value, user2::Avatar);
    user.sessionId = JsonUtil::getString(value, user2::Session);
    user.gender = JsonUtil::getInt(value, user2::Gender);
    user.id = JsonUtil::getInt(value, user2::Number);
    user.winCount = JsonUtil::getInt(value, user2::Won);
    user.runCount = JsonUtil::getInt(value, user2::RunAway);
    user.playCount = JsonUtil::getInt(value, user2::Played);
    user.levelName = JsonUtil::getString(value, user2::LevelName);
    user.level = std::max(1, JsonUtil::getInt(value, user2::Level, 1));
    user.medals = readMedals(JsonUtil::getValue(value, user2::Medals));
    user.medalId = JsonUtil::getInt(value, user2::Medal);
    readUserService(value);
    hallKnowsWishes |= JsonUtil::getString(value, user2::Once) == user2::WishHeader; // said at the sign-in alone
    if (readPreferences(value)) registerForPush(user);
    takeScore(JsonUtil::getLong(value, user2::Coins));
}

void UserManager::readUserScore(const rapidjson::Value& value) {
    // Who he is belongs to it: the answer to a change of that may have been lost.
    user.realName = JsonUtil::getString(value, user2::Name, user.realName);
    user.avatar = JsonUtil::getString(value, user2::Avatar, user.avatar);
    user.gender = JsonUtil::getInt(value, user2::Gender, user.gender);
    user.level = std::max(1, JsonUtil::getInt(value, user2::Level, user.level));
    user.levelName = JsonUtil::getString(value, user2::LevelName, user.levelName);
    user.winCount = JsonUtil::getLong(value, user2::Won, user.winCount);
    user.runCount = JsonUtil::getLong(value, user2::RunAway, user.runCount);
    user.playCount = JsonUtil::getLong(value, user2::Played, user.playCount);
    readUserService(value);
    readUserMedal(value);
    readPreferences(value); // what a round can change of them
    needRefresh = false;
    takeScore(JsonUtil::getLong(value, user2::Coins, user.score));
}

void UserManager::readUserMedal(const rapidjson::Value& value) {
    const rapidjson::Value& medals = JsonUtil::getValue(value, user2::Medals);
    if (!medals.IsArray() || medals.Empty()) return;
    user.medals = readMedals(medals);
    user.medalId = JsonUtil::getInt(value, user2::Medal);
}

void UserManager::readUserService(const rapidjson::Value& value) {
    const rapidjson::Value& services = JsonUtil::getValue(value, user2::Memberships);
    if (!services.IsArray()) return;
    userServices.clear();
    for (const rapidjson::Value& service : services.GetArray())
        userServices.push_back(
            keep(UserService{JsonUtil::getInt(service, user2::Number), JsonUtil::getInt(service, user2::Kind),
                             JsonUtil::getString(service, user2::Text)}));
}

void UserManager::readUserBind(const rapidjson::Value& value) {
    userBinders.clear();
    if (!value.IsArray()) return;
    for (const rapidjson::Value& binder : value.GetArray())
        userBinders.push_back(
            keep(UserBinder{JsonUtil::getInt(binder, user2::Binding), JsonUtil::getInt(binder, user2::BindingState)}));
}

void UserManager::readConfig(const rapidjson::Value& root) {
    const rapidjson::Value& config = JsonUtil::getValue(root, user2::Config);
    if (!config.IsObject()) return;
    for (const auto& member : config.GetObject()) {
        const char* name = member.name.GetString();
        const rapidjson::Value& value = member.value;
        std::string text;
        if (value.IsString()) {
            text = value.GetString();
            engine::log("read string config %s %s", name, text.c_str());
        } else if (value.IsInt()) {
            text = std::to_string(value.GetInt());
            engine::log("read int config %s %s", name, text.c_str());
        } else if (value.IsBool()) {
            text = value.GetBool() ? "true" : "false";
            engine::log("read bool property %s %d", name, value.GetBool());
        } else {
            continue;
        }
        fn::FunctionFactory::getInstance()->invoke("config", std::string("set ") + name + " " + text);
    }
}
