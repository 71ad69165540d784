/*
 * Handles a shield in two roles: one that the local player holds up for a limited time, and one on
 * a vehicle. For the first, Init sets the time limits, ActiveWeapon starts the holding timer, and
 * its end makes GameManager lower and reload the shield unless DeactiveWeapon stops it earlier.
 * For the second, Refresh restores the whole shield after PlayBrokenAnimation has shrunk it, and
 * the effect and the collider are switched separately.
 */
#include "game/battle/weapons/shield.h"

#include "game/battle/camera/camera_manager.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/foundation/utility_objects.h"

COMPONENT(Shield, Weapon)

void Shield::Init(const NORQ::ReferenceTable::CRefShield* row, const NORQ::ReferenceTable::CRefShieldLVup* level) {
    Weapon::Init(nullptr, nullptr, CommonDefine::eCombatType::SHIELD, 0);
    if (row) serverWeaponID = row->ID;
    const Ref<GameManager> battle = GameManager::Instance_noneCreate();
    // The table holds milliseconds: 2500 becomes 2.5 s. Without a level row both times are 0; the
    // tutorial also has no cool-down.
    m_maxHoldingTime = level ? float(level->HoldingTime) * 0.001f : 0;
    m_maxCoolTime = level && !(battle && battle->IsTutorial) ? float(level->Cooltime) * 0.001f : 0;
}

bool Shield::IsPossible() const {
    const Ref<NetworkPlayer> player = Player();
    return player && !player->IsRunning && player->IsPossibleShield();
}

// -- the local player's raised shield

void Shield::ActiveWeapon() {
    _localPosition({-0.01f, 0.22f, -0.37f});
    LetTouchesTurnView();
    if (const Ref<GameManager> battle = Battle()) battle->PlayArmAnimation("aimming");
    // Restart gives each raising the full holding time, even if an earlier timer still runs.
    Restart("CoHolding", CoHolding());
}

Routine Shield::CoHolding() {
    co_await Seconds(m_maxHoldingTime);
    // Fetched only after the wait, since the battle may have ended meanwhile.
    if (const Ref<GameManager> battle = Battle()) battle->ReloadShield(GameManager::WITH_LOWERING);
}

void Shield::DeactiveWeapon() {
    if (const Ref<CameraManager> cameraManager = GetCameraManager()) cameraManager->ZoomOut();
    // Otherwise the timer would run on and call ReloadShield for a shield that is already down.
    Stop("CoHolding");
}

void Shield::Ready() {
    m_state = State::READY;
    DelayState(PlayAnim(State::READY), [this] { Idle(); });
}

void Shield::Idle() {
    m_state = State::IDLE;
    PlayAnim(State::IDLE);
}

void Shield::Cancel() {
    if (const Ref<CameraManager> cameraManager = GetCameraManager()) cameraManager->ZoomOut();
}

int Shield::Damage() {
    m_state = State::HIT;
    // After the last hit, the server first reports that the shield is broken.
    if (effectAnimation && effectAnimation->IsPlaying("break")) return 0;
    if (effectAnimation)
        effectAnimation->Play("Shield_Hit");
    else
        PlayAnim(State::HIT);
    return 0;
}

// -- a shield on a vehicle

void Shield::Refresh() {
    SetActive(true);
    if (m_animaion) {
        // Stopped before the reset, or the running clip would move the object again.
        m_animaion->Stop();
        Utility::Reset(m_animaion->Host());
    }
    Utility::Reset(effectAnimation, "Shield_Hit");  // the first frame shows the whole shield, which "break" has shrunk
    Utility::SetActive(whiteObject, false);
    // A refreshed shield catches nothing until EnableCollider(true) is called.
    EnableCollider(false);
}

void Shield::EnableEffect(bool on) {
    Utility::SetActive(enableEffect, on);
    if (on && effectAnimation) effectAnimation->Play("Shield_On");
}

void Shield::EnableCollider(bool on) {
    if (meshCollider) meshCollider->SetEnabled(on);
}

float Shield::PlayBrokenAnimation() {
    const Ref<ClipPlayer> player = effectAnimation ? effectAnimation : m_animaion;
    const Ref<ClipState> clip = player ? player->State("break") : Ref<ClipState>();
    // A length of 0 tells the caller that there is no animation to wait for.
    if (!clip) return 0;
    player->Play("break");
    return clip->Length();
}
