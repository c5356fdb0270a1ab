// The words that the screens show. They stand in layout/resource.qel, which the director keeps under the name "main".
//
// What only this client asks for has words of its own in Texts.cpp, so that every look of the hall has them. A
// resource.qel that names such a key, as one in another language does, wins.
#pragma once

#include "framework/QELDirector.h"

#include <string>

namespace ui {

// "" when there is none.
const std::string& text(const std::string& key);
// Of any resource, such as that of a card table.
const std::string& text(const std::string& resource, const std::string& key);

} // namespace ui
