// The wishes to which the signed-in player has heard no answer yet, see session/services/ServiceCall.h.
//
// They stay on the disk for a day, whole, and are made again when he comes back: under the same number, so that they
// happen once. Only what he still wants then belongs here.
#pragma once

#include "session/services/ServiceCall.h"

#include <ctime>
#include <string>
#include <vector>

namespace service::kept_wishes {

struct Entry {
    std::string wish; // all that is asked for: "<path>&<name>=<value>&..."
    std::string number;
    std::time_t time = 0; // when he wished for it
    Draft draft = {};
};

// Returns the entry of that wish under which the hall may know it already, or else this one, which counts from now on.
Entry keep(Entry wish);

std::vector<Entry> all();

// The hall has answered: the next time it is another one.
void forget(const std::string& wish);

} // namespace service::kept_wishes
