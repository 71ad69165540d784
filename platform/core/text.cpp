/*
 * Turns values into text and back, and converts between UTF-8 and UTF-16. Format passes the
 * argument of each placeholder to FormatValue, which chooses a formatter by the stored type.
 * Floating-point numbers, and integers with a decimal format, go through Decimal, so that rounding
 * and grouping work on digits. A formatter returns null for an invalid format, and Format then
 * gives an empty string rather than a partial one. Parse accepts a text only if all of it, apart
 * from blanks around it, is one value.
 */
#include "core/text.h"

#include <algorithm>
#include <charconv>

#include "core/datetime.h"
#include "core/flag.h"
#include "core/number_marks.h"

namespace {
constexpr std::string_view BLANKS = " \t\r\n\v\f";

// The result points into the memory of `text` and must not outlive it.
std::string_view Trimmed(std::string_view text) {
    const size_t first = text.find_first_not_of(BLANKS);
    return first == text.npos ? std::string_view() : text.substr(first, text.find_last_not_of(BLANKS) - first + 1);
}

// A number as decimal digits, so that it can be rounded and grouped as text.
struct Decimal {
    bool isNegative = false;
    std::string whole, fraction;  // `whole` has no leading zeros, `fraction` no trailing ones

    static Decimal Of(int64_t value) {
        Decimal d;
        d.isNegative = value < 0;
        // Zero leaves `whole` empty, and Text puts a digit back if the format asks for one. The
        // unsigned subtraction also works for the lowest int64_t, whose positive counterpart
        // doesn't fit into an int64_t.
        if (value) d.whole = std::to_string(value < 0 ? 0 - uint64_t(value) : uint64_t(value));
        return d;
    }

    template <class F>
    static Decimal Of(F value) {  // keeps 7 digits of a float, 15 of a double, and always the complete whole part
        // Enough for the largest double, which has 309 digits before the point.
        char text[400];
        auto writeDigits = [&](int digits) {
            return std::to_chars(text, text + sizeof text, std::abs(value), std::chars_format::scientific, digits - 1)
                .ptr;
        };
        auto exponentOf = [&](char* end) {
            char* e = std::find(text, end, 'e') + 1;
            int exponent = 0;
            // from_chars doesn't accept a leading '+', so it is skipped.
            std::from_chars(e + (*e == '+'), end, exponent);
            return exponent;
        };
        constexpr int minDigits = sizeof(F) == 4 ? 7 : 15;
        char* end = writeDigits(minDigits);
        // The whole part has one digit more than the exponent says. If that is more than were
        // written, a second pass writes them all: the float 123456792 has exponent 8 and needs 9
        // digits, not 7.
        if (exponentOf(end) >= minDigits) end = writeDigits(exponentOf(end) + 1);
        // The exponent is read again because the second pass may lower it. The double
        // 999999999999999.9 first rounds up to 1e+15, and with 16 digits it becomes
        // 9.999999999999999e+14.
        const int point = exponentOf(end) + 1;  // digits before the point

        std::string digits(text, std::find(text, end, 'e'));
        std::erase(digits, '.');
        // Puts back the zeros that follow the point: 0.05 is written as 5.000000e-02, so `point`
        // is -1 and one zero makes the fraction "05".
        if (point < 0) digits.insert(0, size_t(-point), '0');
        Decimal d;
        d.isNegative = value < 0;
        d.whole = digits.substr(0, size_t(std::max(point, 0)));
        d.fraction = digits.substr(d.whole.size());
        d.StripZeros();
        return d;
    }

    void StripZeros() {
        // If there are only zeros, the search gives npos. The minimum then erases all of `whole`,
        // and in the next line npos + 1 wraps to 0, which does the same for `fraction`.
        whole.erase(0, std::min(whole.find_first_not_of('0'), whole.size()));
        fraction.erase(fraction.find_last_not_of('0') + 1);
    }

