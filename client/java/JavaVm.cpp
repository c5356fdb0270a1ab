/*
 * Carries calls, texts and byte arrays between C++ and Java. callVoid, callBool and callString go
 * through callStatic, which takes the thread's environment, opens a frame for local references,
 * builds the signature from the arguments, finds the class and its static method, and makes the
 * call. A missing VM, class or method, or an exception, comes back as an empty optional, which the
 * three turn into false or "". onLoad keeps the VM and the app's class loader in two atomics that
 * other threads read later; while these are null, findVm asks the process and findClass uses
 * FindClass.
 */
#include "java/JavaVm.h"

#include "engine/core/Log.h"

#include <algorithm>
#include <atomic>
#include <cstring>
#include <dlfcn.h>
#include <optional>

namespace {

std::atomic<JavaVM*> loadedBy = nullptr;
// Finds the app's classes: the one that FindClass asks on a thread of ours only knows those of the system.
std::atomic<jobject> appClasses = nullptr;

// The VM of a process that holds one without having loaded this library through it.
JavaVM* runningVm() {
    using GetCreated = jint (*)(JavaVM**, jsize, jsize*);
    // Looked up at run time, so the library links without this symbol; where it is absent dlsym
    // gives null and so does this function. The count is tested as well, since JNI_OK can come
    // with no VM at all.
    const auto getCreated = reinterpret_cast<GetCreated>(::dlsym(RTLD_DEFAULT, "JNI_GetCreatedJavaVMs"));
    JavaVM* vm = nullptr;
    jsize count = 0;
    return getCreated && getCreated(&vm, 1, &count) == JNI_OK && count > 0 ? vm : nullptr;
}

JavaVM* findVm() {
    JavaVM* vm = loadedBy;
    return vm ? vm : runningVm();
}

// Lets a thread go from the VM when it ends, if it was attached here.
struct Attachment {
    // Stays null on a thread that was attached elsewhere, which the destructor then leaves alone.
    JavaVM* vm = nullptr;
    ~Attachment() {
        if (vm) vm->DetachCurrentThread();
    }
};

// Gives back the references that a call makes: a thread of ours never returns to Java, which would do it.
class LocalFrame {
public:
    // A failed push leaves no frame of ours, and a pop would then close the caller's; isOpen_
    // prevents that. 32 is the room asked for, not a limit.
    explicit LocalFrame(JNIEnv* environment)
        : environment_(environment)
        , isOpen_(environment->PushLocalFrame(32) == JNI_OK) {}
    ~LocalFrame() {
        // Frees the local references made since the push, so a caller must turn its result into a
        // C++ value before the frame closes.
        if (isOpen_) environment_->PopLocalFrame(nullptr);
    }

private:
    JNIEnv* environment_;
    bool isOpen_;
};

// True when a Java method threw: the exception ends here.
bool hasThrown(JNIEnv* environment) {
    // Few JNI functions may be called while an exception is pending, so it is cleared before the
    // caller goes on.
    if (!environment->ExceptionCheck()) return false;
    environment->ExceptionClear();
    return true;
}

// Takes the name with slashes, as FindClass wants it; loadClass wants dots, so
// "org/fun/FunctionFactory" becomes "org.fun.FunctionFactory". A class that is not found throws
// either way, and null comes back with the exception cleared.
jclass findClass(JNIEnv* environment, const char* name) {
    jclass found = nullptr;
    if (const jobject loader = appClasses) {
        const jmethodID loadClass = environment->GetMethodID(environment->GetObjectClass(loader), "loadClass",
                                                             "(Ljava/lang/String;)Ljava/lang/Class;");
        std::string dotted = name;
        std::replace(dotted.begin(), dotted.end(), '/', '.');
        found =
            static_cast<jclass>(environment->CallObjectMethod(loader, loadClass, string2jstring(environment, dotted)));
    } else {
        found = environment->FindClass(name);
    }
    return hasThrown(environment) ? nullptr : found;
}

// The table is indexed by the variant's alternative, so its order must stay that of jni::Argument:
// text, int, bool, bytes. A new alternative needs an entry here and a branch in toJava.
const char* signatureOf(const jni::Argument& argument) {
    static constexpr const char* Signatures[] = {"Ljava/lang/String;", "I", "Z", "[B"};
    return Signatures[argument.index()];
}

// Fills the one union member that matches signatureOf. Texts and arrays are local references,
// which live until the frame in callStatic closes.
jvalue toJava(JNIEnv* environment, const jni::Argument& argument) {
    jvalue value{};
    if (const auto* text = std::get_if<std::string>(&argument)) {
        value.l = string2jstring(environment, *text);
    } else if (const auto* number = std::get_if<int>(&argument)) {
        value.i = *number;
    } else if (const auto* flag = std::get_if<bool>(&argument)) {
        value.z = *flag;
    } else {
        const auto& bytes = std::get<jni::Bytes>(argument);
        const jbyteArray array = environment->NewByteArray(jsize(bytes.size()));
        if (array)
            environment->SetByteArrayRegion(array, 0, jsize(bytes.size()),
                                            reinterpret_cast<const jbyte*>(bytes.data()));
        value.l = array;
    }
    return value;
}

// Finds the static method and hands it, with its arguments, to `call`. Nothing when it is not there or throws.
template <class Call>
auto callStatic(const char* className, const char* method, std::initializer_list<jni::Argument> arguments,
                const char* result, Call call)
    -> std::optional<decltype(call(nullptr, jclass{}, jmethodID{}, nullptr))> {
    JNIEnv* environment = jni::environment();
    if (!environment) return {};
    const LocalFrame frame(environment);

    std::string signature = "(";
    std::vector<jvalue> values;
    for (const jni::Argument& argument : arguments) {
        // A text and an int with the result "V" give "(Ljava/lang/String;I)V". The values are
        // pushed in the same order, as Java reads them by position.
        signature += signatureOf(argument);
        values.push_back(toJava(environment, argument));
    }
    signature = signature + ")" + result;

    const jclass type = findClass(environment, className);
    const jmethodID id = type ? environment->GetStaticMethodID(type, method, signature.c_str()) : nullptr;
    if (hasThrown(environment) || !id) {
        // hasThrown is asked before the id, so the exception of a failed lookup is cleared here
        // too.
        engine::log("No Java method %s.%s%s", className, method, signature.c_str());
        return {};
    }
    auto answer = call(environment, type, id, values.data());
    if (hasThrown(environment)) {
        // What a JNI call returns after a throw has no meaning, so the answer is dropped.
        engine::log("Java method %s.%s has thrown", className, method);
        return {};
    }
    return answer;
}

} // namespace

