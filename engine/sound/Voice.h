// The recordings that players send each other: plain WAV files, as a microphone fills them.
#pragma once

#include <string_view>

namespace engine {

// Whether these bytes are one. The mixer believes whatever a file says of itself, and a rate or a length that is not
// true leads it beyond its memory: nothing of a stranger reaches it without this question.
bool isVoice(std::string_view bytes);

} // namespace engine
