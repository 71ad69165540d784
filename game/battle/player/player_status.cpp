/*
 * Keeps the effects that hold, protect or mark a participant and counts their times down with the
 * world clock. StepStatus advances the rebirth protection, the stun and the fetter, while
 * StepHammerHits separately times the reset of the hammer's hits. A change to what IsImmobile()
 * reads must come before DriveOrStop, since that state decides whether the vehicle moves. A bomb
 * is listed both here and in GameManager: hiding it marks it for removal, and the next
 * RemoveWeaken() without arguments takes it out of both lists and destroys it.
 */
#include "game/battle/player/player_status.h"

#include <algorithm>

#include "game/battle/camera/camera_manager.h"
#include "game/battle/display/ui_ingame_profile.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/debuffs.h"
#include "game/battle/player/network_player.h"
#include "game/battle/player/player_scene.h"
#include "game/battle/rider/character_object.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/battle/weapons/thrown/shock_cloud.h"
#include "game/battle/weapons/thrown/weaken.h"
#include "game/foundation/input_helper.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/state/account_manager.h"
#include "game/net/protocol/battle_messages.h"
#include "game/refdata/data_manager.h"
#include "game/rules/battle_times.h"

using CommonDefine::eDebuff;
using CommonDefine::eRestriction;
using CommonDefine::eWeaponType;

static constexpr float MILLISECOND = 0.001f;
static constexpr eWeaponType HAMMER = eWeaponType::MJOLLNIR;
enum { STUN_GAUGE, FETTER_GAUGE };

static void ShowGauge(NetworkPlayer& player, int gauge, float rate, bool on) {
    if (const Ref<UIIngameProfile> badge = player.UiProfile()) badge->SetStunGauge(gauge, rate, on);
}

// Asks the vehicle to drive, which has no effect while IsImmobile() is true. The same call
// therefore serves for the start and the end of an effect, provided that the flags are already up
// to date.
static void DriveOrStop(const NetworkPlayer& player) {
    if (player.Vehicle) player.Vehicle->DriveOn();
}

// The restriction flags are not read here. A knockback flag alone doesn't make the player
// immobile, whereas a stun counts through m_stun even for remote players, who get no STUN flag.
bool PlayerStatus::IsImmobile() const {
    return m_stun.isOn || m_fetter.isOn || Me().State() == CommonDefine::eState::PULL || Me().IsRunning || Me().IsDeath;
}

// -- protection against damage

void PlayerStatus::SetInvincibility(bool isPlay, FromRebirth isFromRebirth) {
    (isFromRebirth ? m_protection.isFromRebirth : m_protection.isFromBox) = isPlay;
    // Restarts the time that StepStatus compares with INVINCIBILITY_TIME. The protection from a
    // box has no timer here and lasts until it is switched off by a call.
    if (isFromRebirth) m_protection.elapsed = 0;
    // The flag is already set at this point, so a remote player without a vehicle is still
    // protected and merely shows no effect.
    if (!Me().IsMy()) {
        if (!Me().Vehicle) return;
        return isFromRebirth ? Me().Vehicle->PlayRegenEffect(isPlay) : Me().Vehicle->PlayUnbeatable(isPlay);
    }
    // The local player sees the protection as a camera effect instead of an effect on the vehicle.
    CameraManager& camera = CameraManager::Instance();
    if (isFromRebirth)
        camera.ActiveInvincibilityEffect(isPlay);
    else
        camera.ActiveUnbeatableEffect(isPlay);
}

// -- stun

void PlayerStatus::StartStun(StopsMoving stopsMoving, int64_t attackerPID, int32_t milliseconds) {
    // Movement stops before the check for a running stun, so a second stun can still interrupt a
    // dodge although it leaves the remaining time unchanged.
    const bool isLocal = Me().IsMy();
    if (stopsMoving && isLocal && Me().Vehicle) Me().Vehicle->StopMove();
    if (m_stun.isOn) return;
    if (Me().Character) Me().Character->PlayStun(true);
    if (const Ref<Weapon> weapon = Me().CurrWeapon()) {
        weapon->Cancel();
        if (isLocal && weapon->state() == Weapon::State::IDLE) weapon->Preparing(0);  // resumes an unfinished reload
    }
    if (attackerPID == AccountManager::Instance().PID())
        PlayerScene::PlayVoice(GameManager::Instance().IsSuperPower ? "VOX_STUN_SP" : "VOX_STUN");
    const float seconds = float(milliseconds) * MILLISECOND;
    // Assigning the whole struct also sets tappedSeconds back to 0, so taps from an earlier stun
    // don't shorten this one. The argument and both configured values are in milliseconds: 3000
    // becomes 3 seconds. isOn must be true before the DriveOrStop call below.
    m_stun = {.isOn = true,
              .length = seconds,
              .secondsLeft = seconds,
              .secondsPerTap = DataManager::GetRefCommonconfigValueToFloat("StunRecoveryTime") * MILLISECOND,
              .maxTappedSeconds = DataManager::GetRefCommonconfigValueToFloat("StunRecoveryMaxTime") * MILLISECOND};
    // Restrictions, rush and camera input matter only on the client that controls this player.
    // Remote players keep just the animation, the cancelled weapon and the countdown.
    if (!isLocal) return;
    m_restriction = m_restriction | eRestriction::STUN;
    Me().EndState(CommonDefine::eState::RUSH);
    DriveOrStop(Me());  // doesn't drive on, because IsImmobile() is true now
    CameraManager::Instance().StopInputCoroutine();
}

