// Offers that end after some time and then begin again.
#pragma once
#include <string>

#include "core/datetime.h"

namespace Practice {

// `products` is the text of the table RefShopProduct_new. Each product with an ActivityDuration gets its next end after
// `now` as EndTime. The first end is StartTime plus ActivityDuration, and the others follow at the same intervals.
// Returns the earliest of these ends, or 0 if there is none.
DateTime LimitOffers(std::string& products, DateTime now);

}  // namespace Practice
