/*
 * Takes the local player's weapon through ready, pull, shot and reload, then back to idle. Steps
 * that take time play a clip and leave what follows to DelayState, which holds one pending
 * transition, so a new step replaces the old one. m_ammo keeps the shots and the end of a reload
 * while another weapon is held. Camera and display are reached through helpers that return null
 * unless the weapon is in hand. Init has to run first, because the steps depend on its table rows
 * and slot.
 */
#include "game/battle/weapons/weapon.h"

#include "core/bundle_rules.h"
#include "game/battle/camera/camera_manager.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/rider/arm.h"
#include "game/battle/rider/character_object.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/battle/weapons/projectile.h"
#include "game/foundation/frame_routines.h"
#include "game/presentation/sound/audio_mixer_manager.h"
#include "game/rules/weapon_cycle.h"

COMPONENT(Weapon, MonoBehaviourObject)
FOR_BUNDLES(Weapon)

using namespace CommonDefine;

// -- setup

void Weapon::OnStart() {
    // Plays sounds at normal speed until PlayAnimByTime stores another one.
    for (ClipInfo& row : m_weaponAudio) row.speed = 1;
}

void Weapon::Init(const CRefWeapon* row, const NORQ::ReferenceTable::CRefWeaponLVup* level, eCombatType slot,
                  int remainingUses) {
    if (!m_animaion) m_animaion = Host()->Get<ClipPlayer>();
    if (!m_audioSource) m_audioSource = Host()->Get<AudioSource>();
    m_rows = {row, level};
    m_slot = slot;
    m_ammo.isDisabled = false;
    // Without a table row, the ammunition counts stay as they were.
    if (row) {
        m_ammo.shotsLeft = row->Magazine;
        m_ammo.usesLeft = remainingUses;
    }
    // The death view keeps its own type. Other weapons take both values from the table row, which
    // gives 0 if there is none.
    if (m_weaponType != eWeaponType::DEATH_VIEW) {
        serverWeaponID = ID();
        m_weaponType = eWeaponType(serverWeaponID);
    }
    if (m_audioSource) AudioMixerManager::Instance().SettingMixer(m_audioSource, AudioMixerType::Weapon);
}

bool Weapon::IsPossible() const {
    if (m_ammo.isDisabled) return false;
    // A weapon without a table row has no limit on its uses.
    if (!m_rows.weapon) return true;
    const Ref<NetworkPlayer> player = Player();
    return CanUseWeapon(*m_rows.weapon, m_ammo.usesLeft, player && player->IsRunning);
}

void Weapon::Respawn() {
    // Drops a reload in progress. Otherwise the next Preparing would resume it although the
    // magazine is full.
    m_ammo.reloadEnd = 0;
    if (m_rows.weapon) m_ammo.shotsLeft = m_rows.weapon->Magazine;
}

// The player can't put away a weapon that the server has forced on them.
bool Weapon::IsLocked() const {
    // Relies on the forced slots having consecutive enum values.
    const bool isForced = m_slot >= eCombatType::FORCE_EQUIP_1 && m_slot <= eCombatType::FORCE_EQUIP_3;
    const auto isLocking = [](const Ref<Projectile>& shot) { return shot && shot->LocksWeapon(); };
    return isForced || isLocking(m_lastShot) || isLocking(m_lockingShot);
}

void Weapon::DeactiveWeapon() {
    StopSound();
    StopAll();
}

// -- steps from aiming to reloading

void Weapon::OnReady(bool isMute) {
    if (!isMute) PlayVOXSound(State::READY);
    if (const Ref<PanelIngame> display = GetDisplay()) {
        display->EnableCrossHair(false);
        // Some weapons show no ring while they get ready. The previous weapon's ring would then look like theirs.
        if (m_slot != eCombatType::SHIELD) display->Reload(0);
    }
    if (const Ref<CameraManager> cameraManager = GetCameraManager()) cameraManager->InitZoom();
    Ready();
    PlaySound(State::READY);
}

void Weapon::Ready() {
    LetTouchesTurnView();
    // The same duration goes to both calls, so the ring on the display is full when the weapon is
    // ready.
    const float seconds = PreReady();
    Preparing(seconds);
    PostReady(seconds);
}

float Weapon::PreReady() {
    m_state = State::READY;
    const float length = PlayAnim(State::READY);
    // The first call already plays the clip at normal speed. Weapons that follow the table play it
    // again below, stretched to the ready time.
    if (!m_rows.weapon || !StretchesClips()) return length;
    return PlayAnimByTime(State::READY, GetRefReadyDelay() * 0.001f);
}

