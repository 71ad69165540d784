// Tests that run for every weapon: interruptions while shooting, effects and sounds, and use by another player.
#include <unordered_map>

#include "core/flag.h"
#include "game/battle/camera/camera_manager.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/rider/arm.h"
#include "game/battle/rider/character_object.h"
#include "game/battle/weapons/thrown/grenades.h"
#include "game/battle/weapons/weapon_system.h"
#include "game/net/protocol/battle_messages.h"
#include "game/presentation/audio_manager.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/equipment_rows.h"
#include "render/effects.h"
#include "render/render.h"
#include "tests/game/all_weapons.h"
#include "tests/game/battle/battle_world.h"
#include "tests/game/items.h"

namespace {
using CommonDefine::eCombatType;
using NORQ::ReferenceTable::DataManager;
using State = Weapon::State;

// Each TEST_P on this fixture runs once for each weapon ID listed in the INSTANTIATE_TEST_SUITE_P
// below. The tests build their own BattleWorld from `weapon`, so one weapon's run does not depend
// on another's.
class EveryWeapon : public testing::TestWithParam<int32_t> {
protected:
    // GoogleTest sets the parameter before it constructs the fixture, so GetParam() already works
    // in a member initializer.
    const int32_t weapon = GetParam();
    // Looks up the weapon's row in the reference data: thrown weapons are selected through the
    // third slot, all others through the first. The tests pass the result to SelectWeapon.
    eCombatType Slot() const {
        const bool isThrown = DataManager::GetRefWeapon(weapon)->WeaponType == int(EWeaponType::Throw);
        return isThrown ? eCombatType::WEAPON_3 : eCombatType::WEAPON_1;
    }
};

// Delivers the message that starts (Invoke) or ends (Release) a stun by a chain grenade. The enemy
// is always named as the one who fired, even where the enemy is also the victim. An Invoke needs a
// later Release if the test wants the victim to recover.
void SendStun(BattleWorld& battle, NetworkPlayer& victim, EEffectAction action) {
    // Static, so the count goes on through all tests of a run and no two events share an ID. It is
    // raised before use: the first event gets 101.
    static int32_t id = 100;
    battle.Deliver(CPData_NotifyEffectEvent{.ID = ++id,
                                            .Action = action,
                                            .Type = EEffectType::MakeStun,
                                            .FirePID = battle.enemy->ID,
                                            .FireWeaponID = CHAIN_GRENADE,
                                            .FireWeaponLevel = 1,
                                            .HitPID = victim.ID});
}

// Expects the weapon in `slot` to be held and idle, its button to be marked, and the zoom to be reset.
void ExpectReady(BattleWorld& battle, eCombatType slot) {
    // Reads the weapon system directly, so that the buttons can be compared with the logic behind
    // them and not only with fixed expectations.
    const WeaponSystem& weapons = *battle.Battle().hands.m_weaponSystem;
    EXPECT_EQ(weapons.CurrWeaponIndex(), slot);
    EXPECT_EQ(battle.Battle().m_weapon->state(), State::IDLE);
    EXPECT_TRUE(battle.Battle().m_weapon->_activeInHierarchy());
    // 40 is the field of view without zoom. The tolerance allows for a zoom that returns gradually
    // and has almost arrived.
    EXPECT_NEAR(CameraManager::Instance().Cam()->fieldOfView, 40, 0.1f);
    // The index is used both for the button and, cast to eCombatType, for the slot, so the buttons
    // must be in the order of the slots.
    for (size_t i = 0; i < 3; ++i) {
        const BtnEquip& button = battle.Battle().PanelIngameUI()->buttons.m_buttons[i];
        // A button is shown exactly if its slot can be selected at the moment.
        EXPECT_EQ(button.root->IsActive(), weapons.IsPossible(eCombatType(i))) << "button " << i;
        // The mark counts as visible from half opacity on. As `slot` is one value, exactly one
        // button may be marked, and the others must have lost their marks.
        EXPECT_EQ(button.toggle->mark->tint.a > 0.5f, eCombatType(i) == slot) << "button " << i;
    }
}
// Shoots at the enemy's body and expects one fire message with this weapon's ID. ExpectReady only
// looks at the state and the display; this proves that the weapon really fires.
void ExpectShot(BattleWorld& battle, int32_t weapon) {
    // Messages from earlier shots would be counted too, so they are dropped first.
    battle.line->sentMessages.clear();
    battle.ShootAt(battle.enemy->Character->BodyObject->Position());
    const auto shots = battle.Take<CPData_NotifyFireInfo>();
    // On failure, this leaves only ExpectShot and not the calling test. It keeps the next line
    // from reading an empty list.
    ASSERT_EQ(shots.size(), 1u);
    EXPECT_EQ(shots[0].WeaponID, weapon);
}

// All four rounds use the same battle, so a weapon that one round leaves in a bad state also
// spoils the next. The stun comes during a short press, during a long one, just after the release,
// and half a second after it.
TEST_P(EveryWeapon, IsReadyAfterStunWhileShooting) {
    BattleWorld battle({.weapon = weapon});
    const eCombatType slot = Slot();
    // Only the first entry spells out std::pair; the list's element type is deduced from it, and
    // the others are converted.
    for (const auto& [holdSeconds, delay] : {std::pair(0.1f, 0.f), {1.5f, 0.f}, {1.5f, 0.05f}, {1.5f, 0.5f}}) {
        SCOPED_TRACE(Format("held for {0} s, released {1} s before the stun (0: still held)", holdSeconds, delay));
        ASSERT_TRUE(battle.SelectWeapon(slot));
        battle.Battle().m_weapon->UsingLimitCount(9);
        battle.PlaceEnemy(150);
        battle.AimAt(battle.enemy->Character->BodyObject->Position());
        battle.Hold(holdSeconds);
        // The comma joins both calls under the condition. With a delay of 0 the button stays
        // pressed, and the release follows only in the middle of the stun.
        if (delay > 0) battle.Release(), battle.Run(delay);
        SendStun(battle, *battle.me, EEffectAction::Invoke);
        battle.Run(0.3f);
        // A stunned player can't change weapons, not even with `immediate`. The 0.3 s before this
        // give the stun time to take hold.
        EXPECT_FALSE(battle.Battle().ChangeCombat(eCombatType::WEAPON_1, {.immediate = true}));
        // The release during the stun must neither fire nor leave the weapon waiting for one. In
        // the rounds with a delay, the button is already up.
        battle.Release();
        battle.Run(1.2f);
        SendStun(battle, *battle.me, EEffectAction::Release);
        // Leaves time for the end of the stun and for whatever the weapon must still do before it
        // is idle.
        battle.Run(5);
        ExpectReady(battle, slot);
    }
    // The enemy still stands where the last round placed it.
    ExpectShot(battle, weapon);
}

// Interrupts the grenade's reload at the one stage where its pin is still shown. The weapon must
// not come back as idle with the pin in place.
TEST(ChainGrenade, HasNoPinAfterAStunDuringItsReload) {
    BattleWorld battle({.weapon = CHAIN_GRENADE});
    ASSERT_TRUE(battle.SelectWeapon(eCombatType::WEAPON_3));
    const Ref<ChainGrenadeLauncher> grenade = battle.Battle().m_weapon.As<ChainGrenadeLauncher>();
    grenade->UsingLimitCount(9);
    // This throws a grenade. Half a second after the release, the next one is being reloaded.
    battle.Hold(1.5f);
    battle.Release();
    battle.Run(0.5f);
    // These two checks guard the timing above. If the reload became faster or slower, the stun
    // would come at another stage and the last check would prove nothing.
    ASSERT_EQ(grenade->state(), State::RELOAD);
    ASSERT_TRUE(grenade->pinObject->IsActiveSelf()) << "the stun must come before the pin is pulled";
    SendStun(battle, *battle.me, EEffectAction::Invoke);
    battle.Run(1);
    SendStun(battle, *battle.me, EEffectAction::Release);
    battle.Run(5);
    EXPECT_EQ(grenade->state(), State::IDLE);
    EXPECT_FALSE(grenade->pinObject->IsActiveSelf());
}

// Like the test with the stun, but death also changes the slot: the player comes back with the
// weapon of the first slot, whichever one was in use. Again all rounds share one battle.
TEST_P(EveryWeapon, IsReadyAfterDeathWhileShooting) {
    BattleWorld battle({.weapon = weapon});
    const eCombatType slot = Slot();
    for (const float delay : {0.f, 0.05f, 0.5f}) {
        SCOPED_TRACE(Format("released {0} s before the death (0: still held)", delay));
        ASSERT_TRUE(battle.SelectWeapon(slot));
        battle.Hold(1.5f);
        if (delay > 0) battle.Release(), battle.Run(delay);
        battle.DeliverHP(*battle.me, 0, EBattlePlayerState::Dead);
        battle.Run(0.5f);
        // If the button was still held, it is released while the player is dead, which must not
        // disturb the weapon after the rebirth.
        battle.Release();
        // The dead can't change weapons.
        EXPECT_FALSE(battle.Battle().ChangeCombat(eCombatType::WEAPON_2));
        battle.Run(3);
        // The return takes two messages: one with the state Rebirth, then one with the default
        // state of DeliverHP.
        battle.DeliverHP(*battle.me, 1000, EBattlePlayerState::Rebirth);
        battle.DeliverHP(*battle.me, 1000);
        battle.Run(4);
        // Not `slot`: a player who died with a thrown weapon also holds the first weapon now.
        ExpectReady(battle, eCombatType::WEAPON_1);
    }
    // Needed for thrown weapons, because the rebirth has switched to the first slot.
    ASSERT_TRUE(battle.SelectWeapon(slot));
    ExpectShot(battle, weapon);
}

// Later shots must start the same effects in front of the camera as the first one.
TEST_P(EveryWeapon, PlaysTheSameEffectsAtEachShot) {
    BattleWorld battle({.weapon = weapon});
    ASSERT_TRUE(battle.SelectWeapon(Slot()));
    // Holds the names of the effects started by the first shot. As it is a set, an effect that
    // starts twice counts once.
    std::set<std::string> firstEffects;
    for (int shot = 1; shot <= 3; ++shot) {
        battle.Battle().m_weapon->UsingLimitCount(9);
        battle.PlaceEnemy(150);
        battle.AimAt(battle.enemy->Character->BodyObject->Position());
        battle.Hold(1.5f);
        // Playback times just before the release. They tell effects that the shot starts from
        // those that were already running, for example while charging.
        std::unordered_map<Ref<ParticleSystem>, float> oldTimes;
        // Searches again at each call, because a shot may add particle systems or show hidden
        // ones.
        const auto particleSystems = [] {
            return CameraManager::Instance().CamTrans()->AllBelow<ParticleSystem>(ONLY_SHOWN);
        };
        // A stopped system gets a huge time, so that any time it has when it plays later is
        // smaller and counts as a new start.
        for (const Ref<ParticleSystem>& system : particleSystems())
            oldTimes[system] = system->IsPlaying() ? system->Time() : 1e9f;
        battle.Release();
        std::set<std::string> startedEffects;
        for (int frame = 0; frame < 12; ++frame) {
            battle.Step();
            for (const Ref<ParticleSystem>& system : particleSystems()) {
                // A system has started if it was not there before or if its time went back. One
                // that stood at 0.8 s and now stands at 0.82 s merely went on; one that now stands
                // at 0.02 s was restarted.
                const auto oldTime = oldTimes.find(system);
                if (system->IsPlaying() && (oldTime == oldTimes.end() || system->Time() < oldTime->second))
                    startedEffects.insert(system->Host()->name);
            }
        }
        // The first shot provides the reference, so its own comparison can't fail. Only the second
        // and third shots test something.
        if (shot == 1) firstEffects = startedEffects;
        EXPECT_EQ(startedEffects, firstEffects) << "shot " << shot;
        // Lets the weapon get ready and the effects end, so that they can start anew with the next
        // shot.
        battle.Run(7);
    }
}

// Names of the weapon's visible renderers and playing particle systems.
std::multiset<std::string> VisibleParts(const Weapon& weapon) {
    // A multiset, so that two parts with the same name count as two and the loss of one of them is
    // noticed.
    std::multiset<std::string> names;
    // Renderers of particle systems are left out here: they can be enabled while nothing is
    // emitted. The loop below asks the systems themselves.
    for (const Ref<Renderer>& renderer : weapon.Host()->AllBelow<Renderer>(ONLY_SHOWN))
        if (renderer->IsEnabled() && !renderer->Host()->Get<ParticleSystem>()) names.insert(renderer->Host()->name);
    // The prefix keeps a particle system apart from a renderer of the same name.
    for (const Ref<ParticleSystem>& system : weapon.Host()->AllBelow<ParticleSystem>(ONLY_SHOWN))
        if (system->IsPlaying()) names.insert("particles " + system->Host()->name);
    return names;
}
// Looks at all sources in the world, hidden ones included, and not only at the weapon's. Looped
// sounds are ignored, because they may go on without any shot.
bool IsSoundPlaying(const BattleWorld& battle) {
    return std::ranges::any_of(battle.world->All<AudioSource>(HIDDEN_TOO),
                               [](const Ref<AudioSource>& one) { return one->IsPlaying() && !one->isLooping; });
}

TEST_P(EveryWeapon, HasEffectsAndSoundsOnlyDuringItsShot) {
    BattleWorld battle({.weapon = weapon});
    AudioManager::Instance().Init();
    ASSERT_TRUE(battle.SelectWeapon(Slot()));
    const Weapon& heldWeapon = *battle.Battle().m_weapon;
    battle.Battle().m_weapon->UsingLimitCount(9);
    // Waits until the sounds and movements of taking out the weapon are over, so that `oldParts`
    // shows it at rest.
    battle.Run(4);
    const auto oldParts = VisibleParts(heldWeapon);
    EXPECT_FALSE(oldParts.empty());
    // If something else were still playing here, the check for the shot's sound below could
    // succeed without a shot.
    EXPECT_FALSE(IsSoundPlaying(battle));
    battle.PlaceEnemy(150);
    battle.AimAt(battle.enemy->Character->BodyObject->Position());
    bool wasSoundPlayed = false, wasEffectShown = false;
    // Takes 50 samples 0.05 s apart: 1.5 s with the button held, then 1 s after the release. Short
    // sounds and flashes are caught on the way, which a single look at the end would miss.
    for (int i = 0; i < 50; ++i) {
        if (i < 30)
            battle.Hold(0.05f);
        else
            battle.Release(), battle.Run(0.05f);
        wasSoundPlayed |= IsSoundPlaying(battle);
        // Multisets are sorted, as std::ranges::includes requires. The result is true as soon as
        // something is visible that was not there at rest, also a second part with a known name.
        // Parts that merely disappear don't count.
        wasEffectShown |= !std::ranges::includes(oldParts, VisibleParts(heldWeapon));
    }
    EXPECT_TRUE(wasSoundPlayed);
    // Some weapons have no effects of their own, or only sparkle all the time. Cannon and hammer always glow. The bat
    // has effects only when it breaks.
    using enum CommonDefine::eWeaponType;
    // The last condition compares numbers: if the weapon has as many particle systems as golden
    // effects, there are none for the shot. This includes weapons with neither, where 0 equals 0.
    const bool needsNoEffect =
        weapon == int32_t(PHOTONCANNON) || weapon == int32_t(MJOLLNIR) || weapon == int32_t(BASEBALL_BAT) ||
        heldWeapon.Host()->AllBelow<ParticleSystem>(HIDDEN_TOO).size() == heldWeapon.m_goldenEffectList.size();
    EXPECT_TRUE(wasEffectShown || needsNoEffect);
    // After the pause the parts must be equal in both directions: no effect may remain, and no
    // part hidden during the shot may still be missing.
    battle.Run(9);
    EXPECT_EQ(VisibleParts(heldWeapon), oldParts);
}

// Effects and endless sounds that the weapon plays now. Cartridges don't count: they fall for a moment after a shot.
std::multiset<std::string> RunningEffects(const Weapon& weapon) {
    std::multiset<std::string> names;
    for (const Ref<ParticleSystem>& system : weapon.Host()->AllBelow<ParticleSystem>(ONLY_SHOWN))
        if (system->IsPlaying() && system->Host()->name != "cartridges") names.insert(system->Host()->name);
    // Not every weapon needs an audio source, so a null one is skipped. Only looped sounds are of
    // interest, as the others end by themselves.
    if (weapon.m_audioSource && weapon.m_audioSource->IsPlaying() && weapon.m_audioSource->isLooping)
        names.insert("sound " + weapon.m_audioSource->clip->name);
    return names;
}

// After an interruption, the weapon must only show and play what it did before the shot: no stream of fire goes on.
TEST_P(EveryWeapon, StopsItsEffectsWhenAShotIsInterrupted) {
    using Players = std::vector<Ref<NetworkPlayer>>;
    // Each entry has a name for the failure message and a function that interrupts both players
    // and then waits for the effects to end.
    const std::pair<const char*, std::function<void(BattleWorld&, const Players&)>> interruptions[] = {
        {"death",
         [](BattleWorld& battle, const Players& players) {
             for (const auto& player : players) battle.DeliverHP(*player, 0, EBattlePlayerState::Dead);
             battle.Run(0.8f);  // until the last sparks have disappeared
         }},
        {"death on foot",
         [](BattleWorld& battle, const Players& players) {
             // The state Escape puts the riders on foot. The button is held for another half
             // second, so that they die while using the weapon outside the vehicle.
             for (const auto& player : players) battle.DeliverHP(*player, 100, EBattlePlayerState::Escape);
             battle.Hold(0.5f);
             for (const auto& player : players) battle.DeliverHP(*player, 0, EBattlePlayerState::Dead);
             battle.Run(0.8f);
         }},
        {"stun",
         [](BattleWorld& battle, const Players& players) {
             for (const auto& player : players) SendStun(battle, *player, EEffectAction::Invoke);
             battle.Run(0.8f);
         }},
        {"end of the match",
         [](BattleWorld& battle, const Players&) {
             // The end comes in two messages, which must arrive in this order. It concerns
             // everybody, so the list of players isn't used.
             battle.Deliver(CPData_NotifyEndingBattleFieldInfo{.WinningTeam = ETeam::B});
             battle.Deliver(
                 CPData_NotifyEndBattleFieldInfo{.WinningTeam = ETeam::B, .ResultInfo = CBattlePlayerResultInfo{}});
             battle.Run(1.5f);
         }},
    };
    for (const auto& [name, interrupt] : interruptions) {
        SCOPED_TRACE(name);
        // A new battle for each interruption, since a death or the end of the match would
        // otherwise carry over into the next one.
        BattleWorld battle({.weapon = weapon}, {.weapon = weapon});
        AudioManager::Instance().Init();
        // Makes the enemy take this weapon in hand, which the check of its ID below confirms.
        battle.Deliver(CPData_NotifyChangeWeaponInfo4BS{.PlayerPID = battle.enemy->ID, .WeaponID = weapon});
        ASSERT_TRUE(battle.SelectWeapon(Slot()));
        battle.Run(1);
        const Ref<Weapon> ownWeapon = battle.Battle().m_weapon, enemysWeapon = battle.enemy->CurrWeapon();
        ASSERT_EQ(enemysWeapon->ID(), weapon);
        // Taken before the first shot. What already runs now, such as a constant glow, may also
        // run after the interruption.
        const auto ownEffects = RunningEffects(*ownWeapon), enemysEffects = RunningEffects(*enemysWeapon);
        // Both weapons are used side by side: the local one is held for 6 × 0.3 = 1.8 s, while the
        // enemy gets seven aim messages. The last message directly precedes the interruption and
        // the button is never released, so both are still in use when it comes.
        for (int i = 0; i < 7; ++i) {
            if (i > 0) battle.Hold(0.3f);
            battle.Deliver(CPData_NotifyAimingInfo4BS{
                .PlayerPID = battle.enemy->ID, .WeaponID = weapon, .Pos = {0, 0.2f, -1}, .IsFirstAiming = i == 0});
        }
        interrupt(battle, {battle.enemy, battle.me});
        // Only names are compared with the earlier ones. An effect that has stopped although it
        // ran before is no failure.
        for (const auto& [effects, heldWeapon] :
             {std::pair(&ownEffects, ownWeapon), std::pair(&enemysEffects, enemysWeapon)})
            for (const std::string& effect : RunningEffects(*heldWeapon))
                EXPECT_TRUE(effects->contains(effect))
                    << effect << " of " << heldWeapon->Host()->name << " must have stopped";
    }
}

// Sparks, stains and damage numbers appear at the reported place, so it must be on the rider.
TEST_P(EveryWeapon, ReportsHitsOnRidersOnFootAtTheirBody) {
    BattleWorld battle({.weapon = weapon});
    ASSERT_TRUE(battle.SelectWeapon(Slot()));
    battle.PlaceEnemy(60);
    // Puts the enemy's rider on foot; the following 3 s let this finish before the first shot.
    battle.DeliverHP(*battle.enemy, 500, EBattlePlayerState::Escape);
    battle.Run(3);
    const auto bodyPosition = [&] { return battle.enemy->Character->BodyObject->Position(); };
    // Aims anew before each of the 30 holds of 0.05 s, because the rider's body moves. Together
    // this is 1.5 s of use.
    for (int i = 0; i < 30; ++i) battle.AimAt(bodyPosition()), battle.Hold(0.05f);
    battle.Release();
    battle.Run(1);
    const auto hits = battle.Take<CPData_NotifyHitInfo>();
    ASSERT_FALSE(hits.empty());
    const auto hasEffect = [&](EEffectType effect) {
        return CommonDefine::GetWeaponEffectValue(weapon, 1, effect).has_value();
    };
    // The reported place is relative to the victim for weapons with EquipBomb, to the shooter for
    // those with DivideDamage, and otherwise in world coordinates. EquipBomb is asked first and
    // wins if a weapon has both. Example: with EquipBomb and a victim at (0, 0, 60), a report of
    // (0, 8, 1) means (0, 8, 61).
    const Vector3 origin = hasEffect(EEffectType::EquipBomb)      ? battle.enemy->_position()
                           : hasEffect(EEffectType::DivideDamage) ? battle.me->_position()
                                                                  : Vector3(0);
    constexpr float BODY_RADIUS = 16;  // the feet are further away
    const Vector3 hitPosition = origin + Vector3(hits[0].HitPos.X, hits[0].HitPos.Y, hits[0].HitPos.Z);
    EXPECT_LT(distance(hitPosition, bodyPosition()), BODY_RADIUS);
}

// An enemy's weapon must not change the local player's camera, arm, weapon and display.
TEST_P(EveryWeapon, UsedByAnotherPlayerDoesNotAffectMine) {
    BattleWorld battle({}, {.weapon = weapon});
    battle.Deliver(CPData_NotifyChangeWeaponInfo4BS{.PlayerPID = battle.enemy->ID, .WeaponID = weapon});
    battle.Run(0.5f);
    ASSERT_EQ(battle.enemy->CurrWeapon()->ID(), weapon);
    // Brings the local weapon into SHOOTWAIT. All later waiting is done with Hold too, because a
    // release would fire and change the state that the checks expect.
    battle.Hold(1.5f);
    const Ref<Weapon> ownWeapon = battle.Battle().m_weapon;
    const float viewAngle = CameraManager::Instance().Cam()->fieldOfView;
    // The buttons' parent as text, so that one comparison covers everything that Describe puts
    // out.
    const std::string display = Describe(battle.Battle().PanelIngameUI()->buttons.m_buttons[0].root->Parent());
    const auto expectUnchanged = [&](const char* when) {
        SCOPED_TRACE(when);
        EXPECT_EQ(battle.Battle().m_weapon, ownWeapon);
        EXPECT_EQ(ownWeapon->state(), State::SHOOTWAIT);
        // Compared exactly, without tolerance: even the beginning of a zoom would be a failure.
        EXPECT_EQ(CameraManager::Instance().Cam()->fieldOfView, viewAngle);
        EXPECT_FALSE(battle.Battle().hands.m_arm->m_targetCircleEffect->IsActive());
        EXPECT_EQ(Describe(battle.Battle().PanelIngameUI()->buttons.m_buttons[0].root->Parent()), display);
    };
    battle.Deliver(CPData_NotifyAimingInfo4BS{
        .PlayerPID = battle.enemy->ID, .WeaponID = weapon, .Pos = {0, 0.2f, -1}, .IsFirstAiming = true});
    battle.Hold(0.5f);
    expectUnchanged("enemy aims");
    battle.DeliverFire(*battle.enemy, weapon, {1, 0.2f, 0});
    battle.Hold(0.5f);
    expectUnchanged("enemy shoots");
    SendStun(battle, *battle.enemy, EEffectAction::Invoke);
    battle.Hold(0.5f);
    // The stun's end is delivered before the check, so the check covers what both the beginning
    // and the end of it do.
    SendStun(battle, *battle.enemy, EEffectAction::Release);
    battle.Hold(0.5f);
    expectUnchanged("enemy is stunned");
    battle.DeliverHP(*battle.enemy, 0, EBattlePlayerState::Dead);
    battle.Hold(0.5f);
    expectUnchanged("enemy dies");
}

// The name generator ends each test's name with the weapon's ID instead of its position in the
// list, so names stay the same when weapons are added.
INSTANTIATE_TEST_SUITE_P(Weapons, EveryWeapon, testing::ValuesIn(AllWeapons().HeldAndThrown()),
                         testing::PrintToStringParamName());

// Each team sees itself at the near end of the arena. On both devices, a shot must fly from the shooter to the target.
TEST(Shot, FliesToTheSameTargetOnTheOtherTeamsDevices) {
    constexpr float DISTANCE = 60;
    // Four weapons and both directions give eight rounds.
    for (const int32_t weapon : {CROSSBOW, ROCKET_LAUNCHER, MJOLLNIR, GRENADE})
        for (const auto& [shootersTeam, targetsTeam] : {std::pair(ETeam::A, ETeam::B), {ETeam::B, ETeam::A}}) {
            SCOPED_TRACE(Format("team {0} shoots with {1}", NameOf(shootersTeam), weapon));
            // Declared outside the block, because they carry the shooter's messages over to the
            // target's battle.
            CPosition aim, direction;  // as reported to the server, which passes them on
            {
                // The block ends this battle before the next one begins, so that two worlds never
                // exist at once.
                BattleWorld shooter({.weapon = weapon}, {}, shootersTeam);
                const bool isThrown = DataManager::GetRefWeapon(weapon)->WeaponType == int(EWeaponType::Throw);
                ASSERT_TRUE(shooter.SelectWeapon(isThrown ? eCombatType::WEAPON_3 : eCombatType::WEAPON_1));
                shooter.PlaceEnemy(DISTANCE);
                shooter.ShootAt(shooter.enemy->Character->BodyObject->Position());
                // at(0) throws if no message was sent, which fails the test instead of reading
                // beyond the end.
                aim = shooter.Take<CPData_NotifyAimingInfo>().at(0).Pos;
                direction = shooter.Take<CPData_NotifyFireInfo>().at(0).Pos;
            }
            // Now the view from the other device: the shooter is the enemy here, and the local
            // player is the target.
            BattleWorld target({}, {.weapon = weapon}, targetsTeam);
            NetworkPlayer& shooter = *target.enemy;
            target.Deliver(CPData_NotifyChangeWeaponInfo4BS{.PlayerPID = shooter.ID, .WeaponID = weapon});
            target.PlaceEnemy(DISTANCE);
            target.Deliver(CPData_NotifyAimingInfo4BS{.PlayerPID = shooter.ID, .WeaponID = weapon, .Pos = aim});
            target.Run(0.5f);
            // The target sees the shooter ahead of it, so a shooter who aims at it looks along
            // negative z. Directions that were not converted between the teams' views would give a
            // positive z. The limit allows a deviation of about 25 degrees.
            EXPECT_LT(shooter.Character->AimDirection().z, -0.9f) << "the shooter must aim at the target";
            target.DeliverFire(shooter, weapon, {direction.X, direction.Y, direction.Z});
            // Starts at the full distance, so that the check below also fails if no projectile
            // ever appears.
            float nearest = DISTANCE;
            for (int frame = 0; frame < 90; ++frame) {
                target.Step();
                // Searched in each frame, because a projectile may vanish when it hits. The
                // smallest distance of all frames is kept.
                for (const Ref<Projectile>& shot : target.world->All<Projectile>())
                    nearest = std::min(nearest, distance(shot->_position(), target.me->_position()));
            }
            // The shot must come closer than 60 × 0.7 = 42 units. One that flies away from the
            // target never does.
            EXPECT_LT(nearest, DISTANCE * 0.7f) << "the shot must reach the target";
        }
}

}  // namespace
