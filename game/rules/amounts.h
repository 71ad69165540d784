// What a draw from a table's rows can bring, and how screens promise it.
#pragma once
#include <algorithm>
#include <cstdint>
#include <string>

#include "core/text.h"

struct Amounts {
    int64_t least = 0, most = 0;

    Amounts operator+(int64_t sure) const { return {least + sure, most + sure}; }
    std::string Text() const { return Format("{0:n0}", least) + (most > least ? "+" : ""); }  // "30", "30+"
};

// The rows have an Amount, and a Prob that is 0 for those that are never drawn. Null brings nothing.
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
