// What holds a participant up: stun, fetter, knock-back, marks and clouds; and what protects him after his return.
#pragma once
#include <map>
#include <vector>

#include "core/maths.h"
#include "core/ref.h"
#include "game/foundation/concern_of.h"
#include "game/net/protocol/battle_messages.h"
#include "game/refdata/common_enums.h"

class NetworkPlayer;
class Weaken;

class PlayerStatus : public ConcernOf<NetworkPlayer, PlayerStatus> {
public:
    std::map<CommonDefine::eWeaponType, int32_t> Stack;
    std::vector<Ref<Weaken>> WeakenList;

    void StartStun(bool isMoveStop, int64_t attacker, int milliseconds);
    void RemoveStun();
    void Knockback(Vector3 direction, float force);
    void ClearStatus();
    void StartFetter(CommonDefine::eWeaponType by, float seconds);
    void EndFetter();
    void SetInvincibility(bool isPlay, bool isRespawn);
    void AddCloud(CommonDefine::eWeaponType by, int most);
    void ClearCloud(CommonDefine::eWeaponType by);
    void AddMjollnirTimer(float seconds);
    void ClearMjollnirTimer();
    void AddWeaken(const CPData_NotifyEffectEvent& data);
    void RemoveWeaken(const CPData_NotifyEffectEvent& data);
    void RemoveWeaken();  // those that have gone off
    void StopContinutyDamage();

    bool IsStun() const { return m_stun.isOn; }
    bool IsFetter() const { return m_fetter.isOn; }
    bool IsInvincibility() const;

private:
    struct Stun {
        bool isOn = false;
        float length = 10, left = 10, tapped = 0;
    } m_stun;
    struct Fetter {
        bool isOn = false;
        float length = 0, left = 0;
    } m_fetter;
};