// Answers with the version on every path, because the VM refuses a library that returns one it
// does not know. If the class or its loader is not found, appClasses stays null and findClass
// falls back on FindClass.
jint jni::onLoad(JavaVM* vm) {
    loadedBy = vm;
    JNIEnv* environment = jni::environment();
    if (!environment) return JNI_VERSION_1_6;
    const LocalFrame frame(environment);
    // The class that loads the library is one of the app's: its loader knows the others.
    const jclass bus = environment->FindClass("org/fun/FunctionFactory");
    if (hasThrown(environment) || !bus) return JNI_VERSION_1_6;
    const jmethodID getClassLoader =
        environment->GetMethodID(environment->GetObjectClass(bus), "getClassLoader", "()Ljava/lang/ClassLoader;");
    const jobject loader = environment->CallObjectMethod(bus, getClassLoader);
    // A local reference would end with the frame and be valid on this thread only; the global one
    // serves any thread.
    if (!hasThrown(environment) && loader) appClasses = environment->NewGlobalRef(loader);
    return JNI_VERSION_1_6;
}

JNIEnv* jni::environment() {
    JavaVM* vm = findVm();
    void* environment = nullptr;
    if (!vm) return nullptr;
    // A thread that the VM knows already, such as one of Java's own, gets its environment here and
    // is not detached by us.
    if (vm->GetEnv(&environment, JNI_VERSION_1_6) == JNI_OK) return static_cast<JNIEnv*>(environment);
        // As a daemon, so that the VM can end while the thread goes on.
#ifdef __ANDROID__
    JNIEnv* attached = nullptr;
    if (vm->AttachCurrentThreadAsDaemon(&attached, nullptr) != JNI_OK) return nullptr;
    environment = attached;
#else
    if (vm->AttachCurrentThreadAsDaemon(&environment, nullptr) != JNI_OK) return nullptr;
#endif
    // Made the first time a thread passes this line, so only threads attached here detach when
    // they end.
    static thread_local Attachment attachment;
    attachment.vm = vm;
    return static_cast<JNIEnv*>(environment);
}

