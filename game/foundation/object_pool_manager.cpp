/*
 * Keeps hidden copies of prefabs ready and hands them out by pool name. Loading first takes one
 * hidden copy of each listed prefab as the pool's original, then fills a queue with copies of it.
 * Get takes from the front of the queue, places and shows the object and records it as in use;
 * Recycle uses that record to find the queue it goes back to. The static functions work on the
 * single instance, which is created if none exists. Delayed recycling runs as routines on that
 * instance.
 */
#include "game/foundation/object_pool_manager.h"

#include <algorithm>

#include "audio/audio.h"
#include "game/foundation/sound_switch.h"
#include "render/effects.h"

COMPONENT(ObjectPoolManager, Component)

// Objects with "BG" in their names stay silent if the player has switched off the sounds.
static void MuteIfSoundOff(const Ref<Object>& object, std::string_view name) {
    // The name test comes first, so the preference is read only for names that contain "BG".
    if (name.find("BG") == name.npos || IsSoundOn()) return;
    if (const Ref<AudioSource> source = object->Get<AudioSource>()) source->isMuted = true;
}

// Hides the copy before it enters the scene, so that its components don't wake.
static Ref<Object> HiddenCopy(const Ref<Object>& original, const std::string& name, const Ref<Object>& parent) {
    const Ref<Object> copy = original->CopyTemplate();
    copy->name = name;
    copy->SetActive(false);
    // Keeping the local values gives the copy the placement of its original, which Get relies on
    // for KEEP_PLACEMENT.
    copy->SetParent(parent, Keep::Local);
    return copy;
}

// -- the pools

void ObjectPoolManager::GetPrefabs() {
    // The exchange sets the flag and returns its old value, so the work is done once although
    // waking, starting and LoadPrefabs all come through here.
    if (std::exchange(m_isPrefabsGot, true)) return;
    m_poolList = Object::Create("PoolsList", Host());
    for (const Pool& pool : editorPoolList) {
        if (!pool.prefab || pool.size <= 0) continue;
        // The key is the name of the prefab's object, not the `name` field of the list entry. If
        // two entries have prefabs of the same name, the first one counts and the size of the
        // second is ignored.
        const std::string& name = pool.prefab->name;
        if (!m_dictPools.contains(name))
            m_dictPools[name] = {HiddenCopy(pool.prefab, name, m_poolList), name, pool.size};
    }
}

// The originals are prepared in every mode, but the queues are filled only when the mode matches.
// With PoolMode::Manual neither waking nor starting fills them; that takes CreatePools or
// LoadPrefabs.
void ObjectPoolManager::Load(PoolMode mode, AtOnce immediate) {
    GetPrefabs();
    if (mode == poolMode || immediate) BuildPools();
}

void ObjectPoolManager::BuildPools() {
    if (std::exchange(m_isPoolsCreated, true)) return;
    for (const auto& [name, pool] : m_dictPools) BuildPool(pool.prefab, name, pool.size);
}

// Does nothing for a name that already has a queue, even an empty one. A pool made earlier with
// CreatePool therefore keeps its copies when BuildPools comes to the same name.
void ObjectPoolManager::BuildPool(const Ref<Object>& prefab, const std::string& name, int32_t poolSize) {
    if (poolSize <= 0 || !prefab || m_dictPooledObjects.contains(name)) return;
    std::deque<Ref<Object>>& pooledCopies = m_dictPooledObjects[name];
    if (prefab->OwnWorld()) prefab->SetActive(false);  // players see the copies, not the original
    // Cuts the name at the first bracket: "Spark(Clone)" gives "Spark". Without a bracket, find
    // returns npos and substr keeps the whole name.
    const std::string baseName = prefab->name.substr(0, prefab->name.find('('));
    while (int32_t(pooledCopies.size()) < poolSize) pooledCopies.push_back(HiddenCopy(prefab, baseName, Host()));
}

void ObjectPoolManager::CreatePool(const Ref<Object>& prefab, const std::string& name, int32_t poolSize) {
    Instance().BuildPool(prefab, name, poolSize);
}
void ObjectPoolManager::LoadPrefabs(PoolMode mode, AtOnce immediate) { Instance().Load(mode, immediate); }
void ObjectPoolManager::CreatePools() { Instance().BuildPools(); }

// -- taking objects from a pool

Ref<Object> ObjectPoolManager::Get(std::string_view name, const Ref<Object>& parent, KeepPlacement keepsPlacement) {
    return Get(name, parent, {}, keepsPlacement);
}

Ref<Object> ObjectPoolManager::Get(std::string_view name, const Ref<Object>& parent, Vector3 position,
                                   KeepPlacement keepsPlacement) {
    return Get(name, parent, position, {1, 0, 0, 0}, keepsPlacement);
}

