#include "practice/lobby/due_dates.h"

#include <algorithm>

namespace Practice {

DateTime After(DateTime now, double seconds) { return now + Span::OfSeconds(seconds); }
DateTime NextMidnight(DateTime now) { return After(now.Date(), 86400); }
void Bound(DateTime& date, DateTime latest) { date = std::min(date, latest); }

}  // namespace Practice
