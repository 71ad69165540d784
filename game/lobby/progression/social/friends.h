// Functions of the social network that the tabs of the gift box share.
#pragma once
#include <cstdint>
#include <string>

std::string FriendName(const std::string& socialID, int64_t playerPID);  // the player's id if the name is unknown
std::string GiftMessage();                                               // sent with gifts, unless it is empty
void InviteFriends();  // lets the player choose among friends who don't play yet
