// A row of a history: when, what for, and how much came or went, in the colours that the row's layout keeps in "color1"
// and "color2".
#pragma once

#include <cstdint>
#include <string>

namespace qel {
class QELReader;
}

void fillHistoryRow(qel::QELReader* row, const std::string& time, const std::string& name, std::int64_t change,
                    const std::string& changeText);
