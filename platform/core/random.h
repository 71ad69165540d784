// Random numbers. Not secure: never use them for keys or other secrets.
#pragma once
#include <array>
#include <cstdint>
#include <utility>

#include "core/maths.h"

namespace Random {
void Seed(uint64_t seed);           // for repeatable tests; normally, the operating system provides the seed
int Int(int from, int to);          // excludes `to`; an empty range gives `from`
float Float(float from, float to);  // includes both ends
Vector3 PointInSphere();
template <class L>
void Shuffle(L& list) {
    for (int i = int(list.size()); i > 1; --i) std::swap(list[size_t(i - 1)], list[size_t(Int(0, i))]);
}
}  // namespace Random

// Gives all clients of a match the same numbers for the same seed. Never change the algorithm.
class SeededRandom {
public:
    explicit SeededRandom(int32_t seed);
    int32_t Next();
    int32_t NextBelow(int32_t count);

private:
    std::array<int32_t, 56> m_table{};
    int m_firstIndex = 0, m_secondIndex = 21;
};
