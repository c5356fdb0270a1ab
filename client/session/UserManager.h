// The session model: the signed-in user, what the game data offers, the settings kept for each user, and the rotation
// of the ad networks. Screens read its fields directly; all of it belongs to the engine thread.
#pragma once

#include "framework/Owner.h"
#include "session/GameData.h"
#include "session/User.h"

#include <rapidjson/document.h>

#include <cstdint>
#include <ctime>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <tuple>
#include <typeindex>
#include <utility>
#include <vector>

class UserManager {
public:
    static UserManager* getInstance();
    // The next getInstance makes a new one.
    static void purgeDataManager();

    bool adEnabled = true; // interstitials are shown; a purchase ends that until sign-out
    User user;
    std::map<std::string, AdItem*> adItems; // by placement
    std::map<int, Room*> rooms;             // friend rooms by id
    std::vector<Game*> games;
    std::vector<Zone*> zones;
    std::vector<Product*> products;
    std::vector<Payment*> payments;
    std::vector<AdType*> adTypes;
    std::map<int, std::vector<Message*>> notices; // by kind
    std::vector<UserBinder*> userBinders;
    std::vector<ScoreRank> scoreRanks;
    std::vector<Reward*> dailyGifts;
    std::vector<std::string> chatPhrases;            // the tables fill it
    std::map<std::string, std::time_t> adClickTimes; // by network name and place
    std::vector<UserService*> userServices;
    AppVersion* version = nullptr;
    int dataDay = -1;        // day of the year of the last game data
    int giftDay = 0;         // 1 or more: a gift can be taken today
    bool needRefresh = true; // the user's wealth must be loaded again
    std::string scrollText;
    bool noticePending = false;   // a popup notice waits for the lobby
    bool hallKnowsWishes = false; // it does none twice, see session/services/ServiceCall.h

    User* getUser() { return &user; }
    // Each returns the first match, or null.
    Zone* getZone(int id) const;
    Game* getGame(int type) const;
    UserService* getUserService(int type) const;

    bool exitZone(int id) const { return getZone(id) != nullptr; }
    // Left out when a zone of that id is there.
    void pushZone(Zone* zone);
    std::vector<UserService*> getUserServices() const { return userServices; }
    bool containUserService(int type) const { return getUserService(type) != nullptr; }
    std::string getUserServiceDesc() const; // a line each
    void setGiftDay(int day) { giftDay = day; }

    // --- The user's coins. Only takeScore() writes them, and whoever shows them hears "refreshData".
    //
    // An answer of the hall may be older than what is known here: the round whose result has come was still running
    // when it was written. So whoever asks notes how many news there have been. When there are more of them by the time
    // of the answer, its coins are not taken, and the hall has to be asked anew.
    unsigned scoreNews() const { return scoreNews_; }
    bool takeScore(std::int64_t score, unsigned newsBefore);
    // What the hall tells by itself is always the latest.
    void takeScore(std::int64_t score) { takeScore(score, scoreNews_); }

    // Signs the user out of the model. The medals and what belongs to the day stay.
    void emptyUser();

    // The function as long as the user of now stays signed in; after that it does nothing. For what the hall, a popup
    // or the phone's side still owes him: it must not reach the next one.
    template <class Function>
    auto forThisUser(Function function) const {
        return [function = std::move(function), user = user.id, visit = visit_](auto&&... arguments) {
            const UserManager* now = getInstance();
            if (now->user.id == user && now->visit_ == visit) function(std::forward<decltype(arguments)>(arguments)...);
        };
    }

    // What lives as long as this sign-in: it is made when somebody first asks for it, and the next user has his own.
    template <class Thing>
    std::shared_ptr<Thing> ofThisSignIn() {
        if (std::exchange(belongingsOf_, user.id) != user.id) belongings_.clear();
        std::shared_ptr<void>& thing = belongings_[typeid(Thing)];
        if (!thing) thing = std::make_shared<Thing>();
        return std::static_pointer_cast<Thing>(thing);
    }

