// The name of a game as a picture, in the rows of a list.
#pragma once

#include <string_view>

namespace qel {
class QELReader;
}

// Brown and at its own size. Where only the lettering of the titles is drawn, the sprite shows that, `scale` times as
// large; where neither is, nothing.
void showGameTitle(qel::QELReader* row, std::string_view sprite, int type, float scale);

// Places the sprite behind the text that begins its row, if the row says how far: `typeBehindTitle`.
void standBehind(qel::QELReader* row, std::string_view sprite, std::string_view label);
