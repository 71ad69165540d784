// General helpers: safe calls and formatting, texts, ranges, random numbers.
//
// Other headers here, in game/foundation and in game/content extend `Utility`.
#pragma once
#include <algorithm>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "core/bytes.h"
#include "core/maths.h"
#include "core/random.h"
#include "core/text.h"
#include "core/type.h"

namespace Utility {

inline constexpr Vector2 vec2_zero{0, 0}, vec2_one{1, 1};
inline constexpr Vector3 vec3_zero{0, 0, 0}, vec3_one{1, 1, 1}, vec3_forward{0, 0, 1}, vec3_up{0, 1, 0};
inline constexpr Quaternion quat_identity{1, 0, 0, 0};
inline constexpr int32_t c_KEY_SIZE = 24;

// Calls a function or callback unless it is empty. Doesn't catch exceptions.
template <class Action, class... A>
void SafeInvoke(const Action& action, A&&... arguments) {
    if (action) action(std::forward<A>(arguments)...);
}

// Returns "" for any error in the format, such as an index without an argument.
template <class... A>
std::string SafeStringFormat(std::string_view msg, const A&... objs) {
    return Format(msg, objs...);
}

// -- texts and bytes
Bytes ToByteArray(std::string_view str);   // one byte per character; throws DataError above 255
std::string ToString(ByteView byteArray);  // UTF-8
std::string ToHexString(int32_t value);    // such as "ff"; eight digits for a negative value
std::string ToHexString(uint32_t value);
std::string DeleteHexPrefix(std::string_view hexString);  // removes each "0x"
int32_t ToInt(std::string_view hexString);                // ToInt and ToUInt throw DataError
uint32_t ToUInt(std::string_view hexString);
bool CustomStartsWith(std::string_view a, std::string_view b);  // true if either begins with the other
bool CustomEndsWith(std::string_view a, std::string_view b);
inline void Clear(std::string& text) { std::string().swap(text); }

// -- ranges
template <class List>
bool IsOutOfRange(const List& list, int64_t index) {
    return index < 0 || index >= int64_t(std::size(list));
}
template <class Array>
bool IsOutOfArray(const Array& array, int64_t index) {
    return IsOutOfRange(array, index);
}

// -- random and other numbers
template <class List>
void Shuffle(List& array) {
    Random::Shuffle(array);
}
template <class T>
void Swap(T& t1, T& t2) {
    std::swap(t1, t2);
}
bool IsProb(float prob);  // `prob` is in percent
float RandSigned();       // 1 or -1
inline int64_t Max(int64_t a, int64_t b) { return std::max(a, b); }
inline int64_t Min(int64_t a, int64_t b) { return std::min(a, b); }
float GetBallStatValue(int32_t value);
int32_t GetUniqueID();
inline int32_t GetRandomIndex() { return 0; }

// Copies only the fields listed in FIELDS.
template <class T>
T DeepCopy(const T& source) {
    T copy{};
    VariableOf(copy).Set(VariableOf(const_cast<T&>(source)).Get());
    return copy;
}

// -- encryption with the device's identifier
// Triple DES. `key` is the initialization vector. Return nullopt on cipher errors; throw DataError on other errors.
std::optional<Bytes> EncryptTextToMemory(std::string_view Data, ByteView key, std::string_view deviceId);
std::optional<std::string> DecryptTextFromMemory(ByteView Data, ByteView key, std::string_view deviceId);
Bytes GetKey(std::string_view deviceId);
std::u16string XOR_EncryptDecrypt(std::u16string str, uint32_t key);  // applied twice it returns the original text

}  // namespace Utility
