// Calls between the system and the app's Java side.
//
// The Java VM is the one that loaded this library or that runs in this process; without one, calls answer "" and false.
// They may be made on any thread: it is attached to the VM on its first call and let go when it ends. Texts are passed
// as standard UTF-8, so an emoji arrives whole on both sides.
#pragma once

#include <jni.h>

#include <cstdint>
#include <initializer_list>
#include <string>
#include <variant>
#include <vector>

namespace jni {

using Bytes = std::vector<std::uint8_t>;
using Argument = std::variant<std::string, int, bool, Bytes>;

// For the entry that the VM calls when it loads the library. Returns the version of the JNI that it answers with.
jint onLoad(JavaVM* vm);

// The calling thread's environment, or null without a VM.
JNIEnv* environment();

// Static methods by the class's name ("org/fun/FunctionFactory"). The arguments tell the signature: a text is a String,
// an int an int, a bool a boolean, and Bytes a byte[]. False, or "", when there is no such method, with a log line, and
// when it throws.
bool callVoid(const char* className, const char* method, std::initializer_list<Argument> arguments);
bool callBool(const char* className, const char* method, std::initializer_list<Argument> arguments);
std::string callString(const char* className, const char* method, std::initializer_list<Argument> arguments);

Bytes toBytes(JNIEnv* environment, jbyteArray bytes); // none for null

} // namespace jni

std::string jstring2string(JNIEnv* environment, jstring text); // "" for null
jstring chars2jstring(JNIEnv* environment, const char* text);  // null for null
jstring string2jstring(JNIEnv* environment, const std::string& text);
