// The first lesson: a battle without a server that teaches shooting, dodging and melee. Each step is saved when it
// ends, so a player who leaves continues with the first unfinished step.
#pragma once
#include "core/flag.h"
#include "game/battle/tutorial/offline_battle.h"
#include "game/foundation/mono_singleton.h"

class PanelIngame;
class PanelTutorial;

class TutorialManager : public MonoSingleton<TutorialManager>, public OfflineBattle {
public:
    FIELDS(PlayerPosition, EnemysPosition, IntroPos0, IntroPos1, IntroPos2, IntroPos3, IntroCurve0to1, IntroCurve1to2,
           IntroCurve2to3, IntroDuration0to1, IntroDuration1to2, IntroDuration2to3, shootSucceeVoice)

    void ActiveDodge();   // the first dodge counts as right, the second as left
    void WeaponCancel();  // called when a shot is cancelled
    void CheckMeleeAttack(int32_t index, Ref<NetworkPlayer> enemy);  // the third hit kills
    static void OpenLobby();

protected:
    void OnAwake() override;
    void OnStart() override;
    void OnLateFrame() override;

private:
    enum Step { SHOOTING, DODGING, MELEE, FINISH };
    static bool IsDone(Step step);
    static void SaveStepDone(Step step);
    static Ref<PanelTutorial> TutorialOverlay();
    static Ref<PanelIngame> BattleDisplay();

    // -- the lesson, in this order
    Routine TutorialStart();
    void SubscribeToHits();
    void ShowDisplay();
    Routine TeachShooting();
    Routine BringOpponent();
    Routine TeachDodging();
    Routine TeachMelee();
    Routine Finish();

    Routine CoShootCheck(std::string message, std::string touchMessage, int32_t CheckNum);  // repeats until a shot hits
    Routine AwaitHit(const char* term, int32_t markCount);  // waits until a shot hits, then ticks `markCount` marks
    Routine coWaitMessageBox(std::string message, float seconds);
    RoutineHandle ShowMessage(const char* term, float seconds);
    void ShowMessage(const std::string& text);  // shown until the next message; an empty text hides it
    void BeginEscape();
    void KillRider();
    Ref<Object> OfferAxe();
    using ToTheRight = Flag<struct ToTheRightTag>;
    static constexpr ToTheRight TO_THE_RIGHT = true;
    Routine AwaitDodge(ToTheRight isToTheRight);

    // -- the rush of a melee weapon
    void StepRush(float seconds);
    void ChargeAtTarget();
    void UpdateRushEffects();
    void EndRush();
    void PlayEngineSound(VehicleParts::RevUp isRevvingUp);

    bool m_isTutorialShootSuccee = false;  // the expected shot has hit
    int32_t m_shootStepHitCount = 0;       // hits since the last check
    bool m_isTutorialDodgeRight = false, m_isTutorialDodgeLeft = false;
    int32_t m_meleeAttackCount = 0;
    bool m_isTutorialMeleeStep1Succee = false;  // the opponent is dead
    bool m_isTutorialEnd = false;               // if true, StepRush does nothing
    bool m_isPressed = false;                   // the aiming area was touched in the rush's previous frame
    Ref<AudioClip> m_combatModeClip;            // the engine's sound while it revs
};
