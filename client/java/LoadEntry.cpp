// Where the app's Java side comes in: it loads the library before there is anything on screen.
#include "app/GameApplication.h"
#include "java/JavaVm.h"

extern "C" JNIEXPORT jint JNICALL JNI_OnLoad(JavaVM* vm, void*) {
    const jint version = jni::onLoad(vm);
    startUp();
    return version;
}
