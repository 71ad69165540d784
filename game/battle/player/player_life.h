// A participant's way through a match, as the server leads it: battle, escape on foot, death, rebirth, the end.
#pragma once
#include <cstdint>
#include <string_view>
#include <vector>

#include "audio/audio.h"
#include "core/maths.h"
#include "core/ref.h"
#include "game/foundation/concern_of.h"
#include "game/net/protocol/enums.h"
#include "game/refdata/common_enums.h"
#include "world/routine.h"

class NetworkPlayer;

class PlayerLife : public ConcernOf<NetworkPlayer, PlayerLife> {
public:
    EBattlePlayerState NetState{};  // the last one whose handler has run
    bool IsRunning = false;         // on foot
    bool IsDeath = false;
    bool IsEffectCoinDrop = false;             // whoever wrecked him still gets a coin
    std::vector<Ref<NetworkPlayer>> HelpList;  // who helps him
    void SetNetState(EBattlePlayerState state) { NetState = state; }
    bool IsNetBattle() const { return NetState == EBattlePlayerState::Battle; }
    bool IsNetEscape() const { return NetState == EBattlePlayerState::Escape; }
    bool IsNetDead() const { return NetState == EBattlePlayerState::Dead; }
    bool IsNetRebirth() const { return NetState == EBattlePlayerState::Rebirth; }
    bool IsAlive() const { return !IsDeath; }

    // What he is at. Nothing but the next operation changes it, and it may refuse: the dead stay dead until their
    // rebirth, and nobody rushes who is pulled or on foot. Whoever has begun something ends it by name, so that what
    // has come in between goes on.
    CommonDefine::eState State() const { return m_state; }
    bool ChangeState(CommonDefine::eState to);
    void EndState(CommonDefine::eState which);

    void NetEscape(), NetDead(), NetRespawn();
    void Respawn(Vector3 at);
    void EffectKillDeath(int64_t killer, const std::vector<int64_t>& assists);
    void ConpulsionDeath(bool isCoin, float delaySeconds);  // of those who have lost
    void GameFinish(bool isWin);
    void PlayCelemony();
    void RemoveProjectiles();
    void PlayVoxCharacter(std::string_view bank, int32_t index);

protected:
    void StepLife();  // each frame

private:
    void EscapeOnFoot();
    void EscapeOfMine();
    void DeathOfMine();
    void RebirthOfMine(Vector3 at);
    void RespawnMine(Vector3 at);
    void RespawnOther(Vector3 at);
    bool ShowOwnKill();
    Routine CoConpulsionDeath(bool isCoin, float delaySeconds);

    CommonDefine::eState m_state = CommonDefine::eState::TOTAL;
    Ref<AudioClip> m_clipDieProvoke;
};
