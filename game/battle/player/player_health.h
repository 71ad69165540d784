// A participant's health, armour, shield and dodge gauge. Only the server's word changes them; hits show what is
// expected.
#pragma once
#include <array>

#include "game/foundation/concern_of.h"
#include "game/foundation/rules/common_define.h"

class NetworkPlayer;

struct HPData {
    int32_t HP = 0, Defence = 0;
    float Absorption = 0;
};

class PlayerHealth : public ConcernOf<NetworkPlayer, PlayerHealth> {
public:
    HPData CharHP, HelmetHP, ArmorHP, ShieldHP;
    std::array<HPData, 10> VehiclePartHP;
    bool IsShield = false;  // it is held up

    void OnPacketDamage(CommonDefine::Damage hit, bool isSendProtocol);
    void OnPackHitShield(CommonDefine::Damage hit);
    void EquipShield(bool on);
    void PlayBreak_Shield();
    void PlayBreak_Helmet() {}
    void PlayBreak_Armor() {}
    void PlayDamage_Helmet(int32_t /*durability*/) {}
    void PlayDamage_Armor(int32_t /*durability*/) {}
    void PlayDamage_Shield(int32_t /*durability*/) {}
    void PlayDamageAnimation(bool /*isPerson*/) {}
    void PlayEffectSound(EEquipType /*struck*/, int32_t /*weaponID*/, float /*hp*/) {}
    void UpdateEquipStats(EEquipSlot /*slot*/, const std::vector<CEquipStatInfo>&) {}
    int32_t GetDurability(EEquipSlot /*slot*/) const { return 0; }
    void SetMaxHP(int hp);
    void UpdateProfileUI(int hp, bool isFade);
    void UpdateProfileUI_Shield(int hp, bool isFade);
    void UpdateProfileUI_Dodge(int gauge, bool immediate);

    int MaxHP() const { return m_hpMax; }
    int MaxHP_Shield() const { return m_shieldHPMax; }
    int DodgeGauge() const { return m_dodge.gauge; }
    int DodgeGaugeUsage() const { return m_dodge.usage; }
    bool IsLive() const { return CharHP.HP > 0; }
    bool IsPossibleShield() const;
    bool IsPossibleDodge() const { return m_dodge.gauge >= m_dodge.usage; }
    float HpRate() const;  // 0 to 1

private:
    int32_t m_hpMax = 100, m_shieldHPMax = 100;
    struct Dodge {
        int32_t gauge = 0, full = 0, usage = 0;
    } m_dodge;
};
