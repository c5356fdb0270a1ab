#include "hall/Store.h"

#include "hall/Terminal.h"

#include <cstdio>
#include <cstring>
#include <fcntl.h>
#include <memory>
#include <sqlite3.h>
#include <unistd.h>

namespace hall {

namespace {

constexpr char InMemory[] = ":memory:";

constexpr const char* Steps[] = {
    // 1: players
    R"(CREATE TABLE accounts(id INTEGER PRIMARY KEY, account TEXT NOT NULL, password TEXT NOT NULL, phone TEXT NOT NULL,
           name TEXT NOT NULL, score INTEGER NOT NULL, avatar TEXT NOT NULL, gender INTEGER NOT NULL,
           level INTEGER NOT NULL, levelName TEXT NOT NULL, medals TEXT NOT NULL, medal INTEGER NOT NULL,
           won INTEGER NOT NULL, run INTEGER NOT NULL, played INTEGER NOT NULL, frozen INTEGER NOT NULL,
           gift INTEGER NOT NULL, rewards TEXT NOT NULL, binders TEXT NOT NULL, blocked TEXT NOT NULL);
       CREATE INDEX accounts_account ON accounts(account);
       CREATE INDEX accounts_phone ON accounts(phone);
       CREATE TABLE sessions(id TEXT PRIMARY KEY, account INTEGER NOT NULL) WITHOUT ROWID;)",
    // 2: what they give to each other, and what they have paid for
    R"(CREATE TABLE gifts(id INTEGER PRIMARY KEY AUTOINCREMENT, giver INTEGER NOT NULL, receiver INTEGER NOT NULL,
           score INTEGER NOT NULL, portions INTEGER NOT NULL, random INTEGER NOT NULL);
       CREATE TABLE gift_takers(gift INTEGER NOT NULL, account INTEGER NOT NULL, PRIMARY KEY(gift, account));
       CREATE TABLE receipts(id TEXT PRIMARY KEY, account INTEGER NOT NULL) WITHOUT ROWID;)",
    // 3: what they own
    R"(CREATE TABLE items(account INTEGER NOT NULL, item INTEGER NOT NULL, quantity INTEGER NOT NULL,
           PRIMARY KEY(account, item)) WITHOUT ROWID;)",
    // 4: the rooms that they open for their friends
    R"(CREATE TABLE rooms(opened INTEGER PRIMARY KEY, number INTEGER NOT NULL UNIQUE, owner INTEGER NOT NULL,
           zone INTEGER NOT NULL, rounds INTEGER NOT NULL, played INTEGER NOT NULL, stake INTEGER NOT NULL,
           fee INTEGER NOT NULL, shared INTEGER NOT NULL, house INTEGER NOT NULL, open INTEGER NOT NULL);
       CREATE TABLE room_members(room INTEGER NOT NULL, account INTEGER NOT NULL, score INTEGER NOT NULL,
           here INTEGER NOT NULL, PRIMARY KEY(room, account)) WITHOUT ROWID;
       CREATE INDEX room_members_account ON room_members(account);)",
    // 5: what they win and lose, day by day
    R"(CREATE TABLE winnings(day INTEGER NOT NULL, account INTEGER NOT NULL, score INTEGER NOT NULL,
           PRIMARY KEY(day, account)) WITHOUT ROWID;)",
    // 6: matches, and who plays in them
    R"(CREATE TABLE matches(id INTEGER PRIMARY KEY, offer INTEGER NOT NULL, begins INTEGER NOT NULL,
           paid INTEGER NOT NULL, UNIQUE(offer, begins));
       CREATE TABLE match_members(match INTEGER NOT NULL, account INTEGER NOT NULL, score INTEGER NOT NULL,
           rounds INTEGER NOT NULL, PRIMARY KEY(match, account)) WITHOUT ROWID;
       CREATE INDEX match_members_account ON match_members(account);)",
    // 7: friends, and their groups. The ids up to 10 are those of the hall's own groups.
    R"(CREATE TABLE friends(player INTEGER NOT NULL, friend INTEGER NOT NULL, UNIQUE(player, friend));
       CREATE TABLE friend_requests(player INTEGER NOT NULL, sender INTEGER NOT NULL, greeting TEXT NOT NULL,
           UNIQUE(player, sender));
       CREATE TABLE groups(id INTEGER PRIMARY KEY AUTOINCREMENT, name TEXT NOT NULL, owner INTEGER NOT NULL);
       CREATE TABLE group_members(group_id INTEGER NOT NULL, player INTEGER NOT NULL, UNIQUE(group_id, player));
       CREATE INDEX group_members_player ON group_members(player);
       INSERT INTO sqlite_sequence(name, seq) VALUES('groups', 10);)",
    // 8: every change of a player's coins
    R"(CREATE TABLE score_changes(id INTEGER PRIMARY KEY, account INTEGER NOT NULL, time INTEGER NOT NULL,
           reason TEXT NOT NULL, amount INTEGER NOT NULL, total INTEGER NOT NULL);
       CREATE INDEX score_changes_account ON score_changes(account, id);)",
    // 9: what players report of each other
    R"(CREATE TABLE complaints(id INTEGER PRIMARY KEY, time INTEGER NOT NULL, account INTEGER NOT NULL,
           player INTEGER NOT NULL, reason INTEGER NOT NULL, content TEXT NOT NULL);)",
    // 10: what players write to each other, who has written with whom, and what somebody does not see or has seen
    R"(CREATE TABLE chat_messages(id INTEGER PRIMARY KEY AUTOINCREMENT, chat TEXT NOT NULL, sender INTEGER NOT NULL,
           time INTEGER NOT NULL, type TEXT NOT NULL, text TEXT NOT NULL, action TEXT NOT NULL,
           attachment TEXT NOT NULL);
       CREATE INDEX chat_messages_chat ON chat_messages(chat, id);
       CREATE TABLE chat_partners(player INTEGER NOT NULL, partner INTEGER NOT NULL,
           PRIMARY KEY(player, partner)) WITHOUT ROWID;
       CREATE TABLE chat_hidden(player INTEGER NOT NULL, message INTEGER NOT NULL,
           PRIMARY KEY(player, message)) WITHOUT ROWID;
       CREATE TABLE chat_seen(player INTEGER PRIMARY KEY, message INTEGER NOT NULL);)",
    // 11: what they buy, win and earn, and what the hall writes to them
    R"(CREATE TABLE item_changes(id INTEGER PRIMARY KEY, account INTEGER NOT NULL, item INTEGER NOT NULL,
           time INTEGER NOT NULL, reason TEXT NOT NULL, amount INTEGER NOT NULL);
       CREATE INDEX item_changes_account ON item_changes(account, item);
       CREATE TABLE styles(account INTEGER NOT NULL, style INTEGER NOT NULL, PRIMARY KEY(account, style)) WITHOUT ROWID;
       CREATE TABLE orders(id TEXT PRIMARY KEY, account INTEGER NOT NULL, product INTEGER NOT NULL,
           time INTEGER NOT NULL, paid INTEGER NOT NULL) WITHOUT ROWID;
       CREATE INDEX orders_account ON orders(account, product);
       CREATE TABLE services(account INTEGER NOT NULL, type INTEGER NOT NULL, until INTEGER NOT NULL,
           PRIMARY KEY(account, type)) WITHOUT ROWID;
       CREATE TABLE spins(account INTEGER NOT NULL, day INTEGER NOT NULL, count INTEGER NOT NULL,
           PRIMARY KEY(account, day)) WITHOUT ROWID;
       CREATE TABLE earnings(id INTEGER PRIMARY KEY, account INTEGER NOT NULL, time INTEGER NOT NULL,
           buyer INTEGER NOT NULL, product TEXT NOT NULL, amount INTEGER NOT NULL);
       CREATE INDEX earnings_account ON earnings(account);
       CREATE TABLE statements(id INTEGER PRIMARY KEY, account INTEGER NOT NULL, day INTEGER NOT NULL,
           amount INTEGER NOT NULL, paid INTEGER NOT NULL, UNIQUE(account, day, paid));
       CREATE TABLE feedback(id INTEGER PRIMARY KEY, account INTEGER NOT NULL, time INTEGER NOT NULL,
           text TEXT NOT NULL);
       CREATE TABLE phone_credits(id INTEGER PRIMARY KEY, account INTEGER NOT NULL, time INTEGER NOT NULL,
           phone TEXT NOT NULL, amount INTEGER NOT NULL);
       CREATE TABLE mails(id INTEGER PRIMARY KEY AUTOINCREMENT, account INTEGER NOT NULL, title TEXT NOT NULL,
           detail TEXT NOT NULL, coins INTEGER NOT NULL);
       CREATE INDEX mails_account ON mails(account);)",
    // 12: posts and their comments. The ids up to 1000 are those of the hall's own articles.
    R"(CREATE TABLE posts(id INTEGER PRIMARY KEY AUTOINCREMENT, group_id INTEGER NOT NULL, parent INTEGER NOT NULL,
           author INTEGER NOT NULL, time INTEGER NOT NULL, text TEXT NOT NULL, pictures TEXT NOT NULL);
       CREATE INDEX posts_parent ON posts(parent, group_id, time);
       CREATE TABLE post_likes(post INTEGER NOT NULL, player INTEGER NOT NULL, UNIQUE(post, player));
       INSERT INTO sqlite_sequence(name, seq) VALUES('posts', 1000);)",
    // 13: gifts to a chat, also of items, and how much somebody gives away in a day
    R"(ALTER TABLE gifts ADD COLUMN item INTEGER NOT NULL DEFAULT 0;
       ALTER TABLE gifts ADD COLUMN given INTEGER NOT NULL DEFAULT 0;
       ALTER TABLE gifts ADD COLUMN time INTEGER NOT NULL DEFAULT 0;
       ALTER TABLE gifts ADD COLUMN chat TEXT NOT NULL DEFAULT '';)",
    // 14: groups count from 100 on, as invitations go to no chat below that
    R"(UPDATE sqlite_sequence SET seq = 99 WHERE name = 'groups' AND seq < 99;)",
    // 15: what waits of a player's gifts; and whom or what he has turned down, by the key of the chat
    R"(CREATE INDEX gifts_waiting ON gifts(giver) WHERE score > 0;
       CREATE INDEX gifts_given ON gifts(giver, time);
       CREATE TABLE refusals(player INTEGER NOT NULL, chat TEXT NOT NULL, time INTEGER NOT NULL,
           PRIMARY KEY(player, chat)) WITHOUT ROWID;)",
    // 16: how many files they have sent on the last day on which they sent any
    R"(CREATE TABLE uploads(player INTEGER PRIMARY KEY, day INTEGER NOT NULL, count INTEGER NOT NULL);)",
    // 17: what they have seen in each chat. A chat without a name stands for all of them, from before this step.
    R"(CREATE TABLE chat_read(player INTEGER NOT NULL, chat TEXT NOT NULL, message INTEGER NOT NULL,
           PRIMARY KEY(player, chat)) WITHOUT ROWID;
       INSERT INTO chat_read SELECT player, '', message FROM chat_seen;
       DROP TABLE chat_seen;)",
    // 18: what of their coins they play for just now
    R"(ALTER TABLE accounts ADD COLUMN atStake INTEGER NOT NULL DEFAULT 0;)",
    // 19: what the hall has answered to their wishes
    R"(CREATE TABLE wishes(account INTEGER NOT NULL, place TEXT NOT NULL, number TEXT NOT NULL, time INTEGER NOT NULL,
           answer TEXT NOT NULL, PRIMARY KEY(account, place, number)) WITHOUT ROWID;
       CREATE INDEX wishes_time ON wishes(time);)",
    // 20: the newest message between a player and each of his partners, and whether he knows the other one: from his
    // own messages, or from the house
    R"(ALTER TABLE chat_partners ADD COLUMN last INTEGER NOT NULL DEFAULT 0;
       ALTER TABLE chat_partners ADD COLUMN known INTEGER NOT NULL DEFAULT 0;
       UPDATE chat_partners SET (last, known) =
           (SELECT coalesce(max(id), 0), coalesce(max(sender = player), 0) OR
               partner NOT IN (SELECT id FROM accounts) FROM chat_messages
            WHERE chat = 'u:' || min(player, partner) || ':' || max(player, partner));
       CREATE INDEX chat_partners_last ON chat_partners(player, known, last);)",
    // 21: names and pictures had no limits in those days, and the names of groups are made of those of players
    R"(UPDATE accounts SET name = substr(name, 1, 12) WHERE length(CAST(name AS BLOB)) > 12;
       UPDATE accounts SET avatar = '' WHERE length(CAST(avatar AS BLOB)) > 80 OR avatar NOT GLOB '/thumbnail/upload/*';
       UPDATE groups SET name = substr(name, 1, 30) WHERE length(CAST(name AS BLOB)) > 90;)",
    // 22: each of the friends who share a room's fee owes his part, whoever comes; most tables have three seats
    R"(UPDATE rooms SET fee = fee / 3 WHERE shared;)",
    // 23: who of the house has promised to come to a friends' room
    R"(CREATE TABLE room_guests(room INTEGER NOT NULL, player INTEGER NOT NULL,
           PRIMARY KEY(room, player)) WITHOUT ROWID;)",
    // 24: how rounds have ended, for players who have not heard it yet
    R"(CREATE TABLE round_news(id INTEGER PRIMARY KEY, player INTEGER NOT NULL, due INTEGER NOT NULL,
           text TEXT NOT NULL);)",
    // 25: how much somebody has written lately; and names that were the keys of outside accounts
    R"(CREATE INDEX posts_author ON posts(author, time);
       CREATE INDEX feedback_account ON feedback(account, time);
       UPDATE accounts SET name = '牌友' || id
           WHERE account GLOB 'third-*' AND name != '' AND substr(account, 7, length(name)) = name;)",
    // 26: how much each of them has done in a while, counted in one way; and reports by those who make them
    R"(CREATE TABLE limits(who NOT NULL, what TEXT NOT NULL, since INTEGER NOT NULL, until INTEGER NOT NULL,
           taken INTEGER NOT NULL, PRIMARY KEY(who, what)) WITHOUT ROWID;
       DROP TABLE uploads;
       DROP INDEX posts_author;
       DROP INDEX feedback_account;
       CREATE INDEX complaints_account ON complaints(account, player, reason, time);)",
    // 27: when they have last used a session. Those from before begin a new month.
    R"(ALTER TABLE sessions ADD COLUMN used INTEGER NOT NULL DEFAULT 0;
       UPDATE sessions SET used = CAST(strftime('%s', 'now') AS INTEGER);)",
    // 28: what they have bought to be shown at a table, and no table has shown yet
    R"(CREATE TABLE things_to_show(account INTEGER NOT NULL, thing TEXT NOT NULL, count INTEGER NOT NULL,
           PRIMARY KEY(account, thing)) WITHOUT ROWID;)",
    // 29: what is over of the limits: programs that nobody has signed in from have theirs, too
    R"(CREATE INDEX limits_until ON limits(until);)",
    // 30: gifts whose time is over, and the chats that have some waiting
    R"(CREATE INDEX gifts_due ON gifts(time) WHERE score > 0;
       CREATE INDEX gifts_of_chat ON gifts(chat, time) WHERE score > 0;)",
    // 31: who was called to his match. In those that were paid before (2), the house has played more rounds.
    R"(ALTER TABLE match_members ADD COLUMN called INTEGER NOT NULL DEFAULT 0;
       CREATE INDEX matches_unpaid ON matches(begins) WHERE paid = 0;
       UPDATE matches SET paid = 2 WHERE paid = 1;)",
    // 32: the way to where somebody has last been dealt cards, and for whose round a dead hall has called off
    R"(CREATE TABLE last_places(player INTEGER PRIMARY KEY, way TEXT NOT NULL);
       ALTER TABLE round_news ADD COLUMN way TEXT NOT NULL DEFAULT '';)",
    // 33: from where somebody has signed in who has proved who he is
    R"(CREATE TABLE known_programs(id INTEGER PRIMARY KEY AUTOINCREMENT, account INTEGER NOT NULL,
           program TEXT NOT NULL);
       CREATE INDEX known_programs_account ON known_programs(account, program);)",
    // 34: how many rounds they have played there, and whether another friend may have their place
    R"(ALTER TABLE room_members ADD COLUMN roundsPlayed INTEGER NOT NULL DEFAULT 0;
       ALTER TABLE room_members ADD COLUMN givenAway INTEGER NOT NULL DEFAULT 0;)",
};

