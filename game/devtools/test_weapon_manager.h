// A battle without server and tutorial, for trying the starting weapons on a dummy that doesn't move.
#pragma once
#include <array>

#include "game/battle/tutorial/offline_battle.h"
#include "world/component.h"

class TestWeaponManager : public Component, public OfflineBattle {
public:
    bool m_isReadyOk = false;  // despite its name, the battle doesn't start while this is true
    FIELDS(PlayerPosition, EnemysPosition, IntroPos0, IntroPos1, IntroPos2, IntroPos3, IntroCurve0to1, IntroCurve1to2,
           IntroCurve2to3, IntroDuration0to1, IntroDuration1to2, IntroDuration2to3, shootSucceeVoice, m_isReadyOk)

    void CheckMeleeAttack(int32_t index, Ref<NetworkPlayer> enemy);  // after a shield has broken, the third hit kills

protected:
    void OnWake() override;
    void OnStart() override;
    void OnLateFrame() override;
    void OnShieldBroken() override;

private:
    Routine TutorialStart();
    std::array<int32_t, 2> m_meleeAttackCount{3, 3};
    int32_t m_meleeAttackSuccessCount = 0;
    bool m_isTutorialMeleeStep1Succee = false;
};
