/*
 * Formats the smaller of the amount and the largest number that the digit count allows.
 */
#include "game/rules/money_text.h"

#include <algorithm>
#include <cmath>

#include "core/text.h"

namespace {
// 3 digits give 10^3 - 1 = 999. The limit of 19 keeps the power within uint64_t.
uint64_t LargestNumber(int32_t digit) { return uint64_t(std::pow(10.0, std::clamp(digit, 0, 19))) - 1; }
}  // namespace

std::string IntException::ToCappedText(uint64_t data, int32_t digit) {
    return Format("{0:#,0}", int64_t(std::min(data, LargestNumber(digit))));
}
std::string IntException::ToPrice(float data, int32_t digit) {
    return Format("${0:#,0.##}", std::min(data, float(LargestNumber(std::min(MAX_FlOAT_LINE, digit)))));
}
std::string IntException::ToPrice(double data, int32_t digit) {
    return Format("${0:#,0.##}", std::min(data, double(LargestNumber(std::min(MAX_FlOAT_LINE, digit)))));
}
