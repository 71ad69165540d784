// The weapons in a rider's hands: which is held, where it points, and the replay of shots that were fired elsewhere.
#pragma once
#include <array>

#include "core/maths.h"
#include "core/ref.h"
#include "game/foundation/concern_of.h"
#include "game/net/protocol/shared_records.h"
#include "game/refdata/common_enums.h"

class NetworkPlayer;
class Weapon;

class PlayerWeapons : public ConcernOf<NetworkPlayer, PlayerWeapons> {
public:
    std::array<Ref<Weapon>, size_t(CommonDefine::eCombatType::COUNT)> m_weaponList;
    Ref<Weapon> m_weaponMain, m_weaponSub, m_weaponThrow, m_weaponMelee, m_weaponShield;
    Ref<Weapon> CurrWeapon, PrevWeapon;
    bool IsBaseballBatCritical = false;

    void ChangeWeapon(int weaponID);
    void HideWeapons();
    void UpdateAiming(Vector3 direction, bool isFirst);
    void NetFire(int weaponID, Vector3 force);
    void Fire(int weaponID, Vector3 direction, float shootAnimationTime);
    void LockON(bool /*isTarget*/) {}  // of the local player's rush
    void PhotonClear() {}
    void UpdateSubWeapon(const CBattleEquipInfo&) {}
    Vector3 ConvertDirection(Vector3 direction) const { return direction; }  // from the server's frame into his own

private:
    struct Aim {
        Vector3 sent{0, 0, 0};
        float timer = 0, interval = 0.3f;
    } m_aim;
};
