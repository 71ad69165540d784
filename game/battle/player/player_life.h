// A participant's states in a match, driven by the server: battle, escape on foot, death, rebirth, end.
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
    EBattlePlayerState NetState{};  // updated after the handler for the new state has run
    bool IsRunning = false;         // escaping on foot
    bool IsDeath = false;
    bool IsKillShown = false;                  // reset by the rebirth
    bool IsEffectCoinDrop = false;             // the vehicle is lost, but its coin hasn't been shown yet
    std::vector<Ref<NetworkPlayer>> HelpList;  // local player only: teammates helped since the last rebirth
    void SetNetState(EBattlePlayerState state) { NetState = state; }
    bool IsNetBattle() const { return NetState == EBattlePlayerState::Battle; }
    bool IsNetEscape() const { return NetState == EBattlePlayerState::Escape; }
    bool IsNetDead() const { return NetState == EBattlePlayerState::Dead; }
    bool IsNetRebirth() const { return NetState == EBattlePlayerState::Rebirth; }
    bool IsAlive() const { return !IsDeath; }

    // ChangeState is the only way to change the state. It returns false if the transition is not allowed: out of DIED
    // before the rebirth, or into RUSH during a pull or on foot. EndState returns to IDLE only from the given state, so
    // it never ends a newer one.
    CommonDefine::eState State() const { return m_state; }
    bool ChangeState(CommonDefine::eState to);
    void EndState(CommonDefine::eState state);

    void NetEscape(), NetDead(), NetRespawn();
    void Respawn(Vector3 at);
    void EffectKillDeath(int64_t killerID, const std::vector<int64_t>& assistPIDs);
    void ConpulsionDeath(bool withCoins, float delaySeconds);  // blows up a loser after the match
    void GameFinish(bool isWin);
    void PlayCelemony();
    void RemoveProjectiles();
    void PlayVoxCharacter(std::string_view bank, int32_t index);

protected:
    void StepTaunt();  // called each frame

private:
    void EscapeOnFoot();
    void OnLocalEscape();
    void OnLocalDeath();
    void ReturnToFirstPerson(Vector3 at);
    void OnLocalRespawn(Vector3 at);
    void PlayRespawnSounds();
    void OnRemoteRespawn(Vector3 at);
    bool ShowOwnKill();
    Routine CoConpulsionDeath(bool withCoins, float delaySeconds);

    CommonDefine::eState m_state = CommonDefine::eState::TOTAL;
    Ref<AudioClip> m_clipDieProvoke;
};
