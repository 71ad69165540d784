#include "game/battle/weapons/weapon_system.h"

#include "game/battle/camera/camera_manager.h"
#include "game/battle/game_manager.h"
#include "game/battle/weapons/projectile.h"
#include "game/battle/weapons/weapon.h"

COMPONENT(WeaponSystem, Component)

using CommonDefine::eCombatType;

void WeaponSystem::SetWeapon(eCombatType slot, Ref<Weapon> one) {
    if (int(slot) < 0) return;
    if (m_weapons.size() <= size_t(slot)) m_weapons.resize(size_t(slot) + 1);
    m_weapons[size_t(slot)] = std::move(one);
}

Ref<Weapon> WeaponSystem::GetWeapon(eCombatType slot) const {
    return size_t(slot) < m_weapons.size() ? m_weapons[size_t(slot)] : Ref<Weapon>();
}

Ref<Weapon> WeaponSystem::CurrWeapon() const { return m_currWeapon; }

bool WeaponSystem::IsPossible(eCombatType slot) const {
    const Ref<Weapon> one = GetWeapon(slot);
    return one && one->IsPossible();
}

bool WeaponSystem::IsChange(eCombatType slot) const {
    return !m_currWeapon || (GetWeapon(slot) != m_currWeapon && IsPossible(slot));
}

bool WeaponSystem::ChangeWeapon(eCombatType slot, bool immediate, bool isFirst) {
    if (size_t(slot) >= m_weapons.size() || (!immediate && !IsChange(slot))) return false;
    if (m_currWeapon) {
        m_currWeapon->DeactiveWeapon();
        m_currWeapon->SetActive(false);
    }
    if (const Ref<Weapon> next = GetWeapon(slot)) {
        m_currWeapon = next;
        m_current = slot;
        GameManager::Instance().m_weapon = next;
    }
    if (!m_currWeapon) return false;
    m_currWeapon->SetActive(true);
    m_currWeapon->ActiveWeapon();
    m_currWeapon->OnReady(isFirst);
    if (const Ref<CameraManager> view = CameraManager::Instance_noneCreate()) view->SetSensitive(m_currWeapon->Row());
    return true;
}

void WeaponSystem::WeaponRespawn(eCombatType slot) {
    if (const Ref<Weapon> one = GetWeapon(slot)) one->Respawn();
}

void WeaponSystem::ClearNotUsing(eCombatType slot) {
    if (const Ref<Weapon> one = GetWeapon(slot)) one->NotUse(false);
}

void WeaponSystem::RemoveProjectile() {
    if (!m_currWeapon) return;
    for (const Ref<Projectile>& one : m_currWeapon->Host()->AllBelow<Projectile>())
        if (one) one->Host()->Destroy();
}
