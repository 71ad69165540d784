// Dust and splashes of hits on the ground. Each kind of ground has a pool of effects, which reuses the oldest one.
// Not used yet.
#pragma once
#include <deque>
#include <string_view>
#include <vector>

#include "game/foundation/mono_singleton.h"
#include "game/refdata/common_enums.h"

class CollisionEffectManager : public MonoSingleton<CollisionEffectManager> {
public:
    using Ground = CommonDefine::eMapMaterialDustEffect;
    struct CollEffect {
        Ground mtrlType{};
        Ref<Object> effect;  // template; null if this kind of ground has no effect
        int count = 0;
        FIELDS(mtrlType, effect, count)
        std::deque<Ref<Object>> pool;  // the front element is used next
    };
    std::vector<CollEffect> m_collEffects;
    FIELDS(m_collEffects)

    Ref<Object> Get(std::string_view tagName);  // tag of the ground; unknown ones count as sand
    Ref<Object> Get(Ground type);
    static void SetParent(const Ref<Object>& object, const Ref<Object>& parent);
    // Return about how many seconds the effect takes, 0 if there is none.
    float Play(std::string_view tagName, Vector3 position, const Ref<Object>& parent);
    float Play(Vector3 position, const Ref<Object>& parent, Ground type);
    // These hide the effect at its end and make it a child of this object again.
    void PlayAndHide(std::string_view tagName, Vector3 position, const Ref<Object>& parent);
    void PlayAndHide(Vector3 position, const Ref<Object>& parent, Ground type);
    void PlayAndHide(const Ref<Object>& object, Vector3 position, const Ref<Object>& parent);

protected:
    void OnAwake() override;

private:
    static float Play(const Ref<Object>& object, Vector3 position, const Ref<Object>& parent);
    Routine HideLater(Ref<Object> object, float seconds);
};
