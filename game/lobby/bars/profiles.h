// Opens the popup with a player's records and equipment.
#pragma once
#include "game/net/protocol/shared_records.h"

class UIPopupPanel;

CAnotherPlayerProfileInfo OwnProfile();
void OpenProfile(const CAnotherPlayerProfileInfo& profile);
void OpenProfile(UIPopupPanel& screen, int64_t playerPID);  // requests other players' profiles from the server first
