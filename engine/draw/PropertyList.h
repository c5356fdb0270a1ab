// A value of an XML property list: sprite sheets and particle definitions are written in that format.
//
// Reading never fails on the way down: what is missing, or of another kind, is an empty value, and that reads as 0, ""
// and false.
#pragma once

#include "engine/core/Geometry.h"

#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

class PropertyList {
public:
    // An empty value when the text is no property list.
    static PropertyList parse(const std::string& xml);

    bool empty() const { return text.empty() && entries.empty() && items.empty(); }
    const PropertyList& operator[](std::string_view key) const;
    bool has(std::string_view key) const { return entries.find(key) != entries.end(); }
    float number() const;
    bool truth() const { return text == "true"; }
    // Every number in a text such as "{{2,2},{30,40}}"; as many as are asked for, 0 where there is none.
    std::vector<float> numbers(std::size_t count) const;
    Size size() const;
    Rect rect() const;

    std::string text; // of a string, number, date or data; "true" and "false"
    std::map<std::string, PropertyList, std::less<>> entries;
    std::vector<PropertyList> items;
};

} // namespace engine
