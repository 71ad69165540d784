// What it takes to open a chest before its time.
#pragma once
#include "core/datetime.h"

namespace NORQ::ReferenceTable {
struct CRefChestInfo;
}

Span UnlockTime(const NORQ::ReferenceTable::CRefChestInfo& chest, int32_t division);  // higher leagues wait less
// Cash: the rest's share of the time.
int32_t OpenNowPrice(const NORQ::ReferenceTable::CRefChestInfo& chest, Span left);
int32_t SecondsByAdvert(Span left);  // that a video takes off
