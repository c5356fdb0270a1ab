// Asks a service of the hall, and does what all answers have in common.
//
// A reply carries a code and a message, under short keys that differ from one family of services to the next. Code 0 is
// success. With any other code the service refuses, and its message is a command line for the bus: the server says what
// the player sees of it, a tip or the shop. A request that fails altogether shows one tip and changes nothing.
// A session that has expired is no such failure: whoever watches the status 403 speaks of it.
//
//     service::ask({.path = "/rest/game2/room/{id}",
//                   .id = roomNumber,
//                   .keys = service::Game,
//                   .onSuccess = [this](const service::Reply& reply) { ... }});
//
// A request that changes something and brings no answer, or whose screen has gone by then, may have moved coins: they
// are asked for anew, so that nobody has to remember it.
//
// What must not happen twice, as it makes or costs something, is a wish of the player:
//
//     service::ask({.path = "/rest/game2/property/buy/{id}", .id = offer, .wish = service::newWish(), ...});
//
// Until its answer comes, the waiting sign lies over the screen, for ten seconds at most. A second tap asks for
// nothing; `onAnswered` hears it at once, as a screen that was opened anew gets no other answer. A hall that knows
// wishes (see hall/Wishes.h) is asked again for a day when an answer is lost, also when the screen has gone. When the
// session or the program ends before, the wish is made again at the next sign-in if it says so (`outlivesProgram`); any
// other ends with it. With any other hall the wish fails, and the player decides.
#pragma once

#include "framework/Owner.h"
#include "framework/QELDirector.h"
#include "wire/ad2.h"
#include "wire/friend2.h"
#include "wire/game2.h"
#include "wire/group2.h"
#include "wire/message2.h"
#include "wire/sns2.h"
#include "wire/user2.h"

#include <rapidjson/document.h>

#include <functional>
#include <map>
#include <optional>
#include <string>

namespace service {

// Where a family of services puts its code and its message; null: the reply has none.
struct Keys {
    const char* code = nullptr;
    const char* message = nullptr;
};
inline constexpr Keys Account{user2::Code, user2::Message};
inline constexpr Keys Game{game2::Code, game2::Message};
inline constexpr Keys Chat{message2::Code, message2::Message};
inline constexpr Keys Friends{friend2::Code, friend2::Message};
inline constexpr Keys Groups{group2::Code, group2::Message};
inline constexpr Keys Ads{ad2::Code, ad2::Message};
inline constexpr Keys Posts{sns2::Code, sns2::Message};

struct Reply {
    const rapidjson::Document& body; // lives during the call only
    int code = 0;
    std::string message;
    unsigned scoreNews = 0; // UserManager::scoreNews() when the hall was asked

    void runMessage() const;
    // Takes the user's coins from the answer. One that does not know them leaves them out, or says 0.
    void takeScore(const char* key) const;
};

enum class Method { Get, Post, Delete };

// A number for one wish. Whoever keeps it may ask for the same thing again later, even after a restart.
std::string newWish();

// Words of the player that come back when the hall refuses them and the screen on which he has typed them has gone.
struct Draft {
    std::string setting = {}; // of his, under which a screen finds them; without blanks
    std::string words = {};
};

inline constexpr float Patience = 10; // seconds that a player is kept waiting

struct Call {
    Method method = Method::Post;
    std::string path;
    std::string id;                       // stands in the path where it says "{id}"
    qel::QELDirector::Params values = {}; // are sent as they are: numbers, keys and the like
    qel::QELDirector::Params texts = {};  // arrive as they are, whatever somebody has typed
    Keys keys = {};
    std::function<void()> onAnswered = {}; // first, whatever has come of it
    std::function<void(const Reply&)> onSuccess;
    std::function<void(const Reply&)> onRefused = &Reply::runMessage;
    const char* failureTip = "msg3";      // of the resource "main"; null: nothing is shown
    std::map<int, const char*> tips = {}; // the same for statuses that have a reason of their own
    std::function<void()> onFailed = {};
    // No answer has come, and the hall is asked no more: nobody knows whether it was done. Null: as `onFailed`.
    std::function<void()> onLost = {};
    qel::Owner owner = {};
    bool useCache = false;
    bool changesCoins = false; // they are asked for anew after a success too
    std::string wish = {};     // its number; only a post has one
    std::string wishFor = {};  // sets apart what is the same for the hall: a thing for one player or for another
    // A hall that fails (500) is asked again like a silent one: what is paid for has to arrive.
    bool outlivesFaults = false;
    // What the player still wants tomorrow is kept on the disk whole, and made when he comes back. Nothing secret is.
    bool outlivesProgram = false;
    Draft draft = {};
    // The waiting sign lies over the screen until the answer comes. Unless told otherwise, it does so for wishes.
    std::optional<bool> showsWaiting = {};
    // The longest that it does so. Then the player goes on: a wish will be done later, any other call counts as lost.
    float patience = Patience;
};

// A call whose id is none ("", "." or "..") is not sent. A reply for a user who has signed out meanwhile reaches
// nobody: it would change the next one's score, or open a table for him.
void ask(Call call);

// The words come back, behind those that have come back before.
void keepDraft(const Draft& draft);
// The words that have come back under that setting. They are gone from there.
std::string takeDraft(const std::string& setting);

// The player has come back: makes the wishes that are kept whole.
void askForKept();

// The text as one part of a path, so that it neither adds a level nor begins a query.
std::string pathSegment(std::string_view text);

} // namespace service
