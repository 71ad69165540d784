// What a thumb and an eye need in a battle: buttons, crosshair, clock, counters, banners. It shows the battle and never
// changes it.
#pragma once
#include <string>
#include <vector>

#include "core/maths.h"
#include "game/refdata/common_enums.h"
#include "game/ui/framework/ui_popup_panel.h"

// A forward declaration is enough to name the class in Ref<NetworkPlayer> below.
class NetworkPlayer;

// Adds no fields to UIPopupPanel, so the calls share no state through this class.
class PanelIngame : public UIPopupPanel {
public:
    // Buttons
    void EnableRifleUI(bool on);
    void ActiveBtnWeapon(bool on);
    void EnableBtnWeapon(int slot, bool on);
    void SetActiveBtnWeapon(int slot, bool on);
    // Both flags are bool, here and in EnabledDodge, so a swapped pair compiles without complaint.
    // Keep the order: state first, gauge second.
    void EnableShield(bool on, bool showGauge);
    void EnabledDodge(bool on, bool showGauge);
    void ActiveDodgeButton(bool on);
    void ActiveDodgeButtonLeft(bool on);
    void ActiveDodgeButtonRight(bool on);
    // The rate comes before the flag. Bool and float convert to each other silently, so swapped
    // arguments would still compile.
    void PlayDodgeBar(float rate, bool immediate);
    void PlayBtnConsumableItem(bool isUsed);
    void ResetBtnToggle();
    void SetBtnToggle(int slot);
    void SetWeaponIcons();
    void SetWeaponMagazine();
    void SetThrowWeaponMagazine(bool force);
    void SetConsumableMagazine(int count);  // negative: as the player's item says
    void SetWeaponBtnAddChild(int slot, const Ref<Object>& child);
    void Reload(float seconds);
    // Three flags in a row; naming them at the call keeps them apart.
    void EnableTutorialUI(bool on, bool isTopOn, bool showCrown);

    // Crosshair
    void EnableCrossHair(bool on);
    void EnableCrossHairImmediate(bool on);
    void EnableCrossHairNoAnimation(bool on);
    void SetCrossHairColor(Color color);
    void PlayRushDistance(bool on, float distance);

    // Clock and counters
    void SetGameTime(float seconds);
    // Own team first, then the enemy. Both are plain ints, so the order is the only thing that
    // tells them apart.
    void SetKillCount(int team, int enemy);
    void SetMyCrown(int count, bool isBeforeCountZero);
    void PlayCrownCountDown(bool on, float seconds, bool isMyTeam);
    bool IsPlayCrownCountDown() const;
    void PlaySuddenDeath();
    void SetSurvival(int count);
    void SetStage(int level);
    void SetCoin(int count);
    void Refresh();

    // Kills
    void AddKill(CommonDefine::Team team);
    // The victim comes before the killer, and both IDs have the same type. Swapping them would
    // compile and turn the entry round.
    void AddKillLog(int64_t victim, int64_t killer, CommonDefine::eWeaponType weapon, bool isMyTeam);
    void AddKillSupplyBoxLog(int64_t killer, bool isMyTeam);
    void AddDeathMessage(int64_t pid);
    void PlayKillMsg(CommonDefine::ePlayKillMsgType type);
    bool IsPlayKillLeader() const;
    void SetActiveKillLog(bool on);
    void FadeInKillUI();
    void FadeOutKillUI();

    // Boxes and buffs
    void PlaySupplyBox(float seconds, const std::vector<Ref<Object>>& targets);
    void StopSupplyBox();
    // The id is what links this call to RemoveConsumEffect, which takes nothing else.
    void AddConsumEffect(int32_t id, float seconds);
    void RemoveConsumEffect(int32_t id);
    void AddSupplyBoxEffect(int32_t id, float seconds);
    void ClearBuff();
    void PlayBuffMessage(int32_t id, const std::string& text, float seconds);
    // Takes a weapon's ID where PlayBuffMessage takes a plain id, and has no duration.
    void PlayBuffMessage_Spray(int32_t weaponID, const std::string& text);
    void ShowSuperPowerEffect(bool on);

    // Hits
    void AddDamageNumber(Vector3 at, int32_t weaponID, int32_t damage, int32_t parts, bool isInvincible,
                         int32_t direction);
    // IDs of participants are 64 bits wide, unlike the int32_t ids of effects and weapons; storing
    // one in an int could cut it.
    void PlayDamageIndicator(int64_t attacker);
    void PlaySideDamage(int64_t attacker);
    void HitChar(bool isHead);
    void HitPunch();
    void ActiveHPWarning(bool on);
    void PlayWhiteout(float seconds);
    void StopWhiteout();
    void ShowMe(bool on, Ref<NetworkPlayer> one);
};
