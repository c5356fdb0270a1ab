/*
 * Remembers, as fingerprints, the latest programs from which each account has signed in.
 */
#include "hall/KnownPrograms.h"

#include "hall/Accounts.h"

namespace hall {

void KnownPrograms::know(int account, const std::string& program, const std::string& before) {
    constexpr int Most = 8;
    // Both numbers go first, so a program that signs in again becomes the newest and doesn't fill
    // two of the eight places.
    for (const std::string& number : {before, program})
        store_.run("DELETE FROM known_programs WHERE account = ? AND program = ?", account,
                   Accounts::fingerprint(number));
    store_.run("INSERT INTO known_programs(account, program) VALUES(?, ?)", account, Accounts::fingerprint(program));
    store_.run("DELETE FROM known_programs WHERE account = ? AND id NOT IN "
               "(SELECT id FROM known_programs WHERE account = ? ORDER BY id DESC LIMIT ?)",
               account, account, Most);
}

bool KnownPrograms::isKnown(int account, const std::string& program) const {
    constexpr const char* Find = "SELECT 1 FROM known_programs WHERE account = ? AND program = ?";
    // An empty number, as `before` is by default, is never known.
    return !program.empty() && !store_.run(Find, account, Accounts::fingerprint(program)).empty();
}

} // namespace hall
