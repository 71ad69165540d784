// A participant's health, armour and shield, and the effects and sounds of hits.
//
// Each client detects the hits that its player scores, shows the expected result at once and reports them. Health and
// durability change only when the server sends new values.
#pragma once
#include <array>
#include <cstdint>
#include <vector>

#include "core/event.h"
#include "core/flag.h"
#include "game/foundation/concern_of.h"
#include "game/rules/common_define.h"

class NetworkPlayer;
class Weapon;
namespace NORQ::ReferenceTable {
struct CRefWeapon;
struct CRefWeaponLVup;
}  // namespace NORQ::ReferenceTable

struct HPData {
    int32_t HP = 0, Defence = 0;
    float Absorption = 0;  // share of a hit's damage that it absorbs
};

struct SDamageInfo {             // expected result of one hit
    CBattleEquipInfo equipInfo;  // the piece that was hit
    int32_t weaponId = 0, equipId = 0, attack = 0;
    int32_t hitEffectId = 0, hitAnimation = 0;
    int32_t equipDurability = 0, equipDefence = 0, equipAbsorption = 0;
    int32_t descreaseDurability = 0, descreaseHP = 0;
};

class PlayerHealth : public ConcernOf<NetworkPlayer, PlayerHealth> {
public:
    using Damage = CommonDefine::Damage;

    HPData CharHP, HelmetHP, ArmorHP, ShieldHP;
    std::array<HPData, 10> VehiclePartHP;  // in the order of eDamageParts, from CAR_TIRE_FRONT on
    bool IsShield = false;                 // the shield is raised

    // -- hits that this client detects
    // The first two functions ignore the hits of replayed shots, for which `hit.isSendProtocol` is false.
    void OnPacketDamage(Damage hit, bool isSendProtocol = true);
    void OnPackHitShield(Damage hit);
    // `chargedDamage` replaces the weapon's attack, unless it is 0.
    SDamageInfo CreateDamageInfo(const CBattleEquipInfo& weapon, int32_t equipId, int32_t chargedDamage = 0) const;
    SDamageInfo CreateDamageInfo(const NORQ::ReferenceTable::CRefWeapon* weapon,
                                 const NORQ::ReferenceTable::CRefWeaponLVup* level, int64_t attackerPID,
                                 int32_t equipId) const;
    int32_t GetEquipID(CommonDefine::eDamageParts part) const;        // 0 if nothing is equipped there
    static int32_t DamageReckoning(int32_t damage, int32_t defence);  // damage to a vehicle's part
    // Returns `damage`, increased if the weapon becomes stronger after several hits.
    static int32_t GetWeaponEffectAddDamage(int64_t attackerPID, int32_t weaponID, int32_t level, int32_t equipId,
                                            int32_t damage);

    // -- updates from the server; the local player's shield and dodges also change at once
    void SetMaxHP(int32_t hp) { m_hpMax = hp; }
    void SetMaxHP_Shield(int32_t hp) { m_shieldHPMax = hp; }
    // The next three functions store the new value and usually show it.
    void UpdateProfileUI(int32_t hp, bool isFade = false);
    void UpdateProfileUI_Shield(int32_t hp, bool isFade = false);
    void UpdateProfileUI_Dodge(int32_t gauge, AtOnce immediate = false);
    void UpdateEquipStats(EEquipSlot slot, const std::vector<CEquipStatInfo>& stats);
    void PlayDamage_Helmet(int32_t durability), PlayDamage_Armor(int32_t durability),
        PlayDamage_Shield(int32_t durability);
    void PlayBreak_Helmet(), PlayBreak_Armor(), PlayBreak_Shield();
    void ReduceDamage(int32_t reduction, float seconds);  // reduction: in 1/10000 of the damage; several add up
    void EndDamageReductions() { m_damageReductions.clear(); }
    void EquipShield(bool on);  // raises or lowers it
    void RemoveShield();        // lowers it; the local player changes to another weapon

    // -- health bars, reactions to hits
    using HPBar = Flag<struct HPBarTag>;
    static constexpr HPBar HP_BAR = true, SHIELD_BAR = false;
    void EffectProfileGuageUI(HPBar isHPBar);
    using OfRider = Flag<struct OfRiderTag>;
    static constexpr OfRider OF_VEHICLE = false;
    void PlayDamageAnimation(OfRider isRiderHit);
    bool IsPlayingShieldHP();
    // `weapon` may be null; `hp` is the health after the hit.
    void PlayEffectSound(EEquipType hitItemType, const Ref<Weapon>& weapon, float hp);
    void PlayTestHP_Minus() { UpdateProfileUI(int32_t(float(m_hpMax) * 0.1f)); }
    void PlayTestHP_Plus() { UpdateProfileUI(m_hpMax); }

    bool IsLive() const { return CharHP.HP > 0; }
    bool IsPossibleShield() const;
    bool IsPossibleDodge() const { return m_dodge.gauge >= m_dodge.cost; }
    bool IsHelmet() const;
    bool IsArmor() const;
    float HpRate() const { return float(CharHP.HP) / float(m_hpMax); }
    float ShieldHpRate() const { return float(ShieldHP.HP) / float(m_shieldHPMax); }
    int32_t MaxHP() const { return m_hpMax; }
    int32_t MaxHP_Shield() const { return m_shieldHPMax; }
    int32_t DodgeGauge() const { return m_dodge.gauge; }
    int32_t DodgeGaugeUsage() const { return m_dodge.cost; }

protected:
    void InitHealth(const std::vector<CBattleEquipInfo>& equips);

private:
    SDamageInfo PredictDamage(const Damage& hit, int32_t equipId) const;
    SDamageInfo CreateDamageInfo(SDamageInfo info, int64_t attackerPID, int32_t level) const;
    void PlayRiderHit(const Damage& hit, const SDamageInfo& info, bool isHeadHit);
    void Flinch(const SDamageInfo& info);  // plays the reaction of rider and vehicle to a hit on the rider
    void PlayVehicleHit(const Damage& hit, bool withoutSparks);
    void HitVehiclePart(Damage& hit, int32_t damage);
    void ReportHit(const Damage& hit, int32_t equipId, int32_t part) const;
    void ShowShield(bool isRaised);

    struct DamageReduction {
        float reduction = 0;
        double endTime = 0;
    };
    float DamageFactor() const;
    std::vector<DamageReduction> m_damageReductions;

    int32_t m_hpMax = 100, m_shieldHPMax = 100;
    struct Dodge {
        int32_t gauge = 0, maxGauge = 0, cost = 0;  // cost: of one dodge
    } m_dodge;
};