// The file is damaged, not merely out of reach.
class DamagedStore : public StoreError {
public:
    using StoreError::StoreError;
};

void check(sqlite3* database, int result) {
    if (result == SQLITE_OK || result == SQLITE_ROW || result == SQLITE_DONE) return;
    std::string reason = database ? sqlite3_errmsg(database) : sqlite3_errstr(result);
    const int kind = result & 0xff;
    if (kind == SQLITE_NOTADB || kind == SQLITE_CORRUPT) throw DamagedStore(reason);
    const bool isOfSystem = kind == SQLITE_IOERR || kind == SQLITE_CANTOPEN;
    if (const int why = isOfSystem && database ? sqlite3_system_errno(database) : 0) reason = std::strerror(why);
    if (isOfSystem || kind == SQLITE_FULL || kind == SQLITE_READONLY) throw DiskError(reason);
    throw StoreError(reason);
}

void bind(sqlite3_stmt* statement, int place, const Value& value) {
    if (const auto* number = std::get_if<std::int64_t>(&value))
        sqlite3_bind_int64(statement, place, *number);
    else if (const auto* text = std::get_if<std::string>(&value))
        sqlite3_bind_text64(statement, place, text->data(), text->size(), SQLITE_STATIC, SQLITE_UTF8);
}

Row readRow(sqlite3_stmt* statement) {
    std::vector<Value> values;
    for (int i = 0; i < sqlite3_column_count(statement); ++i) {
        if (sqlite3_column_type(statement, i) == SQLITE_INTEGER) {
            values.emplace_back(sqlite3_column_int64(statement, i));
        } else { // a missing value is an empty text
            const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(statement, i));
            values.emplace_back(std::string(text ? text : "", std::size_t(sqlite3_column_bytes(statement, i))));
        }
    }
    return Row(std::move(values));
}

} // namespace

