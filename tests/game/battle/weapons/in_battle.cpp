// Bows and guns in a whole battle, with its models: the local player's hits, and how enemies' shots look.
#include "core/flag.h"
#include "core/text.h"
#include "game/battle/camera/camera_manager.h"
#include "game/battle/display/damage_numbers.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/rider/character_object.h"
#include "game/battle/weapons/cross_bow.h"
#include "game/battle/weapons/guns/bullet.h"
#include "game/battle/weapons/guns/flame_thrower.h"
#include "game/battle/weapons/guns/mind_beam.h"
#include "game/battle/weapons/guns/mini_gun.h"
#include "game/battle/weapons/guns/photon_cannon.h"
#include "game/battle/weapons/projectile.h"
#include "game/net/protocol/battle_messages.h"
#include "render/effects.h"
#include "tests/game/battle/battle_world.h"

using CommonDefine::eCombatType, CommonDefine::eWeaponType;

// Shared by two tests, so a weapon in this list must meet both: used by the local player, it sends
// one fire message and hits at a distance of 200 within a second; used by an enemy, it shows a
// projectile after one step.
static const eWeaponType TESTED_WEAPONS[] = {
    eWeaponType::CROSSBOW, eWeaponType::THREE_WAY_BOW, eWeaponType::REPEATING_CROSSBOW,
    eWeaponType::TWINBOW,  eWeaponType::BOW,           eWeaponType::REVOLVER,
    eWeaponType::RIFLE,    eWeaponType::PHOTONCANNON,  eWeaponType::MINDGUN,
    eWeaponType::HARPOON,  eWeaponType::VAMPIRE,       eWeaponType::SHOTGUN,
    eWeaponType::MINIGUN};

TEST(InBattle, HitsOnTheEnemyAreReported) {
    for (const eWeaponType weapon : TESTED_WEAPONS) {
        SCOPED_TRACE(int(weapon));
        BattleWorld battle({.weapon = int(weapon)});
        EXPECT_TRUE(battle.SelectWeapon(eCombatType::WEAPON_1));
        battle.PlaceEnemy(200);
        battle.ShootAt(battle.enemy->Character->BodyObject->Position());
        // One shot means one fire message, however many hits follow from it. The hits are counted
        // separately below.
        EXPECT_EQ(battle.Take<CPData_NotifyFireInfo>().size(), 1u);
        battle.Run(1);
        int hits = 0;
        // Only hits on the enemy count. The comparison adds 1 or 0.
        for (const CPData_NotifyHitInfo& hit : battle.Take<CPData_NotifyHitInfo>())
            hits += hit.VictimPID == battle.enemy->ID;
        EXPECT_GT(hits, 0);
    }
}

TEST(InBattle, BeamOfTheMindGunStaysOnItsTarget) {
    BattleWorld battle({.weapon = MINDGUN});
    ASSERT_TRUE(battle.SelectWeapon(eCombatType::WEAPON_1));
    battle.PlaceEnemy(200);
    battle.ShootAt(battle.enemy->Character->BodyObject->Position());
    float seconds = 0;
    // Advances until the beam is gone, but at most for about 9 s, so the loop also ends if the
    // beam stays. `seconds` is then how long it lasted, to the nearest tenth.
    for (; battle.world->Find<MindBeam>() && seconds < 9; seconds += 0.1f) battle.Run(0.1f);
    EXPECT_GT(seconds, 4);
}