// A reload continues while another weapon is held. This plays the rest of it.
void Weapon::Preparing(float seconds) {
    DelayState(seconds, [this] {
        const auto secondsLeft = float(m_ammo.reloadEnd - WorldClock().now);
        if (m_ammo.reloadEnd > 0 && secondsLeft > 0) {
            const float duration = GetRefReloadCooltime(Player()) * 0.001f;
            m_state = State::RELOAD;
            // Skips the part of the clip that has already passed. With 0.5 of 2 seconds left, a
            // clip of 1 second starts at 0.75 and, stretched to half speed, ends on time. The
            // lower limit of 0 covers a remaining time that exceeds the current duration.
            PlayReloadAndGetTime(FIRST_CLIP, GetAnimLength(State::RELOAD) * std::max(0.0f, 1 - secondsLeft / duration));
            Reloading(secondsLeft);
            PostReload(secondsLeft);
        } else {
            // The reload ended while the weapon was away or getting ready, so only the magazine
            // needs filling.
            if (m_ammo.reloadEnd > 0) RefillMagazine();
            Idle();
        }
    });
}

void Weapon::PostReady(float seconds) {
    if (const Ref<PanelIngame> display = GetDisplay()) display->Reload(seconds);
}

void Weapon::Idle() { ZoomOut(); }  // some weapons stay zoomed in until they are idle

void Weapon::OnPull() {
    PlaySound(State::PULL);
    ClearScreenEffects();
    Pull();
}

void Weapon::ClearScreenEffects() {
    const Ref<NetworkPlayer> player = Player();
    if (!m_rows.weapon || m_rows.weapon->WeaponType != int(eWeaponAttackType::MELEE)) return;
    if (!player || !player->Vehicle || player->Vehicle->MoveLevel != VehicleObject::eLevel::Fixed) return;
    if (const Ref<CameraManager> cameraManager = GetCameraManager()) cameraManager->ScreenEffects(eScreenEffect::NONE);
}

void Weapon::Pull() {
    if (const Ref<CameraManager> cameraManager = GetCameraManager(); cameraManager && m_rows.weapon)
        cameraManager->ZoomIn(float(m_rows.weapon->ZoomFactor), hasScope);
    m_state = State::PULL;
}

Vector3 Weapon::OnShoot() {
    const Vector3 direction = Shoot();
    // Starts the reload time now, so that it also passes if the weapon is put away. Melee weapons start it later.
    const CRefWeapon* row = m_rows.weapon;
    // A magazine of 1 is empty after any shot, even if PostFire hasn't lowered shotsLeft yet.
    if (row && row->WeaponType != int(eWeaponAttackType::MELEE) && (m_ammo.shotsLeft <= 0 || row->Magazine == 1))
        m_ammo.reloadEnd = WorldClock().now + GetRefReloadCooltime(Player()) * 0.001f;
    PlaySound(State::SHOOT);
    return direction;
}

void Weapon::PostFire(float delay, RandomClip isRandom, OnDone onDone) {
    const float seconds = m_rows.weapon
                              ? PlayAnimByTime(State::SHOOT, GetRefShootingDelay(Player()) * 0.001f, 0, isRandom)
                              : PlayAnim(State::SHOOT, 1, 0, isRandom);
    // Counts the shot even if the object is inactive and the routine below doesn't start.
    --m_ammo.shotsLeft;
    if (_activeSelf()) Restart("CoFireAnimation", CoFireAnimation(seconds, std::move(onDone), delay));
}

Routine Weapon::CoFireAnimation(float seconds, OnDone onDone, float delay) {
    co_await Seconds(seconds);
    if (onDone) onDone();
    // Checks the magazine when the delay ends, so changes made by `onDone` or during the delay
    // still count.
    DelayState(delay, [this] { AfterShot(m_ammo.shotsLeft <= 0); });
}

void Weapon::AfterShot(MagazineEmpty isMagazineEmpty) {
    // Comes before the reload, so a weapon that has become unusable is replaced instead of
    // reloaded.
    if (!IsPossible()) {
        StopAll();
        ChangeCombat();
    } else if (isMagazineEmpty) {
        OnReload();
    } else {
        Idle();
    }
}

void Weapon::OnReload() {
    ZoomOut();
    Reload();
}

void Weapon::Reload() {
    const float seconds = PreReload();
    Reloading(seconds);
    PostReload(seconds);
}

float Weapon::PreReload(RandomClip isRandom, float startTime) {
    const float seconds = PlayReloadAndGetTime(isRandom, startTime);
    m_state = State::RELOAD;
    // Replaces the end that OnShoot may have set, so that it matches the clip started here.
    m_ammo.reloadEnd = WorldClock().now + seconds;
    PlaySound(State::RELOAD);
    PlayVOXSound(State::RELOAD, RANDOM_CLIP);
    return seconds;
}

void Weapon::Reloading(float seconds) {
    DelayState(seconds, [this] {
        RefillMagazine();
        Idle();
    });
}

