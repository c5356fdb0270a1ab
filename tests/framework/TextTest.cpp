/*
 * Pins down the helpers for formatting, splitting, numbers, encoding, addresses and JSON by
 * setting inputs beside their exact results. Many inputs are malformed on purpose, because the
 * helpers answer those with a default or with the part they could read. The tests share no state.
 */
#include "framework/JsonUtil.h"
#include "framework/StringUtil.h"
#include "framework/URL.h"

#include <gmock/gmock.h>

#include <climits>

using qel::StringUtil;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

TEST(Text, FormatsTakeTheirArgumentsWhateverTheirKind) {
    EXPECT_EQ(StringUtil::formatInt("%05d", 42), "00042");
    EXPECT_EQ(StringUtil::fill("%s_%d", "volume", 7), "volume_7");
    EXPECT_EQ(StringUtil::fill("%.1f%% of %lld", 12.34, 5000000000ll), "12.3% of 5000000000");
    // The number is the room for the result with its closing zero, so 4 leaves three letters.
    EXPECT_EQ(StringUtil::format("%s", 4, "abcdef"), "abc");
    // Texts of resources are formats too: one that asks for more than it gets, or for another kind, does no harm.
    EXPECT_EQ(StringUtil::fill("%s and %s", "one"), "one and %s");
    // A text given to %d is read up to its first character that is no digit, and a number given to
    // %s is written out.
    EXPECT_EQ(StringUtil::fill("%d of %s", "12abc", 3), "12 of 3");
    EXPECT_EQ(StringUtil::fill("100%", 3), "100%");
    // An int is taken as 32 bits without a sign, so -1 becomes 4294967295, while a long long keeps
    // its full value.
    EXPECT_EQ(StringUtil::fill("%u of %u", -1, 5000000000ll), "4294967295 of 5000000000");
    // In printf %n would write through a pointer and the width would produce nearly a gigabyte;
    // here both stay in the text as they are.
    EXPECT_EQ(StringUtil::fill("%n%999999999d", 3), "%n%999999999d");
}

TEST(Text, Splits) {
    // Empty pieces count at the start and in the middle but not after the last separator, so
    // "a,,b," has three pieces and "::" only one.
    EXPECT_THAT(StringUtil::splitString("a,,b,", ","), ElementsAre("a", "", "b"));
    EXPECT_THAT(StringUtil::splitString(",a", ","), ElementsAre("", "a"));
    EXPECT_THAT(StringUtil::splitString("a::b", "::"), ElementsAre("a", "b"));
    EXPECT_THAT(StringUtil::splitString("::", "::"), ElementsAre(""));
    EXPECT_THAT(StringUtil::splitString("", ","), IsEmpty());
    // Entries without '=' or without a value are dropped, an empty key is allowed, and the later
    // a=3 replaces a=1. The blank before b goes, but those around the '=' of "e = f" stay.
    EXPECT_THAT(StringUtil::stringToMap("a=1; b=2;c;d=;=v;e = f;a=3", ";"),
                ElementsAre(Pair("", "v"), Pair("a", "3"), Pair("b", "2"), Pair("e ", " f")));
}

TEST(Text, ReadsAndGroupsNumbers) {
    EXPECT_EQ(StringUtil::stringToInt(" 12abc"), 12);
    EXPECT_EQ(StringUtil::stringToInt("99999999999"), INT_MAX);
    EXPECT_EQ(StringUtil::stringToInt("x"), 0);
    // The negative numbers show that the sign is not counted as a digit: -123456 gets no comma
    // behind its minus. LLONG_MIN has no positive counterpart in its own type.
    const std::pair<long long, const char*> cases[] = {
        {0, "0"},       {999, "999"},      {1000, "1,000"},       {1234567, "1,234,567"},
        {-123, "-123"}, {-1234, "-1,234"}, {-123456, "-123,456"}, {LLONG_MIN, "-9,223,372,036,854,775,808"},
    };
    for (const auto& [number, text] : cases)
        EXPECT_EQ(StringUtil::getNumberByEurope(number), text);
}

TEST(Text, TrimsErasesAndEncodes) {
    std::string text = "\t a b \r\n";
    EXPECT_EQ(StringUtil::trim(text), "a b");
    text = " \t\n";
    EXPECT_EQ(StringUtil::trim(text), "");
    text = "aaa";
    EXPECT_EQ(StringUtil::str_erase(text, "aa"), 1);
    EXPECT_EQ(text, "a");
    // A blank becomes '+' as in a form, and é is written as its two UTF-8 bytes.
    EXPECT_EQ(StringUtil::urlEncode("a b&c/é~"), "a+b%26c%2F%C3%A9~");
    EXPECT_EQ(StringUtil::base64("a+b"), "YSti");
    EXPECT_EQ(StringUtil::base64("ab"), "YWI=");
}

