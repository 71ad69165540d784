/*
 * Converts values for messages without keeping any state. Fixed-point numbers are scaled, rounded
 * and then narrowed, and the opposite functions divide by the same scale, so a round trip loses
 * the finer digits.
 */
#include "game/rules/positions.h"

#include <cmath>

namespace Utility {
namespace {
const DateTime YEAR_1970 = DateTime::Of(1970, 1, 1);

// Returns 0 for values beyond int64, whose conversion would be undefined.
int64_t ToInteger(double value) { return std::abs(value) < 9e18 ? int64_t(value) : 0; }
// The product is calculated in float and widened only afterwards. By default nearbyint rounds
// halves to even, so 0.25 * 10 = 2.5 becomes 2.
int64_t ScaleAndRound(float value, float scale) { return ToInteger(std::nearbyint(double(value * scale))); }
}  // namespace

CPosition ToCPosition(Vector3 v) { return {v.x, v.y, v.z}; }
Vector3 ToVector3(const CPosition& p) { return {p.X, p.Y, p.Z}; }

// Only z changes sign, so 7 becomes -7 and a second call gives 7 again.
Vector3 ConvertNetPos(Vector3 pos, bool inverse) { return inverse ? Vector3(pos.x, pos.y, -pos.z) : pos; }
Vector3 ConvertNerDir(Vector3 direction, bool inverse) { return ConvertNetPos(direction, inverse); }

// The cast keeps the low 16 bits, so the range is -3276.8 to 3276.7; 4000 becomes 40000 - 65536 =
// -25536.
int16_t FloatToShortPoint1(float f) { return int16_t(ScaleAndRound(f, 10)); }
float ShortToFloatPoint1(int16_t s) { return float(s) / 10; }
int16_t FloatToShort(float f) { return int16_t(ScaleAndRound(f, 100)); }
float ShortToFloat(int16_t s) { return float(s) / 100; }
// Without nearbyint the fraction is cut off: 2.9 becomes 2 and -2.9 becomes -2.
int16_t FloatToShotNoPoint(float f) { return int16_t(ToInteger(f)); }
float ShortToFloatNoPoint(int16_t s) { return s; }
int32_t FloatToInt(float f) { return int32_t(ScaleAndRound(f, 100)); }
float IntToFloat(int32_t n) { return float(n) / 100; }
int32_t FloatToInt4(float f) { return int32_t(ScaleAndRound(f, 10000)); }
float IntToFloat4(int32_t n) { return float(n) / 10000; }
float FloatToPoint2(float f) { return std::nearbyint(f * 100) / 100; }
float FloatToNoPoint(float f) { return std::nearbyint(f); }
Vector3 VectorToPoint2(Vector3 v) { return {FloatToPoint2(v.x), FloatToPoint2(v.y), FloatToPoint2(v.z)}; }
Vector3 VectorToNoPoint(Vector3 v) { return {FloatToNoPoint(v.x), FloatToNoPoint(v.y), FloatToNoPoint(v.z)}; }

double ConvertToUnixTimestamp(DateTime date) { return double(date.UnixSeconds()); }
DateTime ConvertFromUnixTimestamp(double timestamp) { return YEAR_1970 + TimeSpan::OfSeconds(timestamp); }
DateTime ToDateTime(double unixTimeStamp) { return ConvertFromUnixTimestamp(unixTimeStamp); }
int32_t ToUtcTime(DateTime time) { return int32_t((time - YEAR_1970).TotalSeconds()); }
int32_t CurrentUtcTime() { return ToUtcTime(DateTime::UtcNow()); }
// 86400 is the number of seconds in a day. The cast drops the current day's elapsed part, so the
// count changes at local midnight.
int32_t DayCount() { return int32_t((DateTime::LocalNow() - YEAR_1970).TotalSeconds() / 86400); }
TimeSpan DeltaTime(int64_t firstTicks, int64_t secondTicks) { return DateTime{secondTicks} - DateTime{firstTicks}; }

}  // namespace Utility
