// A battle without a server, up to the moment when the player can act: the enemies are created while the camera flies
// to the local player's rider. Derived classes are components and list the scene's fields in their own FIELDS:
//
//     void OnAwake() { SetUp(); }
//     Routine CoStart() {  // OnStart must start this routine
//         CreateTeams();
//         co_await CreatePlayer();
//         co_await BeginFight(4);  // IsReady is false if something is missing
//     }
//     void OnLateFrame() { FlyIntro(WorldClock().delta); }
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
    Vector3 IntroPos0, IntroPos1, IntroPos2, IntroPos3;  // camera positions relative to the local vehicle
    Curve IntroCurve0to1, IntroCurve1to2, IntroCurve2to3;
    float IntroDuration0to1 = 0, IntroDuration1to2 = 0, IntroDuration2to3 = 0;  // seconds
    std::vector<Ref<AudioClip>> shootSucceeVoice;

    Ref<NetworkPlayer> player;  // the local player; null until created
    Ref<NetworkPlayer> enemys;  // the dummy to shoot at; null if the player has already completed the shooting lesson

    void SetUp();  // creates ground, music and screens; the caller starts the lanes with LandManager::Play
    void CreateTeams();
    Routine CreatePlayer();
    Routine BeginFight(int32_t enemyCount);  // afterwards, IsReady() is false if players or weapons didn't load
    bool IsReady() const { return m_isReady; }
    void FlyIntro(float seconds);  // call late in each frame

    void SetMeleeEnemy(Ref<NetworkPlayer> enemy, Vector3 start, Vector3 destination);
    void KillEnemy(NetworkPlayer& enemy);  // kills at once and wrecks the vehicle
    void PlayShootSucceeVoice(int32_t index);
    Ref<NetworkPlayer> GetTargetPlayer() const;  // the living dummy that the player looks at, or null
    // Simulates an invisible attacker who hits once per second, until `m_isTutorialMeleeStep2Succee` is set.
    Routine DamageToShield();

protected:
    virtual void OnShieldBroken() {}  // called by DamageToShield
    bool m_isTutorialMeleeStep2Succee = false;

private:
    bool HasEnemies(int32_t count) const;
    void PlaceDummy();
    void EndFlight();
    void TakeUpWeapon();

    RoutineHandle m_teamRoutine, m_enemiesRoutine;  // routines that create the teams
    float IntroDuration = 0, IntroTimer = 0;  // seconds of the whole flight; progress of its current section, 0 to 1
    int32_t IntroPhase = 0;                   // index of the current flight section; 3 after the last one
    Vector3 IntroOffset;
    bool m_isIntro = false, m_isReady = false;
};
