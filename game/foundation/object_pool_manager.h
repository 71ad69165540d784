// Ready-made copies of the battle's short-lived objects: taken and given back instead of made and destroyed.
//
//     Ref<Object> spark = ObjectPoolManager::Get("Hit_Fire", parent, position);
//     ObjectPoolExtensions::Recycle_GameObject_Self(spark, 5);
//
// A pool bears the name of its template's object.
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
    enum class PoolMode { Wake, Start, Manual };  // when the copies are made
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

    using InItsPlace = Flag<struct InItsPlaceTag>;
    static constexpr InItsPlace IN_ITS_PLACE = true;
    // None for an unknown name; an empty pool makes another copy. `isBase`: the object keeps its own local placement.
    static Ref<Object> Get(std::string_view name, const Ref<Object>& parent, InItsPlace isBase = false);
    static Ref<Object> Get(std::string_view name, const Ref<Object>& parent, Vector3 position,
                           InItsPlace isBase = false);
    static Ref<Object> Get(std::string_view name, const Ref<Object>& parent, Vector3 position, Quaternion rotation,
                           InItsPlace isBase = false);
    static void Recycle(const Ref<Object>& object);  // destroys what no pool has handed out
    static void Recycle(const Ref<Component>& component);
    static void RecycleAll();
    static void RecycleAll(const Ref<Object>& prefab);

    static bool IsGot(const Ref<Object>& object);
    static int CountPooled(const Ref<Object>& prefab);  // these wait
    static int CountGot(const Ref<Object>& prefab);     // these are in use
    static int CountAllPooled();
    static Objects GetPooled(const Ref<Object>& prefab);
    static Objects GetGot(const Ref<Object>& prefab);
    static Objects GetGotString(std::string_view name);
    // The component of each, or none: PartsOf<AudioSource>(GetGot(ground)).
    template <class T>
    static std::vector<Ref<T>> PartsOf(const Objects& objects) {
        std::vector<Ref<T>> parts;
        for (const Ref<Object>& one : objects) parts.push_back(one ? one->template Get<T>() : Ref<T>());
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
    Ref<Object> Take(std::string_view name);
    void Return(const Ref<Object>& object, const std::string& name);
    Objects Got(std::string_view name) const;

    std::map<std::string, std::deque<Ref<Object>>, std::less<>> m_dictPooledObjects;  // the next one first
    std::unordered_map<Ref<Object>, std::string> m_dictGotObjects;                    // and their pools
    std::map<std::string, Pool, std::less<>> m_dictPools;
    Ref<Object> m_poolList;
    bool m_isPrefabsGot = false, m_isPoolsCreated = false;
};
NAMES(ObjectPoolManager::PoolMode, Wake, Start, Manual)

// Returns that come later by themselves. They end with the pool manager.
class ObjectPoolExtensions {
public:
    static void SafeRecycle(const Ref<Component>& component);
    static Routine Recycle_GameObject(Ref<Object> object, float time);  // seconds of game time
    static Routine Recycle_Particle(Ref<ParticleSystem> particle);      // once it has ended
    // Plays it, and calls at `timing` (0 to 1 of its duration); from its full duration on in each frame, with true.
    static Routine Recycle_Particle_With_Play(Ref<ParticleSystem> particle, float timing,
                                              std::function<void(bool isEnd)> callback);
    static void Recycle_GameObject_Self(const Ref<Object>& object, float time);
    static void Recycle_Particle_Self(const Ref<ParticleSystem>& particle);
    static void Recycle_Particle_Play(const Ref<ParticleSystem>& particle, float timing,
                                      std::function<void(bool isEnd)> callback);
};