    // --- What the server tells of the user
    void readUser(const rapidjson::Value& value);
    void readUserScore(const rapidjson::Value& value);
    void readUserMedal(const rapidjson::Value& value);
    void readUserService(const rapidjson::Value& value);
    void readUserBind(const rapidjson::Value& value);
    // Copies the server's configuration into the bus's "config" store.
    void readConfig(const rapidjson::Value& root);

    // --- What the server offers
    Zone* readZone(const rapidjson::Value& value);
    void readZones(const rapidjson::Value& value);
    void readGameData(const rapidjson::Value& value);
    void readGameDailyData(const rapidjson::Value& value); // notices and gifts alone
    void readPayments(const rapidjson::Value& value);
    void readAdTypes(const rapidjson::Value& value);
    void readNotices(const rapidjson::Value& value);
    void readDailyGifts(const rapidjson::Value& value);
    void readProducts(const rapidjson::Value& value);
    // Answers from the list when it is there, else after one request. A failed request answers nothing.
    // `failed` is optional: without it a failed request is silent.
    void onProducts(const std::string& url, qel::Owner owner,
                    std::function<void(const std::vector<Product*>&)> callback, std::function<void()> failed = {});
    void loadGameData(const std::string& url, qel::Owner owner, std::function<void()> callback,
                      std::function<void()> failed = {});
    // At most once a day; the callback comes at once when today's data is there.
    void loadDailyData(const std::string& url, qel::Owner owner, std::function<void()> callback);
    bool isNextDay() const;

    // Keeps a record until the process ends.
    template <class T>
    T* keep(T record) {
        return &std::get<std::deque<T>>(records_).emplace_back(std::move(record));
    }

    // --- Settings of the signed-in user, under the name and the user's id; user 0 while nobody is signed in
    std::string getNewKey(const char* name) const;
    bool getBoolForKey(const char* name, bool fallback = false) const;
    int getIntegerForKey(const char* name, int fallback = 0) const;
    float getFloatForKey(const char* name, float fallback = 0) const;
    double getDoubleForKey(const char* name, double fallback = 0) const;
    std::string getStringForKey(const char* name, const std::string& fallback = {}) const;
    void setBoolForKey(const char* name, bool value);
    void setIntegerForKey(const char* name, int value);
    void setFloatForKey(const char* name, float value);
    void setDoubleForKey(const char* name, double value);
    void setStringForKey(const char* name, const std::string& value);
    // Passwords and credentials go into the store for secrets, under the same kind of key.
    std::string getSecretForKey(const char* name) const;
    void setSecretForKey(const char* name, const std::string& value);
    // Of the account form. It is filled in while nobody is signed in, so user 0 has the last user's.
    static constexpr const char* AccountPassword = "login_account_password";
    // Of the guest of this phone, for all users. It alone signs him in, so it is a secret.
    static constexpr const char* GuestName = "login_guest_username";

    // --- Ads. Of the networks that are ready and not cooling down one is drawn by weight.
    void showAd(int place, const std::string& showCommand, const std::string& readyCommand);
    void showInterstitialAd();
    void showVideoAd();
    bool isVideoAdReady() const;
    void setInterstitialClicked(const std::string& adTypeName);

private:
    unsigned visit_ = 0; // counts the sign-outs
    unsigned scoreNews_ = 0;
    int belongingsOf_ = 0;
    std::map<std::type_index, std::shared_ptr<void>> belongings_;
    std::tuple<std::deque<Zone>, std::deque<Game>, std::deque<Room>, std::deque<Payment>, std::deque<AdType>,
               std::deque<Message>, std::deque<Reward>, std::deque<AdItem>, std::deque<AppVersion>, std::deque<Product>,
               std::deque<UserService>, std::deque<UserBinder>>
        records_;
};
