// Coins and items that players give to each other: to one of them, or in portions to whoever comes first. Who opens a
// gift runs it by its number, as an action: see ActionRoutes.cpp.
#include "hall/Routes.h"

#include "wire/message2.h"
#include "wire/user2.h"

#include <algorithm>
#include <random>

namespace hall {

namespace {

std::int64_t readAmount(const std::string& text) { return readNumber<std::int64_t>(text); }

Reply refused(int code, const std::string& command) { return reply({{user2::Code, code}, {user2::Message, command}}); }
Reply tip(int code, const std::string& text) { return refused(code, "tip:" + text); }

// --- Giving

constexpr std::int64_t MostCoins = 50000; // at a time; the panel of a chat offers as much
constexpr std::int64_t MostCoinsOfADay = 1'000'000;
constexpr std::int64_t MostGiftsOfADay = 20;
constexpr int RoundsOfANewcomer = 10;
constexpr std::int64_t MostCoinsOfANewcomer = 1000; // in a day: what everybody is given is there to be played with
constexpr std::int64_t MostItems = 20;

struct Gift {
    std::int64_t item = 0; // 0: coins
    std::int64_t quantity = 0;
    std::int64_t portions = 1;
    bool isRandom = false;
    int receiver = 0; // 0: whoever comes first
    std::string chat; // and is in there, if it was given in one
};

// A number that nobody comes upon by counting: whoever knows it may open the gift.
int drawNumber(Store& store) {
    static std::random_device device;
    std::uniform_int_distribution<int> numbers(1); // up to the largest that the client reads
    int number = numbers(device);
    while (!store.run("SELECT 1 FROM gifts WHERE id = ?", number).empty())
        number = numbers(device);
    return number;
}

// Coins or items as one reads them.
std::string describe(const Hall& hall, std::int64_t item, std::int64_t quantity) {
    if (item == 0) return std::to_string(quantity) + " 金币";
    const boost::json::object* record = hall.world.find("properties", int(item));
    const std::string name(record ? record->at("name").as_string().c_str() : "道具");
    return quantity > 1 ? name + " x" + std::to_string(quantity) : name;
}

// Of one player's gift nothing waits to be opened: he has it at once. The giver's message says which of both it is, in
// words that are true for him as well as for those who may take it.
Reply hand(Call& call, const Gift& gift) {
    const bool waits = gift.receiver == 0;
    const int number = drawNumber(call.hall.store);
    call.hall.store.run("INSERT INTO gifts(id, giver, receiver, score, portions, random, item, given, time, chat) "
                        "VALUES(?, ?, ?, ?, ?, ?, ?, ?, ?, ?)",
                        number, call.account->id, gift.receiver, waits ? gift.quantity : 0, gift.portions,
                        gift.isRandom, gift.item, gift.quantity, call.hall.now(), gift.chat);
    if (gift.chat.empty()) call.hall.items.sellToShow(call.account->id, "doAction:" + std::to_string(number));
    const std::string what =
        describe(call.hall, gift.item, gift.quantity) + (waits ? "，等大家点开来领" : "，已经到账");
    return reply({{user2::Code, 0}, {user2::Number, number}, {user2::GiftText, what}});
}

bool isNewcomer(const Account& account) { return account.played < RoundsOfANewcomer; }

constexpr Limit Gifts{"gifts", MostGiftsOfADay, OneDay};

Limit givenCoins(const Account& account) {
    return {"given coins", isNewcomer(account) ? MostCoinsOfANewcomer : MostCoinsOfADay, OneDay};
}

// Why the player cannot give that away today, wherever he does; "" when he can.
std::string dayLimit(const Call& call, std::int64_t coins) {
    const Account& account = *call.account;
    const Limits& limits = call.hall.limits;
    const bool isTooMuch = limits.secondsToWait(account.id, givenCoins(account), coins) > 0;
    if (isTooMuch && isNewcomer(account))
        return "打满 " + std::to_string(RoundsOfANewcomer) + " 局牌之前，每天最多送出 " +
               std::to_string(MostCoinsOfANewcomer) + " 金币";
    return isTooMuch || limits.secondsToWait(account.id, Gifts) > 0 ? "今天已经送出很多了，明天再来吧" : "";
}

Reply giveCoins(Call& call, Gift gift, std::map<std::string, std::string>& what) {
    gift.quantity = readAmount(what["score"]);
    if (gift.quantity < gift.portions) return tip(1, "无法赠送");
    if (gift.quantity > MostCoins) return tip(4, "一次送得太多了");
    if (const std::string limit = dayLimit(call, gift.quantity); !limit.empty()) return tip(4, limit);
    if (call.account->score < gift.quantity) return tip(2, "金币不足，无法赠送");
    if (!call.account->pay(gift.quantity, "送出金币")) return refused(2, whyUnpaid(*call.account, gift.quantity));
    call.hall.limits.count(call.account->id, Gifts);
    call.hall.limits.count(call.account->id, givenCoins(*call.account), gift.quantity);
    if (Account* receiver = call.hall.accounts.byId(gift.receiver)) receiver->earn(gift.quantity, "收到金币");
    return hand(call, gift);
}

// The "&quantity=1" behind the type may have become a value of its own; what counts is the number of portions.
Reply giveItems(Call& call, Gift gift, std::map<std::string, std::string>& what) {
    gift.item = readAmount(what["type"]);
    gift.quantity = gift.portions;
    const boost::json::object* item = call.hall.world.find("properties", int(gift.item));
    if (!item || gift.chat.empty()) return tip(1, "无法赠送");
    if (item->contains("credit") || item->contains("coins")) return tip(1, "兑换券只能自己用，不能送人");
    if (gift.quantity > MostItems) return tip(4, "一次送得太多了");
    if (!call.hall.items.add(call.account->id, gift.item, -gift.quantity, "送出")) return tip(2, "道具不够，无法赠送");
    if (call.hall.accounts.byId(gift.receiver)) call.hall.items.add(gift.receiver, gift.item, gift.quantity, "收到");
    return hand(call, gift);
}

// In a private chat the other player gets it and nobody else.
Reply give(Call& call) {
    Gift gift;
    gift.chat = call.request.text(user2::Chat);
    const ChatName chat = ChatName::read(gift.chat);
    if (!gift.chat.empty() && (chat.key() != gift.chat || !call.hall.chats.isIn(call.account->id, gift.chat)))
        return tip(3, "您不在这个聊天里");
    const int receiver = call.request.number(user2::Receiver);
    if (chat.kind == message2::chat::OfPlayer && receiver != chat.number) return tip(3, "请写明送给谁");
    // The message that tells of it would be refused.
    if (call.hall.chats.isUnanswered(call.account->id, chat)) return tip(3, "对方还没有回复，先等一等吧");
    if (call.request.has(user2::Receiver)) {
        if (!call.hall.findPlayer(receiver) || receiver == call.account->id) return tip(3, "找不到这位玩家");
        if (!call.hall.accounts.byId(receiver)) return tip(3, "心意领了，您自己留着玩吧"); // the house owns nothing
        gift.receiver = receiver;
    } else {
        if (call.hall.chats.isOver(gift.chat)) return tip(3, "这里的牌局已经结束，发了红包也没有人能领");
        gift.portions = std::max<std::int64_t>(1, readAmount(call.request.text(user2::Portions)));
    }
    std::map<std::string, std::string> what = readForm(call.request.text(user2::Gift));
    gift.isRandom = what["random"] == "true";
    const std::string kind = call.request.text(user2::Action);
    if (kind == "give_score") return giveCoins(call, gift, what);
    return kind == "give_property" ? giveItems(call, gift, what) : tip(1, "无法赠送");
}

// --- Opening

// What the next one finds in a gift. Everybody after him finds something too.
std::int64_t nextPortion(std::int64_t score, std::int64_t portions, bool isRandom) {
    if (portions == 1 || !isRandom) return score / portions;
    static std::random_device device;
    const std::int64_t most = std::min(score - (portions - 1), score / portions * 2);
    return std::uniform_int_distribution<std::int64_t>(1, most)(device);
}

// In a group of friends. Elsewhere others may still come.
bool hasEverybodyTaken(Hall& hall, std::int64_t gift, int giver, const ChatName& chat) {
    if (chat.kind != message2::chat::OfGroup || chat.number <= Group::LastOfTheHall) return false;
    return std::ranges::all_of(hall.groups.members(chat.number), [&](int player) {
        return player == giver ||
               !hall.store.run("SELECT 1 FROM gift_takers WHERE gift = ? AND account = ?", gift, player).empty();
    });
}

constexpr Route routes[] = {
    {"POST",
     "/rest/user2/action",
     {maybe(user2::Action), maybe(user2::Receiver), maybe(user2::Portions), maybe(user2::Gift), maybe(user2::Chat),
      maybe("quantity")},
     true,
     give},
};

} // namespace

std::span<const Route> giftRoutes() { return routes; }

Reply openGift(Call& call) {
    Store& store = call.hall.store;
    const std::int64_t id = readAmount(call.id);
    const std::vector<Row> found =
        store.run("SELECT receiver, score, portions, random, item, chat, given, giver FROM gifts WHERE id = ?", id);
    if (found.empty()) return reply({{user2::Message, ""}});
    const Row& gift = found.front();
    const int player = call.account->id;
    const bool isForOne = gift.number(0) != 0;
    if (isForOne ? gift.number(0) != player : !gift.text(5).empty() && !call.hall.chats.isIn(player, gift.text(5)))
        return reply({{user2::Message, "tip:这个红包是送给别人的"}});
    const std::int64_t item = gift.number(4);
    if (isForOne && gift.number(1) == 0)
        return reply({{user2::Message, "tip:您已经收到 " + describe(call.hall, item, gift.number(6))}});
    const std::int64_t portions = gift.number(2);
    if (portions == 0) return reply({{user2::Message, "tip:红包已经被领完了"}});
    if (gift.number(1) == 0) return reply({{user2::Message, "tip:红包已经过期，退给主人了"}});
    store.run("INSERT OR IGNORE INTO gift_takers VALUES(?, ?)", id, player);
    if (store.changes() == 0) return reply({{user2::Message, "tip:您已经领过这个红包了"}});
    const std::int64_t portion = nextPortion(gift.number(1), portions, gift.number(3) != 0);
    if (item == 0)
        call.account->earn(portion, "领取红包");
    else
        call.hall.items.add(player, item, portion, "领取红包");
    store.run("UPDATE gifts SET score = score - ?, portions = portions - 1 WHERE id = ?", portion, id);
    if (hasEverybodyTaken(call.hall, id, int(gift.number(7)), ChatName::read(gift.text(5))))
        store.run("UPDATE gifts SET time = 0 WHERE id = ?", id); // the rest goes back at once
    return reply({{user2::Message, "tip:领到 " + describe(call.hall, item, portion)}});
}

boost::json::object coinLimits(const Account& account) {
    const std::int64_t ofADay = isNewcomer(account) ? MostCoinsOfANewcomer : MostCoinsOfADay;
    return {{preference::CoinsAtATime, std::min(MostCoins, ofADay)},
            {preference::GiftsOfADay, MostGiftsOfADay},
            {preference::CoinsOfADay, ofADay},
            {preference::FewestPortions, 1}}; // of two friends, one gives all to the other
}

} // namespace hall
