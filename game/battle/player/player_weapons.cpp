/*
 * Selects the weapon a participant holds, reports the local player's aim and replays other
 * players' shots. ChangeWeapon sets m_riderWeapon, which stays null while the chosen model isn't
 * in the list; OnWeaponLoaded completes the change later. NetFire plays the animation and passes
 * its length to Fire, which launches a projectile that doesn't report to the server. UpdateAiming
 * sends the first aim at once and later ones at a fixed interval.
 */
#include "game/battle/player/player_weapons.h"

#include <algorithm>

#include "core/flag.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/rider/character_object.h"
#include "game/battle/weapons/projectile.h"
#include "game/battle/weapons/shield.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/network/quelto_network_extension.h"
#include "game/rules/positions.h"

using CommonDefine::eCombatType;
using CommonDefine::eWeaponType;
using Animation = CharacterObject::EAnimation;

// -- held weapon

Ref<Weapon> PlayerWeapons::CurrWeapon() const {
    // For the local player, the battle's current attack weapon takes precedence over
    // m_riderWeapon. Remote players use m_riderWeapon alone.
    const Ref<GameManager> battle = Me().IsMy() ? GameManager::Instance_noneCreate() : nullptr;
    const Ref<Weapon> weaponInUse = battle ? battle->CurrentAttackWeapon() : nullptr;
    return weaponInUse ? weaponInUse : m_riderWeapon;
}

// The held weapon is checked first, so it wins over another of the same type in the list and is
// found even if the list lacks it.
Ref<Weapon> PlayerWeapons::FindWeapon(eWeaponType type) const {
    if (const Ref<Weapon> heldWeapon = CurrWeapon(); heldWeapon && heldWeapon->WeaponType() == type) return heldWeapon;
    const auto found =
        std::ranges::find_if(m_weaponList, [=](const auto& weapon) { return weapon && weapon->WeaponType() == type; });
    return found == m_weaponList.end() ? Ref<Weapon>() : *found;
}

void PlayerWeapons::ChangeWeapon(int32_t weaponID) {
    // Must come before m_riderWeapon is replaced, or the effects would stay on the old weapon.
    if (m_riderWeapon) m_riderWeapon->RemoveEffects();
    PrevWeapon = m_riderWeapon;
    // Stored even if no such weapon is in the list yet, because OnWeaponLoaded compares it with
    // the models that arrive later.
    m_riderWeaponID = weaponID;
    const auto found =
        std::ranges::find_if(m_weaponList, [=](const auto& weapon) { return weapon && weapon->ID() == weaponID; });
    m_riderWeapon = found == m_weaponList.end() ? Ref<Weapon>() : *found;
    const Ref<GameManager> battle = GameManager::Instance_noneCreate();
    const bool hasSuperPower =
        Me().IsMy() ? battle && battle->IsSuperPower : Me().Character && Me().Character->HasSuperPower();
    for (size_t slot = 0; slot < m_weaponList.size(); ++slot) {
        const Ref<Weapon>& weapon = m_weaponList[slot];
        // The shield's slot is skipped, so changing weapons neither shows nor hides it.
        if (!weapon || slot == size_t(eCombatType::SHIELD)) continue;
        const bool isInHand = weapon == m_riderWeapon;
        weapon->SetActive(isInHand);
        weapon->EnableEffects(isInHand && !Me().IsMy());
        if (isInHand && hasSuperPower) weapon->PlaySuperPower();
    }
    // With a shield, or with a weapon that isn't loaded, the rider keeps the previous weapon's
    // animation.
    if (!m_riderWeapon || m_riderWeapon->WeaponType() == eWeaponType::SHIELD) return;
    if (!Me().Character) return;
    Me().Character->SetWeaponAnimation(*m_riderWeapon);
    Me().Character->SetAnimation(Animation::ShootIdle, AT_ONCE);
}