std::int64_t Row::number(std::size_t column) const {
    const auto* number = std::get_if<std::int64_t>(&values_.at(column));
    return number ? *number : 0;
}

std::string Row::text(std::size_t column) const {
    const auto* text = std::get_if<std::string>(&values_.at(column));
    return text ? *text : "";
}

Store::Store() { connect(InMemory); }

Store::~Store() { close(); }

void Store::open(const std::string& file) {
    try {
        connect(file);
    } catch (const DamagedStore& error) {
        close();
        terminal().warn("hall: " + file + ": " + error.what() + "; it is kept as " + file + ".broken");
        for (const char* part : {"", "-wal", "-shm"})
            std::rename((file + part).c_str(), (file + ".broken" + part).c_str());
        connect(file);
    }
}

void Store::close() {
    sqlite3_close(database_);
    database_ = nullptr;
}

void Store::connect(const std::string& file) {
    close();
    if (file != InMemory) // the files that SQLite puts beside it get the same mode
        if (const int made = ::open(file.c_str(), O_CREAT | O_CLOEXEC, 0600); made >= 0) ::close(made);
    check(database_, sqlite3_open(file.c_str(), &database_));
    sqlite3_busy_timeout(database_, 5000);
    run("PRAGMA journal_mode = WAL");
    run("PRAGMA synchronous = NORMAL");
    grow();
}

