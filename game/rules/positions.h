// Conversions for battle messages: positions from team A's view, fixed-point numbers, and times.
//
// Players of team B see the arena mirrored, so that each player's own side is the near one.
#pragma once
#include <cstdint>

#include "core/datetime.h"
#include "core/maths.h"
#include "game/net/protocol/shared_records.h"

namespace Utility {

CPosition ToCPosition(Vector3 v);
Vector3 ToVector3(const CPosition& p);

// `inverse`: true if the local player is in team B. The same call converts in both directions.
Vector3 ConvertNetPos(Vector3 pos, bool inverse);
Vector3 ConvertNerDir(Vector3 direction, bool inverse);

// Rounded to the nearest number, halves to even. Numbers that don't fit lose their high bits.
int16_t FloatToShortPoint1(float f);  // returns tenths
float ShortToFloatPoint1(int16_t s);
int16_t FloatToShort(float f);  // returns hundredths
float ShortToFloat(int16_t s);
int16_t FloatToShotNoPoint(float f);  // returns whole numbers, rounded toward zero
float ShortToFloatNoPoint(int16_t s);
int32_t FloatToInt(float f);  // returns hundredths
float IntToFloat(int32_t n);
int32_t FloatToInt4(float f);  // returns ten-thousandths
float IntToFloat4(int32_t n);
float FloatToPoint2(float f);
float FloatToNoPoint(float f);
Vector3 VectorToPoint2(Vector3 v);
Vector3 VectorToNoPoint(Vector3 v);

// Seconds since the beginning of 1970. All date-times are in UTC, as on the servers.
double ConvertToUnixTimestamp(DateTime date);  // rounded down to whole seconds
DateTime ConvertFromUnixTimestamp(double timestamp);
DateTime ToDateTime(double unixTimeStamp);
int32_t ToUtcTime(DateTime time);  // rounded toward zero
int32_t CurrentUtcTime();
int32_t DayCount();                                           // since 1970, in the device's time zone
TimeSpan DeltaTime(int64_t firstTicks, int64_t secondTicks);  // from the first time to the second

}  // namespace Utility
