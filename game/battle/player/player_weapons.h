// The weapons in a participant's hands: changing, aiming, and replaying the shots that the server tells of.
#pragma once
#include <array>
#include <cstdint>
#include <string>

#include "core/maths.h"
#include "core/ref.h"
#include "game/battle/weapons/weapon.h"
#include "game/foundation/concern_of.h"
#include "game/net/protocol/shared_records.h"
#include "game/refdata/common_enums.h"

class NetworkPlayer;
class Shield;

class PlayerWeapons : public ConcernOf<NetworkPlayer, PlayerWeapons> {
public:
    static constexpr int32_t FIRST_WEAPON_ID = 1000000;  // what the server lends for a while has smaller ones
    using Weapons = std::array<Ref<Weapon>, size_t(CommonDefine::eCombatType::COUNT)>;
    Weapons m_weaponList;  // by slot; some may be empty
    Ref<Weapon> m_weaponMain, m_weaponSub, m_weaponMelee;
    Ref<Weapon> m_weaponThrow;  // the one that is held while dead
    Ref<Shield> m_weaponShield;
    Ref<Weapon> PrevWeapon;  // in his hand before
    bool IsPossibleFire = false;
    bool IsBaseballBatCritical = false;  // the next swing

    Ref<Weapon> CurrWeapon() const;  // what he fights with; of the local player, the one before his lens
    Ref<Weapon> FindWeapon(CommonDefine::eWeaponType type) const;  // among all that he has
    void ChangeWeapon(int32_t weaponID);  // in the rider's hand; an unknown one leaves it empty
    void HideWeapons();                   // all but the shield
    void SetWeaponAnimation();
    std::string GetAnimationName(Weapon::State state, const std::string& init) const;
    bool IsActiveCurrWeapon() const;
    void SetActiveCurrWeapon(bool active);
    void UpdateSubWeapon(const CBattleEquipInfo& info);

    void UpdateAiming(Vector3 direction, bool isFirst = false);  // each frame of the local player's aim
    void NetFire(int32_t weaponID, Vector3 force);               // somebody else's shot, as the server tells it
    void Fire(int32_t weaponID, Vector3 force, float shootAnimTime);
    bool HitAndRomove() const;  // the shot is gone once it has hit
    void PhotonClear();
    Vector3 ConvertDirection(Vector3 direction) const;  // tilted by how much higher the other side stands
    void LockON(bool) {}

protected:
    void StepWeapons();  // each frame

private:
    void SendAim(Vector3 direction, bool isFirst = false);
    Ref<Weapon> m_riderWeapon;  // in the hand of his rider, as others see him
    struct Aim {
        Vector3 sent;  // as team A sees it
        float timer = 0, interval = 0.3f;
    } m_aim;
};
