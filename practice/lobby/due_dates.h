// When things become due.
#pragma once
#include "core/datetime.h"

namespace Practice {

DateTime After(DateTime now, double seconds);
DateTime NextMidnight(DateTime now);
// A date set while the clock was ahead closes nothing for longer than it ever waits.
void Bound(DateTime& date, DateTime latest);

}  // namespace Practice
