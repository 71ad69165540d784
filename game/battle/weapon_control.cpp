#include "game/battle/camera/camera_manager.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/game_manager.h"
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

static constexpr float FREEZE_SECONDS = 1;  // after a shot the vehicle keeps still for as long

static bool IsFireButton() { return AccountManager::Instance().IsFireButton; }
static Vector3 Ahead() {
    const Ref<Object> lens = CameraManager::Instance().CamTrans();
    return lens ? lens->Forward() : Vector3(0, 0, 1);
}

// -- the thumb

void WeaponControl::Pull(bool isControl) {
    if (!m_weapon || !Me().Player) return;
    CameraManager& camera = CameraManager::Instance();
    if (IsFireButton() && !isControl) return camera.StartInputCoroutine(1);
    if (m_weapon->state() == State::IDLE) return BeginPull(*Me().Player);

    const State state = m_weapon->state();
    NetworkPlayer& player = *Me().Player;
    if (state == State::READY || state == State::RELOAD) camera.StartInputCoroutine(1);
    if (state == State::SHOOTWAIT && m_weapon->WeaponType() == eWeaponType::SHIELD && !player.IsMelee())
        player.Vehicle->PlayMoveShield(1, Normalized(Utility::Y(Ahead(), 0)));
    player.UpdateAiming(Ahead(), false);
}

void WeaponControl::BeginPull(NetworkPlayer& player) {
    m_weapon->OnPull();
    if (hands.m_arm) hands.m_arm->PlayRunning(false);
    if (player.State() != eState::RUSH) player.Vehicle->PlayMoveAiming();
    player.UpdateAiming(Ahead(), true);

    const Ref<PanelIngame> display = Me().PanelIngameUI();
    if (m_weapon->IsImmediateCrossHair())
        m_weapon->IsImmediateShowCrossHair() ? display->EnableCrossHairNoAnimation(true)
                                             : display->EnableCrossHairImmediate(true);
    else if (!m_weapon->disableCrossHair)
        display->EnableCrossHair(true);
}

void WeaponControl::Shoot() {
    if (!m_weapon || !Me().Player) return;
    NetworkPlayer& player = *Me().Player;
    if (player.State() != eState::RUSH) Me().PanelIngameUI()->EnableCrossHair(false);

    const State state = m_weapon->state();
    const bool isShield = m_weapon->WeaponType() == eWeaponType::SHIELD;
    if (state == State::SHOOTWAIT) {
        if (isShield)
            CameraManager::Instance().StartInputCoroutine(1);
        else
            ShootWeapon();
    } else if (state == State::IDLE || state == State::PULL) {
        m_weapon->Cancel();
        onCancel();
    }
    if (!isShield) Me().Restart("CoFreezeAfterShot", CoFreezeAfterShot(FREEZE_SECONDS));
    if (hands.m_arm) hands.m_arm->PlayRunning(player.IsRunning);
}

void WeaponControl::ShootWeapon() {
    const int32_t id = m_weapon->ID();
    const Vector3 direction = Utility::ConvertNerDir(m_weapon->OnShoot(), Me().Player->RealTeam == ETeam::B);
    const Ref<PanelIngame> display = Me().PanelIngameUI();
    display->SetThrowWeaponMagazine(false);
    display->SetWeaponMagazine();
    if (hands.m_arm && hands.m_arm->Host()->IsActive()) QueltoNetwork::Instance().FireReq(0, id, direction);
}

Routine WeaponControl::CoFreezeAfterShot(float delay) {
    co_await Seconds(delay);
    if (Me().Player && Me().Player->Vehicle) Me().Player->Vehicle->DriveOn();
}

void WeaponControl::RotationVelocity(Vector3 drag) {
    if (!m_weapon || m_weapon->state() != State::SHOOT) CameraManager::Instance().RotationVelocity(drag);
}

// -- another weapon

bool WeaponControl::ChangeCombat(eCombatType slot, std::function<void()> done, bool immediate, bool isFirst,
                                 bool isAuto) {
    const Ref<NetworkPlayer> player = Me().Player;
    const Ref<WeaponSystem> system = hands.m_weaponSystem;
    if (!player || !system || player->IsStun()) return false;
    if (!immediate && !system->IsChange(slot)) return false;  // what is drawn stays drawn
    ResetRushView();

    const eCombatType before = system->CurrWeaponIndex();
    const bool isSuper = m_weapon && m_weapon->GetCutOffValue() == 0;
    if (!system->ChangeWeapon(slot, immediate, isFirst)) return false;
    if (before == eCombatType::SHIELD) LowerShield(*player);
    if (slot == eCombatType::SHIELD)
        RaiseShield(*player, before);
    else if (!isAuto && m_weapon)
        QueltoNetwork::Instance().ChangeWeaponInfo(0, m_weapon->ID());
    if (isSuper && m_weapon) {
        m_weapon->SetShaderControl();
        m_weapon->PlaySuperPower();
    }
    Me().PlayAudio(hands.m_audioChangeWeapon, 1);
    if (done) done();
    return true;
}

