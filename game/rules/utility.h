// Small tools that everything uses: calling what may be empty, formatting what may be wrong, texts, ranges, chance.
//
// `Utility` goes on in positions.h, geometry.h and colors.h, and in game/foundation for what needs a world.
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

// Calls a function, callback or event unless it is empty. What it throws reaches the caller.
template <class Action, class... A>
void SafeInvoke(const Action& action, A&&... arguments) {
    if (action) action(std::forward<A>(arguments)...);
}

// "" for any mistake in the format, such as an index without an argument.
template <class... A>
std::string SafeStringFormat(std::string_view msg, const A&... objs) {
    return Format(msg, objs...);
}

// -- texts and bytes
Bytes ToByteArray(std::string_view str);   // one byte a character; throws DataError for one above 255
std::string ToString(ByteView byteArray);  // UTF-8
std::string ToHexString(int32_t value);    // "ff"; a negative one has eight digits
std::string ToHexString(uint32_t value);
std::string DeleteHexPrefix(std::string_view hexString);  // wherever "0x" stands
int32_t ToInt(std::string_view hexString);                // these two throw DataError
uint32_t ToUInt(std::string_view hexString);
bool CustomStartsWith(std::string_view a, std::string_view b);  // either begins with the other
bool CustomEndsWith(std::string_view a, std::string_view b);
inline void Clear(std::string& builder) { std::string().swap(builder); }

// -- ranges
template <class List>
bool IsOutOfRange(const List& list, int64_t index) {
    return index < 0 || index >= int64_t(std::size(list));
}
template <class Array>
bool IsOutOfArray(const Array& array, int64_t index) {
    return IsOutOfRange(array, index);
}

// -- chance and numbers
template <class List>
void Shuffle(List& array) {
    Random::Shuffle(array);
}
template <class T>
void Swap(T& t1, T& t2) {
    std::swap(t1, t2);
}
bool IsProb(float prob);  // per cent
float RandSigned();       // 1 or -1
inline int64_t Max(int64_t a, int64_t b) { return std::max(a, b); }
inline int64_t Min(int64_t a, int64_t b) { return std::min(a, b); }
float GetBallStatValue(int32_t value);
int32_t GetUniqueID();
inline int32_t GetRandomIndex() { return 0; }

// A copy of the described fields alone.
template <class T>
T DeepCopy(const T& source) {
    T copy{};
    VariableOf(copy).Set(VariableOf(const_cast<T&>(source)).Get());
    return copy;
}

// -- texts under a key of the device
// Triple DES. `key` is the start vector, `deviceId` the device's identifier; none when they or the data do not fit.
std::optional<Bytes> EncryptTextToMemory(std::string_view Data, ByteView key, std::string_view deviceId);
std::optional<std::string> DecryptTextFromMemory(ByteView Data, ByteView key, std::string_view deviceId);
Bytes GetKey(std::string_view deviceId);
std::u16string XOR_EncryptDecrypt(std::u16string str, uint32_t key);  // twice gives the text again

}  // namespace Utility
