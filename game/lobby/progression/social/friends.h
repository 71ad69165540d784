// What the tabs of the gift box ask of the social network.
#pragma once
#include <cstdint>
#include <string>

std::string FriendName(const std::string& socialID, int64_t playerPID);  // the number of those it doesn't know
std::string GiftMessage();                                               // goes with gifts; empty: none does
void InviteFriends();  // those who don't play yet; the player chooses among them