// Time and taps are counted separately and StunTime() is their difference. With a stun of 3
// seconds and 1 second tapped away, it ends once 2 seconds have passed. Taps are added only for
// the local player, so a remote player's stun runs its full time here unless RemoveStun is called
// earlier.
void PlayerStatus::StepStun() {
    if (!m_stun.isOn) return;
    m_stun.secondsLeft -= WorldClock().delta;
    if (Me().IsMy()) {
        // The total is clipped to the maximum: with 0.3 seconds per tap and at most 1, four taps
        // give 0.3, 0.6, 0.9 and 1. Further taps neither count nor are sent to the server.
        if (InputHelper::IsPressed() && m_stun.tappedSeconds < m_stun.maxTappedSeconds) {
            m_stun.tappedSeconds = std::min(m_stun.tappedSeconds + m_stun.secondsPerTap, m_stun.maxTappedSeconds);
            QueltoNetwork::Instance().SendNotifyTouchInStun();
        }
        // A stun of 0 milliseconds has length 0, and the test avoids dividing by it.
        ShowGauge(Me(), STUN_GAUGE, m_stun.length > 0 ? StunTime() / m_stun.length : 0, true);
    }
    if (IsEndStunTime()) RemoveStun();
}

// May be called without a stun. The gauge, the times and the animation are then reset anyway, but
// the restriction and the vehicle are left alone.
void PlayerStatus::RemoveStun() {
    ShowGauge(Me(), STUN_GAUGE, 0, false);
    m_stun.secondsLeft = m_stun.tappedSeconds = 0;
    if (Me().Character && Me().Character->IsStun()) Me().Character->PlayStun(false);
    // isOn is cleared before DriveOrStop, because the vehicle would otherwise still count as
    // immobile and stay where it is.
    if (!std::exchange(m_stun.isOn, false)) return;
    m_restriction = eRestriction(int32_t(m_restriction) & ~int32_t(eRestriction::STUN));
    DriveOrStop(Me());
}

// Replaces the flags and runs the end of those that were set before and are missing now. If STUN
// and KNOCKBACK were set and only KNOCKBACK remains, the stun ends and the knockback goes on.
void PlayerStatus::ClearRestriction(eRestriction remainingFlags) {
    const eRestriction oldFlags = std::exchange(m_restriction, remainingFlags);
    if (Has(oldFlags, eRestriction::STUN) && !Has(remainingFlags, eRestriction::STUN)) RemoveStun();
    if (Has(oldFlags, eRestriction::KNOCKBACK) && !Has(remainingFlags, eRestriction::KNOCKBACK)) DriveOrStop(Me());
}

// -- knockback and fetter

void PlayerStatus::Knockback(Vector3 direction, float force) {
    // Remote players are not pushed here.
    if (!Me().IsMy() || !Me().Vehicle) return;
    using namespace CommonDefine;
    // The callback holds a Ref and tests it, because the player may be gone by the time the
    // knockback has finished.
    Me().Vehicle->PlayMoveKnockback(direction, force, KNOCK_MOVE_SECONDS, KNOCK_WAIT_SECONDS,
                                    [self = Ref<NetworkPlayer>(&Me())] {
                                        if (self) DriveOrStop(*self);
                                    });
}

// The hammer's fetter uses up the thunder cloud: it shocks and the reference is dropped without
// Remove(), so the next AddCloud asks for a new one. Fetters by other weapons leave the cloud as
// it is.
void PlayerStatus::StartFetter(eWeaponType weapon, float seconds) {
    if (weapon == HAMMER) {
        if (m_shockCloud) m_shockCloud->Shock();
        m_shockCloud = {};
        GameManager::Instance().PlayAudioThunder();
        if (Me().Vehicle) Me().Vehicle->PlayExplosionJump();
    }
    m_fetter = {true, seconds, seconds};
    DriveOrStop(Me());  // doesn't drive on, because IsImmobile() is true now
}