// A shot that was charged only briefly does little damage, also if the player changes weapons before it hits.
TEST(InBattle, DamageNumberShowsTheChargeOfThePhotonCannonsShot) {
    // Fires one shot in a new battle and returns the first damage number shown, as a positive
    // value. Each call has its own battle, so no number from an earlier shot can be mistaken for
    // the new one.
    const auto shownDamage = [](float chargeSeconds, bool changesWeapon) {
        BattleWorld battle({.weapon = PHOTONCANNON});
        EXPECT_TRUE(battle.SelectWeapon(eCombatType::WEAPON_1));
        battle.PlaceEnemy(200);
        battle.ShootAt(battle.enemy->Character->BodyObject->Position(), chargeSeconds);
        // The shot is already on its way here, so a number that depended on the weapon now in hand
        // would be wrong.
        if (changesWeapon) {
            EXPECT_TRUE(battle.Battle().ChangeCombat(eCombatType::WEAPON_2));
        }
        // Looks after each of 60 frames, up to one second in all, and stops at the first number.
        for (int i = 0; i < 60; ++i) {
            battle.Run(1 / 60.f);
            const auto numbers = battle.Battle().PanelIngameUI()->Host()->AllBelow<UIDamageNumberItem>(ONLY_SHOWN);
            // The label shows damage as a negative number: "-35" gives 35. Text that is not a
            // number gives 0.
            if (!numbers.empty()) return -Parse<int>(numbers[0]->labelDamage->text).value_or(0);
        }
        return 0;
    };
    const int weakDamage = shownDamage(0.8f, false);
    // 0 stands for "no number shown". Without this check, two shots without any number would pass
    // the comparison below.
    EXPECT_GT(weakDamage, 0);
    EXPECT_EQ(shownDamage(0.8f, true), weakDamage);
    // Shows that changing the weapon does not simply turn every shot into a weak one.
    EXPECT_GT(shownDamage(3, true), weakDamage);
}

// A client reports each aim, but not that the shot was cancelled.
TEST(InBattle, ChargeOfAnotherPlayersPhotonCannonDisappearsAfterCancelledShot) {
    BattleWorld battle({}, {.weapon = PHOTONCANNON});
    const Ref<Object> charge = battle.enemy->CurrWeapon().As<PhotonCannon>()->photon;
    const auto aim = [&](bool isFirst) {
        battle.Deliver(CPData_NotifyAimingInfo4BS{
            .PlayerPID = battle.enemy->ID, .WeaponID = PHOTONCANNON, .Pos = {0, 0, -1}, .IsFirstAiming = isFirst});
        battle.Run(0.3f);
    };
    // Seven messages 0.3 s apart, of which only the first is marked as the beginning of an aim.
    // The charge must survive the pauses between them.
    for (int message = 0; message < 7; ++message) aim(message == 0);
    EXPECT_TRUE(charge->IsActive()) << "the player still aims";
    // With no cancel message to rely on, the charge has to disappear because the aim messages stop
    // coming.
    battle.Run(1);
    EXPECT_FALSE(charge->IsActive());
    aim(true);
    // Hides the weapon and shows it again while an aim has just begun. Showing the weapon must not
    // bring its charge back.
    for (const bool isShown : {false, true}) battle.enemy->SetActiveCurrWeapon(isShown);
    EXPECT_FALSE(charge->IsActive()) << "the player has raised and lowered a shield";
}

TEST(InBattle, WeaponsThatOthersUseForLongAreHeardUntilTheyStop) {
    for (const int weapon : {FLAIL, FLAME_THROWER, MINIGUN}) {
        SCOPED_TRACE(weapon);
        BattleWorld battle({}, {.weapon = weapon});
        const Ref<AudioSource> sound = battle.enemy->CurrWeapon()->m_audioSource;
        const auto aim = [&] {
            // Keeps the enemy aiming for 7 × 0.3 = 2.1 s. The lambda runs twice, so the sound must
            // also start again after it has stopped.
            for (int message = 0; message < 7; ++message) {
                battle.Deliver(CPData_NotifyAimingInfo4BS{.PlayerPID = battle.enemy->ID,
                                                          .WeaponID = weapon,
                                                          .Pos = {0, 0, -1},
                                                          .IsFirstAiming = message == 0});
                battle.Run(0.3f);
            }
            EXPECT_TRUE(sound->IsPlaying()) << "the player still aims";
        };
        aim();
        // One second without a message is enough for the sound to end.
        battle.Run(1);
        EXPECT_FALSE(sound->IsPlaying()) << "a cancelled shot isn't reported";
        aim();
        battle.Deliver(CPData_NotifyActivateShieldInfo{.PID = battle.enemy->ID, .IsActivated = true});
        // A single step only: the shield must silence the weapon at once, before the lack of aim
        // messages could do it.
        battle.Step();
        EXPECT_FALSE(sound->IsPlaying()) << "the player holds a shield in front of it";
    }
}

