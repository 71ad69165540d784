// Draws random numbers from a range, in rounds that contain no number twice.
#pragma once
#include <cstdint>
#include <span>
#include <vector>

class RandomNumber {
public:
    RandomNumber() = default;
    RandomNumber(int32_t minNumber, int32_t numberCount) { Settings(minNumber, numberCount); }
    void Settings(int32_t minNumber, int32_t numberCount);  // keeps the numbers already drawn
    int32_t Count() const { return m_rangeNumber; }
    int32_t GetNumber();  // draws a number; returns -1 if it is negative
    void SetNumber(int32_t number) { m_usedNumbers.push_back(number); }
    void Clear() { m_usedNumbers.clear(); }
    // Draws a number that isn't in `usedNumbers`. After 100 vain attempts it returns a used one.
    static int32_t FindFreeNumber(std::span<const int32_t> usedNumbers, int32_t min, int32_t numberCount);

private:
    std::vector<int32_t> m_usedNumbers;  // already drawn, the oldest first
    int32_t m_minNumber = 0, m_rangeNumber = 0;
};

// Limits of a number. Not used yet.
struct MinMaxRangeAttribute {
    float minLimit, maxLimit;
};