// Counts down the fetter's time. The vehicle drives on at the latest when the server ends the fetter.
void PlayerStatus::StepFetter() {
    if (!m_fetter.isOn) return;
    m_fetter.secondsLeft -= WorldClock().delta;
    m_fetter.isOn = m_fetter.secondsLeft > 0;
    if (Me().IsMy())
        ShowGauge(Me(), FETTER_GAUGE, m_fetter.isOn ? m_fetter.secondsLeft / m_fetter.length : 0, m_fetter.isOn);
}

void PlayerStatus::EndFetter() {
    m_fetter.isOn = false;
    ShowGauge(Me(), FETTER_GAUGE, 0, false);
    DriveOrStop(Me());
}

// RemoveStun and EndFetter both ask the vehicle to drive on. It stays put only if IsDeath is
// already set when this is called.
void PlayerStatus::EndStatusOnDeath() {
    RemoveStun();
    EndFetter();
    RemoveShockCloud();
    for (const bool isFromRebirth : {true, false}) SetInvincibility(false, isFromRebirth);
}

// -- each frame

void PlayerStatus::StepStatus() {
    if (m_protection.isFromRebirth && (m_protection.elapsed += WorldClock().delta) >= CommonDefine::INVINCIBILITY_TIME)
        SetInvincibility(false, NetworkPlayer::FROM_REBIRTH);
    StepStun();
    StepFetter();
}

void PlayerStatus::StepHammerHits() {
    // Zero or less means that no timer is running, so the reset below happens once for each timer
    // set by AddMjollnirTimer.
    if (m_hammerHitSeconds <= 0) return;
    m_hammerHitSeconds -= WorldClock().delta;
    if (m_hammerHitSeconds <= 0) ClearMjollnirTimer();
}

// -- thunder cloud after hits by the hammer

void PlayerStatus::AddCloud(eWeaponType weapon, int32_t maxHits) {
    if (weapon != HAMMER) return;
    // The cloud is created on the first hit and reused for later ones. If none can be had, the hit
    // shows no cloud and the next one tries again.
    if (!m_shockCloud) {
        m_shockCloud = GameManager::Instance().EffectShockCloud();
        if (!m_shockCloud) return;
        m_shockCloud->Init(&Me());
    }
    const auto hitEntry = Stack.find(HAMMER);
    const int32_t count = hitEntry == Stack.end() ? 0 : hitEntry->second;
    // The count is only read here, not raised. With maxHits 3, counts 0 to 2 are added to the
    // cloud and a count of 3 adds nothing.
    if (count < maxHits) m_shockCloud->Add(count);
}

void PlayerStatus::ClearCloud(eWeaponType weapon) {
    if (weapon == HAMMER) RemoveShockCloud();
}

void PlayerStatus::RemoveShockCloud() {
    if (m_shockCloud) m_shockCloud->Remove();
    m_shockCloud = {};
}

void PlayerStatus::ClearMjollnirTimer() {
    m_hammerHitSeconds = 0;
    Stack[HAMMER] = 0;
    RemoveShockCloud();
}

// -- stuck time bombs

void PlayerStatus::AddWeaken(const EffectEvent& data) {
    if (data.FireWeaponID != int32_t(eWeaponType::WEAKENGUN)) return;
    // Clears out bombs that are already hidden. Visible ones stay, so several can be stuck to a
    // player at once.
    RemoveWeaken();
    GameManager& battle = GameManager::Instance();
    const Ref<Object> bombObject = battle.CreateWeaken();
    if (!bombObject) return;
    const Ref<Weaken> bomb = bombObject->Get<Weaken>();
    if (!bomb) return bombObject->Destroy();

    const CBattleEquipInfo* hitItem = Me().FindEquip(data.HitEquipID);
    const EEquipType hitEquipType = hitItem ? hitItem->Type : EEquipType{};
    const auto attach = [&](const Ref<Object>& carrier, Vector3 offset) {
        if (!carrier) return;
        bombObject->SetParent(carrier);
        // The offset of a hit on the vehicle is added to the player's position, even though the
        // bomb becomes a child of the vehicle. Helmet and armour hits sit exactly on their
        // carrier.
        bombObject->SetPosition((hitEquipType == EEquipType::Vehicle ? Me()._position() : carrier->Position()) +
                                offset);
    };
    if (hitEquipType == EEquipType::Vehicle && Me().Vehicle)
        attach(Me().Vehicle->Host(), {data.HitX, data.HitY, data.HitZ});
    if (hitEquipType == EEquipType::Helmet && Me().Character) attach(Me().Character->HeadObject, Vector3(0));
    if (hitEquipType == EEquipType::Armor && Me().Character) attach(Me().Character->BodyObject, Vector3(0));
    const Vector3 at = bombObject->LocalPosition();
    bombObject->SetLocalPosition({at.x, at.y, 0});
    bombObject->SetLocalRotation({1, 0, 0, 0});
    bomb->Init(battle.WeakenCount, &Me(), data);
    if (Me().ShownAlpha() < 1) Me().FadeStuckProjectiles();
    if (Me().IsMy()) {
        bombObject->SetLocalScale(Vector3(0));  // invisible, because players don't see their own vehicle
        if (const Ref<UIIngameProfile> badge = Me().UiProfile()) badge->SetTimeBomb(bomb);
    }
    WeakenList.push_back(bomb);
    battle.WeakenList.push_back(bomb);
    ++battle.WeakenCount;
}

