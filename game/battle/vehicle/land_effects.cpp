/*
 * Keeps pools of hidden effect objects for each kind of ground. BuildMaterials fills them,
 * GetDustEffect takes an object out and places it, and Recycle hides it and puts it back. Wheel
 * dust leaves the pool until its user returns it, while hit and dodge dust is timed by CoRecycle.
 * The shared state is the Materials list, which is searched again by ground kind after a wait, so
 * no pointer into it has to survive.
 */
#include "game/battle/vehicle/land_effects.h"

#include "core/text.h"
#include "game/battle/vehicle/land_manager.h"
#include "game/foundation/sound_switch.h"
#include "game/foundation/utility_objects.h"
#include "game/presentation/sound/audio_mixer_manager.h"
#include "world/template.h"

static Ref<Object> AddHiddenCopy(const Ref<Object>& original, const std::string& name, const Ref<Object>& parent) {
    const Ref<Object> copy = original->Copy(parent);
    copy->name = name;
    copy->SetActive(false);
    Utility::Reset(copy);
    return copy;
}

void LandEffects::BuildMaterials(std::string_view groundNames) {
    using enum CommonDefine::eMapMaterialDustEffect;
    // A name that is not in this table keeps the default kind SAND, although its assets are still
    // looked up under the name itself.
    static constexpr std::pair<std::string_view, eGround> groundsByName[] = {
        {"Sand", SAND}, {"Asphalt", ASPHALT}, {"Snow", SNOW}, {"Grass", GRASS}, {"Water", WATER}};
    for (const std::string& name : Split(groundNames, ",")) {
        // New entries go behind those of the scene, and FindMaterial takes the first match, so a
        // scene entry of the same kind wins.
        LandMaterial& material = Materials.emplace_back();
        for (const auto& [groundName, kind] : groundsByName)
            if (name == groundName) material.eType = kind;
        material.Original = FillPool("Prefab/Dust_" + name, material.Pools);
        material.HitOriginal = FillPool("Prefab/Hit_BG_" + name, material.HitPools);
        material.DodgeOriginal = FillPool("Prefab/Dodge_" + name, material.DodgePools);
        if (!IsSoundOn()) continue;
        const std::string dinoGround = name == "Sand" ? "Asphalt" : name;  // dinosaurs have no sound for sand
        // The wheels' sound comes first because GetAudio selects by position. "Sand" asks for
        // "Sounds/SE_MAP_SAND" and "Sounds/SE_MAP_DINO_ASPHALT".
        for (const std::string& sound : {"Sounds/SE_MAP_" + Upper(name), "Sounds/SE_MAP_DINO_" + Upper(dinoGround)})
            if (const Ref<AudioClip> clip = FindAsset(TypeOf<AudioClip>(), sound).As<AudioClip>())
                material.Sounds.push_back(clip);
    }
}

// Makes one hidden original below the manager and fills the pool with copies of it. If the asset
// is missing, the result is null and the pool stays empty, which GetDustEffect takes as no effect.
Ref<Object> LandEffects::FillPool(const std::string& resource, Pool& pool) {
    constexpr int poolSize = 6;
    const Ref<Template> source = FindAsset(TypeOf<Template>(), resource).As<Template>();
    if (!source || !source->root) return {};
    const Ref<Object> original = AddHiddenCopy(source->root, source->root->name, Me().Host());
    for (int i = 0; i < poolSize; ++i) pool.push_back(AddHiddenCopy(original, original->name + "(pool)", Me().Host()));
    return original;
}

LandEffects::LandMaterial* LandEffects::FindMaterial(eGround kind) {
    for (LandMaterial& material : Materials)
        if (material.eType == kind) return &material;
    return nullptr;
}

Ref<Object> LandEffects::GetDustEffect(eGround kind, Vector3 at, Ref<Object> parent, eLandDustType type,
                                       float* duration) {
    if (duration) *duration = 0;
    LandMaterial* const material = FindMaterial(kind);
    if (!material) return {};
    const bool isHit = type == eLandDustType::Hit, isDodge = type == eLandDustType::Dodge;
    // A pointer to member rather than the address of a pool: it stays valid if Materials grows, so
    // Recycle can apply it to the entry it finds later.
    const auto source = isHit ? &LandMaterial::HitPools : isDodge ? &LandMaterial::DodgePools : &LandMaterial::Pools;
    Pool& pool = material->*source;
    // Must come before the test for an empty pool, so that a pool holding nothing but destroyed
    // objects leads to a new copy.
    std::erase(pool, Ref<Object>());  // destroyed objects
    const Ref<Object> original = isHit ? material->HitOriginal : isDodge ? material->DodgeOriginal : material->Original;
    Ref<Object> dust;
    if (!pool.empty()) {
        dust = pool.front();
        pool.erase(pool.begin());
    } else if (original) {
        // The extra copy joins the pool when it is recycled. With 6 in the pool and 8 in use at
        // once, 2 are made here and the pool later holds 8.
        dust = AddHiddenCopy(original, original->name + "(pool)", Me().Host());
    } else {
        return {};
    }
    dust->SetParent(parent, Keep::Local);
    Utility::Reset(dust);
    // Wheel dust has no end of its own, so it leaves here without a timer and with a duration of
    // 0. Its position comes from the parent, as `at` is not used for it.
    if (!isHit && !isDodge) {
        dust->SetActive(true);
        return dust;
    }
    if (isHit)
        if (const Ref<AudioSource> sound = dust->Get<AudioSource>())
            AudioMixerManager::Instance().PlayAudioClip(sound->clip, AudioType::Effect, AudioMixerType::Background);
    const float length = Utility::PlayParticles(dust, at, isHit ? Utility::Space::World : Utility::Space::Self);
    if (duration) *duration = length;
    // The routine is started on the manager rather than on the dust or its parent, and it gets the
    // length measured for this very effect.
    Me().Start("CoRecycle", CoRecycle(kind, dust, source, length));
    return dust;
}

Routine LandEffects::CoRecycle(eGround kind, Ref<Object> clone, Pool LandMaterial::*pool, float seconds) {
    if (!clone || !clone->IsActive()) co_return;
    co_await Seconds(seconds);
    Recycle(kind, clone, pool);
}

// Moves the clone back below the manager, so that it no longer depends on the life of its last
// parent. A clone destroyed in the meantime is dropped. Each use must be returned once, since a
// second entry in the pool would hand the same object to two users.
void LandEffects::Recycle(eGround kind, const Ref<Object>& clone, Pool LandMaterial::*pool) {
    LandMaterial* const material = FindMaterial(kind);
    if (!material || !clone) return;
    clone->SetActive(false);
    clone->SetParent(Me().Host(), Keep::Local);
    Utility::Reset(clone);
    (material->*pool).push_back(clone);
}

Ref<AudioClip> LandEffects::GetAudio(eGround kind, VehicleParts::VehicleType vType) const {
    const size_t index = vType == VehicleParts::VehicleType::Dino ? 1 : 0;
    if (!IsSoundOn()) return {};
    // The size is checked because BuildMaterials loads no clips while the sound is off, and the
    // sound may have been switched on since.
    for (const LandMaterial& material : Materials)
        if (material.eType == kind) return index < material.Sounds.size() ? material.Sounds[index] : Ref<AudioClip>();
    return {};
}
