// A participant's weapons: changes them, reports the local player's aim, and replays the other players' shots.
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
    static constexpr int32_t FIRST_WEAPON_ID = 1000000;  // temporary weapons have smaller IDs
    using Weapons = std::array<Ref<Weapon>, size_t(CommonDefine::eCombatType::COUNT)>;
    Weapons m_weaponList;  // by slot; some may be empty
    Ref<Weapon> m_weaponMain, m_weaponSub, m_weaponMelee;
    Ref<Weapon> m_weaponThrow;  // a DeathView, the weapon of players who can't use any other
    Ref<Shield> m_weaponShield;
    Ref<Weapon> PrevWeapon;  // held before the last change
    bool IsPossibleFire = false;
    bool IsBaseballBatCritical = false;  // the baseball bat has broken, but doesn't show it yet

    Ref<Weapon> CurrWeapon() const;  // the weapon in use; the first-person one for the local player
    Ref<Weapon> FindWeapon(CommonDefine::eWeaponType type) const;  // searches all of the participant's weapons
    void ChangeWeapon(int32_t weaponID);  // changes the rider's weapon; the hand stays empty until its model has loaded
    void OnWeaponLoaded(Weapon& weapon);  // shows it if the rider should hold it
    void HideWeapons();                   // except the shield
    bool IsActiveCurrWeapon() const;
    void SetActiveCurrWeapon(bool active);
    void UpdateSubWeapon(const CBattleEquipInfo& info);

    void UpdateAiming(Vector3 direction, bool isFirstAim = false);  // call each frame while the local player aims
    // Replays another player's shot in the direction `force`, whose length is the strength of a throw.
    void NetFire(int32_t weaponID, Vector3 force);
    void Fire(int32_t weaponID, Vector3 force, float shootAnimTime);
    bool HitAndRomove() const;
    void PhotonClear();
    Vector3 ConvertDirection(Vector3 direction) const;  // tilts the direction by the slope between the two teams
    void LockON(bool) {}

protected:
    void StepFireStream();  // called each frame

private:
    void SendAim(Vector3 direction, bool isFirstAim = false);
    Ref<Weapon> m_riderWeapon;    // the third-person weapon in the rider's hand
    int32_t m_riderWeaponID = 0;  // the weapon that the rider should hold, even if it hasn't loaded; 0 before the first
    struct AimReport {
        float timer = 0, interval = 0.3f;
    } m_aimReport;
};
