/*
 * Checks that an element has the attributes it cannot do without, and stops at the first missing
 * one, which is logged.
 */
#include "framework/layout/ElementAttributes.h"

#include "engine/core/Log.h"

namespace qel {

bool hasAttributes(QELReader::Element element, std::initializer_list<const char*> names) {
    for (const char* name : names)
        if (!element.Attribute(name)) {
            engine::log("%s without %s is left out", element.Name(), name);
            return false;
        }
    return true;
}

} // namespace qel
