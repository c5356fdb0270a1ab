// How the keys of a keyboard lead through a form: the tab key to the next field, the return key too, and from the last
// one to the button.
#pragma once

#include <string_view>
#include <vector>

namespace engine {
class Widget;
}

namespace qel {
class QELReader;
}

namespace ui {

// Names of text fields, from above; those that the layout leaves out are skipped.
void linkFields(const qel::QELReader* form, const std::vector<std::string_view>& fields, engine::Widget* button);

} // namespace ui
