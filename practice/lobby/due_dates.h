// Waiting times, and dates at which things become due.
#pragma once
#include "core/datetime.h"

namespace Practice {
struct Account;

constexpr double FREE_CHEST_SECONDS = 4 * 3600;  // from one free chest to the next
constexpr double NAME_UPDATE_SECONDS = 86400;    // between two requests to update the social name
constexpr double GIFT_EXPIRY_SECONDS = 30 * 86400;
double SocialGiftPauseSeconds();  // between two gifts to or from the same friend

DateTime After(DateTime start, double seconds);
DateTime NextMidnight(DateTime now);

// Corrects dates that were set while the server's clock was ahead: players would wait much longer than usual. Add a
// line for each new date in Account.
void CorrectDates(Account& account, DateTime now);

}  // namespace Practice
