/*
 * Turns touches into aiming, shots and weapon changes, and keeps the arm, camera, crosshair,
 * vehicle and server in step with them. Pull serves both the start of a touch and its later calls,
 * and Shoot ends it; the weapon's state decides what each of them does. Weapon changes come
 * together in Equip, which also raises and lowers the shield. ChangeCombat puts a check of the
 * player's condition in front of it, while forced weapons and the shield's own lowering go to
 * Equip directly.
 */
#include "game/battle/weapon_control.h"

#include <algorithm>

#include "core/flag.h"
#include "game/battle/camera/camera_manager.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/game_manager.h"
#include "game/battle/input_controller.h"
#include "game/battle/player/debuffs.h"
#include "game/battle/player/network_player.h"
#include "game/battle/rider/arm.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/battle/weapons/shield.h"
#include "game/battle/weapons/weapon_system.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/state/account_manager.h"
#include "game/rules/geometry.h"
#include "game/rules/positions.h"

using CommonDefine::eCombatType, CommonDefine::eScreenEffect, CommonDefine::eState, CommonDefine::eWeaponType;
using State = Weapon::State;

static constexpr float FREEZE_SECONDS = 1;  // how long the vehicle stays on the line of aim after a shot

static bool IsFireButton() { return AccountManager::Instance().IsFireButton; }
static Vector3 ViewDirection() {
    const Ref<Object> camera = CameraManager::Instance().CamTrans();
    return camera ? camera->Forward() : Vector3(0, 0, 1);
}

static bool IsMelee(const Weapon& weapon) {
    // A weapon without a table row doesn't count as melee.
    return weapon.Row() && weapon.Row()->WeaponType == int(CommonDefine::eWeaponAttackType::MELEE);
}

// True from the player's death until the camera is back in first person.
static bool IsHidden(const Ref<Arm>& arm) { return arm && !arm->_activeInHierarchy(); }

// -- aiming and shooting

void WeaponControl::Pull(bool isOnFireButton) {
    if (!m_weapon || !Me().Player) return;
    CameraManager& camera = CameraManager::Instance();
    // Without a visible arm, or with a touch beside the fire button, the drag only turns the view
    // and the weapon isn't drawn.
    if (IsHidden(hands.m_arm) || (IsFireButton() && !isOnFireButton)) return camera.StartInputCoroutine(1);
    // After a stun during the last throw, the player may still hold the used-up weapon when the next touch begins.
    if (m_weapon->state() == State::IDLE) return m_weapon->IsPossible() ? BeginPull(*Me().Player) : ReplaceWeapon();

    const State state = m_weapon->state();
    NetworkPlayer& player = *Me().Player;
    constexpr int PUSH_TYPE = 1;
    const bool isShield = m_weapon->WeaponType() == eWeaponType::SHIELD;
    if (state == State::READY || state == State::RELOAD || isShield)
        camera.StartInputCoroutine(1);  // the view turns although the weapon can't be drawn, or not yet
    // Repeated on each call while the shield is up, so the push follows the view. The height is
    // removed first, because looking up or down must not change the speed along the ground.
    if (state == State::SHOOTWAIT && isShield && !player.IsMelee())
        player.Vehicle->PlayMoveShield(PUSH_TYPE, Normalized(Utility::Y(ViewDirection(), 0)));
    player.UpdateAiming(ViewDirection());
}

void WeaponControl::BeginPull(NetworkPlayer& player) {
    // With the shield, a routine still waiting from the last shot goes on and may send the vehicle
    // back to normal driving.
    if (m_weapon->WeaponType() != eWeaponType::SHIELD) Me().Stop("CoFreezeAfterShot");  // the next shot restarts it
    m_weapon->OnPull();
    CameraManager::Instance().StartInputCoroutine(1);  // in case the weapon hasn't, like the empty hand
    if (hands.m_arm) hands.m_arm->PlayRunning(false);
    // A rush keeps its own movement; aiming would replace it.
    if (player.State() != eState::RUSH) player.Vehicle->PlayMoveAiming();
    player.UpdateAiming(ViewDirection(), FIRST);

    const Ref<PanelIngame> display = Me().PanelIngameUI();
    // The most specific case comes first. disableCrossHair counts only in the last branch, so a
    // weapon with an immediate crosshair shows it regardless.
    if (m_weapon->IsImmediateCrossHair() && m_weapon->IsImmediateShowCrossHair())
        display->EnableCrossHairNoAnimation(true);
    else if (m_weapon->IsImmediateCrossHair())
        display->EnableCrossHairImmediate(true);
    else if (!m_weapon->disableCrossHair)
        display->EnableCrossHair(true);
}

