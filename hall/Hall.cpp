/*
 * Carries out what touches several services of the hall at once: it looks up a player, books a
 * round, writes a mail and returns gifts. A lookup enters the house's players into the shared map
 * of opponents first, so their ids are found there before the accounts are asked. Returning gifts
 * has two steps: the due rows are gathered into a list, then each is set to zero, credited to its
 * giver and told to him. Time comes from the hall's own clock throughout.
 */
#include "hall/Hall.h"

#include "hall/Calendar.h"
#include "hall/HousePlayers.h"
#include "hall/Levels.h"

#include <algorithm>
#include <iterator>
#include <stdexcept>

namespace hall {

namespace {

// Whoever looks at a player of the house in a list finds him afterwards, as one who sits at a table.
void introduceHousePlayers(Hall& hall) {
    const auto introduce = [&hall](const HousePlayer& player) {
        // An entry that is there already stays as it is, so what has changed in it since the first
        // lookup is kept.
        const auto [known, isNew] = hall.opponents.try_emplace(player.id);
        if (!isNew) return;
        Account& opponent = known->second;
        opponent.id = player.id;
        opponent.name = player.name;
        opponent.score = 20000 * player.level;
        opponent.gender = player.gender;
        opponent.level = player.level;
        opponent.levelName = levelName(player.level);
        // Level 5 with the id 1900000000 gives 1000 rounds played, 400 won and none left.
        opponent.played = player.played();
        opponent.won = player.won();
        opponent.run = player.run();
    };
    std::ranges::for_each(housePlayers(), introduce);
    introduce(customerService());
    Account& service = hall.opponents[customerService().id];
    service.avatar = "icon_level_11_nv.png"; // clients know no level of the hall's own
    // The formulas would give her 200 * 11 + 10 = 2210 rounds, though she sits at no table.
    service.played = service.won = service.run = 0;
}

// Whose time is over, and those of chats where nobody can come any more. Looked for each second, so by their indexes.
std::vector<Row> giftsToReturn(Hall& hall) {
    constexpr std::time_t SecondsToTake = 24 * 60 * 60;
    const std::time_t due = hall.now() - SecondsToTake;
    std::vector<Row> gifts =
        hall.store.run("SELECT id, score, item, giver FROM gifts WHERE score > 0 AND time <= ?", due);
    // Gifts of ended chats are added only when younger than `due`. The older ones are in the list
    // by now and would be returned twice.
    for (const Row& chat : hall.store.run("SELECT DISTINCT chat FROM gifts WHERE score > 0"))
        if (hall.chats.isOver(chat.text(0)))
            std::ranges::copy(hall.store.run("SELECT id, score, item, giver FROM gifts "
                                             "WHERE score > 0 AND chat = ? AND time > ?",
                                             chat.text(0), due),
                              std::back_inserter(gifts));
    return gifts;
}

} // namespace

const Account* Hall::findPlayer(int id) {
    introduceHousePlayers(*this);
    const auto opponent = opponents.find(id);
    return opponent == opponents.end() ? accounts.byId(id) : &opponent->second;
}

int today(const Hall& hall) { return dayNumber(hall.now()); }

void bookRound(Hall& hall, int player, std::int64_t score, bool won, bool ranAway) {
    Account* account = hall.accounts.byId(player);
    if (!account) return;
    // Paying comes before the figures, so a loss that is refused leaves rounds, rankings and level
    // untouched.
    if (score < 0 && !account->pay(-score, "牌局")) throw std::logic_error("a player loses more than he has");
    account->earn(score, "牌局");
    ++account->played;
    account->won += won;
    account->run += ranAway;
    hall.rankings.count(player, score, today(hall));
    // Needs the figures raised above. The level only rises: three rounds with one won make 3 + 2 =
    // 5 points, which is level 2.
    if (const int level = levelAfter(account->played, account->won); level > account->level) {
        account->level = level;
        account->levelName = levelName(level);
    }
}

void sendMail(Hall& hall, int account, const Mail& mail) {
    hall.store.run("INSERT INTO mails(account, title, detail, coins) VALUES(?, ?, ?, ?)", account, mail.title,
                   mail.detail, mail.coins);
}

void returnGifts(Hall& hall) {
    for (const Row& gift : giftsToReturn(hall)) {
        // A score of 0 keeps the row out of later searches. The amount to give back is still in
        // the row read before.
        hall.store.run("UPDATE gifts SET score = 0 WHERE id = ?", gift.number(0));
        const int giver = int(gift.number(3));
        const bool isItem = gift.number(2) != 0;
        if (isItem)
            hall.items.add(giver, gift.number(2), gift.number(1), "红包退回");
        else if (Account* account = hall.accounts.byId(giver))
            account->earn(gift.number(1), "红包退回");
        hall.inhabitants.inform(giver, "您送的红包没有领完，退回 " + std::to_string(gift.number(1)) +
                                           (isItem ? " 个道具" : " 金币"));
    }
}

} // namespace hall
