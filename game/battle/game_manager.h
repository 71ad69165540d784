// The battle: its participants, score and clock, the own weapons, and all that the server tells of them.
//
// Models also live in the lobby, with no battle around them: they ask Instance_noneCreate.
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
    bool IsTutorial = false;
    Ref<SurvivalManager> m_survivalManager;
    FIELDS(IsTutorial, m_survivalManager, seats, hands, effects, crates)  // one record a concern

    void GameStart();
    Ref<PanelIngame> PanelIngameUI();  // none where the display has no layout

protected:
    void OnAwake() override;
    void OnStart() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnFrame() override;

private:
    Ref<PanelIngame> m_display;
};
