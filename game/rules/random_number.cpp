/*
 * Remembers drawn numbers in m_usedNumbers and repeats random draws until one is new; a full list
 * begins the next round.
 */
#include "game/rules/random_number.h"

#include <algorithm>

#include "core/random.h"

void RandomNumber::Settings(int32_t minNumber, int32_t numberCount) {
    m_minNumber = minNumber;
    m_rangeNumber = numberCount;
}

int32_t RandomNumber::GetNumber() {
    // If all numbers have been drawn, allows them again, except for the last one.
    if (m_rangeNumber > 0 && int32_t(m_usedNumbers.size()) >= m_rangeNumber)
        m_usedNumbers.erase(m_usedNumbers.begin(), m_usedNumbers.end() - 1);
    // If 5, 7 and 6 filled a range of three, only 6 is still excluded here.
    const int32_t number = FindFreeNumber(m_usedNumbers, m_minNumber, m_rangeNumber);
    // A negative number isn't recorded, so it doesn't count towards the round.
    if (number < 0) return -1;
    SetNumber(number);
    return number;
}

int32_t RandomNumber::FindFreeNumber(std::span<const int32_t> usedNumbers, int32_t min, int32_t numberCount) {
    int32_t number = min;
    // The limit ends the loop even if all numbers are used.
    for (int tries = 0; tries < 100; ++tries) {
        number = Random::Int(min, min + numberCount);
        if (!std::ranges::count(usedNumbers, number)) break;
    }
    return number;
}
