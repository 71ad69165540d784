// The social network: names, and gifts among friends.
#pragma once
#include "practice/account.h"

namespace Practice {

void SetName(Account& account, const std::string& first, const std::string& last);  // cuts long names
void RefreshSocialGifts(Account& account, DateTime now);

}  // namespace Practice