// The player may have changed weapons while the model was loading.
void PlayerWeapons::OnWeaponLoaded(Weapon& weapon) {
    const bool isFirstWeapon = weapon.CombatType() == eCombatType::WEAPON_1;
    // An ID of 0 means that nothing has been chosen, and then the first weapon is taken up. If 7
    // was chosen, weapon 5 is hidden when it loads and weapon 7 goes through ChangeWeapon.
    if (m_riderWeaponID ? m_riderWeaponID == weapon.ID() : isFirstWeapon) return ChangeWeapon(weapon.ID());
    weapon.SetActive(false);
}

// The selection is kept, so SetActiveCurrWeapon(true) can show the held weapon again.
void PlayerWeapons::HideWeapons() {
    for (const Ref<Weapon>& weapon : m_weaponList)
        if (weapon && weapon->WeaponType() != eWeaponType::SHIELD) weapon->SetActive(false);
}

bool PlayerWeapons::IsActiveCurrWeapon() const { return m_riderWeapon && m_riderWeapon->_activeInHierarchy(); }
void PlayerWeapons::SetActiveCurrWeapon(bool active) {
    if (m_riderWeapon) m_riderWeapon->SetActive(active);
}

void PlayerWeapons::UpdateSubWeapon(const CBattleEquipInfo& info) {
    std::vector<CBattleEquipInfo>& equips = Me().EquipInfos;
    const auto isInSlot = [&](const CBattleEquipInfo& weapon) {
        return weapon.Slot == info.Slot && weapon.Type == EEquipType::Weapon;
    };
    const auto sameWeapon =
        std::ranges::find_if(equips, [&](const auto& weapon) { return isInSlot(weapon) && weapon.ID == info.ID; });
    // A weapon that is already in the slot gets new stats only, and its other data stays.
    if (sameWeapon != equips.end()) return QueltoNetworkExtension::UpdateStats(sameWeapon->Stats, info.Stats);
    // An ID below FIRST_WEAPON_ID marks a temporary entry, which is overwritten in place so that
    // the slot doesn't list it beside the real weapon. Otherwise the weapon is added only if the
    // slot already has one, and an empty slot ignores the update. Adding can move the entries, so
    // don't keep pointers into EquipInfos across this call.
    const auto temporaryWeapon = std::ranges::find_if(
        equips, [&](const auto& weapon) { return isInSlot(weapon) && weapon.ID < FIRST_WEAPON_ID; });
    if (temporaryWeapon != equips.end())
        *temporaryWeapon = info;
    else if (std::ranges::any_of(equips, isInSlot))
        equips.push_back(info);
}

// -- the local player's aim

void PlayerWeapons::UpdateAiming(Vector3 direction, bool isFirstAim) {
    // SendAim uses CurrWeapon() without a test and relies on this one.
    if (!CurrWeapon()) return;
    if (isFirstAim) {
        m_aimReport.timer = 0;
        return SendAim(direction, FIRST);
    }
    // Sends one report for each full interval and carries the rest over. With an interval of 0.1
    // and the timer at 0.32, three reports go out and 0.02 remains. The interval must be above 0,
    // or the loop wouldn't end.
    for (m_aimReport.timer += WorldClock().delta; m_aimReport.timer >= m_aimReport.interval;
         m_aimReport.timer -= m_aimReport.interval)
        SendAim(direction);
}

void PlayerWeapons::SendAim(Vector3 direction, bool isFirstAim) {
    QueltoNetwork::Instance().AimingReq(Me().ID, CurrWeapon()->ID(),
                                        Utility::ConvertNerDir(direction, Me().RealTeam == ETeam::B), isFirstAim);
}

// -- other players' shots

void PlayerWeapons::StepFireStream() {
    const Ref<Weapon> heldWeapon = m_riderWeapon;
    // HoldTimer is a time on the world clock, not a duration, and 0 means that no shot is due.
    // NetFire sets it back to 0, without which this would fire again each frame.
    if (heldWeapon && heldWeapon->HoldTimer > 0 && WorldClock().now >= double(heldWeapon->HoldTimer))
        NetFire(heldWeapon->ID(), Vector3());  // where the rider looks
}