void WeaponControl::ResetRushView() {
    CameraManager& camera = CameraManager::Instance();
    camera.ScreenEffects(eScreenEffect::NONE);
    camera.ActiveRadialBlur(false);
    const Ref<PanelIngame> display = Me().PanelIngameUI();
    display->SetCrossHairColor({});
    display->PlayRushDistance(false, 0);
    display->EnableCrossHair(false);
    Me().Rush(false);
    const Ref<VehicleObject> vehicle = Me().Player->Vehicle;
    if (vehicle && vehicle->MoveLevel == VehicleObject::eLevel::Rush) Me().ReturnToLane(*Me().Player);
}

void WeaponControl::LowerShield(NetworkPlayer& player) {
    QueltoNetwork::Instance().ShieldReq(0, false);
    ReloadShield(false);
    player.EquipShield(false);
    player.UpdateProfileUI_Shield(player.GetDurability(EEquipSlot::Shield), true);
}

void WeaponControl::RaiseShield(NetworkPlayer& player, eCombatType before) {
    if (const Ref<Shield> shield = WeaponShield()) shield->PrevCombatType = before;
    QueltoNetwork::Instance().ShieldReq(0, true);
    hands.m_weaponSystem->RemoveProjectile();
    player.EquipShield(true);
    player.UpdateProfileUI_Shield(player.GetDurability(EEquipSlot::Shield), false);
}

void WeaponControl::ReloadShield(bool isAutoChange) {
    if (!Me().Player || !Me().Player->IsShield) return;
    if (isAutoChange) {
        const Ref<Shield> shield = WeaponShield();
        if (shield && shield->PrevCombatType != eCombatType::NONE)
            ChangeCombat(shield->PrevCombatType);
        else
            CheckAndChangeWeapon(0);
    }
    Me().PanelIngameUI()->EnableShield(false, true);
    Me().Restart("CoReloadShield", CoReloadShield());
}

Routine WeaponControl::CoReloadShield() {
    const Ref<Shield> shield = WeaponShield();
    const float seconds = shield ? shield->MaxCollTime() : 0;
    co_await Seconds(seconds);
    if (Me().Player) Me().PanelIngameUI()->EnableShield(Me().Player->IsPossibleShield(), true);
}

void WeaponControl::CheckAndChangeWeapon(float delaySeconds) {
    Me().Restart("CheckAndChangeWeapon", After(delaySeconds, [this] { ChangeToUsable(); }));
}

void WeaponControl::ChangeToUsable() {
    const Ref<WeaponSystem> system = hands.m_weaponSystem;
    if (!system) return;
    for (const eCombatType slot : {eCombatType::WEAPON_1, eCombatType::WEAPON_2, eCombatType::WEAPON_3}) {
        if (!system->IsPossible(slot)) continue;
        ChangeCombat(slot);
        return Me().PanelIngameUI()->SetBtnToggle(int(slot));
    }
    ChangeCombat(eCombatType::DEATH_VIEW);
}

std::vector<eWeaponType> WeaponControl::RecommendWeapon() const {
    std::vector<eWeaponType> weapons;
    for (const Ref<NetworkPlayer>& enemy : Me().EnemyList)
        for (const Ref<Debuff>& one : enemy ? enemy->Host()->AllBelow<Debuff>() : std::vector<Ref<Debuff>>()) {
            if (one->DebuffType() == CommonDefine::eDebuff::FIRE) weapons.push_back(eWeaponType::OIL_GRENADE);
            if (one->DebuffType() != CommonDefine::eDebuff::OIL) continue;
            weapons.push_back(eWeaponType::FLAME_THROWER);
            weapons.push_back(eWeaponType::GRENADE);
        }
    return weapons;
}

Ref<Shield> WeaponControl::WeaponShield() const {
    const Ref<WeaponSystem> system = hands.m_weaponSystem;
    return system ? system->GetWeapon(eCombatType::SHIELD).As<Shield>() : Ref<Shield>();
}

bool WeaponControl::HasScope() const { return m_weapon && m_weapon->hasScope; }

// -- the own arm

void WeaponControl::ShowArm(bool on) {
    if (hands.m_arm) hands.m_arm->SetActive(on);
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
