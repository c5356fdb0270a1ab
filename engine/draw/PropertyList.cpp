/*
 * Turns the text of an XML property list into a tree of values and reads numbers out of its
 * strings. parse hands the first element under plist to read, which calls itself for the values of
 * a dict and the items of an array. number, size and rect all go through numbers, so they share
 * its filling with zeros.
 */
#include "engine/draw/PropertyList.h"

#include <tinyxml2.h>

#include <charconv>
#include <cmath>

namespace engine {

namespace {

// Deeper lists than any packer writes would exhaust the stack.
constexpr int Deepest = 32;

PropertyList read(const tinyxml2::XMLElement* element, int depth) {
    PropertyList value;
    if (!element || depth > Deepest) return value;
    const std::string_view kind = element->Name();
    if (kind == "dict") {
        // A key is paired with the element that follows it. With none after it the entry is still
        // made, holding an empty value; a key that occurs twice keeps its last value.
        for (auto* key = element->FirstChildElement("key"); key; key = key->NextSiblingElement("key"))
            value.entries[key->GetText() ? key->GetText() : ""] = read(key->NextSiblingElement(), depth + 1);
    } else if (kind == "array") {
        for (auto* item = element->FirstChildElement(); item; item = item->NextSiblingElement())
            value.items.push_back(read(item, depth + 1));
    } else if (kind == "true" || kind == "false") {
        value.text = kind;
    } else if (element->GetText()) {
        value.text = element->GetText();
    }
    return value;
}

} // namespace

PropertyList PropertyList::parse(const std::string& xml) {
    tinyxml2::XMLDocument document;
    if (document.Parse(xml.data(), xml.size()) != tinyxml2::XML_SUCCESS) return {};
    const tinyxml2::XMLElement* root = document.FirstChildElement("plist");
    return root ? read(root->FirstChildElement(), 0) : PropertyList{};
}

const PropertyList& PropertyList::operator[](std::string_view key) const {
    // One shared empty value lets lookups be chained through missing keys.
    static const PropertyList nothing;
    const auto entry = entries.find(key);
    return entry == entries.end() ? nothing : entry->second;
}

float PropertyList::number() const { return numbers(1)[0]; }

std::vector<float> PropertyList::numbers(std::size_t count) const {
    std::vector<float> found;
    const char* next = text.data();
    const char* const end = next + text.size();
    while (next < end && found.size() < count) {
        float number = 0;
        const auto [after, error] = std::from_chars(next, end, number);
        if (error == std::errc() && std::isfinite(number)) found.push_back(number);
        // A character that starts no number is skipped alone: in "{{2,2},{30,40}}" braces and
        // commas fail, and 2, 2, 30, 40 remain.
        next = error == std::errc() ? after : next + 1;
    }
    found.resize(count);
    return found;
}

Size PropertyList::size() const {
    const std::vector<float> pair = numbers(2);
    return {pair[0], pair[1]};
}

Rect PropertyList::rect() const {
    const std::vector<float> four = numbers(4);
    return {four[0], four[1], four[2], four[3]};
}

} // namespace engine
