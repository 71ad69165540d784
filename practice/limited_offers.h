// Offers and news that end after some time and then begin again.
#pragma once
#include <string>

#include "core/datetime.h"

namespace Practice {

// `products` is the text of the table RefShopProduct_new. Each product with an ActivityDuration gets its next end after
// `now` as EndTime. The first end is StartTime plus ActivityDuration, and the others follow at the same intervals.
// Returns the earliest of these ends, or 0 if there is none.
DateTime LimitOffers(std::string& products, DateTime now);

// `news` is the text of the table RefLoginPopUp. Ended pages return after NEWS_CYCLE_DAYS, on the same day of the week.
// Each page is shown on the last day of a gold rush, which takes two days, because the other evenings begin with its
// prizes. Mondays have no news either: they begin with the league's results.
constexpr int NEWS_CYCLE_DAYS = 28;
void RepeatNews(std::string& news, DateTime now);

}  // namespace Practice
