// The social network: names, and gifts among friends.
#pragma once
#include "practice/account.h"

namespace Practice {

class Accounts;

void SetName(Account& account, const std::string& first, const std::string& last);  // cuts long names
std::string ShownName(const Account& account);  // players without a name of the social network have a stage name
// Returns the last five digits, which tell players with equal names apart.
std::string LastDigits(int64_t pid);
void RefreshSocialGifts(Account& account, DateTime now);
// Call it at login, before the client receives its gifts. Later, it would keep the gifts of the replaced bots, too.
void ReplaceBotsByFriends(Account& account, const Accounts& accounts);
// Returns an empty ID unless they are friends: anyone can continue an account on another device by its social ID.
std::string SocialIDFor(const Account& viewer, const Account& owner);

}  // namespace Practice