    void Round(size_t decimalPlaces) {  // rounds half away from zero
        if (fraction.size() <= decimalPlaces) return;
        // One digit decides, since the sign is kept apart. It is a decimal digit, so 2.675 becomes
        // 2.68 with two places, although the nearest double is slightly less than 2.675.
        const bool roundsUp = fraction[decimalPlaces] >= '5';
        fraction.resize(decimalPlaces);
        // The extra zero in front takes a carry out of the highest digit: 9.96 with one place
        // turns "099" into "100", which is split into "10" and "0".
        std::string digits = '0' + whole + fraction;
        for (size_t i = digits.size(); roundsUp && i-- > 0;) {
            if (digits[i] != '9') {
                ++digits[i];
                break;
            }
            digits[i] = '0';
        }
        fraction = digits.substr(digits.size() - decimalPlaces);
        whole = digits.substr(0, digits.size() - decimalPlaces);
        StripZeros();
    }

    using Grouped = Flag<struct GroupedTag>;
    static constexpr Grouped GROUPED = true, UNGROUPED = false;
    // Rounds this object itself, so callers that hold a const number pass a copy.
    std::string Text(size_t minWholeDigits, size_t minDecimals, size_t maxDecimals, Grouped isGrouped) {
        Round(maxDecimals);
        // The sign is chosen after rounding, so -0.04 with one decimal gives "0.0" and not "-0.0".
        std::string out = isNegative && (!whole.empty() || !fraction.empty()) ? "-" : "", digits = whole,
                    decimals = fraction;
        if (digits.size() < minWholeDigits) digits.insert(0, minWholeDigits - digits.size(), '0');
        if (decimals.size() < minDecimals) decimals.resize(minDecimals, '0');
        for (size_t i = 0; i < digits.size(); ++i) {
            // A separator goes where the number of digits left is a multiple of 3, but not in
            // front: "1234567" gets them before the 2 and the 5. Zeros added as padding are
            // grouped as well.
            if (isGrouped && i && (digits.size() - i) % 3 == 0) out += numberMarks.thousands;
            out += digits[i];
        }
        return decimals.empty() ? out : out + (isGrouped ? numberMarks.point : '.') + decimals;
    }
};

// Formats a number by a pattern such as "0.0" or "#,0.##". Returns null if the pattern is invalid.
std::optional<std::string> FormatByPattern(Decimal number, std::string_view pattern) {
    if (pattern.find_first_not_of("0#,.") != pattern.npos) return std::nullopt;
    const size_t point = std::min(pattern.find('.'), pattern.size());
    const std::string_view wholePattern = pattern.substr(0, point);
    const std::string_view fractionPattern = point < pattern.size() ? pattern.substr(point + 1) : std::string_view();
    // Rejects a second point, a comma among the decimals, and a comma at either end of the whole
    // part.
    if (fractionPattern.find_first_of(".,") != fractionPattern.npos || wholePattern.starts_with(',') ||
        wholePattern.ends_with(','))
        return std::nullopt;
    if (wholePattern.empty() && fractionPattern.empty()) return std::nullopt;

    // From the first '0' on, each sign except a comma demands a digit: "#,##0" needs one and "0##"
    // three. Without a '0', as in "#.##", 0.5 becomes ".5".
    const size_t firstZero = wholePattern.find('0');
    const size_t minWholeDigits = firstZero == wholePattern.npos
                                      ? 0
                                      : size_t(std::count_if(wholePattern.begin() + long(firstZero), wholePattern.end(),
                                                             [](char c) { return c != ','; }));
    // Decimals are required up to the last '0' and optional after it: "0.0##" shows one to three.
    // Without a '0', npos + 1 wraps to 0.
    return number.Text(minWholeDigits, fractionPattern.rfind('0') + 1, fractionPattern.size(),
                       wholePattern.find(',') != wholePattern.npos);
}

std::optional<std::string> FormatHexadecimal(int64_t value, bool isUpper, size_t minDigits) {
    // A negative number is written as 32 bits if it fits into an int.
    const uint64_t unsignedValue = value < 0 && value >= INT32_MIN ? uint32_t(value) : uint64_t(value);
    char text[16];
    std::string out(text, std::to_chars(text, text + sizeof text, unsignedValue, 16).ptr);
    if (out.size() < minDigits) out.insert(0, minDigits - out.size(), '0');
    return isUpper ? Upper(out) : out;
}

// `format` must not be empty. `integer` is null for floating-point numbers, which makes the
// formats D and X invalid for them.
std::optional<std::string> FormatNumber(const Decimal& number, const int64_t* integer, std::string_view format) {
    const std::string_view digits = format.substr(1);
    size_t count = 0;
    // A letter may be followed by two digits at most. Anything else goes to FormatByPattern, which
    // rejects letters; a pattern such as "00" gets there through the default case.
    if (format.find_first_not_of("0123456789", 1) == format.npos && digits.size() < 3) {
        std::from_chars(digits.data(), digits.data() + digits.size(), count);
        switch (format[0]) {
            case 'N':
            case 'n':
                if (digits.empty()) return std::nullopt;
                // With the default marks, "n2" turns 1234.5 into "1,234.50".
                return Decimal(number).Text(1, count, count, Decimal::GROUPED);
            case 'D':
            case 'd':
                // At least one digit is shown, so that 0 gives "0". "d3" turns -7 into "-007",
                // since the sign isn't counted.
                return integer
                           ? std::optional(Decimal(number).Text(std::max<size_t>(count, 1), 0, 0, Decimal::UNGROUPED))
                           : std::nullopt;
            case 'X':
            case 'x': return integer ? FormatHexadecimal(*integer, format[0] == 'X', count) : std::nullopt;
            default: break;
        }
    }
    return FormatByPattern(number, format);
}

template <class F>
std::optional<std::string> FormatFloat(F value, std::string_view format) {
    // These have no digits or exponent for Decimal::Of to read, so they must be handled first.
    if (std::isnan(value)) return "NaN";
    if (std::isinf(value)) return value > 0 ? "Infinity" : "-Infinity";
    Decimal number = Decimal::Of(value);
    // The number's own count of decimals is the maximum, so nothing more is rounded off.
    return format.empty() ? number.Text(1, 0, number.fraction.size(), Decimal::UNGROUPED)
                          : FormatNumber(number, nullptr, format);
}

std::optional<std::string> FormatValue(const Value& value, std::string_view format) {
    // Text ignores the format, as bool does below.
    if (auto* text = value.GetIf<std::string>()) return *text;
    if (auto* integer = value.GetIf<int64_t>())
        return format.empty() ? std::to_string(*integer) : FormatNumber(Decimal::Of(*integer), integer, format);
    if (auto* number = value.GetIf<float>()) return FormatFloat(*number, format);
    if (auto* number = value.GetIf<double>()) return FormatFloat(*number, format);
    if (auto* at = value.GetIf<DateTime>()) return format.empty() ? at->ToText() : at->ToText(format);
    if (auto* boolean = value.GetIf<bool>()) return *boolean ? "True" : "False";
    // A value of another type, or none, adds nothing but doesn't make Format fail.
    return "";
}

// Appends one code point, or U+FFFD in place of an invalid one.
void AddUtf8(std::string& out, char32_t c) {
    if (c >= 0x110000 || (c >= 0xD800 && c < 0xE000)) c = 0xFFFD;
    // The first byte tells the length, and each further one carries 6 bits: U+20AC becomes E2 82
    // AC.
    if (c < 0x80)
        out += char(c);
    else if (c < 0x800)
        out += {char(0xC0 | c >> 6), char(0x80 | (c & 63))};
    else if (c < 0x10000)
        out += {char(0xE0 | c >> 12), char(0x80 | (c >> 6 & 63)), char(0x80 | (c & 63))};
    else
        out += {char(0xF0 | c >> 18), char(0x80 | (c >> 12 & 63)), char(0x80 | (c >> 6 & 63)), char(0x80 | (c & 63))};
}
}  // namespace