void PlayerStatus::RemoveWeaken() {
    // Null entries are dropped too. A hidden bomb leaves the battle's list before its object is
    // destroyed, so that list doesn't keep a destroyed bomb.
    std::erase_if(WeakenList, [](const Ref<Weaken>& bomb) {
        if (!bomb) return true;
        if (bomb->_activeSelf()) return false;
        std::erase(GameManager::Instance().WeakenList, bomb);
        bomb->Host()->Destroy();
        return true;
    });
}

void PlayerStatus::RemoveWeaken(const EffectEvent& data) {
    // Loops over a copy, so that the loop stays valid if the detonation changes WeakenList. Only
    // the first bomb with the ID goes off.
    for (const Ref<Weaken>& bomb : std::vector<Ref<Weaken>>(WeakenList))
        if (bomb && bomb->Data.ID == data.ID) return bomb->Bomb();
}

// The hidden bombs stay in both lists until the next RemoveWeaken().
void PlayerStatus::RemoveWeakenObject() {
    for (const Ref<Weaken>& bomb : WeakenList)
        if (bomb && !bomb->IsChar) bomb->SetActive(false);
}

// Hiding has to come first, because RemoveWeaken() keeps bombs that are still active.
void PlayerStatus::RemoveAllWeakens() {
    for (const Ref<Weaken>& bomb : WeakenList)
        if (bomb) bomb->SetActive(false);
    RemoveWeaken();
}

// -- removing effects

void PlayerStatus::ClearStatus() {
    if (Me().Vehicle) {
        Me().Vehicle->StopShaderControl();
        Me().Vehicle->ClearStatus();
    }
    if (Me().Character) Me().Character->ActiveDebuff(eDebuff::NONE);
    RemoveStun();
}

void PlayerStatus::ClearDebuff(eDebuff debuff) {
    if (debuff == CurrentDebuff) return;
    // The component is found by the old CurrentDebuff, so this must run before the assignment
    // below. Changing to another debuff only records it and destroys nothing.
    if (debuff == eDebuff::NONE) {
        for (const Ref<Component>& component : Me().Host()->Components())
            if (const Ref<Debuff> effect = component.As<Debuff>(); effect && effect->DebuffType() == CurrentDebuff) {
                effect->Destroy();
                break;
            }
    }
    CurrentDebuff = debuff;
}

// -- repeated damage

void PlayerStatus::ContinuityDamage(int32_t seconds, double interval, int32_t damage, CommonDefine::Damage hit) {
    // The hit is taken by value, so the damage and weapon type set here don't affect the caller's
    // copy. StopContinutyDamage ends the routine by the same name.
    hit.damage = damage;
    hit.weaponType = eWeaponType::AXE;
    Me().Start("CoContinuityDamage", CoContinuityDamage(seconds, interval, std::move(hit)));
}

void PlayerStatus::StopContinutyDamage() { Me().Stop("CoContinuityDamage"); }

// The first hit lands at once, since nextHitTime starts at 0. With 3 seconds and an interval of 1,
// hits fall at about 0, 1 and 2 seconds, and the loop ends at 3.
Routine PlayerStatus::CoContinuityDamage(int32_t seconds, double interval, CommonDefine::Damage hit) {
    double elapsed = WorldClock().delta, nextHitTime = 0;
    while (elapsed < seconds) {
        const Ref<NetworkPlayer> attacker = GameManager::Instance().FindPlayer(hit.id);
        if (elapsed >= nextHitTime) {
            // Advances from the planned time and not from the current one, so slow frames don't
            // shift later hits. It also advances when the hit is skipped because the attacker is
            // dead or gone, so missed damage isn't made up for.
            nextHitTime += interval;
            if (attacker && attacker->IsLive() && !hit.isInvincibility) Me().OnPacketDamage(hit);
        }
        co_await NextFrame();
        elapsed += WorldClock().delta;
    }
}
