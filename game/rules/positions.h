// What battle messages carry: positions as team A sees them, numbers in fixed point, and times.
//
// Who plays for team B sees the arena mirrored, so that the own side is always the near one.
#pragma once
#include <cstdint>

#include "core/datetime.h"
#include "core/maths.h"
#include "game/net/protocol/shared_records.h"

namespace Utility {

CPosition ToCPosition(Vector3 v);
Vector3 ToVector3(const CPosition& p);

// `inverse`: the own player is in team B. The same call leads from the shared frame to the own one and back.
Vector3 ConvertNetPos(Vector3 pos, bool inverse);
Vector3 ConvertNerDir(Vector3 direction, bool inverse);

// To the nearest number, halves to the even one; what does not fit loses its high bits.
int16_t FloatToShortPoint1(float f);  // tenths
float ShortToFloatPoint1(int16_t s);
int16_t FloatToShort(float f);  // hundredths
float ShortToFloat(int16_t s);
int16_t FloatToShotNoPoint(float f);  // toward zero
float ShortToFloatNoPoint(int16_t s);
int32_t FloatToInt(float f);  // hundredths
float IntToFloat(int32_t n);
int32_t FloatToInt4(float f);  // ten-thousandths
float IntToFloat4(int32_t n);
float FloatToPoint2(float f);
float FloatToNoPoint(float f);
Vector3 VectorToPoint2(Vector3 v);
Vector3 VectorToNoPoint(Vector3 v);

// Seconds since 1970 began. Date-times carry no time zone: these take and give UTC, as servers do.
double ConvertToUnixTimestamp(DateTime date);  // whole ones, rounded down
DateTime ConvertFromUnixTimestamp(double timestamp);
DateTime ToDateTime(double unixTimeStamp);
int32_t ToUtcTime(DateTime time);  // toward zero
int32_t CurrentUtcTime();
int32_t DayCount();                                       // since 1970, by the device's own calendar
Span DeltaTime(int64_t lFirstTime, int64_t lSecondTime);  // of two stored date-times

}  // namespace Utility