void Store::grow() {
    const std::int64_t known = std::ssize(Steps);
    const std::int64_t gone = run("PRAGMA user_version").front().number(0);
    if (gone > known) throw StoreError("it was written by a newer hall");
    for (std::int64_t step = gone; step < known; ++step)
        transact([&] {
            const std::string count = "PRAGMA user_version = " + std::to_string(step + 1);
            check(database_, sqlite3_exec(database_, Steps[step], nullptr, nullptr, nullptr));
            check(database_, sqlite3_exec(database_, count.c_str(), nullptr, nullptr, nullptr));
        });
}

std::vector<Row> Store::runWith(const char* text, const std::vector<Value>& values) {
    if (!database_) throw StoreError("the hall is closed");
    sqlite3_stmt* prepared = nullptr;
    check(database_, sqlite3_prepare_v2(database_, text, -1, &prepared, nullptr));
    const std::unique_ptr<sqlite3_stmt, decltype(&sqlite3_finalize)> statement(prepared, sqlite3_finalize);
    for (std::size_t i = 0; i < values.size(); ++i)
        bind(prepared, int(i) + 1, values[i]);
    std::vector<Row> rows;
    int result = sqlite3_step(prepared);
    for (; result == SQLITE_ROW; result = sqlite3_step(prepared))
        rows.push_back(readRow(prepared));
    check(database_, result);
    return rows;
}

int Store::changes() const { return sqlite3_changes(database_); }

std::int64_t Store::allChanges() const { return sqlite3_total_changes(database_); }

std::int64_t Store::lastId() const { return sqlite3_last_insert_rowid(database_); }

void Store::transact(const std::function<void()>& task) {
    run("BEGIN IMMEDIATE");
    try {
        task();
        run("COMMIT");
    } catch (...) {
        if (!sqlite3_get_autocommit(database_)) run("ROLLBACK");
        throw;
    }
}

} // namespace hall
