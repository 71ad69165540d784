/*
 * Keeps a pool of ready-made effect copies for each ground type and plays one where something hits
 * that ground. Get activates a copy, Play attaches it to a parent and starts its particles, and
 * PlayAndHide also returns it to the host object when its time is over. After plain Play, the copy
 * stays active under its parent.
 */
#include "game/presentation/effects/collision_effect_manager.h"

#include <algorithm>

#include "game/foundation/utility_objects.h"
#include "game/rules/common_define.h"

COMPONENT(CollisionEffectManager, Component)

void CollisionEffectManager::OnAwake() {
    for (CollEffect& groundEffect : m_collEffects)
        for (int i = 0; groundEffect.effect && i < groundEffect.count; ++i) {
            const Ref<Object> copy = groundEffect.effect->Copy(Host());
            SetParent(copy, Host());
            copy->SetActive(false);
            groundEffect.pool.push_back(copy);
        }
}

Ref<Object> CollisionEffectManager::Get(std::string_view tagName) {
    return Get(CommonDefine::GetMapMaterialEffectType(tagName));
}

Ref<Object> CollisionEffectManager::Get(Ground type) {
    const auto groundEffect = std::ranges::find(m_collEffects, type, &CollEffect::mtrlType);
    if (groundEffect == m_collEffects.end()) return {};
    // Copies lost in this way aren't replaced, so the pool shrinks.
    std::erase_if(groundEffect->pool, [](const Ref<Object>& one) { return !one; });  // destroyed with its parent
    if (groundEffect->pool.empty()) return {};
    // The pool is a ring that hands out the copy used longest ago, even if it is still playing:
    // with 3 copies, the fourth call returns the first again.
    const Ref<Object> effect = groundEffect->pool.front();
    groundEffect->pool.pop_front();
    groundEffect->pool.push_back(effect);
    effect->SetActive(true);
    return effect;
}

void CollisionEffectManager::SetParent(const Ref<Object>& object, const Ref<Object>& parent) {
    // Get may have found no effect, so null must be accepted here.
    if (!object) return;
    object->SetParent(parent, Keep::Local);
    object->SetLocalPosition({});
    object->SetLocalRotation(Utility::quat_identity);
}

float CollisionEffectManager::Play(const Ref<Object>& object, Vector3 position, const Ref<Object>& parent) {
    SetParent(object, parent);
    return Utility::PlayParticles(object, position);
}
float CollisionEffectManager::Play(std::string_view tagName, Vector3 position, const Ref<Object>& parent) {
    return Play(Get(tagName), position, parent);
}
float CollisionEffectManager::Play(Vector3 position, const Ref<Object>& parent, Ground type) {
    return Play(Get(type), position, parent);
}

void CollisionEffectManager::PlayAndHide(std::string_view tagName, Vector3 position, const Ref<Object>& parent) {
    PlayAndHide(Get(tagName), position, parent);
}
void CollisionEffectManager::PlayAndHide(Vector3 position, const Ref<Object>& parent, Ground type) {
    PlayAndHide(Get(type), position, parent);
}
// The routine's name comes from the object's hash, which gives each copy its own timer. Play runs
// first, as its result is the time to wait.
void CollisionEffectManager::PlayAndHide(const Ref<Object>& object, Vector3 position, const Ref<Object>& parent) {
    if (!object) return;
    // If an effect is reused before it is hidden, the time until it is hidden starts again.
    Restart(std::to_string(std::hash<Ref<Object>>()(object)), HideLater(object, Play(object, position, parent)));
}

// The reference is taken by value because the routine outlives the call. A time of 0 or less still
// waits for one frame.
Routine CollisionEffectManager::HideLater(Ref<Object> object, float seconds) {
    if (seconds > 0)
        co_await Seconds(seconds);
    else
        co_await NextFrame();
    // The copy may have been destroyed with its parent during the wait.
    if (!object) co_return;
    object->SetActive(false);
    // Back under the host object, the copy no longer depends on the life of the object that was
    // hit.
    SetParent(object, Host());
}
