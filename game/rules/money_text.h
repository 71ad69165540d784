// Texts for gold, cash and prices, with grouped thousands. Amounts with more than `digit` digits show as 99...9.
#pragma once
#include <algorithm>
#include <concepts>
#include <cstdint>
#include <limits>
#include <string>

class IntException {
public:
    static constexpr int32_t MAX_GOLD_LINE = 10, MAX_CASH_LINE = 10, MAX_FlOAT_LINE = 10;

    // A negative amount shows as the largest number of its type, or as 99...9 if that has more than `digit` digits.
    template <std::integral T>
    static std::string ValueToString(T data, int32_t digit) {
        using WideInteger = std::conditional_t<(sizeof(T) > 4), int64_t, int32_t>;
        return ToCappedText(uint64_t(data < 0 ? std::numeric_limits<WideInteger>::max() : WideInteger(data)), digit);
    }
    template <std::integral T>
    static std::string ToGold(T data, int32_t digit = MAX_GOLD_LINE) {
        return ValueToString(data, std::min(MAX_GOLD_LINE, digit));
    }
    template <std::integral T>
    static std::string ToCash(T data, int32_t digit = MAX_CASH_LINE) {
        return ValueToString(data, std::min(MAX_CASH_LINE, digit));
    }
    static std::string ToPrice(float data, int32_t digit = MAX_FlOAT_LINE);  // such as "$5"
    static std::string ToPrice(double data, int32_t digit = MAX_FlOAT_LINE);

private:
    static std::string ToCappedText(uint64_t data, int32_t digit);
};