// The other overloads end here. The object gets its parent and placement while it is still hidden,
// so its components wake in the right place.
Ref<Object> ObjectPoolManager::Get(std::string_view name, const Ref<Object>& parent, Vector3 position,
                                   Quaternion rotation, KeepPlacement keepsPlacement) {
    ObjectPoolManager& pools = Instance();
    const Ref<Object> object = pools.TakeCopy(name);
    if (!object) return {};
    // Read before the parent changes and set again afterwards, so the same local numbers apply
    // under the new parent.
    if (keepsPlacement) {
        position = object->LocalPosition();
        rotation = object->LocalRotation();
    }
    object->SetParent(parent);
    object->SetLocalPosition(position);
    object->SetLocalRotation(rotation);
    object->SetActive(true);
    MuteIfSoundOff(object, name);
    // An existing entry stays as it is, for instance when the prefab of a pool that wasn't built
    // is handed out twice.
    pools.m_dictGotObjects.try_emplace(object, name);
    return object;
}

// Finds an object for Get without showing it or recording it as in use. The result is null if the
// name is in neither map.
Ref<Object> ObjectPoolManager::TakeCopy(std::string_view name) {
    const auto pooledCopies = m_dictPooledObjects.find(name);
    const auto pool = m_dictPools.find(name);
    if (pooledCopies == m_dictPooledObjects.end())  // the pool wasn't built: hand out the prefab itself
        return pool == m_dictPools.end() ? Ref<Object>() : pool->second.prefab;
    // References to copies that were destroyed while they waited are null; they are dropped here
    // until a living one turns up.
    while (!pooledCopies->second.empty()) {
        const Ref<Object> copy = std::move(pooledCopies->second.front());
        pooledCopies->second.pop_front();
        if (copy) return copy;
    }
    // The queue is used up. Only prefabs from the list have an original to copy, so a pool made
    // with CreatePool alone can't grow. An additional copy joins the queue when it is recycled,
    // which makes the pool larger: size 3 with 4 copies in use ends with 4 waiting.
    return pool == m_dictPools.end() ? Ref<Object>() : HiddenCopy(pool->second.prefab, std::string(name), Host());
}

// -- returning objects to their pool

void ObjectPoolManager::Recycle(const Ref<Object>& object) {
    if (!object) return;
    ObjectPoolManager& pools = Instance();
    const auto copyInUse = pools.m_dictGotObjects.find(object);
    if (copyInUse == pools.m_dictGotObjects.end()) return object->DestroyAfter(0);
    // The name is copied because Return erases the entry that owns it.
    pools.Return(object, std::string(copyInUse->second));
}

void ObjectPoolManager::Recycle(const Ref<Component>& component) {
    if (component) Recycle(Ref<Object>(component->Host()));
}

// Puts the object back and ends its record. If no pool has this name, the object stays visible and
// in use.
void ObjectPoolManager::Return(const Ref<Object>& object, const std::string& name) {
    if (!object) return;
    if (const auto pooledCopies = m_dictPooledObjects.find(name); pooledCopies != m_dictPooledObjects.end()) {
        // Added at the back while TakeCopy takes from the front, so the copy that has waited
        // longest is reused first.
        pooledCopies->second.push_back(object);
        m_dictGotObjects.erase(object);
        object->SetParent(Host());
    } else if (m_dictPools.contains(name)) {
        MuteIfSoundOff(object, name);
        m_dictGotObjects.erase(object);
        // Without a queue, the object is the original that TakeCopy handed out, so it goes back to
        // where the originals are kept.
        object->SetParent(m_poolList);
    } else {
        return;
    }
    object->SetActive(false);
}

void ObjectPoolManager::RecycleAll() {
    ObjectPoolManager& pools = Instance();
    // Works on a copy of the map, since Return erases entries and would invalidate the loop's
    // iterator.
    const std::unordered_map<Ref<Object>, std::string> copiesInUse = pools.m_dictGotObjects;
    for (const auto& [object, name] : copiesInUse) pools.Return(object, name);
}

void ObjectPoolManager::RecycleAll(const Ref<Object>& prefab) {
    for (const Ref<Object>& object : GetGot(prefab)) Instance().Return(object, prefab->name);
}

// -- queries

ObjectPoolManager::Objects ObjectPoolManager::CopiesInUse(std::string_view name) const {
    Objects copiesInUse;
    // Goes through the objects of all pools, so the cost grows with everything in use. The order
    // of the result is unspecified.
    for (const auto& [object, pool] : m_dictGotObjects)
        if (pool == name) copiesInUse.push_back(object);
    return copiesInUse;
}

