// The range of amounts that a random draw from a table can give, and its text on screens.
#pragma once
#include <algorithm>
#include <cstdint>
#include <string>

#include "core/text.h"

struct AmountRange {
    int64_t least = 0, most = 0;

    AmountRange operator+(int64_t fixedAmount) const { return {least + fixedAmount, most + fixedAmount}; }
    std::string Text() const { return Format("{0:n0}", least) + (most > least ? "+" : ""); }  // "30", "30+" for a range
};

// The rows need the fields Amount and Prob. Rows with Prob 0 are never drawn. Returns 0 for null.
template <class Rows>
AmountRange AmountRangeOf(const Rows* rows) {
    AmountRange range;
    bool isFirstRow = true;
    if (rows)
        for (const auto& row : *rows) {
            if (row.Prob <= 0) continue;
            range = {isFirstRow ? row.Amount : std::min<int64_t>(range.least, row.Amount),
                     std::max<int64_t>(range.most, row.Amount)};
            isFirstRow = false;
        }
    return range;
}
