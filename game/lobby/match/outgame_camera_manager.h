// Lists the scene objects to which the versus screen's characters are attached, one for each slot of both teams.
#pragma once
#include <vector>

#include "game/foundation/mono_singleton.h"

class OutgameCameraManager : public MonoSingleton<OutgameCameraManager> {
public:
    std::vector<Ref<Object>> MatchingTeamCameraList, MatchingEnemyCameraList;
    FIELDS(MatchingTeamCameraList, MatchingEnemyCameraList)
};