bool ObjectPoolManager::IsGot(const Ref<Object>& object) { return Instance().m_dictGotObjects.contains(object); }
int ObjectPoolManager::CountPooled(const Ref<Object>& prefab) { return int(GetPooled(prefab).size()); }
int ObjectPoolManager::CountGot(const Ref<Object>& prefab) { return int(GetGot(prefab).size()); }

int ObjectPoolManager::CountAllPooled() {
    size_t count = 0;
    for (const auto& [name, waiting] : Instance().m_dictPooledObjects) count += waiting.size();
    return int(count);
}

// Returns a copy of the queue, so callers can take or recycle objects while they go through the
// result.
ObjectPoolManager::Objects ObjectPoolManager::GetPooled(const Ref<Object>& prefab) {
    const auto& pooledObjects = Instance().m_dictPooledObjects;
    const auto pooledCopies = prefab ? pooledObjects.find(prefab->name) : pooledObjects.end();
    return pooledCopies == pooledObjects.end() ? Objects()
                                               : Objects(pooledCopies->second.begin(), pooledCopies->second.end());
}

ObjectPoolManager::Objects ObjectPoolManager::GetGot(const Ref<Object>& prefab) {
    return prefab ? Instance().CopiesInUse(prefab->name) : Objects();
}

// Knows only the pools of listed prefabs. For a pool made with CreatePool alone the result is
// empty; GetGot has no such condition.
ObjectPoolManager::Objects ObjectPoolManager::GetGotString(std::string_view name) {
    return Instance().m_dictPools.contains(name) ? Instance().CopiesInUse(name) : Objects();
}

void ObjectPoolManager::DestroyPooled(const Ref<Object>& prefab) {
    if (!prefab) return;
    const auto pooledCopies = Instance().m_dictPooledObjects.find(prefab->name);
    if (pooledCopies == Instance().m_dictPooledObjects.end()) return;
    // Empties the queue but keeps its entry, so the pool still counts as built and isn't refilled.
    // Get then makes new copies for listed prefabs and returns null for others.
    for (const Ref<Object>& object : std::exchange(pooledCopies->second, {}))
        if (object) object->Destroy();
}

void ObjectPoolManager::DestroyAll(const Ref<Object>& prefab) {
    // Must come first: it moves the copies in use into the queue that DestroyPooled then clears.
    RecycleAll(prefab);
    DestroyPooled(prefab);
}

// -- delayed recycling

void ObjectPoolExtensions::SafeRecycle(const Ref<Component>& component) { ObjectPoolManager::Recycle(component); }

// Takes the reference by value, because the routine outlives the call that started it. If the
// object is destroyed during the wait, Recycle receives null and does nothing.
Routine ObjectPoolExtensions::Recycle_GameObject(Ref<Object> object, float time) {
    if (!object) co_return;
    co_await Seconds(time);
    ObjectPoolManager::Recycle(object);
}

// The reference is tested again each frame, since the particles can be destroyed between two
// frames.
Routine ObjectPoolExtensions::Recycle_Particle(Ref<ParticleSystem> particle) {
    while (particle && particle->IsPlaying()) co_await NextFrame();
    ObjectPoolManager::Recycle(particle);
}

Routine ObjectPoolExtensions::Recycle_Particle_With_Play(Ref<ParticleSystem> particle, float timing,
                                                         std::function<void(bool)> callback) {
    if (!particle) co_return;
    particle->Play();
    // With 0.25 and a duration of 2 seconds, callback(false) comes at 0.5 seconds and
    // callback(true) from 2 seconds on. A value of 1 or more skips callback(false).
    timing = std::clamp(timing, 0.f, 1.f);
    while (particle && particle->IsPlaying()) {
        if (particle->Time() >= timing * particle->duration) {
            if (callback) callback(timing == 1);
            // Moves the threshold to the end of the duration, so callback(false) can't come twice.
            timing = 1;
        }
        co_await NextFrame();
    }
    ObjectPoolManager::Recycle(particle);
}

// The manager runs the routine instead of the object to be recycled, so the wait doesn't depend on
// that object staying active.
static void StartOnPoolManager(Routine routine) { ObjectPoolManager::Instance().Start(std::move(routine)); }
void ObjectPoolExtensions::Recycle_GameObject_Self(const Ref<Object>& object, float time) {
    StartOnPoolManager(Recycle_GameObject(object, time));
}
void ObjectPoolExtensions::Recycle_Particle_Self(const Ref<ParticleSystem>& particle) {
    StartOnPoolManager(Recycle_Particle(particle));
}
void ObjectPoolExtensions::Recycle_Particle_Play(const Ref<ParticleSystem>& particle, float timing,
                                                 std::function<void(bool)> callback) {
    StartOnPoolManager(Recycle_Particle_With_Play(particle, timing, std::move(callback)));
}
