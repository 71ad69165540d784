// The battle: players, score, clock, the local player's weapons, and the server's notifications.
//
// Code that also runs in the lobby, such as that of weapons, uses Instance_noneCreate: null without a battle.
#pragma once
#include "game/battle/battle_clock.h"
#include "game/battle/battle_crates.h"
#include "game/battle/battle_end.h"
#include "game/battle/battle_roster.h"
#include "game/battle/battle_score.h"
#include "game/battle/effect_events.h"
#include "game/battle/hit_effects.h"
#include "game/battle/kill_camera.h"
#include "game/battle/rush_control.h"
#include "game/battle/server_events.h"
#include "game/battle/team_creation.h"
#include "game/battle/weapon_control.h"
#include "game/foundation/mono_singleton.h"

class AudioSource;
class PanelIngame;
class SurvivalManager;

class GameManager : public MonoSingleton<GameManager>,
                    public BattleRoster,
                    public BattleScore,
                    public BattleClock,
                    public WeaponControl,
                    public RushControl,
                    public TeamCreation,
                    public KillCamera,
                    public BattleEnd,
                    public ServerEvents,
                    public EffectEvents,
                    public HitEffects,
                    public BattleCrates {
public:
    bool IsTutorial = false;  // a battle without a server
    Ref<SurvivalManager> m_survivalManager;
    Ref<AudioSource> m_audioSource;  // Not used yet.
    Ref<AudioClip> m_audioIntro;     // played when the enemies are created
    FIELDS(IsTutorial, m_survivalManager, m_audioSource, m_audioIntro, seats, hands, effects, boxesAndCoins)

    void GameStart();
    Ref<PanelIngame> PanelIngameUI();  // null if the display has no layout
    void ClearStatus() {}

    // -- Not used yet.
    int32_t TestMultipleDamage() const { return 1; }
    bool TestHeadshot() const { return false; }

protected:
    void OnAwake() override;
    void OnStart() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnFrame() override;

private:
    void ShowDisplay();
    void OfferHelp();

    Ref<PanelIngame> m_display;
    bool m_networkInit = false;  // the network's IsInit before the tutorial
};
