/*
 * Starts a Java VM in the test process and checks the calls between FunctionFactory and Java in
 * both directions. A name without a C++ handler goes on to Java, and the Java functions call and
 * callOnThread lead back to handlers added here. A call from a Java thread waits for the next
 * frame, so its caller gets an empty answer at once.
 */
#include "framework/FunctionFactory.h"
#include "framework/Jni.h"
#include "support/EngineTest.h"

#include <jni.h>

#include <thread>

namespace {

// A process can have one Java VM; each test here is a process.
class JavaTest : public EngineTest {
protected:
    JavaTest() {
        std::string options[] = {"-Djava.class.path=" JAVA_SIDE, "-Dclient.library=" CLIENT_LIBRARY, "-Xss1m"};
        // Holds only pointers into options, so those strings must live until the machine has been
        // created.
        std::vector<JavaVMOption> list;
        for (std::string& option : options)
            list.push_back({option.data(), nullptr});
        JavaVMInitArgs arguments{JNI_VERSION_1_8, jint(list.size()), list.data(), JNI_FALSE};
        static JavaVM* machine = nullptr;
        void* environment = nullptr;
        if (!machine && JNI_CreateJavaVM(&machine, &environment, &arguments) != JNI_OK)
            throw std::runtime_error("no Java VM");
    }

    fn::FunctionFactory& bus = *fn::FunctionFactory::getInstance();
};

} // namespace

TEST_F(JavaTest, AnswersWhatNobodyElseDoes) {
    EXPECT_EQ(bus.invoke("platform", "uid"), "java platform");
    EXPECT_EQ(bus.invoke("nothing", ""), "");
    EXPECT_EQ(bus.invoke("throws", "x"), "");
    // A Java exception left pending would spoil the next JNI call, so this one shows that the
    // exception was cleared.
    EXPECT_EQ(bus.invoke("echo", "still there"), "still there");
    EXPECT_TRUE(bus.containsFunction("platform"));
    EXPECT_FALSE(bus.containsFunction("nobody"));
    // JNI demands that a native thread is attached to the machine before it calls into it.
    std::thread([&] { EXPECT_EQ(bus.invoke("echo", "from another thread"), "from another thread"); }).join();
}

TEST_F(JavaTest, TextsArriveWholeOnBothSides) {
    const std::string text = "欢乐 斗地主 é 🀄🎲";
    EXPECT_EQ(bus.invoke("echo", text), text);
    // The tile takes four bytes in UTF-8 and two units in a Java string, so a length of 1 means
    // that it arrived as one code point.
    EXPECT_EQ(bus.invoke("length", "🀄"), "1");
    bus.addHandler("name", [&](const std::string& argument) { return argument == text ? text : "broken"; });
    bus.addHandler("cut", [](const std::string&) { return std::string("a\0b", 3); });
    // Six bytes are the first two characters, a valid but shorter text, which shows that the
    // handler does notice a difference.
    EXPECT_EQ(bus.invoke("call", "name " + text.substr(0, 6)), "<broken>");
    EXPECT_EQ(bus.invoke("call", "delay name " + text), "<" + text + ">");
    EXPECT_EQ(bus.invoke("call", "cut x"), "<a>");
}

TEST_F(JavaTest, ItsThreadsHandTheirCallsToTheEngineThread) {
    std::string heard;
    bus.addHandler("buy_callback", [&](const std::string& result) { return heard = result; });
    EXPECT_EQ(bus.invoke("callOnThread", "buy_callback buySuccess"), "<>");
    EXPECT_EQ(heard, "");
    frame();
    EXPECT_EQ(heard, "buySuccess");
    EXPECT_EQ(bus.invoke("callOnThread", "config x"), "<>");
    EXPECT_EQ(bus.invoke("callOnThread", "unknown x"), "<java unknown>");
}

TEST_F(JavaTest, HandsOverEveryKindOfArgument) {
    EXPECT_TRUE(jni::callBool("java/lang/Boolean", "logicalOr", {true, false}));
    EXPECT_EQ(jni::callString("java/lang/Integer", "toHexString", {255}), "ff");
    // Java's bytes are signed, so 255 arrives as -1.
    EXPECT_EQ(jni::callString("java/util/Arrays", "toString", {jni::Bytes{1, 255}}), "[1, -1]");
    // A missing method and a missing class are both reported by the result, not by an exception.
    EXPECT_FALSE(jni::callVoid("org/fun/FunctionFactory", "missing", {}));
    EXPECT_FALSE(jni::callVoid("org/fun/Missing", "method", {}));
}
