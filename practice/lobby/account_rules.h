// The content of new accounts, and changes that become due with time.
#pragma once
#include "practice/account.h"

namespace Practice {

class Accounts;

void FillNewAccount(Account& account);
bool HasProgress(const Account& account);  // false if a new account would be as good for the player
// Applies changes that are due, such as new missions or a season's end. `accounts` contains the other players.
void Refresh(Account& account, DateTime now, const Accounts* accounts = nullptr);

}  // namespace Practice
