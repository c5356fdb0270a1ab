// How the operations of the reader apply the attributes of an element.
//
// An element lists the attributes of its own in a table, each beside what it sets:
//
//     static const AttributeTable<engine::LoadingBar> own{
//         {"percent", [](auto& bar, auto& value) { bar.setPercent(value.FloatValue()); }},
//     };
//     return readNode(this, parent, engine::LoadingBar::create(), element, own);
#pragma once

#include "framework/layout/QELReader.h"
#include "framework/layout/Values.h"

#include <initializer_list>
#include <string_view>
#include <tinyxml2.h>
#include <unordered_map>

namespace qel {

template <class T>
using AttributeTable = std::unordered_map<std::string_view, void (*)(T& object, const tinyxml2::XMLAttribute& value)>;

using CommonAttributes = void (QELReader::*)(engine::Node* parent, engine::Node* node, QELReader::Element,
                                             QELReader::Attribute);

// Applies the attributes in the order of the file: those of the table by the table, all others as `others` does.
template <class T>
void applyAttributes(QELReader* reader, engine::Object* parent, T* node, QELReader::Element element,
                     const AttributeTable<T>& own, CommonAttributes others = &QELReader::parseNodeAttribute) {
    auto* parentNode = engine::as<engine::Node>(parent);
    for (const auto* attribute = element.FirstAttribute(); attribute; attribute = attribute->Next())
        if (const auto entry = own.find(attribute->Name()); entry != own.end())
            entry->second(*node, *attribute);
        else
            (reader->*others)(parentNode, node, element, *attribute);
}

// The way of most elements: apply the attributes, attach the node, read the child elements under it.
template <class T>
engine::Object* readNode(QELReader* reader, engine::Object* parent, T* node, QELReader::Element element,
                         const std::type_identity_t<AttributeTable<T>>& own = {},
                         CommonAttributes others = &QELReader::parseNodeAttribute) {
    applyAttributes(reader, parent, node, element, own, others);
    reader->addChildNode(parent, node, element);
    return node;
}

// False, with a log line, when the element lacks one of them: it is then left out.
bool hasAttributes(QELReader::Element element, std::initializer_list<const char*> names);

} // namespace qel
