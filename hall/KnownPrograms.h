// The programs from which somebody has signed in by a password or a phone code. When strangers try his password or ask
// for codes to his phone, these are served all the same, also after he has signed out there or the hall was started
// again. Of each player the latest eight count.
//
// A program is known by the number of its session, which nobody else has. The store keeps only what can be made of it.
#pragma once

#include "hall/Store.h"

#include <string>

namespace hall {

class KnownPrograms {
public:
    explicit KnownPrograms(Store& store)
        : store_(store) {}

    // `before` is the number that the program had until now.
    void know(int account, const std::string& program, const std::string& before = {});
    bool isKnown(int account, const std::string& program) const;

private:
    Store& store_;
};

} // namespace hall
