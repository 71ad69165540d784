// Dust and splashes of whatever hits the ground: for each ground a ring of ready-made effects, the oldest used again.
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
        Ref<Object> effect;  // none: nothing is seen there
        int count = 0;
        FIELDS(mtrlType, effect, count)
        std::deque<Ref<Object>> pool;  // the next one first
    };
    std::vector<CollEffect> m_collEffects;
    FIELDS(m_collEffects)

    Ref<Object> Get(std::string_view tagName);  // by the ground's tag; any other counts as sand
    Ref<Object> Get(Ground type);
    static void SetParent(const Ref<Object>& object, const Ref<Object>& parent);
    // These give the seconds until it is over, 0 without an effect.
    float Play(std::string_view tagName, Vector3 position, const Ref<Object>& parent);
    float Play(Vector3 position, const Ref<Object>& parent, Ground type);
    // Afterwards the effect comes back here.
    void PlayAndHide(std::string_view tagName, Vector3 position, const Ref<Object>& parent);
    void PlayAndHide(Vector3 position, const Ref<Object>& parent, Ground type);
    void PlayAndHide(const Ref<Object>& object, Vector3 position, const Ref<Object>& parent);

protected:
    void OnAwake() override;

private:
    static float Play(const Ref<Object>& object, Vector3 position, const Ref<Object>& parent);
    Routine HideLater(Ref<Object> object, float seconds);
};
