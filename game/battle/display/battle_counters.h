// The clock, both teams' scores, the local player's crowns, and the countdowns of the last seconds and the crown.
#pragma once
#include <string>

#include "core/flag.h"
#include "game/foundation/concern_of.h"
#include "game/refdata/common_enums.h"
#include "ui/label.h"
#include "ui/sprite.h"
#include "world/routine.h"

class ClipPlayer;
class PanelIngame;

class BattleCounters : public ConcernOf<PanelIngame, BattleCounters> {
public:
    struct CounterWidgets {
        Maybe<Label> m_labelSurvival, m_labelCoin, m_labelNotify;
        Maybe<Sprite> m_spriteStage;
        Ref<Label> m_gameTime;
        Ref<ClipPlayer> m_killCountAnimation;  // fades both teams' scores
        Maybe<Label> m_teamKillCount, m_enemyKilCount;
        Ref<ClipPlayer> m_teamAddKil, m_enemyAddKil;
        Ref<Object> m_teamKilWin, m_enemyKilWin;  // shown for the leading team
        Ref<Object> m_suddenDeath, m_crownObject;
        Ref<ClipPlayer> aniMyCrown;
        Maybe<Label> labelMyCrown;
        Ref<ClipPlayer> aniGameTime;
        FIELDS(m_labelSurvival, m_labelCoin, m_labelNotify, m_spriteStage, m_gameTime, m_killCountAnimation,
               m_teamKillCount, m_enemyKilCount, m_teamAddKil, m_enemyAddKil, m_teamKilWin, m_enemyKilWin,
               m_suddenDeath, m_crownObject, aniMyCrown, labelMyCrown, aniGameTime)
    } counters;

    void SetGameTime(float seconds);  // remaining time
    using OfMyTeam = Flag<struct OfMyTeamTag>;
    void PlayCrownCountDown(bool on, float seconds, OfMyTeam isOfMyTeam);
    bool IsPlayCrownCountDown() const { return m_crownCountdown.isOn; }
    void SetMyCrown(int count, bool hadNoCrowns);
    void SetKillCount(int team, int enemy);
    void AddKill(CommonDefine::Team team);  // `team`: the victim's team
    void PlaySuddenDeath();
    void FadeInKillUI();
    void FadeOutKillUI();
    void SetSurvival(int count);
    void SetCoin(int count);
    void SetStage(int level);
    void SetNotifyText(const std::string& text);

protected:
    void InitCounters();
    void StepCrownCountdown();  // called each frame
    bool IsMyTeamsCrown() const { return m_crownCountdown.isOfMyTeam; }

private:
    void PlayKillUIClip(const char* clip);

    int m_countDown = 6;  // the last announced number of seconds; 6 before the first announcement
    struct Crown {
        bool isOn = false, isOfMyTeam = false;
        double end = 0;
        int secondsLeft = 0;  // whole seconds
    } m_crownCountdown;
};
