/*
 * Finds the engine's code for a key name in two tables. The first writes its codes out; in the
 * second the position of a name gives its code, so the order there must follow the engine's.
 * getKeyCode takes off the prefix and searches the first table, then the second.
 */
#include "framework/KeyNames.h"

#include <algorithm>

namespace {

struct NamedKey {
    std::string_view name;
    int code;
};

// Written out because the codes are not continuous, 13 and 15 having no name here, and because
// ESCAPE and BACK share code 6.
constexpr NamedKey FirstKeys[] = {
    {"PAUSE", 1},   {"SCROLL_LOCK", 2}, {"PRINT", 3},     {"SYSREQ", 4}, {"BREAK", 5},
    {"ESCAPE", 6},  {"BACK", 6},        {"BACKSPACE", 7}, {"TAB", 8},    {"BACK_TAB", 9},
    {"RETURN", 10}, {"CAPS_LOCK", 11},  {"SHIFT", 12},    {"CTRL", 14},  {"ALT", 16},
};

// From here on the codes have no gaps.
constexpr int FirstInOrder = 18;
// clang-format off
constexpr std::string_view KeysInOrder[] = {
    "MENU", "HYPER", "INSERT", "HOME", "PG_UP", "DELETE", "END", "PG_DOWN",
    "LEFT_ARROW", "RIGHT_ARROW", "UP_ARROW", "DOWN_ARROW",
    "NUM_LOCK", "KP_PLUS", "KP_MINUS", "KP_MULTIPLY", "KP_DIVIDE", "KP_ENTER",
    "KP_HOME", "KP_UP", "KP_PG_UP",
    "KP_LEFT", "KP_FIVE", "KP_RIGHT", "KP_END", "KP_DOWN", "KP_PG_DOWN", "KP_INSERT", "KP_DELETE",
    "F1", "F2", "F3", "F4", "F5", "F6", "F7", "F8", "F9", "F10", "F11", "F12",
    "SPACE", "EXCLAM", "QUOTE", "NUMBER",
    "DOLLAR", "PERCENT", "CIRCUMFLEX", "AMPERSAND", "APOSTROPHE",
    "LEFT_PARENTHESIS", "RIGHT_PARENTHESIS", "ASTERISK", "PLUS", "COMMA", "MINUS", "PERIOD", "SLASH",
    "0", "1", "2", "3", "4", "5", "6", "7", "8", "9",
    "COLON", "SEMICOLON", "LESS_THAN", "EQUAL", "GREATER_THAN", "QUESTION", "AT",
    "CAPITAL_A", "CAPITAL_B", "CAPITAL_C", "CAPITAL_D", "CAPITAL_E", "CAPITAL_F", "CAPITAL_G", "CAPITAL_H",
    "CAPITAL_I", "CAPITAL_J", "CAPITAL_K", "CAPITAL_L", "CAPITAL_M", "CAPITAL_N", "CAPITAL_O", "CAPITAL_P", "CAPITAL_Q",
    "CAPITAL_R", "CAPITAL_S", "CAPITAL_T", "CAPITAL_U", "CAPITAL_V", "CAPITAL_W", "CAPITAL_X", "CAPITAL_Y", "CAPITAL_Z",
    "LEFT_BRACKET", "BACK_SLASH", "RIGHT_BRACKET", "UNDERSCORE", "GRAVE",
    "A", "B", "C", "D", "E", "F", "G", "H", "I", "J", "K", "L", "M",
    "N", "O", "P", "Q", "R", "S", "T", "U", "V", "W", "X", "Y", "Z",
    "LEFT_BRACE", "BAR", "RIGHT_BRACE", "TILDE",
    "EURO", "POUND", "YEN", "MIDDLE_DOT", "SEARCH",
    "DPAD_LEFT", "DPAD_RIGHT", "DPAD_UP", "DPAD_DOWN", "DPAD_CENTER", "ENTER", "PLAY",
};
// clang-format on
static_assert(FirstInOrder + std::size(KeysInOrder) - 1 == int(engine::KeyCode::Play));

} // namespace

engine::KeyCode getKeyCode(std::string_view keyName) {
    constexpr std::string_view Prefix = "KEY_";
    // The comparison is exact, so "key_back" and a bare "BACK" give None. "KEY_" alone leaves an
    // empty name, which stands in neither table.
    if (!keyName.starts_with(Prefix)) return engine::KeyCode::None;
    keyName.remove_prefix(Prefix.size());
    for (const NamedKey& key : FirstKeys)
        if (key.name == keyName) return engine::KeyCode(key.code);
    const auto key = std::find(std::begin(KeysInOrder), std::end(KeysInOrder), keyName);
    if (key == std::end(KeysInOrder)) return engine::KeyCode::None;
    // MENU at position 0 gives 18, and F1 at position 29 gives 47. The static_assert above notices
    // a name added or left out, because the last code then differs from Play, but not two names
    // that have changed places.
    return engine::KeyCode(FirstInOrder + int(key - std::begin(KeysInOrder)));
}
