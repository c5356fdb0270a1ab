/*
 * Answers typed settings from a map of texts in memory and writes each change through to an SQLite
 * table. The public calls end in State::open(), which takes the mutex and compares the writable
 * folder with the one last opened; when they differ, it drops the map and reads the new folder's
 * database. Number getters all pass through getDouble, which parses the text; setters turn their
 * value into text and hand it to State::set. When the database cannot be opened, the values live
 * in memory alone.
 */
#include "engine/store/Settings.h"

#include "engine/core/Log.h"
#include "engine/store/Files.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>
#include <map>
#include <mutex>
#include <sqlite3.h>
#include <string_view>

namespace engine {

namespace {

// Every value is kept as text, so that any type reads back as any other.
template <class Number>
std::string textOf(Number value) {
    // The longest double in shortest form takes 24 characters, so 64 suffice. to_chars writes no
    // terminating zero, hence the end pointer. It writes the fewest digits that read back as the
    // same value of that type: 0.1f becomes "0.1".
    char text[64];
    return std::string(text, std::to_chars(text, text + sizeof text, value).ptr);
}

// Reads as much of the start as is a number: "12 px" gives 12, while "false", "" and "1e999" leave
// the 0. NaN becomes 0 as well, since getInt could neither clamp it nor convert it to int.
double numberOf(const std::string& text) {
    if (text == "true") return 1;
    double number = 0;
    std::from_chars(text.data(), text.data() + text.size(), number);
    return std::isnan(number) ? 0 : number;
}

// The table of settings on disk. In its journal mode a write is one append without a disk sync: it outlives the
// program from that moment on and takes some microseconds.
class Database {
public:
    ~Database() { close(); }

    // True when the table is ready for use. After a failure the error must be read before close(),
    // which drops the handle that holds it.
    bool open(const std::string& path) {
        if (tryOpen(path)) return true;
        // The low byte of an extended code is its primary code: SQLITE_CORRUPT_INDEX, 779, becomes
        // 11, which is SQLITE_CORRUPT.
        const int reason = sqlite3_extended_errcode(database_) & 0xff;
        log("Cannot open the settings %s: %s", path.c_str(), sqlite3_errmsg(database_));
        close();
        // After other errors, such as a lock or a missing folder, the file may be intact, so it
        // stays where it is.
        if (reason != SQLITE_NOTADB && reason != SQLITE_CORRUPT) return false;
        // A damaged file would lose every later setting as well, so it makes room for a new one.
        for (const char* part : {"", "-wal", "-shm"})
            std::rename((path + part).c_str(), (path + ".damaged" + part).c_str());
        return tryOpen(path);
    }

    // Statements go first, because sqlite3_close refuses a connection that still has some. Null is
    // accepted by both SQLite calls, so closing twice does nothing.
    void close() {
        for (sqlite3_stmt** statement : {&set_, &remove_}) {
            sqlite3_finalize(*statement);
            *statement = nullptr;
        }
        sqlite3_close(database_);
        database_ = nullptr;
    }

    // Yields an empty map when the query cannot be prepared, and the rows read so far when a step
    // fails.
    std::map<std::string, std::string, std::less<>> readAll() {
        std::map<std::string, std::string, std::less<>> values;
        sqlite3_stmt* select = prepare("SELECT key, value FROM settings");
        while (select && sqlite3_step(select) == SQLITE_ROW)
            values.emplace(column(select, 0), column(select, 1));
        sqlite3_finalize(select);
        return values;
    }

    void set(const std::string& key, const std::string& value) { run(set_, {&key, &value}); }
    void remove(const std::string& key) { run(remove_, {&key}); }

private:
    // On failure the handle is left as it is, so that open() can still ask it for the reason.
    bool tryOpen(const std::string& path) {
        // The disk is synced at the end of the program, and each time the journal has grown to four megabytes.
        constexpr const char* Setup = "PRAGMA journal_mode=WAL; PRAGMA synchronous=NORMAL;"
                                      "CREATE TABLE IF NOT EXISTS settings(key TEXT PRIMARY KEY, value TEXT NOT NULL)"
                                      " WITHOUT ROWID";
        if (sqlite3_open(path.c_str(), &database_) != SQLITE_OK) return false;
        sqlite3_busy_timeout(database_, 1000);
        // sqlite3_open hardly looks at the file, so damage first shows here. The table must also
        // exist before the statements below can be prepared.
        if (sqlite3_exec(database_, Setup, nullptr, nullptr, nullptr) != SQLITE_OK) return false;
        set_ = prepare("INSERT OR REPLACE INTO settings VALUES(?, ?)");
        remove_ = prepare("DELETE FROM settings WHERE key = ?");
        return set_ && remove_;
    }

