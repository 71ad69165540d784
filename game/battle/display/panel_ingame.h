// The battle's display: buttons, crosshair, clock, counters, banners. Only its buttons change the battle's state.
#pragma once
#include <functional>
#include <string>

#include "core/flag.h"
#include "game/battle/display/action_buttons.h"
#include "game/battle/display/battle_counters.h"
#include "game/battle/display/buff_timers.h"
#include "game/battle/display/crosshair.h"
#include "game/battle/display/hit_overlays.h"
#include "game/battle/display/kill_banners.h"
#include "game/screens/ui_popup_panel.h"

class UIBombGaugeManager;
class UIDamageIndicator;
class UIDamageNumberManager;
class UIDeathMessage;
class UIIngameProfile;
class UIKillLog;

class PanelIngame : public UIPopupPanel,
                    public ActionButtons,
                    public Crosshair,
                    public BattleCounters,
                    public KillBanners,
                    public BuffTimers,
                    public HitOverlays {
public:
    using ActionButtons::Refresh;  // otherwise ambiguous with Component::Refresh

    struct HostedWidgets {
        Ref<UIKillLog> m_killLog;
        Ref<UIDamageNumberManager> m_damageNumberManager;
        Ref<UIDamageIndicator> m_damageIndicator;
        Ref<UIDeathMessage> m_deathMessage;
        Ref<UIBombGaugeManager> m_bombGaugeManager;
        Ref<Object> m_btnDisconnect;
        FIELDS(m_killLog, m_damageNumberManager, m_damageIndicator, m_deathMessage, m_bombGaugeManager, m_btnDisconnect)
    } hosted;
    FIELDS(buttons, aim, counters, banners, buffs, overlays, hosted)

    using ByEnemy = Flag<struct ByEnemyTag>;
    void AddKillLog(int64_t victimID, int64_t killerID, CommonDefine::eWeaponType weapon, ByEnemy isByEnemy);
    void AddKillSupplyBoxLog(int64_t killerID, ByEnemy isByEnemy);
    void SetActiveKillLog(bool on);
    void AddDeathMessage(int64_t pid);
    using Invincible = Flag<struct InvincibleTag>;
    static constexpr Invincible VULNERABLE = false;
    void AddDamageNumber(Vector3 at, int32_t weaponID, int32_t damage, int32_t hitPart, Invincible isInvincible,
                         int32_t direction);
    void PlayDamageIndicator(int64_t attackerID);
    void InitBombGauge();
    void ActiveDisconnectButton(std::function<void()> onClick);
    void HideDisplaysOnDeath();  // hides what only concerns a living player
    void ReturnProfile(const Ref<UIIngameProfile>& badge);

protected:
    void OnWake() override;
    // Replaces the base class's version, which would hide the display after its outro.
    void StepScreen() override;

private:
    // Lets this base class call BattleCounters::IsMyTeamsCrown, which is protected.
    friend class KillBanners;
};
