// The codes that key events carry. Keys without an entry here carry their code all the same: printable keys follow the
// order of the character table from Space (59) on.
#pragma once

namespace engine {

enum class KeyCode : int {
    None = 0,
    Pause = 1,
    Escape = 6, // also a phone's back key
    Back = 6,
    Backspace = 7,
    Tab = 8,
    CapsLock = 11,
    Shift = 12,
    Control = 14,
    Alt = 16,
    Menu = 18,
    Insert = 20,
    Home = 21,
    PageUp = 22,
    Delete = 23,
    End = 24,
    PageDown = 25,
    Left = 26,
    Right = 27,
    Up = 28,
    Down = 29,
    KeypadEnter = 35,
    F1 = 47,
    F12 = 58,
    Space = 59,
    Digit0 = 76,
    A = 124,
    Z = 149,
    DpadLeft = 159,
    DpadRight = 160,
    DpadUp = 161,
    DpadDown = 162,
    DpadCenter = 163,
    Enter = 164, // the keyboard's return key
    Play = 165,
    SelectAll = 166, // A with the control key, while somebody types
};

} // namespace engine
