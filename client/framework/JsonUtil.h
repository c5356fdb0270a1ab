// Reads JSON that others wrote: what is missing or of another kind gives 0, false, "" or the default, never an error.
// Nothing is converted: the text "5" is no number, and neither is 5.0 an integer. From any thread.
#pragma once

#include <rapidjson/document.h>

#include <span>
#include <string>

class JsonUtil {
public:
    static int getInt(const rapidjson::Value& value, const char* key, int defaultValue = 0);
    static long long getLong(const rapidjson::Value& value, const char* key, long long defaultValue = 0);
    static bool getBool(const rapidjson::Value& value, const char* key);
    static std::string getString(const rapidjson::Value& value, const char* key, std::string defaultValue = {});
    // The member itself, of whatever kind; a null value when there is none.
    static const rapidjson::Value& getValue(const rapidjson::Value& value, const char* key);
    // The items of an array, or none when it is no array: for (auto& zone : JsonUtil::getArray(doc, "50")) ...
    static std::span<const rapidjson::Value> getArray(const rapidjson::Value& value, const char* key);
    static std::span<const rapidjson::Value> getArray(const rapidjson::Value& value);

    // The root is null when the text is not JSON, or lies deeper in itself than whoever walks through it can follow:
    // test its kind.
    static rapidjson::Document getDocument(const std::string& text);
    // Without blanks or line feeds.
    static std::string docToString(const rapidjson::Document& doc);

    // To a document that is an object. The key is not copied: pass a literal.
    static void add(rapidjson::Document& doc, const char* key, const std::string& value);
    static void addString(rapidjson::Document& doc, const char* key, const std::string& value);
};
