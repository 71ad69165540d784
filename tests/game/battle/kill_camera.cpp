// After a death the camera shows the player from outside, then usually the killer, until the player returns.
#include "game/battle/kill_camera.h"

#include <algorithm>

#include "audio/audio.h"
#include "core/flag.h"
#include "game/battle/camera/camera_manager.h"
#include "game/battle/camera/follow_object.h"
#include "game/battle/display/battle_view.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/display/panel_ingame_notify.h"
#include "game/battle/display/ui_kill_cam_info.h"
#include "game/battle/rider/arm.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/battle/weapons/projectile.h"
#include "game/net/protocol/battle_messages.h"
#include "game/presentation/audio_manager.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/rules/geometry.h"
#include "render/render.h"
#include "tests/game/battle/battle_world.h"
#include "tests/game/items.h"
#include "tests/game/look.h"

namespace {

// Starts each test with a fresh battle in which the enemy can kill the local player. The static
// helpers read the singletons CameraManager and PanelIngameNotify, so they make sense just while a
// battle exists.
class KillCam : public testing::Test {
protected:
    // The damage message names the killer and the weapon, and the health message then sets 0 HP
    // and the dead state. They are sent in this order, so the killer is known when the player's
    // health reaches 0.
    void Die(int32_t weapon = CROSSBOW) {
        battle.Deliver(CPData_NotifyDamageInfo{.AttackerPID = battle.enemy->ID,
                                               .VictimPID = battle.me->ID,
                                               .VictimState = EBattlePlayerState::Dead,
                                               .WeaponID = weapon});
        battle.DeliverHP(*battle.me, 0, EBattlePlayerState::Dead);
    }
    bool IsArmShown() { return battle.Battle().hands.m_arm->Host()->IsActive(); }
    static bool IsKillerCardShown() { return PanelIngameNotify::Instance().killCamInfo->Host()->IsActive(); }
    static float FieldOfView() { return CameraManager::Instance().Cam()->fieldOfView; }
    static Ref<Object> LookTarget() { return CameraManager::Instance().m_lookAtTarget->target; }
    static Ref<Object> FollowTarget() { return CameraManager::Instance().followObject->Target; }
    BattleWorld battle;
};

TEST_F(KillCam, ShowsThePlayerThenTheKiller) {
    const float normalView = FieldOfView();
    Die();
    battle.Run(0.5f);
    EXPECT_GT(FieldOfView(), normalView + 5) << "the view must be wider while it shows the player";
    EXPECT_TRUE(battle.Battle().Is3rdPersonView);
    EXPECT_FALSE(IsArmShown());
    EXPECT_FALSE(IsKillerCardShown());
    // 3.5 s after the death the camera has moved on to the killer: the view is as narrow as
    // before, and the camera both follows and looks at the enemy.
    battle.Run(3);
    EXPECT_EQ(FieldOfView(), normalView);
    EXPECT_TRUE(IsKillerCardShown());
    EXPECT_TRUE(LookTarget() == Ref<Object>(battle.enemy->Host()));
    EXPECT_TRUE(FollowTarget() == Ref<Object>(battle.enemy->Host()));
}

TEST_F(KillCam, PointsToThePlayer) {
    Die();
    battle.Run(0.5f);
    const Vector3 body = CameraManager::Instance().WorldToScreenPos(battle.me->Character->BipHead->Position());
    // Both positions are on the screen, so the arrow must share the head's x and stand above it in
    // y.
    const Vector3 arrow = battle.Battle().PanelIngameUI()->aim.m_Me->Position();
    EXPECT_NEAR(arrow.x, body.x, 0.1f);
    EXPECT_GT(arrow.y, body.y);
}

// The server announces the enemies' lead just before the death that causes it.
TEST_F(KillCam, LeavesTheNoticeAboutTheEnemiesCrowns) {
    battle.Deliver(CPData_NotifyWinningCrown{.Team = ETeam::B, .RemainTimeSec = 10});
    Die();
    battle.Run(0.5f);
    const auto& banner = battle.Battle().PanelIngameUI()->banners;
    EXPECT_TRUE(banner.m_killMsgAnimation->Host()->IsActive());
    EXPECT_EQ(banner.m_killMsgText->text, Texts::Translate("IngameNotiCrownAttack"));
}

TEST_F(KillCam, ShowsTheWeaponsOfALivingKiller) {
    // The living killer comes first, because the second round leaves the enemy dead.
    for (const bool isKillerAlive : {true, false}) {
        Die();
        // The killer dies at once, before the camera would turn to it.
        if (!isKillerAlive) battle.DeliverHP(*battle.enemy, 0, EBattlePlayerState::Dead);
        battle.Run(4);
        EXPECT_EQ(IsKillerCardShown(), isKillerAlive);
        Look(*battle.world, isKillerAlive ? "killer" : "dead-killer");
        battle.DeliverHP(*battle.me, 800, EBattlePlayerState::Rebirth);
        battle.Run(3);
        EXPECT_FALSE(IsKillerCardShown());
    }
}

TEST_F(KillCam, ShowsThePlayerEvenIfTheViewPointedUpwards) {
    CameraManager& camera = CameraManager::Instance();
    // The point is as far above the camera as it is along z, so the view is tilted up by 45
    // degrees.
    camera.LookAtPos(camera.CamTrans()->Position() + Vector3(0, 1, 1));
    camera.UpRebound();
    battle.Run(0.2f);
    Die();
    battle.Run(1);
    EXPECT_NEAR(camera.CamTrans()->Forward().y, 0, 0.01f) << "the camera must not look into the sky";
}

TEST_F(KillCam, LeavesKillersCardVisibleWhenSuddenDeathBegins) {
    const auto heightOf = [](const Object& one) { return one.Position().y; };
    const PanelIngameNotify& notices = PanelIngameNotify::Instance();
    Die();
    battle.Run(4);
    battle.Deliver(BS2CProtocol::NotifyStartSuddenDeath);
    battle.Run(0.5f);
    Look(*battle.world, "sudden-death-while-dead");
    EXPECT_TRUE(notices.m_suddenDeathFinish->Host()->IsActive());
    const float gap = heightOf(*notices.m_suddenDeathFinish->Host()) - heightOf(*notices.killCamInfo->Host());
    // The gap is measured in world units. Dividing by the display's scale gives the display's own
    // units, so the limit of 150 doesn't depend on that scale.
    EXPECT_GT(gap / notices.Host()->WorldScale().y, 150);
}

TEST_F(KillCam, EndsWheneverThePlayerRespawns) {
    for (const float seconds : {0.3f, 1.5f, 4.f}) {  // the camera is leaving the rider, at the wreck, at the killer
        SCOPED_TRACE(seconds);
        Die();
        battle.Run(seconds);
        battle.DeliverHP(*battle.me, 800, EBattlePlayerState::Rebirth);
        battle.Run(5);
        EXPECT_FALSE(battle.Battle().Is3rdPersonView);
        EXPECT_TRUE(IsArmShown());
        EXPECT_FALSE(IsKillerCardShown());
        // In normal play the camera has no object to look at and follows the local player.
        EXPECT_FALSE(LookTarget());
        EXPECT_TRUE(FollowTarget() == Ref<Object>(battle.me->Host()));
        // Drops earlier shots, so that the one message counted below comes from the shot that
        // follows the respawn.
        battle.Take<CPData_NotifyFireInfo>();
        battle.ShootAt(battle.enemy->_position());
        EXPECT_EQ(battle.Take<CPData_NotifyFireInfo>().size(), 1u);
        battle.Run(3);
    }
}

TEST_F(KillCam, WreckMakesNoDrivingSounds) {
    AudioManager::Instance().Init();
    const auto countSoundLoops = [&] {
        return std::ranges::count_if(battle.world->All<AudioSource>(HIDDEN_TOO),
                                     [](const Ref<AudioSource>& one) { return one->isLooping && one->IsPlaying(); });
    };
    // One death and return come first, so the count of 2 covers the loops of a respawned vehicle:
    // it would be higher if old loops went on beside new ones.
    Die();
    battle.Run(1);
    battle.DeliverHP(*battle.me, 800, EBattlePlayerState::Rebirth);
    battle.Run(3);
    EXPECT_EQ(countSoundLoops(), 2);  // the engine and the ground below the wheels
    Die();
    battle.Run(2);
    EXPECT_EQ(countSoundLoops(), 0);
}

// Bolts that hit the local player stick in the box around the camera.
TEST_F(KillCam, HidesBoltsStuckInThePlayerAndRemovesThemAtDeath) {
    // A bolt counts as stuck when it hangs directly below the object that carries the camera's
    // follow component; others are left out.
    const auto stuckProjectiles = [&] {
        std::vector<Ref<Projectile>> all;
        for (const Ref<Projectile>& projectile : battle.world->All<Projectile>())
            if (projectile->Host()->Parent() == CameraManager::Instance().followObject->Host())
                all.push_back(projectile);
        return all;
    };
    battle.PlaceEnemy(200);
    const Ref<Object> camera = CameraManager::Instance().CamTrans();
    const Vector3 from = battle.enemy->CurrWeapon()->m_aimCenter->Position();
    // Target minus start gives the direction, so the bolt flies straight at the camera.
    battle.DeliverFire(*battle.enemy, 1000000, Normalized(camera->Position() - from));
    battle.Run(1);
    // This must hold before front() is called, which is undefined for an empty vector.
    ASSERT_EQ(stuckProjectiles().size(), 1u);
    // The bolt still exists but must not be drawn, as it would be right before the player's eyes.
    for (const Ref<Renderer>& renderer : stuckProjectiles().front()->Host()->AllBelow<Renderer>())
        EXPECT_FALSE(renderer->IsEnabled());
    Die();
    battle.Run(1);
    EXPECT_TRUE(stuckProjectiles().empty());
}

}  // namespace
