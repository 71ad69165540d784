// The positions of the versus screen's cameras in the lobby, one for each slot of both teams.
#pragma once
#include <vector>

#include "game/foundation/mono_singleton.h"

class OutgameCameraManager : public MonoSingleton<OutgameCameraManager> {
public:
    std::vector<Ref<Object>> MatchingTeamCameraList, MatchingEnemyCameraList;
    FIELDS(MatchingTeamCameraList, MatchingEnemyCameraList)
};
