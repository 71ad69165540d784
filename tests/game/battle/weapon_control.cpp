// The local player's weapons, controlled by touches.
#include "game/battle/weapon_control.h"

#include "core/flag.h"
#include "game/battle/camera/camera_manager.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/weapons/shield.h"
#include "game/battle/weapons/weapon_system.h"
#include "game/managers/network/quelto_network.h"
#include "game/net/protocol/battle_messages.h"
#include "game/presentation/audio_manager.h"
#include "tests/game/battle/battle_world.h"
#include "tests/game/items.h"
#include "world/screen.h"

namespace {
using CommonDefine::eCombatType, CommonDefine::eState;
using State = Weapon::State;

TEST(WeaponControl, ReportsAWeaponChangeAndShootsTheNewWeapon) {
    BattleWorld battle;
    ASSERT_TRUE(battle.SelectWeapon(eCombatType::WEAPON_1));
    // Drops the messages about the first weapon, so that the count below covers just the second
    // change.
    battle.line->sentMessages.clear();
    ASSERT_TRUE(battle.SelectWeapon(eCombatType::WEAPON_3));
    const int32_t bombID = battle.Battle().m_weapon->ID();
    const auto messages = battle.Take<CPData_NotifyChangeWeaponInfo>();
    ASSERT_EQ(messages.size(), 1u);
    EXPECT_EQ(messages[0].WeaponID, bombID);
    battle.ShootAt(battle.enemy->_position());
    const auto shots = battle.Take<CPData_NotifyFireInfo>();
    ASSERT_EQ(shots.size(), 1u);
    EXPECT_EQ(shots[0].WeaponID, bombID);
}

TEST(WeaponControl, CancelsAShotThatIsReleasedTooSoon) {
    BattleWorld battle;
    ASSERT_TRUE(battle.SelectWeapon(eCombatType::WEAPON_1));
    int cancellations = 0;
    battle.Battle().onShotCancelled.Add(nullptr, [&] { ++cancellations; });
    // Holding for 0.01 seconds is too short for the weapon to get ready, so the release must
    // cancel the shot and send nothing.
    battle.ShootAt(battle.enemy->_position(), 0.01f);
    battle.Run(0.5f);
    EXPECT_EQ(cancellations, 1);
    EXPECT_TRUE(battle.Take<CPData_NotifyFireInfo>().empty());
    battle.ShootAt(battle.enemy->_position());
    // The second shot is held for the normal time: it is reported and must not raise the number of
    // cancellations.
    EXPECT_EQ(cancellations, 1);
    EXPECT_EQ(battle.Take<CPData_NotifyFireInfo>().size(), 1u);
}

TEST(WeaponControl, RefusedWeaponChangeDoesNotInterruptAiming) {
    // Covers both a weapon that shoots and one that is swung.
    for (const int weapon : {CROSSBOW, AXE}) {
        SCOPED_TRACE(weapon);
        BattleWorld battle({.weapon = weapon});
        ASSERT_TRUE(battle.SelectWeapon(eCombatType::WEAPON_1));
        battle.PlaceEnemy(200);
        battle.AimAt(battle.enemy->Character->BodyObject->Position());
        // Long enough for the weapon to reach SHOOTWAIT, in which it is ready and waits for the
        // release.
        battle.Hold(1.5f);
        // The player's state and the crosshair are recorded before the refused changes, because a
        // refusal must leave both as they were.
        const eState oldState = battle.me->State();
        const Ref<Sprite> crosshair = battle.Battle().PanelIngameUI()->aim.m_crossHair;
        const bool isAiming = crosshair->Host()->IsActive();
        ASSERT_EQ(battle.Battle().m_weapon->state(), State::SHOOTWAIT);
        for (const eCombatType slot : {eCombatType::WEAPON_1, eCombatType::FORCE_EQUIP_1})
            EXPECT_FALSE(battle.Battle().ChangeCombat(slot));  // the first is already held, the second is empty
        EXPECT_EQ(battle.me->State(), oldState);
        EXPECT_EQ(crosshair->Host()->IsActive(), isAiming);
        battle.line->sentMessages.clear();
        // The shot still goes off on release, which shows that the aim survived the refused
        // changes.
        battle.Release();
        EXPECT_EQ(battle.Take<CPData_NotifyFireInfo>().size(), 1u);
    }
}

// The vehicle stays on the line of aim for a second after a revolver's shot, or longer if the player aims again.
TEST(WeaponControl, VehicleStaysInAimModeIfThePlayerAimsAgainAfterAShot) {
    BattleWorld battle({.weapon = REVOLVER});
    ASSERT_TRUE(battle.SelectWeapon(eCombatType::WEAPON_1));
    battle.ShootAt(battle.enemy->_position());
    // Keeps the finger down until the weapon reaches PULL, for at most 60 * 0.03 = 1.8 seconds, so
    // that the player is aiming again before the next line's time begins.
    for (int i = 0; i < 60 && battle.Battle().m_weapon->state() != State::PULL; ++i) battle.Hold(0.03f);
    // Longer than the second for which the vehicle would stay on the line anyway, so it is the
    // renewed aim that keeps it there.
    battle.Hold(1.5f);
    EXPECT_EQ(battle.me->Vehicle->MoveLevel, VehicleObject::eLevel::Aiming);
}

// The crosshair must narrow completely, even for swung weapons, which are ready earlier.
TEST(WeaponControl, CrosshairNarrowsWhileAiming) {
    for (const int weapon : {CROSSBOW, AXE, FLAIL}) {
        SCOPED_TRACE(weapon);
        BattleWorld battle({.weapon = weapon});
        ASSERT_TRUE(battle.SelectWeapon(eCombatType::WEAPON_1));
        battle.Hold(1.5f);
        const Ref<Sprite> crosshair = battle.Battle().PanelIngameUI()->aim.m_crossHair;
        EXPECT_TRUE(crosshair->Host()->IsActive());
        // A width of 16 is the fully narrowed crosshair.
        EXPECT_EQ(crosshair->width, 16);
    }
}

TEST(WeaponControl, AxeHasAFullCrosshairAfterAShotgun) {
    BattleWorld battle({.weapon = SHOTGUN});
    // One of the crosshair's arms. The shotgun hides it, and as both weapons share the same
    // sprites, the axe has to show it again.
    const Ref<Sprite> arm = battle.Battle().PanelIngameUI()->aim.m_crossImageList.at(1);
    ASSERT_TRUE(battle.SelectWeapon(eCombatType::WEAPON_1));
    battle.Hold(0.5f);
    EXPECT_FALSE(arm->Host()->IsActive());
    battle.Release();
    ASSERT_TRUE(battle.SelectWeapon(eCombatType::WEAPON_2));
    ASSERT_EQ(battle.Battle().m_weapon->ID(), AXE);
    battle.Hold(0.5f);
    EXPECT_TRUE(arm->Host()->IsActive());
}

TEST(WeaponControl, DragDuringAShotDoesNotTurnTheView) {
    // Returns by how many degrees a drag turns the camera when it starts pauseSeconds after a
    // shot. Each call builds its own battle, so the two measurements can't influence each other.
    const auto turnAfterShot = [](float pauseSeconds) {
        BattleWorld battle;
        // EXPECT instead of ASSERT, since a failing ASSERT returns without a value and this lambda
        // returns a number.
        EXPECT_TRUE(battle.SelectWeapon(eCombatType::WEAPON_1));
        const Vector2 middle(Screen::Width() * 0.5f, Screen::Height() * 0.5f);
        const auto yaw = [] { return CameraManager::Instance().CamTrans()->Angles().y; };
        battle.touch.Touch(middle);
        battle.Run(1);
        battle.touch.Release();
        battle.Run(pauseSeconds);
        // Read after the pause, so that camera movement caused by the shot itself isn't counted.
        const float oldYaw = yaw();
        battle.touch.Touch(middle);
        battle.touch.MoveTo(middle + Vector2(Screen::Width() * 0.02f, 0));
        battle.Run(1.7f);
        // The difference is taken as an angle, so a turn from 359 to 1 degree counts as 2 and not
        // as -358.
        return DeltaAngle(oldYaw, yaw());
    };
    // After two seconds the shot is over and the drag turns the view. After 0.3 seconds it isn't,
    // and the drag must have no effect beyond half a degree of drift.
    EXPECT_GT(turnAfterShot(2), 2);
    EXPECT_NEAR(turnAfterShot(0.3f), 0, 0.5f);
}

// -- the shield

struct ShieldedWorld : BattleWorld {
    // Starts a battle with the shield raised and WEAPON_1 as the weapon held before it, which is
    // the slot the tests expect once the shield is lowered. Failures are reported with EXPECT, as
    // ASSERT can't be used in a constructor.
    explicit ShieldedWorld(int32_t weapon = CROSSBOW) : BattleWorld({.weapon = weapon}) {
        SelectWeapon(eCombatType::WEAPON_1);
        EXPECT_TRUE(Battle().ChangeCombat(eCombatType::SHIELD));
        Run(0.5f);
        EXPECT_TRUE(me->IsShield);
    }
    eCombatType HeldSlot() { return Battle().hands.m_weaponSystem->CurrWeaponIndex(); }
    // Checks the same fact in three places: the player's flag, the slot in the hand and the last
    // message to the server. At least one shield message must have been sent since the last Take,
    // because back() needs an element.
    void ExpectShieldDown(eCombatType heldSlot) {
        EXPECT_FALSE(me->IsShield);
        EXPECT_EQ(HeldSlot(), heldSlot);
        EXPECT_FALSE(Take<CPData_NotifyActivateShield>().back().IsActivate);
    }
};

TEST(ShieldInTheHand, IsLoweredWhenAnotherWeaponIsTaken) {
    ShieldedWorld battle;
    ASSERT_TRUE(battle.Battle().ChangeCombat(eCombatType::WEAPON_3));
    battle.Run(1);
    // The hand must keep the weapon just chosen instead of going back to the one held before the
    // shield.
    battle.ExpectShieldDown(eCombatType::WEAPON_3);
}

TEST(ShieldInTheHand, IsHeardWhenTheButtonIsReleased) {
    ShieldedWorld battle;
    AudioManager::Instance().Init();  // not before the shield is raised, which sounds the same
    battle.Battle().ReloadShield(GameManager::WITH_LOWERING);
    EXPECT_TRUE(AudioManager::Instance().IsPlaying(battle.Battle().hands.m_audioChangeWeapon, AudioType::Effect));
}

TEST(ShieldInTheHand, StaysRaisedWhenItsModelReplacesThePlaceholder) {
    ShieldedWorld battle;
    GameManager& game = battle.Battle();
    // A Ref turns false once its object is destroyed, so this one later shows whether the
    // placeholder is gone.
    const Ref<Shield> placeholder = game.WeaponShield();
    std::array<int32_t, 3> ids{}, levels{};
    // Requests the real shield while the placeholder is raised. As it loads asynchronously, the
    // replacement happens during the following runs.
    game.CreateWeaponForPlayer(QueltoNetwork::Instance().PlayerList.at(0), EEquipSlot::Shield, 3, ASYNC, ids, levels);
    battle.Run(0.1f);
    EXPECT_EQ(battle.HeldSlot(), eCombatType::SHIELD);
    // Longer than the three seconds for which a shield stays up, so the replaced shield must also
    // have been lowered on time.
    battle.Run(4);
    battle.ExpectShieldDown(eCombatType::WEAPON_1);
    EXPECT_FALSE(placeholder);
    EXPECT_TRUE(game.WeaponShield());
}

TEST(ShieldInTheHand, IsLoweredAfterThreeSecondsEvenDuringAStun) {
    ShieldedWorld battle;
    // The stun outlasts the four seconds below, so the shield has to come down while the player is
    // still stunned.
    battle.me->StartStun(NetworkPlayer::KEEPS_MOVING, battle.enemy->ID, 6000);
    battle.Run(4);
    ASSERT_TRUE(battle.me->IsStun());
    battle.ExpectShieldDown(eCombatType::WEAPON_1);
}

TEST(ShieldInTheHand, IsLoweredEvenIfThePreviousWeaponIsUsedUp) {
    BattleWorld battle;
    ASSERT_TRUE(battle.SelectWeapon(eCombatType::WEAPON_3));
    ASSERT_TRUE(battle.Battle().ChangeCombat(eCombatType::SHIELD));
    // The uses are taken away after the shield is raised, so WEAPON_3 was still valid when it was
    // put away. Lowering the shield can't return to it and has to fall back to WEAPON_1.
    battle.Battle().hands.m_weaponSystem->GetWeapon(eCombatType::WEAPON_3)->UsingLimitCount(0);
    battle.Run(0.5f);
    battle.Battle().ReloadShield(GameManager::WITH_LOWERING);
    EXPECT_FALSE(battle.me->IsShield);
    EXPECT_EQ(battle.Battle().hands.m_weaponSystem->CurrWeaponIndex(), eCombatType::WEAPON_1);
}

TEST(ShieldInTheHand, CanBeRaisedAgainAfterItsRepair) {
    ShieldedWorld battle;
    // Delivers a message in which the server reports the durability of the shield the player has
    // equipped; its ID is looked up so that the update applies to that shield.
    const auto sendDurability = [&](int32_t durability) {
        battle.Deliver(CPData_NotifyBattleEquipInfo{
            .PID = battle.me->ID,
            .Equips = {{.Type = EEquipType::Shield,
                        .Slot = EEquipSlot::Shield,
                        .ID = battle.me->FindEquip(battle.me->GetEquipID(CommonDefine::eDamageParts::SHIELD))->ID,
                        .Level = 1,
                        .Stats = {{EEquipStat::Durability, durability}}}}});
    };
    const Ref<Button>& button = battle.Battle().PanelIngameUI()->buttons.m_shieldObject;
    // A durability of 0 means broken: the shield comes down without the player releasing the
    // button.
    sendDurability(0);
    battle.Run(2);
    battle.ExpectShieldDown(eCombatType::WEAPON_1);
    // Time alone must not bring the button back; it takes the message with the new durability.
    battle.Run(8);
    EXPECT_FALSE(button->Host()->IsActive());
    sendDurability(200);
    battle.Run(0.1f);
    EXPECT_TRUE(button->Host()->IsActive() && button->IsEnabled());
}

TEST(ShieldInTheHand, CanBeRaisedWhenItsRechargeOrAProtectionEnds) {
    ShieldedWorld battle;
    const auto& buttons = battle.Battle().PanelIngameUI()->buttons;
    // Switches the protection and runs briefly, so that the buttons reflect the new state before
    // they are checked.
    const auto setProtected = [&](bool on) {
        battle.me->SetInvincibility(on, NetworkPlayer::FROM_BOX);
        battle.Run(0.1f);
    };
    // Lowering the shield starts its recharge, which the gauge shows.
    battle.Battle().ReloadShield(GameManager::WITH_LOWERING);
    battle.Run(0.1f);
    EXPECT_TRUE(buttons.m_shieldGauge->Host()->IsActive());
    setProtected(true);
    EXPECT_FALSE(buttons.m_shieldGauge->Host()->IsActive() || buttons.m_shieldObject->IsEnabled());
    // Running for the recharge time is enough to enable the button, although setProtected(false)
    // hasn't been called yet.
    battle.Run(battle.Battle().WeaponShield()->MaxCollTime());
    EXPECT_TRUE(buttons.m_shieldObject->IsEnabled());
    // Switches the protection off and on again now that the recharge is over, so that it alone is
    // what disables the button.
    setProtected(false);
    setProtected(true);
    EXPECT_FALSE(buttons.m_shieldObject->IsEnabled());
    setProtected(false);
    EXPECT_TRUE(buttons.m_shieldObject->IsEnabled());
}

TEST(ShieldOnAVehicle, CatchesShotsOnlyWhileItIsRaised) {
    BattleWorld battle;
    const Ref<Shield> shield = battle.enemy->m_weaponShield;
    // The collider is what shots hit, so it has to be off while the shield is down. For other
    // players' shields it follows the server's messages.
    EXPECT_FALSE(shield->meshCollider->IsEnabled());
    battle.Deliver(CPData_NotifyActivateShieldInfo{.PID = battle.enemy->ID, .IsActivated = true});
    EXPECT_TRUE(shield->meshCollider->IsEnabled());
    battle.Deliver(CPData_NotifyActivateShieldInfo{.PID = battle.enemy->ID, .IsActivated = false});
    EXPECT_FALSE(shield->meshCollider->IsEnabled());
}

TEST(WeaponControl, EmptiesTheHandWhenNoWeaponIsUsable) {
    BattleWorld battle;
    // Blocks or frees all three weapon slots at once, then leaves three seconds for the hand to
    // change.
    const auto allowWeapons = [&](bool areUsable) {
        for (const eCombatType slot : {eCombatType::WEAPON_1, eCombatType::WEAPON_2, eCombatType::WEAPON_3})
            battle.Battle().hands.m_weaponSystem->GetWeapon(slot)->NotUse(!areUsable);
        battle.Run(3);
    };
    // The fourth button belongs to the shield, which must disappear together with the last usable
    // weapon.
    const Ref<Object>& shieldButton = battle.Battle().PanelIngameUI()->buttons.m_buttons[3].root;
    allowWeapons(false);
    // DEATH_VIEW stands for the empty hand here; m_weapon still refers to an object, so it can be
    // queried.
    EXPECT_EQ(battle.Battle().m_weapon->CombatType(), eCombatType::DEATH_VIEW);
    EXPECT_FALSE(shieldButton->IsActive());
    allowWeapons(true);
    EXPECT_EQ(battle.Battle().m_weapon->CombatType(), eCombatType::WEAPON_1);
    EXPECT_TRUE(shieldButton->IsActive());
}

// The camera first returns to the driver's seat.
TEST(WeaponControl, OffersWeaponsAfterARespawnOnceTheirArmIsVisible) {
    BattleWorld battle;
    const PanelIngame& display = *battle.Battle().PanelIngameUI();
    const BtnEquip& bombButton = display.buttons.m_buttons[2];
    // The bomb is held at the moment of death, which makes the return to WEAPON_1 below visible.
    ASSERT_TRUE(battle.SelectWeapon(eCombatType::WEAPON_3));
    battle.DeliverHP(*battle.me, 0, EBattlePlayerState::Dead);
    battle.Run(3);
    battle.DeliverHP(*battle.me, 1000, EBattlePlayerState::Rebirth);
    // Shortly after the rebirth the camera is still on its way, so neither the weapon button nor
    // the reload sprite may be shown.
    battle.Run(0.2f);
    EXPECT_FALSE(bombButton.root->IsActive());
    EXPECT_FALSE(display.buttons.m_reloadSprite->Host()->IsActive());
    battle.Run(4);
    EXPECT_TRUE(bombButton.root->IsActive());
    EXPECT_EQ(battle.Battle().m_weapon->CombatType(), eCombatType::WEAPON_1);
    // The weapon must be ready for use, not still in the middle of being drawn.
    EXPECT_EQ(battle.Battle().m_weapon->state(), State::IDLE);
}

}  // namespace
