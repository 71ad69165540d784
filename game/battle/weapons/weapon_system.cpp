/*
 * Keeps the player's weapons by slot and switches between them. The weapon in use is stored in
 * GameManager, not here, so a change made there also affects these methods. ChangeWeapon turns the
 * old weapon off before it turns the new one on, then adjusts the camera's sensitivity to it.
 */
#include "game/battle/weapons/weapon_system.h"

#include "game/battle/camera/camera_manager.h"
#include "game/battle/game_manager.h"
#include "game/battle/weapons/projectile.h"
#include "game/battle/weapons/weapon.h"

COMPONENT(WeaponSystem, Component)

using CommonDefine::eCombatType;

void WeaponSystem::SetWeapon(eCombatType slot, Ref<Weapon> weapon) {
    // Has to precede the conversion to size_t, which would turn -1 into a huge size.
    if (int(slot) < 0) return;
    // Skipped slots become null: setting slot 3 first creates four entries, of which 0 to 2 are
    // empty.
    if (m_weapons.size() <= size_t(slot)) m_weapons.resize(size_t(slot) + 1);
    m_weapons[size_t(slot)] = std::move(weapon);
}

Ref<Weapon> WeaponSystem::GetWeapon(eCombatType slot) const {
    // A negative slot turns into a huge number here, so this one comparison rejects both ends of
    // the range.
    return size_t(slot) < m_weapons.size() ? m_weapons[size_t(slot)] : Ref<Weapon>();
}

Ref<Weapon> WeaponSystem::CurrWeapon() const { return GameManager::Instance().m_weapon; }

eCombatType WeaponSystem::CurrWeaponIndex() const {
    const Ref<Weapon> heldWeapon = CurrWeapon();
    return heldWeapon ? heldWeapon->CombatType() : eCombatType::NONE;
}

bool WeaponSystem::IsPossible(eCombatType slot) const {
    const Ref<Weapon> weapon = GetWeapon(slot);
    return weapon && weapon->IsPossible();
}

bool WeaponSystem::IsChange(eCombatType slot) const {
    const Ref<Weapon> heldWeapon = CurrWeapon();
    return !heldWeapon || (GetWeapon(slot) != heldWeapon && IsPossible(slot));
}

bool WeaponSystem::ChangeWeapon(eCombatType slot, AtOnce immediate, Mute isMute) {
    if (size_t(slot) >= m_weapons.size() || (!immediate && !IsChange(slot))) return false;
    // A reference, so the assignment below changes the weapon for the whole game.
    Ref<Weapon>& heldWeapon = GameManager::Instance().m_weapon;
    if (heldWeapon) {
        heldWeapon->DeactiveWeapon();
        heldWeapon->SetActive(false);
    }
    // An empty slot leaves the held weapon in place, and the lines below switch it on again.
    if (const Ref<Weapon> newWeapon = GetWeapon(slot)) heldWeapon = newWeapon;
    if (!heldWeapon) return false;
    heldWeapon->SetActive(true);
    heldWeapon->ActiveWeapon();
    heldWeapon->OnReady(isMute);
    if (const Ref<CameraManager> cameraManager = CameraManager::Instance_noneCreate())
        cameraManager->SetSensitive(heldWeapon->Row());
    return true;
}

void WeaponSystem::WeaponRespawn(eCombatType slot) {
    if (const Ref<Weapon> weapon = GetWeapon(slot)) weapon->Respawn();
}

void WeaponSystem::ClearNotUsing(eCombatType slot) {
    if (const Ref<Weapon> weapon = GetWeapon(slot)) weapon->NotUse(false);
}

void WeaponSystem::RemoveProjectile() {
    const Ref<Weapon> heldWeapon = CurrWeapon();
    if (!heldWeapon) return;
    for (const Ref<Projectile>& projectile : heldWeapon->Host()->AllBelow<Projectile>())
        if (projectile) projectile->Host()->Destroy();
}
