// Reuses the battle's short-lived objects instead of creating and destroying them.
//
//     Ref<Object> spark = ObjectPoolManager::Get("Hit_Fire", parent, position);
//     ObjectPoolExtensions::Recycle_GameObject_Self(spark, 5);
//
// A pool has the name of its prefab's object.
#pragma once
#include <deque>
#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "core/flag.h"
#include "game/foundation/mono_singleton.h"

class ParticleSystem;

class ObjectPoolManager : public MonoSingleton<ObjectPoolManager> {
public:
    enum class PoolMode { Wake, Start, Manual };  // when the copies are created
    struct Pool {
        Ref<Object> prefab;
        std::string name;
        int32_t size = 0;
        FIELDS(prefab, name, size)
    };
    using Objects = std::vector<Ref<Object>>;

    std::string objectName;
    PoolMode poolMode = PoolMode::Wake;
    std::vector<Pool> editorPoolList;
    FIELDS(objectName, poolMode, editorPoolList)

    using KeepPlacement = Flag<struct KeepPlacementTag>;
    static constexpr KeepPlacement KEEP_PLACEMENT = true;
    // Null for an unknown name. If all copies are in use: a new one for prefabs in `editorPoolList`, else null.
    // KEEP_PLACEMENT: a copy that is used for the first time has its prefab's local position and rotation.
    static Ref<Object> Get(std::string_view name, const Ref<Object>& parent, KeepPlacement keepsPlacement = false);
    static Ref<Object> Get(std::string_view name, const Ref<Object>& parent, Vector3 position,
                           KeepPlacement keepsPlacement = false);
    static Ref<Object> Get(std::string_view name, const Ref<Object>& parent, Vector3 position, Quaternion rotation,
                           KeepPlacement keepsPlacement = false);
    static void Recycle(const Ref<Object>& object);  // returns it to its pool, or destroys it if IsGot(object) is false
    static void Recycle(const Ref<Component>& component);
    static void RecycleAll();
    static void RecycleAll(const Ref<Object>& prefab);

    static bool IsGot(const Ref<Object>& object);
    static int CountPooled(const Ref<Object>& prefab);  // copies waiting in the pool
    static int CountGot(const Ref<Object>& prefab);     // copies in use
    static int CountAllPooled();
    static Objects GetPooled(const Ref<Object>& prefab);
    static Objects GetGot(const Ref<Object>& prefab);
    static Objects GetGotString(std::string_view name);
    // Returns the component of each object, null where it is missing: ComponentsOf<AudioSource>(GetGot(ground)).
    template <class T>
    static std::vector<Ref<T>> ComponentsOf(const Objects& objects) {
        std::vector<Ref<T>> parts;
        for (const Ref<Object>& object : objects) parts.push_back(object ? object->template Get<T>() : Ref<T>());
        return parts;
    }
    static void DestroyPooled(const Ref<Object>& prefab);
    static void DestroyAll(const Ref<Object>& prefab);

    static void CreatePool(const Ref<Object>& prefab, const std::string& name, int32_t poolSize);
    static void LoadPrefabs(PoolMode mode, AtOnce immediate);
    static void CreatePools();
    bool IsLoaded() const { return m_isPrefabsGot; }

protected:
    void OnWake() override { Load(PoolMode::Wake); }
    void OnStart() override { Load(PoolMode::Start); }

private:
    void Load(PoolMode mode, AtOnce immediate = false);
    void GetPrefabs();
    void BuildPools();
    void BuildPool(const Ref<Object>& prefab, const std::string& name, int32_t poolSize);
    Ref<Object> TakeCopy(std::string_view name);
    void Return(const Ref<Object>& object, const std::string& name);
    Objects CopiesInUse(std::string_view name) const;

    std::map<std::string, std::deque<Ref<Object>>, std::less<>> m_dictPooledObjects;  // unused copies by pool
    std::unordered_map<Ref<Object>, std::string> m_dictGotObjects;  // copies in use, with the names of their pools
    std::map<std::string, Pool, std::less<>> m_dictPools;
    Ref<Object> m_poolList;
    bool m_isPrefabsGot = false, m_isPoolsCreated = false;
};
NAMES(ObjectPoolManager::PoolMode, Wake, Start, Manual)

// Recycles objects at once or later.
class ObjectPoolExtensions {
public:
    static void SafeRecycle(const Ref<Component>& component);
    static Routine Recycle_GameObject(Ref<Object> object, float time);  // seconds of game time
    static Routine Recycle_Particle(Ref<ParticleSystem> particle);      // recycles it when it has ended
    // Plays the particles, then recycles them. Calls callback(false) once `timing`, a fraction below 1 of the duration,
    // has passed, and callback(true) each frame from the end of the duration until the last particle has gone.
    static Routine Recycle_Particle_With_Play(Ref<ParticleSystem> particle, float timing,
                                              std::function<void(bool isEnd)> callback);
    static void Recycle_GameObject_Self(const Ref<Object>& object, float time);
    static void Recycle_Particle_Self(const Ref<ParticleSystem>& particle);
    static void Recycle_Particle_Play(const Ref<ParticleSystem>& particle, float timing,
                                      std::function<void(bool isEnd)> callback);
};
