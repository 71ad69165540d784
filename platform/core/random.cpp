/*
 * Draws numbers from two separate sources. The functions in Random share one generator, created at
 * first use with a seed from the system. Each SeededRandom fills a table from its seed alone, so
 * calls to Random don't disturb its sequence.
 */
#include "core/random.h"

#include <random>

namespace {
constexpr int32_t MODULUS = 2147483647;

struct Generator {  // splitmix64: one word of state, any seed is good
    uint64_t state = std::random_device()() | uint64_t(std::random_device()()) << 32;
    uint64_t Next() {
        uint64_t z = (state += 0x9E3779B97F4A7C15u);
        z = (z ^ z >> 30) * 0xBF58476D1CE4E5B9u;
        z = (z ^ z >> 27) * 0x94D049BB133111EBu;
        return z ^ z >> 31;
    }
};
Generator& SharedGenerator() {
    static Generator generator;
    return generator;
}

int32_t WrappingDifference(int32_t a, int32_t b) { return int32_t(uint32_t(a) - uint32_t(b)); }
int32_t MakePositive(int32_t v) { return v < 0 ? v + MODULUS : v; }
}  // namespace

namespace Random {
void Seed(uint64_t seed) { SharedGenerator().state = seed; }

int Int(int from, int to) {
    if (to <= from) return from;
    // The difference may not fit into an int, but it fits into 32 bits, so its product with the
    // upper half of Next fits into 64. A count of 6 and a half of 0x80000000 give 3.
    const uint64_t count = uint64_t(int64_t(to) - from);
    return int(from + int64_t((SharedGenerator().Next() >> 32) * count >> 32));
}

float Float(float from, float to) {
    const double fraction = double(SharedGenerator().Next() >> 40) / double((1 << 24) - 1);
    return float(from + (double(to) - from) * fraction);
}

Vector3 PointInSphere() {
    for (;;) {
        const Vector3 point{Float(-1, 1), Float(-1, 1), Float(-1, 1)};
        if (dot(point, point) <= 1) return point;
    }
}
}  // namespace Random

SeededRandom::SeededRandom(int32_t seed) {
    // std::abs has no valid result for INT32_MIN. Opposite seeds, such as 5 and -5, give the same
    // sequence.
    const int32_t start = seed == INT32_MIN ? MODULUS : std::abs(seed);
    int32_t lastEntry = 161803398 - start, nextEntry = 1;
    m_table[55] = lastEntry;
    for (int i = 1; i < 55; ++i) {
        // 21 and 55 share no factor, so this reaches entries 1 to 54 once each: 21, 42, 8 and so
        // on. Entry 0 stays unused.
        int32_t& entry = m_table[size_t(21 * i % 55)];
        entry = nextEntry;
        nextEntry = MakePositive(WrappingDifference(lastEntry, nextEntry));
        lastEntry = entry;
    }
    for (int round = 0; round < 4; ++round)
        for (int i = 1; i <= 55; ++i) {
            int32_t& entry = m_table[size_t(i)];
            entry = MakePositive(WrappingDifference(entry, m_table[size_t(1 + (i + 30) % 55)]));
        }
}

int32_t SeededRandom::Next() {
    m_firstIndex = m_firstIndex == 55 ? 1 : m_firstIndex + 1;
    m_secondIndex = m_secondIndex == 55 ? 1 : m_secondIndex + 1;
    int32_t value = WrappingDifference(m_table[size_t(m_firstIndex)], m_table[size_t(m_secondIndex)]);
    // Keeps the result below MODULUS, so that NextBelow stays below `count`.
    if (value == MODULUS) --value;
    return m_table[size_t(m_firstIndex)] = MakePositive(value);
}

int32_t SeededRandom::NextBelow(int32_t count) { return int32_t(Next() * (1.0 / MODULUS) * count); }
