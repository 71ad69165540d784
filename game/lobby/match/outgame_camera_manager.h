// Where the cameras of the match-found screen stand in the lobby, one for each slot of both sides.
#pragma once
#include <vector>

#include "game/foundation/mono_singleton.h"

class OutgameCameraManager : public MonoSingleton<OutgameCameraManager> {
public:
    std::vector<Ref<Object>> MatchingTeamCameraList, MatchingEnemyCameraList;
    FIELDS(MatchingTeamCameraList, MatchingEnemyCameraList)
};