void Weapon::RefillMagazine() {
    // Clearing this tells Preparing that no reload is left to resume.
    m_ammo.reloadEnd = 0;
    if (m_rows.weapon) m_ammo.shotsLeft = m_rows.weapon->Magazine;
    ShowMagazine();
}

void Weapon::Cancel() {
    if (const Ref<CameraManager> cameraManager = GetCameraManager()) cameraManager->StopInputCoroutine();
    if (const Ref<PanelIngame> display = GetDisplay()) display->EnableCrossHair(false);
    ZoomOut();
    // Must come before Idle. A pending transition would otherwise still run later, and routines
    // that an override of Idle starts would be stopped.
    StopAll();
    Idle();
}

void Weapon::DelayState(float seconds, OnDone then) {
    // On an inactive object, `then` is never called. A reload missed this way is made up for by
    // Preparing, which checks reloadEnd.
    if (_activeInHierarchy()) Restart("CoWaitForSeconds", Utility::CoWaitForSeconds(seconds, std::move(then)));
}

void Weapon::ChangeCombat() {
    if (const Ref<GameManager> battle = Battle()) battle->ReplaceWeapon();
}

// -- third person

void Weapon::NpcFire() { PlayShotOfOthers(); }

void Weapon::ShowAiming(CharacterObject& rider, bool isFirstAim) {
    if (!isFirstAim) return;
    rider.SetAnimation(CharacterObject::EAnimation::ShootIdle);
    NpcAim();
}

void Weapon::WhenAimingEnds(OnDone then) {
    constexpr float MAX_PAUSE = 1;  // seconds between two calls of ShowAiming
    // Each call starts the pause again, so `then` runs only after a full second without another
    // call.
    Restart("WhenAimingEnds", After(MAX_PAUSE, std::move(then)));
}

// -- the local player's shots

Ref<Projectile> Weapon::CreateShot(Vector3 at) {
    if (!m_orgProjectile) return {};
    const Ref<Projectile> shot = Projectile::CreateProjectile(*m_orgProjectile);
    shot->SetIsMy(true).SetOwnPlayer(Player()).SetTeam(Team::USER).SetPosion(at);
    // Saves the previous shot before m_lastShot is overwritten. Otherwise IsLocked would forget a
    // shot that still holds the weapon.
    if (m_lastShot && m_lastShot->LocksWeapon()) m_lockingShot = m_lastShot;
    return m_lastShot = shot;
}

void Weapon::Launch(const Ref<Projectile>& shot, Vector3 direction) {
    shot->Fire(direction, m_weaponType, Level(), serverWeaponID, BaseDamage(), m_slot);
}

Vector3 Weapon::AimDirection() const {
    const Ref<Object> camera = CamTrans();
    // Without a camera, shots go straight along the z axis.
    return camera ? camera->Forward() : Vector3(0, 0, 1);
}

// -- access to the battle

bool Weapon::IsInHand() const {
    // A weapon with a holder belongs to a rider in third person and never counts as in hand. While
    // the battle has no current weapon, any weapon without a holder does.
    const Ref<GameManager> battle = Holder ? Ref<GameManager>() : GameManager::Instance_noneCreate();
    return battle && (!battle->m_weapon || battle->m_weapon.Target() == this);
}

Ref<GameManager> Weapon::Battle() const { return IsInHand() ? GameManager::Instance_noneCreate() : nullptr; }
Ref<CameraManager> Weapon::GetCameraManager() const {
    return IsInHand() ? CameraManager::Instance_noneCreate() : nullptr;
}

Ref<NetworkPlayer> Weapon::Player() const {
    // Doesn't ask whether the weapon is in hand, so a weapon that was put away still finds the
    // local player and their equipment.
    const Ref<GameManager> battle = Holder ? Ref<GameManager>() : GameManager::Instance_noneCreate();
    return battle ? battle->Player : Holder;
}

Ref<Arm> Weapon::GetArm() const {
    const Ref<GameManager> battle = Battle();
    return battle ? battle->hands.m_arm : Ref<Arm>();
}

Ref<Object> Weapon::CamTrans() const {
    const Ref<CameraManager> cameraManager = GetCameraManager();
    return cameraManager ? cameraManager->CamTrans() : Ref<Object>();
}

Ref<PanelIngame> Weapon::GetDisplay() const {
    const Ref<GameManager> battle = Battle();
    return battle ? battle->PanelIngameUI() : Ref<PanelIngame>();
}

void Weapon::LetTouchesTurnView(float speed) const {
    if (const Ref<CameraManager> cameraManager = GetCameraManager()) cameraManager->StartInputCoroutine(speed);
}

void Weapon::ZoomOut() const {
    if (const Ref<CameraManager> cameraManager = GetCameraManager()) cameraManager->ZoomOut();
}

void Weapon::ShowMagazine() const {
    if (const Ref<PanelIngame> display = GetDisplay()) display->SetWeaponMagazine();
}
