// The JSON library's own code, compiled once.
#include <boost/json/src.hpp>