void WeaponControl::Shoot() {
    if (!m_weapon || !Me().Player) return;
    NetworkPlayer& player = *Me().Player;
    // During a rush the crosshair stays; ResetRushView hides it later.
    if (player.State() != eState::RUSH) Me().PanelIngameUI()->EnableCrossHair(false);

    const State state = m_weapon->state();
    const bool isShield = m_weapon->WeaponType() == eWeaponType::SHIELD;
    // Only a weapon that has reached SHOOTWAIT fires. If the touch ends earlier, in IDLE or PULL,
    // the shot is cancelled; in other states, such as RELOAD, neither happens.
    if (state == State::SHOOTWAIT) {
        if (isShield)
            CameraManager::Instance().StartInputCoroutine(1);
        else
            ShootWeapon();
    } else if (state == State::IDLE || state == State::PULL) {
        m_weapon->Cancel();
        onShotCancelled();
    }
    // Also runs after a cancelled shot. Restarting counts the time from the latest release, so
    // quick shots keep the vehicle on the line of aim without a break.
    if (!isShield) Me().Restart("CoFreezeAfterShot", CoFreezeAfterShot(FREEZE_SECONDS));
    if (hands.m_arm) hands.m_arm->PlayRunning(player.IsRunning);
}

void WeaponControl::ShootWeapon() {
    // Read before OnShoot, so the request names the weapon that was held when the shot began.
    const int32_t id = m_weapon->ID();
    const Vector3 direction = Utility::ConvertNerDir(m_weapon->OnShoot(), Me().Player->RealTeam == ETeam::B);
    const Ref<PanelIngame> display = Me().PanelIngameUI();
    // The displays come after OnShoot, so they can show what is left after this shot.
    display->SetThrowWeaponMagazine(PanelIngame::ONLY_IF_HELD);
    display->SetWeaponMagazine();
    // A hidden arm means that the player is dead or not yet back in first person, so the server
    // gets no request.
    if (hands.m_arm && hands.m_arm->Host()->IsActive()) QueltoNetwork::Instance().FireReq(0, id, direction);
}

Routine WeaponControl::CoFreezeAfterShot(float delay) {
    co_await Seconds(delay);
    // While the next touch lasts, the vehicle stays on the line of aim, except with a melee weapon.
    co_await Until([this] { return !InputController::Instance().IsPressed() || !m_weapon || IsMelee(*m_weapon); });
    // Checked again because the player or vehicle may have disappeared during the waits. DriveOn
    // itself chooses the mode that fits by then.
    if (Me().Player && Me().Player->Vehicle) Me().Player->Vehicle->DriveOn();
}

void WeaponControl::RotationVelocity(Vector3 drag) {
    // While the weapon is in SHOOT, drags are dropped and the view keeps its direction.
    if (!m_weapon || m_weapon->state() != State::SHOOT) CameraManager::Instance().RotationVelocity(drag);
}

// -- changing weapons

bool WeaponControl::ChangeCombat(eCombatType slot, const WeaponChange& change) {
    const Ref<NetworkPlayer> player = Me().Player;
    // Equip stands last, as it changes things and must not run for a stunned or dead player. The
    // result is true only if the weapon was really changed.
    return player && !player->IsStun() && !player->IsDeath && Equip(slot, change);
}

