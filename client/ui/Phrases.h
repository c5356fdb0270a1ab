// Phrases to choose from with one touch, in columns of four that begin at the bottom. What does not fill a column is
// not shown.
#pragma once

#include <cstddef>
#include <functional>
#include <string>
#include <vector>

namespace engine {
class ListView;
}

namespace ui {

// `itemLayout` is a row with a "name" and a "btn" over all of it, that high.
void showPhrases(engine::ListView* list, const std::vector<std::string>& phrases, const std::string& itemLayout,
                 float itemHeight, const std::function<void(std::size_t phrase)>& onChosen);

} // namespace ui
