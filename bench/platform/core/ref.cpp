// Reading through references beside reading through plain pointers.
#include "core/ref.h"

#include <chrono>
#include <cstdio>
#include <memory>
#include <vector>

struct Row : Tracked {
    int value = 1;
    char more[100] = {};
};

template <class T>
[[gnu::noinline]] static long Sum(const std::vector<T>& all) {
    long sum = 0;
    for (const T& one : all) sum += one->value;
    return sum;
}

template <class F>
static double Best(F&& run) {  // seconds
    using Clock = std::chrono::steady_clock;
    double best = 1e9;
    for (int i = 0; i < 500; ++i) {
        const auto start = Clock::now();
        run();
        best = std::min(best, std::chrono::duration<double>(Clock::now() - start).count());
    }
    return best;
}

int main() {
    std::vector<std::unique_ptr<Row>> rows;
    std::vector<Row*> plain;
    std::vector<Ref<Row>> refs;
    for (int i = 0; i < 10000; ++i) {
        rows.push_back(std::make_unique<Row>());
        plain.push_back(rows.back().get());
        refs.emplace_back(rows.back().get());
    }
    long sum = 0;
    const double raw = Best([&] { sum += Sum(plain); }), ref = Best([&] { sum += Sum(refs); });
    const double ratio = ref / raw, bound = 2;
    std::printf("reading through a Ref beside a pointer\t%.2f\t%.2f\t%s\n", ratio, bound,
                ratio <= bound ? "ok" : "over");
    return sum ? 0 : 1;
}