// The player sees a shield in the camera's hand, but arrows get stuck in the one that the rider holds.
TEST(InBattle, ArrowsInOwnShieldDoNotHangInFrontOfTheCamera) {
    BattleWorld battle;
    battle.PlaceEnemy(120);
    // Gives the shield hit points before it is raised; the change to it is asserted next.
    battle.me->ShieldHP.HP = 1000;
    ASSERT_TRUE(battle.Battle().ChangeCombat(eCombatType::SHIELD));
    battle.Run(0.4f);
    const Vector3 muzzle = battle.enemy->CurrWeapon()->m_aimCenter->Position();
    // Six arrows at rising heights, each aimed at a point to the side of the camera and in front
    // of it. Not all of them have to strike the shield; the check at the end asks for at least
    // one.
    for (int height = 0; height < 6; ++height) {
        const Vector3 target = CameraManager::Instance().CamTrans()->Position() + Vector3(5, height, 8);
        battle.DeliverFire(*battle.enemy, CROSSBOW, Normalized(target - muzzle));
        battle.Run(0.2f);
    }
    int arrowsInShield = 0;
    for (const Ref<Arrow>& arrow : battle.world->All<Arrow>()) {
        // Skips arrows that don't belong to the local player's objects, such as those that missed.
        // For an arrow that is stuck, GetPlayer finds the player it is stuck in.
        if (Projectile::GetPlayer(arrow->Host()) != battle.me) continue;
        ++arrowsInShield;
        // The arrow still exists and is counted, but nothing of it may be drawn.
        for (const Ref<Renderer>& renderer : arrow->Host()->AllBelow<Renderer>()) EXPECT_FALSE(renderer->IsEnabled());
    }
    // Without this, the test would pass if every arrow missed.
    EXPECT_GT(arrowsInShield, 0);
}

TEST(InBattle, AnotherPlayersRiderOnlyShootsWithTheFlameThrowerInHand) {
    BattleWorld battle({}, {.weapon = FLAME_THROWER});
    const CharacterObject& rider = *battle.enemy->Character;
    const auto aim = [&] {
        battle.Deliver(CPData_NotifyAimingInfo4BS{
            .PlayerPID = battle.enemy->ID, .WeaponID = FLAME_THROWER, .Pos = {0, 0, -1}, .IsFirstAiming = true});
        battle.Run(0.3f);
    };
    // Watches the rider for 2 s and reports whether the shooting animation played at any sample.
    // It doesn't stop at the first success, so each call takes the same time.
    const auto shoots = [&] {
        bool hasShot = false;
        for (int i = 0; i < 20; ++i) battle.Run(0.1f), hasShot |= rider.Motion->IsPlaying(rider.shoot);
        return hasShot;
    };
    const auto take = [&](int32_t weapon) {
        battle.Deliver(CPData_NotifyChangeWeaponInfo4BS{.PlayerPID = battle.enemy->ID, .WeaponID = weapon});
    };
    // Only one aim message is sent. The stream then ends for lack of further ones, and this end is
    // what triggers the animation.
    aim();
    EXPECT_TRUE(shoots()) << "the stream of fire ends with a shot";
    aim();
    // Comes 0.3 s after the aim, while the stream would still be running. Its end must not make
    // the rider shoot behind the shield.
    battle.Deliver(CPData_NotifyActivateShieldInfo{.PID = battle.enemy->ID, .IsActivated = true});
    EXPECT_FALSE(shoots()) << "the player holds up a shield";
    battle.Deliver(CPData_NotifyActivateShieldInfo{.PID = battle.enemy->ID, .IsActivated = false});
    aim();
    // An ID of 0 puts the weapon away in the middle of the stream. When it is taken out again 2 s
    // later, the old stream must not be brought to its end with a shot.
    take(0);
    battle.Run(2);
    take(FLAME_THROWER);
    EXPECT_FALSE(shoots()) << "the player has only taken it out again";
}

