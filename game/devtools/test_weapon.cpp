/*
 * Operates a weapon by pointer or by buttons. The pointer path calls the weapon directly, while
 * the button functions also play the clip of their state, even without a weapon. FindWeapon
 * exchanges the weapon for one found in the world and relies on the reference data that OnStart
 * loads.
 */
#include "game/devtools/test_weapon.h"

#include "device/input.h"
#include "game/battle/weapons/weapon_system.h"
#include "game/content/resource_manager.h"
#include "game/foundation/utility_objects.h"
#include "game/presentation/audio_manager.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "world/world.h"

COMPONENT(TestWeapon, Component)

using NORQ::ReferenceTable::DataManager;

void TestWeapon::OnStart() {
    (void)DataManager::Instance().Load(&ResourceManager::GetCacheData);
    AudioManager::Instance().Init();
    Ready();
    if (weapon) weapon->IsMute = true;
}

void TestWeapon::OnLateFrame() {
    if (!weapon) return;
    if (weapon->state() == Weapon::State::IDLE && Input::PointerDown())
        weapon->OnPull();
    else if (weapon->state() == Weapon::State::SHOOTWAIT && Input::PointerUp())
        weapon->OnShoot();
}

void TestWeapon::Play(State state) {
    const size_t index = size_t(state);
    // The clip list is an editable field, so it can be shorter than State or have empty entries.
    // The position in the list decides, not the entry's own `state`.
    if (!audioSource || index >= m_weaponClip.size() || !m_weaponClip[index].clip) return;
    audioSource->clip = m_weaponClip[index].clip;
    audioSource->Play();
}

void TestWeapon::Ready() {
    if (weapon) weapon->OnReady(!WeaponSystem::MUTE);
    Play(State::READY);
}
void TestWeapon::Idle() {
    if (weapon) weapon->Idle();
    Play(State::IDLE);
}
void TestWeapon::Pull() {
    if (weapon) weapon->OnPull();
    Play(State::PULL);
}
void TestWeapon::Shoot() {
    if (weapon) weapon->OnShoot();
    Play(State::SHOOT);
}
void TestWeapon::Reload() {
    if (weapon) {
        weapon->UsingMagazine(0);
        weapon->OnReload();
    }
    Play(State::RELOAD);
}

void TestWeapon::FindWeapon() {
    constexpr int MAX_USES = 100;
    const Ref<Weapon> found = World::Current().Find<Weapon>();
    // Finding the current weapon again must change nothing, or the next line would destroy the
    // weapon that is then used.
    if (!found || found == weapon) return;
    if (weapon) weapon->Host()->Destroy();
    weapon = found;
    // The rows are looked up by the weapon's own type, so whoever creates the weapon must set the
    // type before this call.
    const int32_t type = int32_t(weapon->WeaponType());
    weapon->Init(DataManager::GetRefWeapon(type), DataManager::GetRefWeaponLVup(type, 1),
                 CommonDefine::eCombatType::WEAPON_1, MAX_USES);
    weapon->Host()->SetParent(root, Keep::Local);
    Utility::Reset(weapon->Host());
    weapon->SetActive(true);
    Ready();
    weapon->IsMute = true;
}