// The lambda returns true because an optional needs a value; false therefore means that the method
// was not reached or threw.
bool jni::callVoid(const char* className, const char* method, std::initializer_list<Argument> arguments) {
    return callStatic(className, method, arguments, "V",
                      [](JNIEnv* java, jclass type, jmethodID id, jvalue* values) {
                          java->CallStaticVoidMethodA(type, id, values);
                          return true;
                      })
        .has_value();
}

// False is Java's own answer as well as that of a failed call; a caller cannot tell them apart.
bool jni::callBool(const char* className, const char* method, std::initializer_list<Argument> arguments) {
    return callStatic(className, method, arguments, "Z",
                      [](JNIEnv* java, jclass type, jmethodID id, jvalue* values) {
                          return bool(java->CallStaticBooleanMethodA(type, id, values));
                      })
        .value_or(false);
}

std::string jni::callString(const char* className, const char* method, std::initializer_list<Argument> arguments) {
    return callStatic(className, method, arguments, "Ljava/lang/String;",
                      [](JNIEnv* java, jclass type, jmethodID id, jvalue* values) {
                          // The text is copied into a std::string while the frame still holds it.
                          // After a throw it is not touched, and the exception stays pending for
                          // callStatic to log and clear.
                          const jobject text = java->CallStaticObjectMethodA(type, id, values);
                          return java->ExceptionCheck() ? "" : jstring2string(java, static_cast<jstring>(text));
                      })
        .value_or("");
}

jni::Bytes jni::toBytes(JNIEnv* environment, jbyteArray bytes) {
    if (!bytes) return {};
    Bytes copy(std::size_t(environment->GetArrayLength(bytes)));
    environment->GetByteArrayRegion(bytes, 0, jsize(copy.size()), reinterpret_cast<jbyte*>(copy.data()));
    return copy;
}

// Both ways go through the String class itself: the text functions of the JNI write characters beyond the first plane
// in a way of their own, which breaks an emoji.

std::string jstring2string(JNIEnv* environment, jstring text) {
    if (!text) return {};
    const LocalFrame frame(environment);
    // Asks Java for standard UTF-8: U+1F600 comes as the four bytes F0 9F 98 80, where
    // GetStringUTFChars would give six.
    const jmethodID getBytes =
        environment->GetMethodID(environment->GetObjectClass(text), "getBytes", "(Ljava/lang/String;)[B");
    const auto bytes =
        static_cast<jbyteArray>(environment->CallObjectMethod(text, getBytes, environment->NewStringUTF("utf-8")));
    if (hasThrown(environment)) return {};
    const jni::Bytes copy = jni::toBytes(environment, bytes);
    return std::string(copy.begin(), copy.end());
}

jstring chars2jstring(JNIEnv* environment, const char* text) {
    if (!text) return nullptr;
    const auto length = jsize(std::strlen(text));
    // Not findClass: that one calls string2jstring for the name and would come back here without
    // end. String is a system class, which FindClass knows on any thread.
    const jclass type = environment->FindClass("java/lang/String");
    const jmethodID fromBytes = environment->GetMethodID(type, "<init>", "([BLjava/lang/String;)V");
    const jbyteArray bytes = environment->NewByteArray(length);
    const jstring charset = environment->NewStringUTF("utf-8");
    if (hasThrown(environment) || !bytes) return nullptr;
    environment->SetByteArrayRegion(bytes, 0, length, reinterpret_cast<const jbyte*>(text));
    const auto made = static_cast<jstring>(environment->NewObject(type, fromBytes, bytes, charset));
    // No LocalFrame here, since it would free the result too; the helpers are given back by hand,
    // so that many calls on one thread do not pile them up.
    environment->DeleteLocalRef(charset);
    environment->DeleteLocalRef(bytes);
    environment->DeleteLocalRef(type);
    return hasThrown(environment) ? nullptr : made;
}

// Only the characters before the first zero byte go over, as chars2jstring measures with strlen.
jstring string2jstring(JNIEnv* environment, const std::string& text) {
    return chars2jstring(environment, text.c_str());
}
