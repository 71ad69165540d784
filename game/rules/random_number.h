// Draws numbers from a range, none twice until all were drawn.
#pragma once
#include <cstdint>
#include <span>
#include <vector>

class RandomNumber {
public:
    RandomNumber() = default;
    RandomNumber(int32_t minNumber, int32_t rangeNumber) { Settings(minNumber, rangeNumber); }
    void Settings(int32_t minNumber, int32_t rangeNumber);  // what was drawn stays drawn
    int32_t Count() const { return m_rangeNumber; }
    int32_t GetNumber();  // -1 instead of a negative one
    void SetNumber(int32_t number) { m_numbers.push_back(number); }
    void Clear() { m_numbers.clear(); }
    // Gives up after 100 draws that were all used.
    static int32_t FindFreeNumber(std::span<const int32_t> used, int32_t min, int32_t rangeNumber);

private:
    std::vector<int32_t> m_numbers;  // already drawn, the oldest first
    int32_t m_minNumber = 0, m_rangeNumber = 0;
};

// Limits of a number that is set by hand in a layout.
struct MinMaxRangeAttribute {
    float minLimit, maxLimit;
};