// Works in any state of the player: the shield is also lowered during a stun and at death.
bool WeaponControl::Equip(eCombatType slot, const WeaponChange& change) {
    const Ref<WeaponSystem> weapons = hands.m_weaponSystem;
    // An immediate change skips this test and can therefore equip the slot that is already held,
    // as ReloadAllWeapons needs.
    if (!weapons || (!change.immediate && !weapons->IsChange(slot))) return false;  // unusable, or held already
    NetworkPlayer& player = *Me().Player;
    ResetRushView();
    // Must be read before ChangeWeapon makes the new slot the current one.
    const eCombatType previousSlot = weapons->CurrWeaponIndex();
    if (!weapons->ChangeWeapon(slot, change.immediate, change.isMute)) return false;
    if (previousSlot == eCombatType::SHIELD) LowerShield(player);
    // The server learns of the shield through ShieldReq instead of ChangeWeaponInfo. isUnsent
    // holds back only the latter, so a shield lowered at death is still reported.
    if (slot == eCombatType::SHIELD)
        RaiseShield(player, previousSlot);
    else if (!change.isUnsent)
        QueltoNetwork::Instance().ChangeWeaponInfo(0, m_weapon->ID());
    // The new weapon is a different object and needs the look of super power applied to it as
    // well.
    if (Me().IsSuperPower) {
        m_weapon->SetShaderControl();
        m_weapon->PlaySuperPower();
    }
    // Equip also runs during a stun and at death, when the player must not turn the view.
    if (player.IsStun() || player.IsDeath) CameraManager::Instance().StopInputCoroutine();
    Me().PlayAudio(hands.m_audioChangeWeapon, 1);
    return true;
}

void WeaponControl::ResetRushView() {
    CameraManager& camera = CameraManager::Instance();
    camera.ScreenEffects(eScreenEffect::NONE);
    camera.ActiveRadialBlur(false);
    const Ref<PanelIngame> display = Me().PanelIngameUI();
    display->SetCrossHairColor({});
    display->PlayRushDistance(false);
    display->EnableCrossHair(false);
    Me().Rush(false);
    const Ref<VehicleObject> vehicle = Me().Player->Vehicle;
    // A vehicle still rushing for the old weapon is sent back to its lane.
    if (vehicle && vehicle->MoveLevel == VehicleObject::eLevel::Rush) Me().ReturnToLane(*Me().Player);
}

eCombatType WeaponControl::UsableSlot() const {
    // The lowest usable slot wins: with slot 1 used up and slots 2 and 3 usable, this gives
    // WEAPON_2. DEATH_VIEW stands for the empty hand.
    for (const eCombatType slot : {eCombatType::WEAPON_1, eCombatType::WEAPON_2, eCombatType::WEAPON_3})
        if (hands.m_weaponSystem->IsPossible(slot)) return slot;
    return eCombatType::DEATH_VIEW;
}

// Checks the weapon after the delay, because the player may have changed it by then.
void WeaponControl::CheckAndChangeWeapon(float delaySeconds) {
    // A new call replaces one that is still waiting, so a single check runs, timed from the last
    // call.
    Me().Restart("CheckAndChangeWeapon", After(delaySeconds, [this] {
                     if (m_weapon && !m_weapon->IsPossible()) ReplaceWeapon();
                 }));
}

void WeaponControl::ReplaceWeapon() {
    // Goes through ChangeCombat, so a stunned or dead player keeps the used-up weapon for now;
    // StepHeldWeapon or the next touch tries again.
    if (hands.m_weaponSystem) ChangeCombat(UsableSlot());
}

// Replaces a weapon that can't be used any more (after the last throw, an escape or a message from the server), and an
// empty hand once there is a usable weapon.
void WeaponControl::StepHeldWeapon() {
    if (!m_weapon || IsHidden(hands.m_arm) || m_weapon->state() != State::IDLE || m_weapon->IsLocked()) return;
    const eCombatType heldSlot = m_weapon->CombatType();
    const bool isHandEmpty = heldSlot == eCombatType::DEATH_VIEW;
    // The shield is left alone, since ReloadShield takes care of it. With an empty hand and no
    // usable weapon, UsableSlot gives the slot already held and Equip changes nothing.
    if (heldSlot != eCombatType::SHIELD && (isHandEmpty || !m_weapon->IsPossible())) ReplaceWeapon();
}

