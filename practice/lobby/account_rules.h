// What an account begins with, and what time does to it.
#pragma once
#include "practice/account.h"

namespace Practice {

class Accounts;

void FillNewAccount(Account& account);
// Gives what has become due. Friends are looked up in `all`.
void Refresh(Account& account, DateTime now, const Accounts* all = nullptr);

}  // namespace Practice
