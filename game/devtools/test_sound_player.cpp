/*
 * Sets up a dummy with a weapon and turns button calls into weapon actions. Waking loads the
 * reference data and chooses the object that carries the weapon: the root for the user's team,
 * otherwise a part that is found once the vehicle has loaded. LoadWeapon waits for this carrier,
 * so SetWeapon may be called before the vehicle is there. Ready, Pull, Shot and Reload act on the
 * loaded weapon and do nothing while there is none.
 */
#include "game/devtools/test_sound_player.h"

#include "core/flag.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/battle/weapons/melee/mjollnir.h"
#include "game/battle/weapons/weapon_system.h"
#include "game/content/resource_manager.h"
#include "game/devtools/test_models.h"
#include "game/foundation/utility_objects.h"
#include "game/presentation/audio_manager.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/rules/common_define.h"
#include "render/render.h"

COMPONENT(TestSoundPlayer, MonoBehaviourObject)

using CommonDefine::eWeaponType;
using NORQ::ReferenceTable::DataManager;

static constexpr float POS[] = {-60, 0, 60};  // z offset by SubPositionType
static constexpr int32_t VEHICLE = 5000000;

void TestSoundPlayer::OnWake() {
    if (root) m_rootBasePosition = root->LocalPosition();
    (void)DataManager::Instance().Load(&ResourceManager::GetCacheData);
    AudioManager::Instance().Init();
    if (IsUser()) {
        m_weaponParent = root;
        return;
    }
    // Without a row no vehicle is loaded, so m_weaponParent stays null and LoadWeapon keeps
    // waiting.
    const auto* row = DataManager::GetRefVehicle(VEHICLE);
    if (!row) return;
    if (team == CommonDefine::Team::ENEMY) {
        _localPosition({0, 0, 100});
        Host()->SetLocalAngles({0, 180, 0});
    }
    AddModel(*this, "vehicle", row->VehicleAssetID, row->VehicleAssetID, root,
             [this](Ref<Object> vehicle) { SeatRider(vehicle); });
}

void TestSoundPlayer::SeatRider(const Ref<Object>& vehicle) {
    if (const Ref<VehicleObject> car = vehicle->Below<VehicleObject>()) {
        // The rider is a copy, so the template can serve again. Without a template the seat gets
        // an empty reference and Shot plays no clip.
        const Ref<Object> rider = objectCahracter ? objectCahracter->Copy() : Ref<Object>();
        if (rider) rider->SetActive(true);
        car->SetSeat(CommonDefine::Team::ENEMY, rider);
        car->PlayOutgameIdle();
        if (rider) m_characterAnimation = rider->Below<ClipPlayer>();
    }
    Utility::DeepFind(Host(), std::function<void(Ref<Object>)>([this](Ref<Object> part) {
                          // The match is case-sensitive and can be anywhere in the name:
                          // "wheel_coll" is hidden, "Collider" is not. Only the drawing is
                          // switched off, the object itself stays.
                          if (part->name.find("coll") != std::string::npos)
                              if (const Ref<MeshRenderer> mesh = part->Get<MeshRenderer>()) mesh->SetEnabled(false);
                          // Setting the carrier also releases a LoadWeapon that is waiting for it.
                          if (part->name == "Dummy012") m_weaponParent = part;
                      }));
}

void TestSoundPlayer::OnFrame() {
    // The previous value starts as NONE, so the first frame already applies the default MIDDLE. It
    // is stored after SetPosition because a melee position changes subPositionType to MIDDLE,
    // which would otherwise count as another change in the next frame.
    if (subPositionType == SubPositionType::NONE || subPositionType == m_prevSubPositionType) return;
    SetPosition(m_positionType);
    m_prevSubPositionType = subPositionType;
}

void TestSoundPlayer::SetPosition(TestSound::PositionType type) {
    m_positionType = type;
    if (type == TestSound::PositionType::MELEE) subPositionType = SubPositionType::MIDDLE;
    // NONE is -1 and would index far outside POS after the cast. The offset is added to the
    // position saved on waking, so repeated calls don't add up: with a base z of 5, LONG gives -55
    // and a following SHORT gives 65.
    if (root && subPositionType != SubPositionType::NONE)
        root->SetLocalPosition(m_rootBasePosition + Vector3(0, 0, POS[size_t(subPositionType)]));
}

void TestSoundPlayer::SetWeapon(eWeaponType type) {
    if (weapon) weapon->Host()->Destroy();
    weapon = {};
    // A second call replaces a load that still waits for the carrier, so only the latest type goes
    // on.
    Restart("arm", LoadWeapon(int32_t(type)));
}

Routine TestSoundPlayer::LoadWeapon(int32_t type) {
    const auto* row = DataManager::GetRefWeapon(type);
    const auto* level = DataManager::GetRefWeaponLVup(type, 1);
    // Comes before the check, so that an earlier model load ends even if the new type has no rows.
    Stop("weapon");
    if (!row || !level) co_return;
    co_await Until([this] { return bool(m_weaponParent); });
    constexpr bool isWeapon = true;
    AddModel(*this, "weapon", row->WeaponAssetID, CommonDefine::ConvertAssetID(row->WeaponAssetID, isWeapon, IsUser()),
             m_weaponParent, [=, this](Ref<Object> model) {
                 weapon = model->Get<Weapon>();
                 if (!weapon) return model->Destroy();
                 weapon->Init(row, level, CommonDefine::eCombatType::NONE, 0);
                 weapon->isTest = true;
                 weapon->IsMute = false;
                 Ready();
             });
}

// -- functions of the scene's buttons

void TestSoundPlayer::Ready() {
    if (weapon && IsUser()) weapon->OnReady(!WeaponSystem::MUTE);
}
void TestSoundPlayer::Pull() {
    if (weapon) weapon->OnPull();
}
void TestSoundPlayer::Shot() {
    if (!weapon) return;
    if (IsUser()) return void(weapon->OnShoot());
    weapon->NpcFire();
    // Only NpcFire needs this clip for the rider; it is skipped if there is no rider or the weapon
    // names no clip.
    if (const std::string clip = weapon->GetAnimClip(Weapon::State::SHOOT); m_characterAnimation && !clip.empty())
        m_characterAnimation->Play(clip);
}

void TestSoundPlayer::Reload() {
    if (!weapon || !IsUser()) return;
    const eWeaponType type = weapon->WeaponType();
    if (const Ref<Mjollnir> hammer = weapon.As<Mjollnir>(); hammer && type == eWeaponType::MJOLLNIR) {
        hammer->StartReturn(1);
        // The return takes one second, and pressing the button again restarts the wait. The hammer
        // is tested once more inside because SetWeapon can destroy it in the meantime.
        Restart("return", After(1, [hammer] {
                    if (hammer) hammer->Return(0);
                }));
        return;
    }
    if (type == eWeaponType::FLAME_THROWER || type == eWeaponType::MINIGUN) weapon->UsingMagazine(0);
    weapon->OnReload();
}

void TestSoundPlayer::StopSound() { AudioManager::Instance().StopAllAudioClip(); }
