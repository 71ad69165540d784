// The time until a chest opens, and ways to shorten it.
#pragma once
#include "core/datetime.h"

namespace NORQ::ReferenceTable {
struct CRefChestInfo;
}

// The duration is shorter in higher divisions.
TimeSpan UnlockDuration(const NORQ::ReferenceTable::CRefChestInfo& chest, int32_t divisionID);
// The price in cash, in proportion to the time left.
int32_t OpenNowPrice(const NORQ::ReferenceTable::CRefChestInfo& chest, TimeSpan timeLeft);
int32_t SecondsSavedByAd(TimeSpan timeLeft);  // the time that a video saves; can exceed `timeLeft`
