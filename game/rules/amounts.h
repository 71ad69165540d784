// The range of amounts that a random draw from a table can give, and its text on screens.
#pragma once
#include <algorithm>
#include <cstdint>
#include <string>

#include "core/text.h"

struct Amounts {
    int64_t least = 0, most = 0;

    Amounts operator+(int64_t fixed) const { return {least + fixed, most + fixed}; }
    std::string Text() const { return Format("{0:n0}", least) + (most > least ? "+" : ""); }  // "30", "30+"
};

// The rows need the fields Amount and Prob. Rows with Prob 0 are never drawn. Returns 0 for null.
template <class Rows>
Amounts AmountsOf(const Rows* rows) {
    Amounts all;
    bool isFirst = true;
    if (rows)
        for (const auto& row : *rows) {
            if (row.Prob <= 0) continue;
            all = {isFirst ? row.Amount : std::min<int64_t>(all.least, row.Amount),
                   std::max<int64_t>(all.most, row.Amount)};
            isFirst = false;
        }
    return all;
}