void WeaponControl::ReloadAllWeapons() {
    // Relies on the enumeration placing the shield after the weapon slots, with every slot in
    // between meant to be refilled too.
    for (int slot = int(eCombatType::WEAPON_1); slot <= int(eCombatType::SHIELD); ++slot) Me().WeaponRespawn(slot);
    m_shieldReadyTime = 0;
    // Immediate, because slot 1 may be the one already held and would otherwise be refused.
    ChangeCombat(eCombatType::WEAPON_1, {.immediate = true, .isMute = true});
}

Ref<Weapon> WeaponControl::CurrentAttackWeapon() const {
    // Behind a raised shield, the weapon that it replaced counts as the attack weapon.
    if (!m_weapon || m_weapon->CombatType() != eCombatType::SHIELD || !hands.m_weaponSystem) return m_weapon;
    return hands.m_weaponSystem->GetWeapon(m_weapon->PrevCombatType);
}

// -- weapons forced by the server

void WeaponControl::EquipForcedWeapon(int32_t serverWeaponID) {
    const Ref<Weapon> heldWeapon = CurrentAttackWeapon();
    if (!heldWeapon || !Me().Player) return;
    const eCombatType previousSlot = heldWeapon->CombatType();
    // Each normal slot has a forced counterpart: slot value n leads to FORCE_EQUIP_1 + n. Slots
    // above WEAPON_3, such as one that is already forced, are refused in the next line.
    const int slot = int(previousSlot) + int(eCombatType::FORCE_EQUIP_1);
    // Unsent, since the order came from the server.
    if (previousSlot > eCombatType::WEAPON_3 || !Equip(eCombatType(slot), {.isUnsent = true})) return;
    m_weapon->serverWeaponID = serverWeaponID;
    // From here on m_weapon is the forced weapon. RemoveForcedWeapon returns to the slot stored in
    // it.
    m_weapon->PrevCombatType = previousSlot;
}

void WeaponControl::RemoveForcedWeapon() {
    if (m_weapon && m_weapon->CombatType() >= eCombatType::FORCE_EQUIP_1)
        Equip(m_weapon->PrevCombatType, {.isUnsent = Me().Player->IsDeath});
}

// -- the shield

void WeaponControl::RaiseShield(NetworkPlayer& player, eCombatType previousSlot) {
    // CurrentAttackWeapon and ReloadShield use this slot to find the weapon behind the shield.
    m_weapon->PrevCombatType = previousSlot;
    QueltoNetwork::Instance().ShieldReq(0, true);
    hands.m_weaponSystem->RemoveProjectile();
    player.EquipShield(true);
    player.UpdateProfileUI_Shield(player.GetDurability(EEquipSlot::Shield));
}

void WeaponControl::LowerShield(NetworkPlayer& player) {
    QueltoNetwork::Instance().ShieldReq(0, false);
    ReloadShield();
    player.EquipShield(false);
    player.UpdateProfileUI_Shield(player.GetDurability(EEquipSlot::Shield), FADING);
}

void WeaponControl::ReloadShield(WithLowering withLowering) {
    if (!Me().Player || !Me().Player->IsShield) return;
    const Ref<Shield> shield = WeaponShield();
    // Stores a point in time, so nothing has to count down: at 100 s with a cooldown of 8 s, the
    // shield is ready at 108 s. Without a shield object it is ready at once.
    m_shieldReadyTime = WorldClock().now + (shield ? shield->MaxCollTime() : 0);
    // When LowerShield calls this, another weapon is already in hand, so the change below doesn't
    // run a second time.
    if (!withLowering || !shield || m_weapon != shield) return;
    const eCombatType previousSlot = shield->PrevCombatType;
    const bool isDead = Me().Player->IsDeath;  // the server isn't notified of a dead player's new weapon
    // Returns to the weapon held before the shield, or to the first usable one if that has been
    // used up meanwhile. Equip then calls LowerShield, which notifies the server.
    Equip(hands.m_weaponSystem->IsPossible(previousSlot) ? previousSlot : UsableSlot(),
          {.isMute = isDead, .isUnsent = isDead});
}

