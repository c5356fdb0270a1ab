// The words that the screens show: layout/resource.qel, which the director keeps under the name "main".
#pragma once

#include "framework/QELDirector.h"

#include <string>

namespace ui {

// "" when there is none.
inline const std::string& text(const std::string& key) {
    return qel::QELDirector::getInstance()->getResource("main", key);
}

} // namespace ui
