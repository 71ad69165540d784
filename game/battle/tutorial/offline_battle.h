// A battle without a server, up to the moment when the player may act: both sides arrive while the camera flies around
// the own rider. Whoever derives from it is a component, and names the fields of the scene among its own:
//
//     void OnAwake() { SetUp(); }
//     Routine CoStart() {
//         CreateSides();
//         co_await CreatePlayer();
//         co_await BeginFight(4);  // IsReady tells whether all have come
//     }
//     void OnLate() { FlyIntro(WorldClock().delta); }
#pragma once
#include <vector>

#include "audio/audio.h"
#include "core/maths.h"
#include "game/battle/player/network_player.h"
#include "world/routine.h"

class OfflineBattle {
public:
    // -- set in the scene
    Ref<Object> PlayerPosition, EnemysPosition;
    Vector3 IntroPos0, IntroPos1, IntroPos2, IntroPos3;  // of the camera, from the own vehicle
    Curve IntroCurve0to1, IntroCurve1to2, IntroCurve2to3;
    float IntroDuration0to1 = 0, IntroDuration1to2 = 0, IntroDuration2to3 = 0;  // seconds
    std::vector<Ref<AudioClip>> shootSucceeVoice;

    Ref<NetworkPlayer> player;  // the local one, once he is there
    Ref<NetworkPlayer> enemys;  // the dummy; none for a player who has learnt to shoot

    void SetUp();  // ground, music and screens; the lanes stand still
    void CreateSides();
    Routine CreatePlayer();
    Routine BeginFight(int32_t enemyCount);  // over when the first weapon is in his hands, or somebody has not come
    bool IsReady() const { return m_isReady; }
    void FlyIntro(float seconds);  // late in each frame

    void SetMeleeEnemy(Ref<NetworkPlayer> enemy, Vector3 start, Vector3 destination);
    void KillEnemy(NetworkPlayer& enemy);  // on the spot, with his vehicle
    void PlayShootSucceeVoice(int32_t index);
    Ref<NetworkPlayer> GetTargetPlayer() const;  // the dummy, when the player looks at him
    Routine DamageToShield();                    // somebody unseen strikes once a second, until the flag below is set

protected:
    virtual void OnShieldBroken() {}  // by the unseen one
    bool m_isTutorialMeleeStep2Succee = false;

private:
    bool HasEnemies(int32_t count) const;
    void PlaceDummy();
    void EndFlight();
    void TakeUpWeapon();

    RoutineHandle m_team, m_enemies;  // are being built
    float IntroDuration = 0, IntroTimer = 0;
    int32_t IntroPhase = 0;  // the leg that is flown; 3: it is over
    Vector3 IntroOffset;
    bool m_isIntro = false, m_isReady = false;
};
