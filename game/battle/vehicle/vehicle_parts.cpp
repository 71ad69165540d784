/*
 * Ties each part that can break off to its mesh and its breaking sound, through one table in the
 * order of eDamageParts. LoadSounds requests the clips, which arrive later through callbacks, and
 * CancelSounds withdraws the requests. Until a clip has arrived, GetBreakPartsSound returns null.
 * Breaking a part just hides its mesh, so Refresh can restore the vehicle.
 */
#include "game/battle/vehicle/vehicle_parts.h"

#include <algorithm>

#include "game/content/asset_manager.h"
#include "game/foundation/utility_objects.h"

void VehicleParts::PartsData::SetMeshActive(bool isActive) const {
    if (Mesh) Mesh->Host()->SetActive(isActive);
}

// The order must match eDamageParts, or hits would break the wrong part. The pointers lead into
// this object and are valid only as long as it stays in place.
std::array<VehicleParts::PartsData*, VehicleParts::PartsCount> VehicleParts::List() {
    return {&Body,   &TireFront, &TireBack, &Engine, &Roof,       &Door,  &Muffler,
            &Fender, &Back,      &Hood,     &Trunk,  &WindShield, &Rocker};
}

static int IndexOf(CommonDefine::eDamageParts part) {
    // Parts count from 1: part 1 gives index 0, the body, and 13 gives 12. Values outside are
    // clamped, so 0 also means the body.
    return std::clamp(int(part) - 1, 0, VehicleParts::PartsCount - 1);
}

void VehicleParts::LoadSounds(Component& owner) {
    const bool hasWheels = VcType == VehicleType::Car || VcType == VehicleType::Bike;
    const char* const bundle = VcType == VehicleType::Bike   ? "SoundBike^"
                               : VcType == VehicleType::Dino ? "SoundDino^"
                                                             : "SoundCar^";
    for (PartsData* part : List()) {
        const bool isTire = part == &TireFront || part == &TireBack;
        // A helicopter has no bundle of its own and uses the car's, but its tyres, like a dino's,
        // need a sound name of their own. A part without one gets an empty key and no request.
        if (hasWheels && isTire)
            part->Key = "SoundCommon^SE_CRASH_CAR_TIRE";
        else
            part->Key = part->Sound.empty() ? "" : bundle + part->Sound;
        if (part->Key.empty()) continue;
        // The callback keeps a pointer to the part, so this object must not move or disappear
        // while a request is pending.
        part->onLoaded = delegateSoundLoading(&owner, [part](Ref<AudioClip> clip) { part->Clip = clip; });
        AssetManager::Instance().LoadSound(part->Key, SaveFlag::Ingame, part->onLoaded);
    }
}

void VehicleParts::CancelSounds() {
    const Ref<AssetManager> assets = AssetManager::Instance_noneCreate();
    // Emptying the key makes a second call harmless, as nothing is left to cancel.
    for (PartsData* part : List())
        if (assets && !part->Key.empty()) assets->CancelReserve(std::exchange(part->Key, {}), part->onLoaded);
}

Ref<Renderer> VehicleParts::GetParts(CommonDefine::eDamageParts part) { return List()[size_t(IndexOf(part))]->Mesh; }
Ref<AudioClip> VehicleParts::GetBreakPartsSound(CommonDefine::eDamageParts part) {
    return List()[size_t(IndexOf(part))]->Clip;
}
void VehicleParts::BreakParts(CommonDefine::eDamageParts part, bool hidesMesh) {
    if (hidesMesh) List()[size_t(IndexOf(part))]->SetMeshActive(false);
}
void VehicleParts::Refresh() {
    for (const PartsData* part : List()) part->SetMeshActive(true);
    State = BreakState::None;
}
void VehicleParts::Clear() {
    for (const PartsData* part : List()) part->SetMeshActive(false);
}
bool VehicleParts::IsParts(const Ref<Object>& object) {
    const auto allParts = List();
    return std::any_of(allParts.begin(), allParts.end(),
                       [&](const PartsData* part) { return part->Mesh && Ref<Object>(part->Mesh->Host()) == object; });
}

std::string VehicleParts::RevSoundBank(VehicleType kind, RevUp isRevvingUp) {
    static constexpr std::string_view ENGINES[] = {"ENGINE", "MOTORCYCLE", "DINO", "HELI"};
    // ENGINES must follow the order of VehicleType: a bike that revs up gives "MOTORCYCLE_REV_UP".
    return std::string(ENGINES[size_t(kind)]) + (isRevvingUp ? "_REV_UP" : "_REV_DOWN");
}
