// A participant's way through the battle: on his vehicle, on foot, dead, back again.
#pragma once
#include <vector>

#include "core/ref.h"
#include "game/foundation/concern_of.h"
#include "game/net/protocol/enums.h"

class NetworkPlayer;

class PlayerLife : public ConcernOf<NetworkPlayer, PlayerLife> {
public:
    EBattlePlayerState NetState{};
    bool IsRunning = false, IsDeath = false;   // on foot; dead
    bool IsEffectCoinDrop = false;             // whoever finishes him gets coins
    std::vector<Ref<NetworkPlayer>> HelpList;  // whom the local player has helped since his return

    void NetEscape();
    void NetDead();
    void NetRespawn();
    void ConpulsionDeath(bool isCoin, float delaySeconds);
    void GameFinish(bool isWin);
    void PlayCelemony() {}
    bool IsNetDead() const { return NetState == EBattlePlayerState::Dead; }
    void EffectKillDeath(int64_t killer, const std::vector<int64_t>& assists);
};
