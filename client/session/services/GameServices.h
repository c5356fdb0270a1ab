// What the application does for the player on the server: it signs him in and out, runs activities, buys, joins tables,
// keeps friends, spends items.
//
// Screens reach these through the named commands and leave before the answer comes: no request is dropped with a
// screen. Who waits for an outcome hears it on the bus, under a name that ends in "_callback". What the server refuses
// it explains itself; what fails shows a tip.
#pragma once

#include "framework/Owner.h"
#include "session/GameData.h"

#include <functional>
#include <map>
#include <string>

// Of the player's settings: the words of a friend request that the hall has not taken. He finds them in the next one.
inline constexpr char GreetingDraft[] = "greeting_draft";

class GameServices {
public:
    virtual ~GameServices() = default;

    // --- The session (SignIn.cpp)

    // The login screens have filled in the user: loads what the hall offers and shows the lobby.
    void onLoginSuccess();
    // Posted to all screens when that fails. The user is out again and can try once more.
    static constexpr const char* HallNotLoaded = "hallNotLoaded";
    // What this phone forgets of who signs out. Without his name a guest never gets his account back: only he himself
    // may say so.
    enum class Forget { Password, Guest };
    // Tells the server, then ends the session here as well, whether the server could be reached or not.
    void doLogout(Forget forget = Forget::Password);
    // The hall has refused a request because the session has expired. The user reads so, and the session ends.
    void expireSession();
    // The end of every session: the login screen follows, and nothing that was begun for the user outlives it. The
    // scenes beneath the shown one go too, so a screen may keep the pointers that it has to the game data.
    void endSession();
    // Asks for new messages every five minutes, from five minutes on, and soon after NewsWait. One poll runs, however
    // often it is started.
    void startPushPoll();
    // Posted when something has come for the player that no screen shows.
    static constexpr const char* NewsWait = "newsWait";
    void checkNewPushMsg(float seconds);
    // Runs the task at once when the player is in, else as soon as he sees the lobby: somebody may open the app by a
    // link to a room. Of several tasks of that name the last one runs.
    void whenSignedIn(const std::string& name, std::function<void()> task);

    // --- Activities: a reward for something that happens outside, such as a share or a video (Activities.cpp)

    // Reads what the activity asks for, and asks the player when it says so. What it opens comes over the scene of now,
    // or not at all: he may have gone to a table.
    void doActivity(const std::string& activityId, const std::string& flag);
    // Has the module do its part, and claims the reward at once or when onActivityCallback tells that it is done.
    void executeActivity(const std::string& activityId, const std::string& module, const std::string& command,
                         int mode);
    // Claims the reward.
    void executeActivity(const std::string& activityId, const std::map<std::string, std::string>& parameters);
    void onActivityCallback(bool ok, const std::map<std::string, std::string>& parameters = {});

    std::string pendingActivityId; // whose part outside is awaited; empty: none

    // --- Purchases (Purchases.cpp)

    // Lets the player choose how to pay when there is a choice.
    void doBuy(const std::string& productId);
    void doBuy(const std::string& productId, const std::string& payType);
    // Whether the purchase that has just ended is the player's own. A payment module takes its time: the buyer may have
    // signed out, and what he has paid for must not reach the next one.
    bool takePayment();
    // Has the server confirm what the store reports as paid. Until it has heard of that, it is told at every sign-in.
    virtual void onPaySuccess(const std::string& receipt, const std::string& signature);

    // --- Friends and blocked chats (Friends.cpp). Each tells of its success on "<name>_callback". When the hall
    // refuses, or was not heard, "refreshList_callback" has the contact list ask how it is.

    void acceptRelation(const std::string& relationId);
    void acceptFriend(const std::string& userId);
    // With the mode "0" the player is told that the request is on its way.
    void requestFriend(const std::string& userId, const std::string& mode, const std::string& greeting);
    void deleteRelation(const std::string& userId);
    void refuseFriend(const std::string& userId);
    void addBlock(const std::string& sessionId);
    void deleteBlock(const std::string& sessionId);

    // --- Actions, gifts and items (Property.cpp)

    void doAction(const std::string& actionId);
    // "score <amount> <w> <user>", where -1 stands for whoever comes first
    void giveAction(const std::string& argument);
    // The user's coins have changed on the server: they are read again, until that succeeds. Whatever shows them hears
    // "refreshData".
    static void refreshScore();
    void exchangeProperty(const std::string& propertyId, const std::string& detail);
    void buyPropertyTypes(const std::string& propertyId);
    // The tag comes back with the outcome, on the bus and, for whoever listens beneath other screens, as a notification
    // that holds the same text. What is thrown at one player is not what is thrown at another.
    static constexpr const char* ItemAnswered = "itemAnswered"; // "consumeSuccess <tag>", "consumeFault <tag>"
    void consumeProperty(const std::string& tag, const std::string& propertyId, const std::string& forWhom = {});

    // --- Ads and product details (Ads.cpp)

    void reportAd(int adId);
    void adItemAction(const std::string& itemId);
    void showDetail(const std::string& productId);

    // --- To a table (Joining.cpp). The player's last choice counts, whichever answer comes last.

    // With the key of a text among those of "main" he reads there why he has come to the zones, and to no table.
    void showZones(int gameType, const char* why = nullptr);
    void joinRoom(const std::string& roomNumber);
    void joinMatch(int matchId);
    void applyMatch(int matchId);
    // Another player wants him there: he reads what it is and costs, and decides.
    void offerRoom(int number);
    void offerMatch(int matchId);
    // -1 for a table that is no friend room, or no match.
    void joinGame(const Zone* zone, int roomId, int matchId);
    // Joins once the zone of a match is known.
    void checkJoinGame(int zoneId, int gameType, int roomId, int matchId);
    // He is on his way to a table: no earlier choice takes him away from it.
    void arrive() { setOut(); }

private:
    qel::Owner setOut();
    void enterLobby();
    void askForNewsSoon();
    void tellPayments();
    void giveUpEntering();
    void forgetUser();

    bool isEntering_ = false; // somebody has signed in and does not see the lobby yet
    std::map<std::string, std::function<void()>> waiting_;
    bool hasExpired_ = false;                      // and the user is being told
    double newsAskedAt_ = 0;                       // by the director's clock
    int buyer_ = 0;                                // the user whose purchase a payment module is busy with
    qel::Owner journey_;                           // of the questions that lead to a table or to the zones
    qel::Owner detail_;                            // of the product that is asked for
    std::map<std::string, qel::Owner> activities_; // of the questions what they ask for
};