// Reads one code point and moves `at` past it. `at` must be less than the size of the text.
// Invalid input gives U+FFFD and still advances by at least one byte, so loops over a text end.
char32_t NextCharacter(std::string_view text, size_t& at) {
    const auto first = uint8_t(text[at++]);
    if (first < 0x80) return first;
    // Bytes from 0x80 to 0xC1 and from 0xF5 on can't begin a character.
    const int moreBytes = first >= 0xF0 && first < 0xF5   ? 3
                          : first >= 0xE0 && first < 0xF0 ? 2
                          : first >= 0xC2 && first < 0xE0 ? 1
                                                          : 0;
    if (!moreBytes) return 0xFFFD;
    char32_t c = first & (0x3F >> moreBytes);
    for (int k = 0; k < moreBytes; ++k) {
        // The unexpected byte isn't consumed, so the next call starts with it: E2 followed by 'A'
        // gives U+FFFD, then 'A'.
        if (at == text.size() || (uint8_t(text[at]) & 0xC0) != 0x80) return 0xFFFD;
        c = c << 6 | (uint8_t(text[at++]) & 63);
    }
    // Rejects a code point written with more bytes than it needs, such as E0 80 AF for '/'.
    const char32_t minCodes[] = {0, 0x80, 0x800, 0x10000};
    return c < minCodes[moreBytes] || c >= 0x110000 || (c >= 0xD800 && c < 0xE000) ? 0xFFFD : c;
}

