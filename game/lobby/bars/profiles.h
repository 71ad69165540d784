// Who a player is: the popup with records and equipment.
#pragma once
#include "game/net/protocol/shared_records.h"

class UIPopupPanel;

CAnotherPlayerProfileInfo OwnProfile();
void OpenProfile(const CAnotherPlayerProfileInfo& profile);
void OpenProfile(UIPopupPanel& asker, int64_t playerPID);  // the server is asked first; the own one opens at once
