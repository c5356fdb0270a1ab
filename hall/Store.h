// What outlives a run of the hall: tables in one SQLite file, or in memory for a test. Each room of the hall keeps its
// own tables here.
//
//     for (const Row& row : store.run("SELECT friend, since FROM friends WHERE account = ?", account.id))
//         list.push_back({{"p", row.number(0)}, {"q", row.text(1)}});
//     store.run("INSERT INTO friends VALUES(?, ?, ?)", account.id, other, today);
//
// Whatever comes from outside stands for a "?" and never in the statement itself. What cannot be done throws a
// StoreError; the server answers it with status 500.
//
// A request is one transaction, and so is Server::visit(): all that it changes is kept, or nothing when it throws.
//
// A new table or column is a new step at the end of the list in Store.cpp. The file counts the steps that it has gone,
// so a step that players have on their machines is never changed again.
#pragma once

#include <concepts>
#include <cstdint>
#include <functional>
#include <initializer_list>
#include <stdexcept>
#include <string>
#include <variant>
#include <vector>

struct sqlite3;

namespace hall {

class StoreError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};
// Nothing is wrong with what was asked: the disk is full, say, and nothing can be kept until it has room.
class DiskError : public StoreError {
public:
    using StoreError::StoreError;
};

// A number (true is 1) or a text.
class Value : public std::variant<std::int64_t, std::string> {
public:
    Value(std::integral auto number)
        : variant(std::int64_t(number)) {}
    Value(std::string text)
        : variant(std::move(text)) {}
    Value(const char* text)
        : variant(std::string(text)) {}
};

// What a statement has found, by the places of its columns. A column of the other type reads as 0 or "".
class Row {
public:
    explicit Row(std::vector<Value> values)
        : values_(std::move(values)) {}
    std::int64_t number(std::size_t column) const;
    std::string text(std::size_t column) const;

private:
    std::vector<Value> values_;
};

class Store {
public:
    Store(); // in memory
    ~Store();
    Store(const Store&) = delete;
    Store& operator=(const Store&) = delete;

    // Goes on with this file, which only its owner can read. A damaged one makes room for a new one and is kept beside
    // it as "<file>.broken". Throws when the file cannot be used, or is that of a newer hall.
    void open(const std::string& file);
    // Lets go of the file. Nothing can be asked until the next open().
    void close();

    // Runs one statement. The rows are read to their end, so others may run while one walks through them.
    template <class... Values>
    std::vector<Row> run(const char* statement, const Values&... values) {
        return runWith(statement, {Value(values)...});
    }
    std::vector<Row> runWith(const char* statement, const std::vector<Value>& values);
    // Rows that the last statement has inserted, changed or removed.
    int changes() const;
    std::int64_t allChanges() const; // and all statements since the store was opened
    // The id that the last insertion has made.
    std::int64_t lastId() const;

    // All of the task, or nothing when it throws.
    void transact(const std::function<void()>& task);

private:
    void connect(const std::string& file);
    void grow();

    sqlite3* database_ = nullptr;
};

} // namespace hall
