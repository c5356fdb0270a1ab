// The numbers of the wishes to which the signed-in player has heard no answer yet, see session/services/ServiceCall.h.
//
// They stay on the disk for a day. Whoever signs out or closes the program meanwhile and then taps again means the same
// thing: he asks under the same number, and it happens once.
#pragma once

#include <string>

namespace service::kept_wishes {

// `wish` says all that is asked for. Returns the number under which the hall may know it already, or else `fresh`,
// which counts from now on.
std::string numberOf(const std::string& wish, const std::string& fresh);

// The hall has answered: the next time it is another one.
void forget(const std::string& wish);

} // namespace service::kept_wishes
