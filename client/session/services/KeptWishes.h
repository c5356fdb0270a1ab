// The wishes to which the signed-in player has heard no answer yet, see session/services/ServiceCall.h.
//
// They stay on the disk for a day. One that is kept whole is made again when he comes back. Of any other there is only
// a digest and its number: whoever signs out or closes the program meanwhile and then taps again means the same thing,
// and it happens once.
#pragma once

#include "session/services/ServiceCall.h"

#include <ctime>
#include <string>
#include <vector>

namespace service::kept_wishes {

struct Entry {
    std::string wish; // all that is asked for: "<path>&<name>=<value>&..."; or its digest
    std::string number;
    std::time_t time = 0; // when he wished for it
    Draft draft = {};
};

// Returns the entry of that wish under which the hall may know it already, or else this one, which counts from now on.
Entry keep(Entry wish, bool isWhole);

// Those that can be made again.
std::vector<Entry> whole();

// The hall has answered: the next time it is another one.
void forget(const std::string& wish);

} // namespace service::kept_wishes