    sqlite3_stmt* prepare(const char* text) {
        sqlite3_stmt* statement = nullptr;
        sqlite3_prepare_v2(database_, text, -1, &statement, nullptr);
        return statement;
    }

    // The text is fetched before its length, since fetching may convert the value. Taking the
    // length from SQLite keeps zero bytes inside a value.
    static std::string column(sqlite3_stmt* statement, int index) {
        const char* text = reinterpret_cast<const char*>(sqlite3_column_text(statement, index));
        return std::string(text, std::size_t(sqlite3_column_bytes(statement, index)));
    }

    // The first value must be the key, which the log line names. Without a statement nothing
    // happens, which is how settings go on in memory when there is no database.
    void run(sqlite3_stmt* statement, std::initializer_list<const std::string*> values) {
        if (!statement) return;
        int index = 0;
        for (const std::string* value : values)
            sqlite3_bind_text(statement, ++index, value->data(), int(value->size()), SQLITE_STATIC);
        if (sqlite3_step(statement) != SQLITE_DONE)
            log("Cannot write the setting %s: %s", (*values.begin())->c_str(), sqlite3_errmsg(database_));
        // A statement that has been stepped takes no new bindings until it is reset, also after an
        // error.
        sqlite3_reset(statement);
        // The strings were bound without a copy, so the statement must not keep pointers to them
        // after this call.
        sqlite3_clear_bindings(statement);
    }

    sqlite3* database_ = nullptr;
    sqlite3_stmt* set_ = nullptr;
    sqlite3_stmt* remove_ = nullptr;
};

} // namespace

// The values are read once and answered from memory; the database belongs to the writable folder and follows it.
struct Settings::State {
    // Guards the three members below; whoever touches them holds the lock that open() returns.
    std::mutex mutex;
    std::string folder;
    Database database;
    std::map<std::string, std::string, std::less<>> values;

    std::unique_lock<std::mutex> open() {
        std::unique_lock lock(mutex);
        std::string current = files().writablePath();
        if (current != folder) {
            database.close();
            values.clear();
            // Remembered even if opening fails, so a folder without a usable database is tried
            // once and not at each call.
            folder = std::move(current);
            if (database.open(folder + "settings.db")) values = database.readAll();
        }
        return lock;
    }

    // Copies the value out, or answers false when the key was never set.
    bool get(const std::string& key, std::string& value) {
        auto lock = open();
        const auto found = values.find(key);
        if (found == values.end()) return false;
        value = found->second;
        return true;
    }

    void set(const std::string& key, std::string value) {
        auto lock = open();
        const auto [place, isNew] = values.try_emplace(key);
        // A new key is written even when its value is "", which equals the fresh entry; otherwise
        // has() would forget it after a restart.
        if (!isNew && place->second == value) return;
        place->second = std::move(value);
        database.set(key, place->second);
    }
};

Settings::Settings()
    : state_(std::make_unique<State>()) {}

Settings::~Settings() = default;

bool Settings::getBool(const std::string& key, bool fallback) const { return getDouble(key, fallback) != 0; }

int Settings::getInt(const std::string& key, int fallback) const {
    using Limits = std::numeric_limits<int>;
    // Converting a double outside the range of int is undefined, so "3000000000" is clamped to
    // 2147483647. Fractions are cut off: "2.9" gives 2.
    return int(std::clamp(getDouble(key, fallback), double(Limits::min()), double(Limits::max())));
}

float Settings::getFloat(const std::string& key, float fallback) const { return float(getDouble(key, fallback)); }

double Settings::getDouble(const std::string& key, double fallback) const {
    std::string text;
    // The fallback is for missing keys only: a stored text that is no number yields 0.
    return state_->get(key, text) ? numberOf(text) : fallback;
}

std::string Settings::getString(const std::string& key, const std::string& fallback) const {
    std::string text;
    return state_->get(key, text) ? text : fallback;
}

void Settings::setBool(const std::string& key, bool value) { state_->set(key, value ? "1" : "0"); }
void Settings::setInt(const std::string& key, int value) { state_->set(key, textOf(value)); }
void Settings::setFloat(const std::string& key, float value) { state_->set(key, textOf(value)); }
void Settings::setDouble(const std::string& key, double value) { state_->set(key, textOf(value)); }
void Settings::setString(const std::string& key, const std::string& value) { state_->set(key, value); }

bool Settings::has(const std::string& key) const {
    std::string text;
    return state_->get(key, text);
}

void Settings::remove(const std::string& key) {
    auto lock = state_->open();
    if (state_->values.erase(key)) state_->database.remove(key);
}

Settings& settings() {
    static Settings settings;
    return settings;
}

} // namespace engine
