// The end of a match: sounds, camera and banners.
#include "core/flag.h"
#include "game/battle/camera/camera_manager.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/display/panel_ingame_notify.h"
#include "game/battle/display/panel_ingame_result.h"
#include "game/battle/vehicle/land_manager.h"
#include "game/managers/state/account_manager.h"
#include "game/net/protocol/battle_messages.h"
#include "game/presentation/audio_manager.h"
#include "game/presentation/sound/audio_clip_manager.h"
#include "game/presentation/sound/audio_mixer_manager.h"
#include "game/screens/prefab_manager.h"
#include "tests/game/battle/battle_world.h"

namespace {

// Counts the sources that are set to loop and are playing at this moment, so one-shot sounds and
// stopped loops are left out. Passing HIDDEN_TOO keeps a loop from escaping the count because its
// object was switched off.
size_t CountSoundLoops(const BattleWorld& battle) {
    return size_t(std::ranges::count_if(battle.world->All<AudioSource>(HIDDEN_TOO), [](const Ref<AudioSource>& one) {
        return one->isLooping && one->IsPlaying();
    }));
}

TEST(MatchEnd, StopsCameraShakeAndSounds) {
    // The second pass puts the player on foot first. That is the case in which the camera shakes,
    // so only there does the check after the end show that a running shake was stopped.
    for (const bool isOnFoot : {false, true}) {
        SCOPED_TRACE(isOnFoot);
        BattleWorld battle;
        AudioManager::Instance().Init();
        const Ref<ShakingMono>& shaking = CameraManager::Instance().ShakeObject;
        battle.DeliverHP(*battle.me, 0, EBattlePlayerState::Dead);
        battle.Run(1);
        battle.DeliverHP(*battle.me, 800, EBattlePlayerState::Rebirth);  // restarts the vehicle's sounds
        battle.Run(3);
        EXPECT_EQ(CountSoundLoops(battle), 2u);  // the engine, and the ground below the wheels
        if (isOnFoot) battle.DeliverHP(*battle.me, 100, EBattlePlayerState::Escape);
        battle.Run(1);
        EXPECT_EQ(shaking->IsPlay(), isOnFoot);

        battle.Deliver(CPData_NotifyEndingBattleFieldInfo{.WinningTeam = ETeam::B});
        battle.Deliver(
            CPData_NotifyEndBattleFieldInfo{.WinningTeam = ETeam::B, .ResultInfo = CBattlePlayerResultInfo{}});
        // No Run lies between the two messages and this check, so the shake must stop while the
        // messages are handled and not some frames later.
        EXPECT_FALSE(shaking->IsPlay());
        battle.Run(14);
        ASSERT_TRUE(PrefabManager::Shown<PanelIngameResult>());
        // For a direction of length 1, a z below -0.9 means less than about 26 degrees away from
        // the negative z axis.
        EXPECT_LT(battle.me->Character->AimDirection().z, -0.9f) << "the player must face the camera";
        EXPECT_EQ(CountSoundLoops(battle), 0u);
    }
}

// A death ends the sudden death. The match is over before the vehicle has exploded.
TEST(MatchEnd, SilencesTheVehicleOfAPlayerWhoHasJustDied) {
    BattleWorld battle;
    AudioManager::Instance().Init();
    battle.Run(1);
    // Without a loop at the start, the zero at the end would prove nothing.
    EXPECT_GT(CountSoundLoops(battle), 0u);
    // The hit, the death and the end of the match arrive without a Run between them, so no game
    // time passes in which the vehicle's sounds could end by themselves.
    battle.Deliver(CPData_NotifyDamageInfo{.AttackerPID = battle.enemy->ID,
                                           .VictimPID = battle.me->ID,
                                           .VictimState = EBattlePlayerState::Dead,
                                           .WeaponID = CROSSBOW});
    battle.DeliverHP(*battle.me, 0, EBattlePlayerState::Dead);
    battle.Deliver(CPData_NotifyEndingBattleFieldInfo{.WinningTeam = ETeam::B});
    battle.Run(3);
    EXPECT_EQ(CountSoundLoops(battle), 0u);
}

TEST(MatchEnd, CameraLooksAtTheMiddleOfTheFinishLine) {
    BattleWorld battle;
    battle.Deliver(CPData_NotifyEndingBattleFieldInfo{.WinningTeam = ETeam::A});
    battle.Deliver(CPData_NotifyEndBattleFieldInfo{.WinningTeam = ETeam::A, .ResultInfo = CBattlePlayerResultInfo{}});
    const LandManager& land = LandManager::Instance();
    // The limits start the wrong way round so that the first position replaces both. With no
    // positions at all, minX stays at 1e9 and maxX at -1e9, and the comparison after the loop
    // fails.
    float minX = 1e9f, maxX = -1e9f;
    for (int i = 0; i < land.GetFinPositionCount(LandManager::EPos::Enemy); ++i) {
        const float x = land.GetFinPosition(LandManager::EPos::Enemy, i).x;
        minX = std::min(minX, x), maxX = std::max(maxX, x);
    }
    EXPECT_LT(minX, maxX);
    const Ref<Object> target = CameraManager::Instance().m_lookAtTarget->target;
    ASSERT_TRUE(target);
    // The tolerance is a fifth of the line's width. For a line from -10 to 10 the target must lie
    // within 4 of the middle, 0.
    EXPECT_NEAR(target->Position().x, (minX + maxX) / 2, (maxX - minX) * 0.2f);
}

TEST(MatchEnd, ShowsAllWinnersWhileTheyDriveToTheFinish) {
    BattleWorld battle(101, {{}, {}, {}}, {{}});
    battle.Deliver(CPData_NotifyEndingBattleFieldInfo{.WinningTeam = ETeam::A});
    battle.Run(1.5f);  // players near the camera are hidden for a second
    // Twenty samples, 0.1 seconds apart, cover the time from 1.5 to 3.4 seconds after the message,
    // so a winner who fades only for a moment is noticed too.
    for (int i = 0; i < 20; ++i) {
        for (const Ref<NetworkPlayer>& winner : battle.Battle().TeamList) EXPECT_EQ(winner->Alpha, 1) << i;
        battle.Run(0.1f);
    }
}

TEST(MatchEnd, StopsShootingAndLowersTheShield) {
    BattleWorld battle({}, {.weapon = FLAME_THROWER});
    const CharacterObject& winner = *battle.enemy->Character;
    EXPECT_TRUE(battle.Battle().ChangeCombat(CommonDefine::eCombatType::SHIELD));
    battle.Deliver(CPData_NotifyAimingInfo4BS{
        .PlayerPID = battle.enemy->ID, .WeaponID = FLAME_THROWER, .Pos = {0, 0, -1}, .IsFirstAiming = true});
    battle.Run(0.5f);
    // Proves that the shield was up before the end, so that the later check sees a real change.
    EXPECT_TRUE(battle.me->IsShield);
    battle.Deliver(CPData_NotifyEndingBattleFieldInfo{.WinningTeam = ETeam::B});
    battle.Run(3);
    EXPECT_FALSE(battle.me->IsShield);
    // No message in this test ends the enemy's aiming. The shooting pose must therefore give way
    // because of the end of the match alone.
    EXPECT_FALSE(winner.Motion->IsPlaying(winner.shootIdle)) << "the winner must cheer";
}

TEST(MatchEnd, SlowMotionAlsoEndsIfThePlayerIsLoggedOut) {
    BattleWorld battle;
    battle.Deliver(CPData_NotifyEndingBattleFieldInfo{.WinningTeam = ETeam::A});
    battle.Run(3);
    // The slow motion must be running when the player logs out, or the last check would hold from
    // the start.
    EXPECT_LT(battle.world->clock.scale, 1);
    AccountManager::Instance().LogOut();
    battle.Run(0.1f);
    EXPECT_EQ(battle.world->clock.scale, 1);
}

TEST(MatchEnd, SoundsStopOnTheReturnToTheLobby) {
    BattleWorld battle;
    AudioManager::Instance().Init();
    const Ref<AudioClip> signal = AudioClipManager::Get("SUPPLYBOX", "SE_SUPPLIES_SIGNAL");
    const SoundLoop boxLoop = AudioMixerManager::Instance().PlayLoop(signal, AudioMixerType::Background);
    AudioManager::Instance().PlayAudioClip(signal, LOOPING, AudioType::Effect);
    // Compares the clip instead of counting loops, so the engine and other sounds of the battle
    // don't matter. The signal plays twice, once through each manager, because both must be
    // silenced.
    const auto countSignals = [&] {
        return std::ranges::count_if(battle.world->All<AudioSource>(HIDDEN_TOO), [&](const Ref<AudioSource>& one) {
            return one->clip == signal && one->IsPlaying();
        });
    };
    EXPECT_EQ(countSignals(), 2);
    AccountManager::Instance().ResourceServerURI = "ws://127.0.0.1:2";  // no server is there
    battle.Battle().ReturnMain();
    // Checked without a Run after ReturnMain, so the sounds must stop within that call.
    EXPECT_EQ(countSignals(), 0);
}

TEST(MatchEnd, ReplacesTheClockWithASkullInSuddenDeath) {
    BattleWorld battle;
    battle.Deliver(BS2CProtocol::NotifyStartSuddenDeath);
    battle.Run(10);
    const auto& counters = battle.Battle().PanelIngameUI()->counters;
    EXPECT_TRUE(counters.m_suddenDeath->IsActive());
    EXPECT_FALSE(counters.m_gameTime->Host()->IsActive());
}

}  // namespace
