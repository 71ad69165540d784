// Gifts among friends of the social network.
#pragma once
#include "practice/account.h"

namespace Practice {

void RefreshSocialGifts(Account& account, DateTime now);

}  // namespace Practice