std::string Format(std::string_view format, std::span<const Value> arguments) {
    std::string out;
    for (size_t i = 0; i < format.size(); ++i) {
        const char c = format[i];
        if (c != '{' && c != '}') {
            out += c;
            continue;
        }
        // A doubled brace stands for a single one.
        if (i + 1 < format.size() && format[i + 1] == c) {
            out += c;
            ++i;
            continue;
        }
        const size_t end = format.find('}', i);
        // A '}' that closes nothing, or a '{' that is never closed, makes the whole format
        // invalid.
        if (c == '}' || end == format.npos) return {};
        const std::string_view placeholder = format.substr(i + 1, end - i - 1);
        const size_t colon = std::min(placeholder.find(':'), placeholder.size());
        size_t index = 0;
        const auto result = std::from_chars(placeholder.data(), placeholder.data() + colon, index);
        // The part before the colon must be a plain index: "{0:n2}" is argument 0 with the format
        // "n2", while "{ 0}" and "{}" are invalid.
        if (result.ec != std::errc() || result.ptr != placeholder.data() + colon || index >= arguments.size())
            return {};
        // Without a colon, `colon + 1` lies past the end, where substr would throw. The minimum
        // gives an empty format instead.
        const auto text = FormatValue(arguments[index], placeholder.substr(std::min(colon + 1, placeholder.size())));
        if (!text) return {};
        out += *text;
        i = end;
    }
    return out;
}

template <class T>
std::optional<T> Parse(std::string_view text) {
    text = Trimmed(text);
    // from_chars takes '-' but not '+', so a '+' is removed here. Without the second check, "+-5"
    // would count as -5.
    if (text.starts_with('+')) {
        text.remove_prefix(1);
        if (text.starts_with('-')) return std::nullopt;
    }
    T value{};
    const char* end = text.data() + text.size();
    const auto result = std::from_chars(text.data(), end, value);
    // A number that is out of range passes this check, since from_chars still reads all its
    // digits. The error code rejects it below: "300" is no unsigned char.
    if (result.ptr != end || text.empty()) return std::nullopt;
    if constexpr (std::is_floating_point_v<T>) {
        if (!std::isfinite(value)) return std::nullopt;  // "nan(1)", "inf"
        // from_chars reports the same error for numbers too large and too small, so the exponent's
        // sign tells them apart: "1e-400" gives 0, "1e400" null. The search for '-' skips the
        // number's own sign.
        const bool hasNegativeExponent = text.find_first_of("eE") != text.npos && text.find('-', 1) != text.npos;
        if (result.ec != std::errc() && hasNegativeExponent) return T(0);  // too small for T
    }
    return result.ec == std::errc() ? std::optional(value) : std::nullopt;
}
// The template's body is in this source file, so types that others parse need an instantiation
// here. The char types are read as numbers: "65" gives 65.
template std::optional<signed char> Parse(std::string_view);
template std::optional<unsigned char> Parse(std::string_view);
template std::optional<short> Parse(std::string_view);
template std::optional<unsigned short> Parse(std::string_view);
template std::optional<int> Parse(std::string_view);
template std::optional<unsigned> Parse(std::string_view);
template std::optional<long> Parse(std::string_view);
template std::optional<unsigned long> Parse(std::string_view);
template std::optional<long long> Parse(std::string_view);
template std::optional<unsigned long long> Parse(std::string_view);
template std::optional<float> Parse(std::string_view);
template std::optional<double> Parse(std::string_view);