float WeaponControl::ShieldCooldown() const {
    const Ref<Shield> shield = WeaponShield();
    const float secondsLeft = float(m_shieldReadyTime - WorldClock().now),
                maxSeconds = shield ? shield->MaxCollTime() : 0;
    // The share of the cooldown that is left, from 1 down to 0: with 2 s of 8 s remaining, it is
    // 0.25. The upper limit matters if the maximum has become shorter since the cooldown began,
    // and the test for a positive maximum prevents a division by 0.
    return secondsLeft > 0 && maxSeconds > 0 ? std::min(secondsLeft / maxSeconds, 1.f) : 0;
}

Ref<Shield> WeaponControl::WeaponShield() const {
    const Ref<WeaponSystem> weaponSystem = hands.m_weaponSystem;
    return weaponSystem ? weaponSystem->GetWeapon(eCombatType::SHIELD).As<Shield>() : Ref<Shield>();
}

// -- queries

std::vector<eWeaponType> WeaponControl::RecommendWeapon() const {
    std::vector<eWeaponType> weapons;
    // Fire and oil complement each other: a burning enemy suggests oil, and an oiled one suggests
    // fire or an explosion. The list may hold duplicates, as two burning enemies add OIL_GRENADE
    // twice.
    for (const Ref<NetworkPlayer>& enemy : Me().EnemyList)
        for (const Ref<Debuff>& debuff : enemy ? enemy->Host()->AllBelow<Debuff>() : std::vector<Ref<Debuff>>()) {
            if (debuff->DebuffType() == CommonDefine::eDebuff::FIRE) weapons.push_back(eWeaponType::OIL_GRENADE);
            if (debuff->DebuffType() != CommonDefine::eDebuff::OIL) continue;
            weapons.push_back(eWeaponType::FLAME_THROWER);
            weapons.push_back(eWeaponType::GRENADE);
        }
    return weapons;
}

bool WeaponControl::HasScope() const { return m_weapon && m_weapon->hasScope; }
bool WeaponControl::IsAiming() const {
    // After a death while aiming, the weapon keeps its state until the player's arm appears again.
    if (!m_weapon || !m_weapon->Row() || IsMelee(*m_weapon) || IsHidden(hands.m_arm)) return false;
    return m_weapon->state() == State::PULL || m_weapon->state() == State::SHOOTWAIT;
}

// -- the first-person arm

void WeaponControl::ShowArm(bool on) {
    // Must be read before SetActive, which changes the answer.
    const bool wasHidden = IsHidden(hands.m_arm);
    if (hands.m_arm) hands.m_arm->SetActive(on);
    // Only the step from hidden to visible readies the weapon; showing an arm that is already
    // visible must not disturb a shot in progress.
    if (!on || !wasHidden || !m_weapon) return;
    m_weapon->SetActive(true);
    m_weapon->OnReady(WeaponSystem::MUTE);  // makes the weapon usable again after it was hidden
}
float WeaponControl::PlayArmAnimation(std::string_view clip, float speed, bool crossFade) {
    return hands.m_arm ? hands.m_arm->PlayAnimation(clip, speed, crossFade) : 0;
}
void WeaponControl::ArmAttachChild(const Ref<Object>& weapon) {
    if (hands.m_arm) hands.m_arm->Attach(weapon);
}
void WeaponControl::ArmAttachAxeChild(const Ref<Object>& weapon) {
    if (hands.m_arm) hands.m_arm->AttachAxeChild(weapon);
}
void WeaponControl::ArmAttachShotGun(const Ref<Object>& weapon) {
    if (hands.m_arm) hands.m_arm->AttachShotGun(weapon);
}
void WeaponControl::ArmAttachCrossBow(const Ref<Object>& weapon) {
    if (hands.m_arm) hands.m_arm->AttachCrossBow(weapon);
}