void PlayerWeapons::NetFire(int32_t weaponID, Vector3 force) {
    // The animation starts first because its length becomes part of the projectile's delay.
    // Without a character, the length is 0.
    const float seconds = Me().Character ? Me().Character->SetAnimation(Animation::Shoot) : 0;
    if (seconds > 0) Me().Character->SetAnimationNext(Animation::ShootIdle);
    Fire(weaponID, force, seconds);
    if (!m_riderWeapon) return;
    m_riderWeapon->HoldTimer = 0;
    m_riderWeapon->NpcFire();
}

void PlayerWeapons::Fire(int32_t weaponID, Vector3 force, float shootAnimTime) {
    // The held weapon supplies the projectile, damage and delay. weaponID only sets the type that
    // the shot carries.
    const Ref<Weapon> weapon = m_riderWeapon;
    if (Me().State() == CommonDefine::eState::CELEMONY || !weapon) return;
    // Without a reported aim, the shot goes where the rider looks.
    if (force == Vector3(0)) force = Me().Character ? Me().Character->AimDirection() : Me().Host()->Forward();
    // Comes before the projectile check, so the rider turns towards the target even if the weapon
    // has nothing to launch.
    if (Me().Character) Me().Character->SetTarget(CharacterObject::DIRECTION, Normalized(force));
    if (!weapon->m_orgProjectile) return;
    // A weapon without an aim centre fires from its own object.
    const Ref<Object> muzzle = weapon->m_aimCenter ? weapon->m_aimCenter : Ref<Object>(weapon->Host());
    const Ref<Projectile> shot = Projectile::CreateProjectile(*weapon->m_orgProjectile);
    if (!shot) return;
    // The shot waits for the weapon's own delay plus the animation: 0.2 and 0.5 seconds give 0.7.
    shot->SetOwnPlayer(&Me())
        .SetTeam(Me().Team)
        .SetIsMy(false)
        .SetIsSendProtocol(false)
        .SetPosion(muzzle->Position())
        .SetDirection(force)
        .SetShootTransform(muzzle)
        .SetWeaponType(eWeaponType(weaponID))
        .SetDamage(weapon->BaseDamage())
        .SetShootingDelay(weapon->GetShootingDelayPlusAniTime() + shootAnimTime)
        .SetHitAndRemove(HitAndRomove());
    if (Me().IsEnemy()) shot->SetLayer("ProjectileEnemy");
    shot->Fire();
}

bool PlayerWeapons::HitAndRomove() const { return m_riderWeapon && m_riderWeapon->IsShotRemovedByHit(); }

void PlayerWeapons::PhotonClear() {
    if (m_riderWeapon) m_riderWeapon->Idle();
}

// Pitches a direction by the slope between the two teams' centres. If the opponents' centre is 10
// ahead and 10 higher, the slope is 45 degrees, and a level direction is tilted by that angle. The
// axis is reversed for enemies because they face the other way.
Vector3 PlayerWeapons::ConvertDirection(Vector3 direction) const {
    const bool isEnemy = Me().IsEnemy();
    const GameManager& battle = GameManager::Instance();
    const Vector3 toOpponents = battle.GetCenterPosition(!isEnemy) - battle.GetCenterPosition(isEnemy);
    const Vector3 axis(isEnemy ? -1 : 1, 0, 0), pitchAxis = Normalized(cross(direction, Vector3(0, 1, 0)));
    // A vertical direction has no level axis to turn about, and centres directly above each other
    // give no level line to measure from. In both cases the direction is returned unchanged.
    if (pitchAxis == Vector3(0) || Normalized(Vector3(toOpponents.x, 0, toOpponents.z)) == Vector3(0)) return direction;
    return AxisAngle(pitchAxis, -SignedAngle({toOpponents.x, 0, toOpponents.z}, toOpponents, axis)) * direction;
}
