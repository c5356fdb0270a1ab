// Friends and blocked chats. These services differ in little more than their names.
#include "session/GameServices.h"

#include "framework/StringUtil.h"
#include "session/ServiceCall.h"
#include "ui/MessageController.h"

namespace {

// One request about a friend or a chat, as a row of data: where it goes, how the id is sent, and
// what happens on success. change() carries it out, so a new request of this sort needs a row and
// a one-line method.
struct Relation {
    service::Method method;
    const char* path;
    const char* idKey; // of the form; null: the id stands in the path
    service::Keys keys;
    const char* tip; // of the resource "main"
    const char* callback;
};

// The end of a friendship is refused without a word.
constexpr service::Keys Ends{"l"};

using service::Method;
// Blocking and unblocking share this path and differ in the HTTP method. The id fills {id}, so
// their rows have no form key.
constexpr const char* BlockPath = "/rest/message2/chat/session/{id}/block";
// This request names the relation, under "o"; the other friend requests name the user, under "p".
constexpr Relation AcceptRelation{Method::Post,     "/rest/friend2/acceptRelation", "o",
                                  service::Friends, "accept_relation_ok",           "acceptRelation_callback"};
constexpr Relation AcceptFriend{Method::Post,     "/rest/friend2/acceptFriend", "p",
                                service::Friends, "accept_relation_ok",         "acceptFriend_callback"};
constexpr Relation RequestFriend{Method::Post,     "/rest/friend2/requestFriend", "p",
                                 service::Friends, "request_friend_ok",           "requestFriend_callback"};
constexpr Relation DeleteRelation{Method::Post, "/rest/friend2/deleteFriend", "p",
                                  Ends,         "delete_friend_ok",           "deleteRelation_callback"};
constexpr Relation RefuseFriend{Method::Post, "/rest/friend2/refuseFriend", "p",
                                Ends,         "refuse_friend_ok",           "refuseFriend_callback"};
constexpr Relation AddBlock{Method::Post, BlockPath, nullptr, service::Chat, "block_session_ok", "addBlock_callback"};
constexpr Relation DeleteBlock{Method::Delete,        BlockPath, nullptr, service::Chat, "delete_block_session_ok",
                               "deleteBlock_callback"};

// Sends the request of one row. The values may bring further form fields, to which the id is added
// if the row has a key for it.
void change(const Relation& relation, const std::string& id, qel::QELDirector::Params values = {},
            bool showsTip = true) {
    if (relation.idKey) values[relation.idKey] = id;
    // The row is captured by reference because the reply may come after this function has
    // returned. Pass only rows that live as long as the program, as the constants above do, never
    // a local one. showsTip is copied for the same reason.
    const auto tell = [&relation, showsTip](const service::Reply&) {
        if (showsTip) MessageController::tipRes("main", relation.tip);
        // The callback is told even when no tip is shown, so a screen can rely on it.
        fn::FunctionFactory::getInstance()->invoke(relation.callback, "");
    };
    service::ask({.method = relation.method,
                  .path = relation.path,
                  .id = id,
                  .values = std::move(values),
                  .keys = relation.keys,
                  .onSuccess = tell});
}

} // namespace

void GameServices::acceptRelation(const std::string& relationId) { change(AcceptRelation, relationId); }
void GameServices::acceptFriend(const std::string& userId) { change(AcceptFriend, userId); }
void GameServices::deleteRelation(const std::string& userId) { change(DeleteRelation, userId); }
void GameServices::refuseFriend(const std::string& userId) { change(RefuseFriend, userId); }
void GameServices::addBlock(const std::string& sessionId) { change(AddBlock, sessionId); }
void GameServices::deleteBlock(const std::string& sessionId) { change(DeleteBlock, sessionId); }

void GameServices::requestFriend(const std::string& userId, const std::string& mode, const std::string& greeting) {
    qel::QELDirector::Params values{{"m", mode}};
    // An empty greeting leaves "n" out of the form altogether.
    if (!greeting.empty()) values["n"] = qel::StringUtil::urlEncode(greeting); // whatever the player has typed
    // The tip appears for mode "0" only. For user "42", mode "1" and greeting "hi" the form is
    // p=42, m=1, n=hi, and success calls requestFriend_callback without a tip.
    change(RequestFriend, userId, std::move(values), mode == "0");
}