// The server sends the aim. The heights of the two teams' riders must not change it, however many of them live.
TEST(InBattle, ArrowsOfOthersHitAtTheHeightAtWhichTheyWereAimed) {
    // A battle with two and one with three riders in the local team, each against a single enemy.
    for (const size_t teamSize : {2u, 3u}) {
        SCOPED_TRACE(teamSize);
        BattleWorld battle(101, std::vector<Gear>(teamSize), {{}});
        // A teammate shoots, so the arrow comes from a message and not from the local player's
        // input.
        const NetworkPlayer& mate = *battle.Battle().TeamList[1];
        const Vector3 at = mate._position() + Vector3(0, 0, 100);
        // PosZ is sent in hundredths as a 16-bit number: a z of 100 becomes 10000. It must stay
        // below about 327, or it no longer fits. PosX is sent without this factor.
        battle.Deliver(
            CPData_NotifyMoveInfo4BS{.PlayerPID = battle.enemy->ID, .PosX = at.x, .PosZ = int16_t(at.z * 100)});
        battle.Run(2);
        const Vector3 chest = battle.enemy->Character->BodyObject->Position();
        // Aims from the shooter's muzzle at the chest as this device shows it, so an arrow that
        // keeps its direction ends at the same height.
        battle.DeliverFire(mate, CROSSBOW, Normalized(chest - mate.CurrWeapon()->m_aimCenter->Position()));
        battle.Run(0.5f);
        const Ref<Projectile> arrow = battle.world->Find<Projectile>();
        // An arrow that sticks has a player above it in the object tree. The check also keeps the
        // next line from using a null arrow.
        ASSERT_TRUE(arrow && arrow->Host()->Above<NetworkPlayer>()) << "the arrow must stick in the enemy";
        EXPECT_NEAR(arrow->_position().y, chest.y, 3);
    }
}

TEST(InBattle, EnemyShotsAreVisibleButReportNothing) {
    for (const eWeaponType weapon : TESTED_WEAPONS) {
        SCOPED_TRACE(int(weapon));
        BattleWorld battle({}, {.weapon = int(weapon)});
        battle.DeliverFire(*battle.enemy, int(weapon), {0, 0, -1});
        // Looks after a single step, before a fast projectile could have hit and disappeared.
        battle.Step();
        EXPECT_TRUE(battle.world->Find<Projectile>());
        battle.Run(1);
        // The shot flies towards the local player, but this device must not report a hit for
        // somebody else's weapon.
        EXPECT_TRUE(battle.Take<CPData_NotifyHitInfo>().empty());
    }
}

