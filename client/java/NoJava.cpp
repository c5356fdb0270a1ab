// Stands in for the rest of this folder where there is no JDK to build it with: there is no Java side to answer.
#include "framework/Jni.h"

bool jni::callVoid(const char*, const char*, std::initializer_list<Argument>) { return false; }
bool jni::callBool(const char*, const char*, std::initializer_list<Argument>) { return false; }
std::string jni::callString(const char*, const char*, std::initializer_list<Argument>) { return {}; }
