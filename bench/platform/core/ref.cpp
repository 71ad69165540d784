// Compares reading through references with reading through plain pointers.
#include "core/ref.h"

#include <memory>
#include <vector>

#include "bench/figure.h"

// Plain pointers and references to the same 10,000 rows are stored in the same order, so both sums
// visit the same memory and differ in the kind of pointer alone.
struct Row : Tracked {
    int value = 1;
    // Makes a row larger than a 64-byte cache line, so neighbouring values lie on different lines.
    char padding[100] = {};
};

template <class T>
[[gnu::noinline]] static long SumValues(const std::vector<T>& rows) {
    long sum = 0;
    for (const T& row : rows) sum += row->value;
    return sum;
}

int main() {
    std::vector<std::unique_ptr<Row>> rows;
    std::vector<Row*> pointers;
    std::vector<Ref<Row>> refs;
    for (int i = 0; i < 10000; ++i) {
        rows.push_back(std::make_unique<Row>());
        pointers.push_back(rows.back().get());
        refs.emplace_back(rows.back().get());
    }
    // Each value is 1, so a pass adds 10,000. The exit code uses the sum, which keeps the loops
    // from being removed.
    long sum = 0;
    const double pointerSeconds = Bench::BestSeconds(500, [&] { sum += SumValues(pointers); }),
                 refSeconds = Bench::BestSeconds(500, [&] { sum += SumValues(refs); });
    Bench::Report("reading through a Ref / through a pointer", refSeconds / pointerSeconds, 2);
    return sum ? Bench::s_exitCode : 1;
}
