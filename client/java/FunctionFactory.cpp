// The native methods of the app's Java class of this name: the Java side's way onto the bus, from any thread.
#include "framework/FunctionFactory.h"

#include "java/JavaVm.h"

extern "C" JNIEXPORT jstring JNICALL Java_org_fun_FunctionFactory_callNative(JNIEnv* java, jclass, jstring name,
                                                                             jstring argument) {
    auto* bus = fn::FunctionFactory::getInstance();
    return string2jstring(java, bus->callNative(jstring2string(java, name), jstring2string(java, argument)));
}

extern "C" JNIEXPORT jstring JNICALL Java_org_fun_FunctionFactory_callDelayNative(JNIEnv* java, jclass, jstring name,
                                                                                  jstring argument) {
    auto* bus = fn::FunctionFactory::getInstance();
    return string2jstring(java, bus->callDelayNative(jstring2string(java, name), jstring2string(java, argument)));
}
