/*
 * Reads members of JSON values without failing, and turns text into documents and back. The typed
 * getters go through getValue, which answers a null value for a missing member or a non-object, so
 * they need only test the kind of what they get. getDocument measures the nesting before it
 * parses.
 */
#include "framework/JsonUtil.h"

#include "engine/core/Log.h"

#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>

namespace {

std::string upToNul(const char* text) { return text; }

constexpr int MostLevels = 100; // no service sends a tenth of it

// Counted before the document is built: copying, writing and even forgetting it goes from level to level.
bool isTooDeep(std::string_view text) {
    // The 100th open bracket still passes, the 101st ends the count. Brackets within strings do
    // not count, and a backslash there skips the next character, so that an escaped quote does not
    // end the string.
    int level = 0;
    bool isInString = false;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const char sign = text[i];
        if (isInString && sign == '\\')
            ++i;
        else if (sign == '"')
            isInString = !isInString;
        else if (!isInString && (sign == '[' || sign == '{') && ++level > MostLevels)
            return true;
        else if (!isInString && (sign == ']' || sign == '}'))
            --level;
    }
    return false;
}

} // namespace

const rapidjson::Value& JsonUtil::getValue(const rapidjson::Value& value, const char* key) {
    // Static, because the caller gets a reference that must outlive this call. Any other result
    // points into the given value and lasts no longer than that.
    static const rapidjson::Value None;
    if (!value.IsObject()) return None;
    const auto member = value.FindMember(key);
    return member == value.MemberEnd() ? None : member->value;
}

int JsonUtil::getInt(const rapidjson::Value& value, const char* key, int defaultValue) {
    const rapidjson::Value& member = getValue(value, key);
    // A number beyond 32 bits, such as 3000000000, gives the default here; getLong reads it.
    return member.IsInt() ? member.GetInt() : defaultValue;
}

long long JsonUtil::getLong(const rapidjson::Value& value, const char* key, long long defaultValue) {
    const rapidjson::Value& member = getValue(value, key);
    return member.IsInt64() ? member.GetInt64() : defaultValue;
}

bool JsonUtil::getBool(const rapidjson::Value& value, const char* key) { return getValue(value, key).IsTrue(); }

std::string JsonUtil::getString(const rapidjson::Value& value, const char* key, std::string defaultValue) {
    const rapidjson::Value& member = getValue(value, key);
    return member.IsString() ? upToNul(member.GetString()) : defaultValue;
}

std::span<const rapidjson::Value> JsonUtil::getArray(const rapidjson::Value& value, const char* key) {
    return getArray(getValue(value, key));
}

std::span<const rapidjson::Value> JsonUtil::getArray(const rapidjson::Value& value) {
    if (!value.IsArray()) return {};
    // A view into the array's own storage: it must not be used after the document is gone or the
    // array has changed.
    return {value.Begin(), value.Size()};
}

rapidjson::Document JsonUtil::getDocument(const std::string& text) {
    rapidjson::Document doc;
    if (isTooDeep(text)) {
        engine::log("json deeper than %d levels", MostLevels);
        return doc;
    }
    doc.Parse(text.c_str());
    if (doc.HasParseError()) engine::log("json parse error %d", int(doc.GetParseError()));
    // After a parse error the root is null, so both lines are logged. A lone 5 is logged here too,
    // but is still returned.
    if (!doc.IsObject() && !doc.IsArray()) engine::log("invalid json object");
    return doc;
}

std::string JsonUtil::docToString(const rapidjson::Document& doc) {
    rapidjson::StringBuffer buffer;
    rapidjson::Writer<rapidjson::StringBuffer> writer(buffer);
    doc.Accept(writer);
    return {buffer.GetString(), buffer.GetSize()};
}

void JsonUtil::addString(rapidjson::Document& doc, const char* key, const std::string& value) {
    rapidjson::Value text(value.c_str(), doc.GetAllocator()); // copied, up to its first NUL
    // AddMember does not look for an equal key: adding one twice leaves two members, and getValue
    // finds the first.
    doc.AddMember(rapidjson::StringRef(key), text, doc.GetAllocator());
}

void JsonUtil::add(rapidjson::Document& doc, const char* key, const std::string& value) { addString(doc, key, value); }