template <>
std::optional<bool> Parse<bool>(std::string_view text) {
    const std::string word = Lower(Trimmed(text));
    return word == "true" || word == "false" ? std::optional(word == "true") : std::nullopt;
}

std::vector<std::string> Split(std::string_view text, std::string_view separator) {
    std::vector<std::string> out;
    // An empty separator would be found at once without shortening the text, so the loop would
    // never end. The text is returned as one part instead.
    while (!separator.empty()) {
        const size_t at = text.find(separator);
        if (at == text.npos) break;
        out.emplace_back(text.substr(0, at));
        text.remove_prefix(at + separator.size());
    }
    // The rest is added even if it is empty, so there is one part more than separators: "a,,b"
    // gives "a", "" and "b", and an empty text gives one empty part.
    out.emplace_back(text);
    return out;
}

std::vector<std::vector<std::string>> WordsPerLine(std::string_view text) {
    std::vector<std::vector<std::string>> out;
    for (const std::string& line : Split(text, "\n")) {
        // Drops what follows a '#'. If there is none, npos keeps the whole line.
        std::vector<std::string> words = Split(std::string_view(line).substr(0, line.find('#')), " ");
        std::erase_if(words, [](std::string& word) { return (word = Trim(word)).empty(); });
        // Lines without words are left out, so an index into the result isn't a line number.
        if (!words.empty()) out.push_back(std::move(words));
    }
    return out;
}

std::string Lower(std::string_view text) {
    std::string out(text);
    for (char& c : out)
        if (c >= 'A' && c <= 'Z') c += 'a' - 'A';
    return out;
}
std::string Upper(std::string_view text) {
    std::string out(text);
    for (char& c : out)
        if (c >= 'a' && c <= 'z') c -= 'a' - 'A';
    return out;
}
std::string Trim(std::string_view text) { return std::string(Trimmed(text)); }

std::u16string ToUtf16(std::string_view text) {
    std::u16string out;
    for (size_t i = 0; i < text.size();) {
        const char32_t c = NextCharacter(text, i);
        if (c >= 0x10000) {
            // 0xD7C0 is 0xD800 less the 0x40 that 0x10000 adds after the shift: U+1F600 becomes
            // D83D DE00.
            out += char16_t(0xD7C0 + (c >> 10));
            out += char16_t(0xDC00 | (c & 0x3FF));
        } else
            out += char16_t(c);
    }
    return out;
}

std::string FromUtf16(std::u16string_view text) {
    std::string out;
    for (size_t i = 0; i < text.size(); ++i) {
        char32_t c = text[i];
        const bool isSurrogatePair = (c & 0xFC00) == 0xD800 && i + 1 < text.size() && (text[i + 1] & 0xFC00) == 0xDC00;
        // Takes the second half as well, so the loop doesn't see it again. Half a pair on its own
        // reaches AddUtf8, which writes U+FFFD.
        if (isSurrogatePair) c = 0x10000 + ((c & 0x3FF) << 10 | (text[++i] & 0x3FF));
        AddUtf8(out, c);
    }
    return out;
}
