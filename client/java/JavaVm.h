// The Java VM, and its texts and bytes, for the native methods that the app's Java side calls.
#pragma once

#include "framework/Jni.h"

#include <jni.h>

namespace jni {

// For the entry that the VM calls when it loads the library. Returns the version of the JNI that it answers with.
jint onLoad(JavaVM* vm);

// The calling thread's environment, or null without a VM.
JNIEnv* environment();

Bytes toBytes(JNIEnv* environment, jbyteArray bytes); // none for null

} // namespace jni

std::string jstring2string(JNIEnv* environment, jstring text); // "" for null
jstring chars2jstring(JNIEnv* environment, const char* text);  // null for null
jstring string2jstring(JNIEnv* environment, const std::string& text);