// An enemy's flames or bullets appear when the server sends aim messages, and end when no more of these arrive.
TEST(InBattle, StreamOfAnEnemysWeaponIsVisibleWhileItFires) {
    for (const eWeaponType weapon : {eWeaponType::FLAME_THROWER, eWeaponType::MINIGUN}) {
        SCOPED_TRACE(int(weapon));
        BattleWorld battle({}, {.weapon = int(weapon)});
        const Ref<Weapon> heldWeapon = battle.enemy->CurrWeapon();
        const Ref<FlameThrower> thrower = heldWeapon.As<FlameThrower>();
        // The cast gives null for the minigun, whose stream is a different particle system.
        const Ref<ParticleSystem> stream = thrower ? thrower->m_shotParticle : heldWeapon.As<MiniGun>()->eff3rdFire;
        const auto sendAim = [&](bool isFirst) {
            battle.Deliver(CPData_NotifyAimingInfo4BS{
                .PlayerPID = battle.enemy->ID, .WeaponID = int(weapon), .Pos = {0, 0, -1}, .IsFirstAiming = isFirst});
            battle.Run(0.3f);
        };
        battle.Run(1);
        EXPECT_FALSE(stream->IsPlaying());
        // The stream must not break off between messages that arrive 0.3 s apart.
        for (int i = 0; i < 5; ++i) {
            sendAim(i == 0);
            EXPECT_TRUE(stream->IsPlaying());
        }
        // The first way to end: the shot is reported.
        battle.DeliverFire(*battle.enemy, int(weapon), {0, 0, -1});
        battle.Run(2);
        EXPECT_FALSE(stream->IsPlaying());
        sendAim(true);
        EXPECT_TRUE(stream->IsPlaying());
        // The second way to end: no message follows, and the stream must stop by itself.
        battle.Run(3);
        EXPECT_FALSE(stream->IsPlaying());
        // The shield is up before the aim arrives, so the stream must not even start.
        battle.Deliver(CPData_NotifyActivateShieldInfo{.PID = battle.enemy->ID, .IsActivated = true});
        sendAim(true);
        EXPECT_FALSE(stream->IsPlaying()) << "the player only turns behind a shield";
        EXPECT_TRUE(battle.Take<CPData_NotifyHitInfo>().empty());
    }
}

// The test above sees the stream still playing 0.3 s after an aim message. Here only 0.2 s pass in
// all, so it can only be the shield that ends the fire.
TEST(InBattle, RaisedShieldEndsTheFireOfAnEnemysMinigun) {
    BattleWorld battle({}, {.weapon = int(eWeaponType::MINIGUN)});
    battle.Deliver(CPData_NotifyAimingInfo4BS{.PlayerPID = battle.enemy->ID,
                                              .WeaponID = int(eWeaponType::MINIGUN),
                                              .Pos = {0, 0, -1},
                                              .IsFirstAiming = true});
    battle.Run(0.1f);
    const Ref<ParticleSystem> fire = battle.enemy->CurrWeapon().As<MiniGun>()->eff3rdFire;
    EXPECT_TRUE(fire->IsPlaying());
    battle.Deliver(CPData_NotifyActivateShieldInfo{.PID = battle.enemy->ID, .IsActivated = true});
    battle.Run(0.1f);
    EXPECT_FALSE(fire->IsPlaying());
}

TEST(InBattle, EnemyGunsFlashWithEachShot) {
    for (const eWeaponType weapon : {eWeaponType::REVOLVER, eWeaponType::RIFLE, eWeaponType::SHOTGUN}) {
        SCOPED_TRACE(int(weapon));
        BattleWorld battle({}, {.weapon = int(weapon)});
        // Looks for a playing effect that belongs to a bullet and whose centre is within 10 units
        // of the muzzle. The muzzle is read at each call, since the enemy may have moved.
        const auto isFlashing = [&] {
            const Vector3 muzzle = battle.enemy->CurrWeapon()->m_aimCenter->Position();
            return std::ranges::any_of(battle.world->All<ParticleSystem>(), [&](const Ref<ParticleSystem>& effect) {
                return effect->Host()->Above<Bullet>() && effect->IsPlaying() &&
                       distance(effect->WorldBounds().center, muzzle) < 10;
            });
        };
        for (int shot = 0; shot < 2; ++shot) {
            // In the second round this also shows that the first flash has ended within half a
            // second. Otherwise the old flash could pass for the new one.
            EXPECT_FALSE(isFlashing());
            battle.DeliverFire(*battle.enemy, int(weapon), {0, 0, -1});
            battle.Step();
            EXPECT_TRUE(isFlashing());
            battle.Run(0.5f);
        }
    }
}
