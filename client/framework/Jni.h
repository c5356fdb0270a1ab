// Calls to the app's Java side.
//
// The Java VM is the one that loaded this library or that runs in this process; without one, calls answer "" and false.
// They may be made on any thread: it is attached to the VM on its first call and let go when it ends. Texts are passed
// as standard UTF-8, so an emoji arrives whole on both sides.
//
// What needs the JNI itself stands in java/, which is built only where there is a JDK.
#pragma once

#include <cstdint>
#include <initializer_list>
#include <string>
#include <variant>
#include <vector>

namespace jni {

using Bytes = std::vector<std::uint8_t>;
using Argument = std::variant<std::string, int, bool, Bytes>;

// Static methods by the class's name ("org/fun/FunctionFactory"). The arguments tell the signature: a text is a String,
// an int an int, a bool a boolean, and Bytes a byte[]. False, or "", when there is no such method, with a log line, and
// when it throws.
bool callVoid(const char* className, const char* method, std::initializer_list<Argument> arguments);
bool callBool(const char* className, const char* method, std::initializer_list<Argument> arguments);
std::string callString(const char* className, const char* method, std::initializer_list<Argument> arguments);

} // namespace jni
