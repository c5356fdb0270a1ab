// Friends and blocked chats. These services differ in little more than their names.
#include "session/services/GameServices.h"

#include "framework/JsonUtil.h"
#include "session/services/ServiceCall.h"
#include "ui/MessageController.h"
#include "wire/friend2.h"

namespace {

using service::Method;

// The end of a friendship has a code of its own besides that of all services of friends.
constexpr service::Keys Ends{friend2::Ended, friend2::Message};

enum Change { AcceptRelation, AcceptFriend, RequestFriend, DeleteRelation, RefuseFriend, AddBlock, DeleteBlock };

struct ChangeService {
    Method method;
    const char* path;
    const char* idKey; // of the form; null: the id stands in the path
    service::Keys keys;
    const char* tip;      // of the resource "main"
    const char* callback; // by which screens hear that it is done
};

constexpr const char* Block = "/rest/message2/chat/session/{id}/block";

// In the order of Change.
constexpr ChangeService Services[] = {
    {Method::Post, "/rest/friend2/acceptRelation", friend2::Relation, service::Friends, "accept_relation_ok",
     "acceptRelation_callback"},
    {Method::Post, "/rest/friend2/acceptFriend", friend2::Player, service::Friends, "accept_relation_ok",
     "acceptFriend_callback"},
    {Method::Post, "/rest/friend2/requestFriend", friend2::Player, service::Friends, "request_friend_ok",
     "requestFriend_callback"},
    {Method::Post, "/rest/friend2/deleteFriend", friend2::Player, Ends, "delete_friend_ok", "deleteRelation_callback"},
    {Method::Post, "/rest/friend2/refuseFriend", friend2::Player, Ends, "refuse_friend_ok", "refuseFriend_callback"},
    {Method::Post, Block, nullptr, service::Chat, "block_session_ok", "addBlock_callback"},
    {Method::Delete, Block, nullptr, service::Chat, "delete_block_session_ok", "deleteBlock_callback"},
};

void ask(Change change, const std::string& id, qel::QELDirector::Params texts = {}, bool showsTip = true) {
    const ChangeService& row = Services[change];
    if (row.idKey) texts[row.idKey] = id;
    const auto tell = [](const char* callback, const char* argument) {
        fn::FunctionFactory::getInstance()->invoke(callback, argument);
    };
    // What the contact list shows may not be so any more, or not yet.
    const auto greeting = texts.find(friend2::Greeting);
    const auto fail = [tell, written = greeting == texts.end() ? "" : greeting->second] {
        if (!written.empty()) service::keepDraft({GreetingDraft, written});
        tell("refreshList_callback", "contacts");
    };
    const auto refuse = [fail](const service::Reply& reply) {
        reply.runMessage();
        fail();
    };
    const auto succeed = [&row, tell, refuse, showsTip](const service::Reply& reply) {
        if (row.keys.code == Ends.code && JsonUtil::getInt(reply.body, service::Friends.code) != 0)
            return refuse(reply);
        if (showsTip) MessageController::tipRes("main", row.tip);
        tell(row.callback, "");
    };
    service::ask({.method = row.method,
                  .path = row.path,
                  .id = id,
                  .texts = std::move(texts),
                  .keys = row.keys,
                  .onSuccess = succeed,
                  .onRefused = refuse,
                  .onFailed = fail,
                  // Whose answer is lost would be told wrongly what he may do next.
                  .wish = row.method == Method::Post ? service::newWish() : "",
                  .showsWaiting = windows::areAtTable() ? std::optional(false) : std::nullopt}); // the game goes on
}

} // namespace

void GameServices::acceptRelation(const std::string& relationId) { ask(AcceptRelation, relationId); }
void GameServices::acceptFriend(const std::string& userId) { ask(AcceptFriend, userId); }
void GameServices::deleteRelation(const std::string& userId) { ask(DeleteRelation, userId); }
void GameServices::refuseFriend(const std::string& userId) { ask(RefuseFriend, userId); }
void GameServices::addBlock(const std::string& sessionId) { ask(AddBlock, sessionId); }
void GameServices::deleteBlock(const std::string& sessionId) { ask(DeleteBlock, sessionId); }

void GameServices::requestFriend(const std::string& userId, const std::string& mode, const std::string& greeting) {
    qel::QELDirector::Params texts{{friend2::Mode, mode}};
    if (!greeting.empty()) texts[friend2::Greeting] = greeting;
    ask(RequestFriend, userId, std::move(texts), mode == "0");
}