TEST(Text, FindsTheEndingOfAFile) {
    // The query is no part of the ending, only the last dot counts, and a dot that begins the name
    // does not. A slash within the query leads to no ending.
    const std::pair<const char*, const char*> cases[] = {
        {"img/a.png?v=2", "png"},
        {"ws://h/img/a.png?v=2", "png"},
        {"a.tar.gz", "gz"},
        {"README", ""},
        {".hidden", ""},
        {"dir/.png", ""},
        {"/a.jpg", "jpg"},
        {"a/b.png?u=c/d", ""},
        {"", ""},
    };
    for (const auto& [path, ending] : cases)
        EXPECT_EQ(StringUtil::getFileExtName(path), ending) << path;
}

TEST(Url, FallsIntoItsParts) {
    const URL whole("WS://user:pass@host:81/a/b?x=1#top");
    EXPECT_THAT((std::vector{whole.scheme, whole.user, whole.password, whole.host, whole.port, whole.path, whole.query,
                             whole.fragment}),
                ElementsAre("ws", "user", "pass", "host", "81", "/a/b", "x=1", "top"));

    // The brackets belong to the host and shield its colons, so only the one behind them begins
    // the port. If the bracket never closes, all the rest is host.
    const URL six("ws://[::1]:9000/s");
    EXPECT_THAT((std::vector{six.host, six.port, six.path}), ElementsAre("[::1]", "9000", "/s"));
    EXPECT_EQ(URL("ws://[::1").host, "[::1");

    const URL mail("mailto:x");
    // Without "//" only the scheme is filled. A scheme has to begin with a letter, so "1ws" yields
    // neither scheme nor host.
    EXPECT_THAT((std::vector{mail.scheme, mail.host, mail.path}), ElementsAre("mailto", "", ""));
    EXPECT_EQ(URL("1ws://h/").scheme + URL("1ws://h/").host, "");
    EXPECT_EQ(URL("\xff://h/").scheme, "");
    EXPECT_FALSE(URL("").Init("no address"));
}

TEST(Json, ReadsOnlyWhatIsOfTheRightKind) {
    const auto doc = JsonUtil::getDocument(
        R"({"int":5,"real":5.0,"text":"5","large":3000000000,"yes":true,"nul":"a\u0000b","list":[1,2],"int":6})");
    // Of two members with the same name the first is read. Nothing is converted: 5.0 and "5" are
    // no int, and 3000000000 fits getLong() but not getInt(), which then gives its default.
    EXPECT_EQ(JsonUtil::getInt(doc, "int"), 5);
    EXPECT_EQ(JsonUtil::getInt(doc, "real"), 0);
    EXPECT_EQ(JsonUtil::getInt(doc, "text"), 0);
    EXPECT_EQ(JsonUtil::getInt(doc, "large"), 0);
    EXPECT_EQ(JsonUtil::getLong(doc, "large"), 3000000000);
    EXPECT_EQ(JsonUtil::getInt(doc, "list", 7), 7);
    EXPECT_TRUE(JsonUtil::getBool(doc, "yes"));
    EXPECT_FALSE(JsonUtil::getBool(doc, "int"));
    // The text goes on behind a zero character, and that part is cut off.
    EXPECT_EQ(JsonUtil::getString(doc, "nul"), "a");
    EXPECT_EQ(JsonUtil::getString(doc, "int", "none"), "none");
    EXPECT_EQ(JsonUtil::getArray(doc, "list").size(), 2);
    // A getter may be asked of anything, a missing member of a missing member too.
    const rapidjson::Value& missing = JsonUtil::getValue(JsonUtil::getValue(doc, "list"), "x");
    EXPECT_TRUE(missing.IsNull());
    EXPECT_TRUE(JsonUtil::getArray(missing, "y").empty());
}

TEST(Json, ParsesStrictlyAndWritesCompactly) {
    for (const char* text : {"", "{", "{} x", "{a:1}"})
        EXPECT_TRUE(JsonUtil::getDocument(text).IsNull()) << text;
    // The quoted text in the middle holds brackets and an escaped quote, which must not count as
    // levels. The depth is therefore exactly the number given: 100 is read and 101 is refused.
    const auto nested = [](std::size_t levels) {
        return std::string(levels, '[') + "\"[[\\\"[\"" + std::string(levels, ']');
    };
    EXPECT_TRUE(JsonUtil::getDocument(nested(100)).IsArray());
    EXPECT_TRUE(JsonUtil::getDocument(nested(101)).IsNull()) << "whoever walks through it would run out of stack";

    auto doc = JsonUtil::getDocument("{ }");
    JsonUtil::add(doc, "b", "春\"");
    // Adding does not replace: both members named b are written. This text is three bytes long and
    // ends at its zero.
    JsonUtil::addString(doc, "b", std::string("a\0b", 3));
    EXPECT_EQ(JsonUtil::docToString(doc), R"({"b":"春\"","b":"a"})");
}
