// The content of new accounts, and changes that become due with time.
#pragma once
#include "practice/account.h"

namespace Practice {

class Accounts;

void FillNewAccount(Account& account);
// Renews chances, missions, seasons, gifts and videos that are due. `accounts` contains the friends' accounts.
void Refresh(Account& account, DateTime now, const Accounts* accounts = nullptr);

}  // namespace Practice
