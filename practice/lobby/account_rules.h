// What an account begins with, and what time does to it.
#pragma once
#include "practice/account.h"

namespace Practice {

void FillNewAccount(Account& account);
void Refresh(Account& account, DateTime now);  // gives what has become due

}  // namespace Practice
