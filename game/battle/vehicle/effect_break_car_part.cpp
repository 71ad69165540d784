/*
 * Play moves the effect to the torn part, hangs a copy of the part below itself and lets a clip
 * animate that copy. The original part is neither hidden nor moved here. OnWake has to come first,
 * because it gives the effect the material that Play then paints. The effect finally destroys its
 * own object, and the copy goes with it as its child.
 */
#include "game/battle/vehicle/effect_break_car_part.h"

#include "game/content/asset_loading.h"
#include "game/foundation/utility_objects.h"
#include "physics/physics.h"

COMPONENT(EffectBreakCarPart, MonoBehaviourObject)
COMPONENT(EffectExpolsionCar, MonoBehaviourObject)

void EffectBreakCarPart::OnWake() {
    _rotation(AxisAngle({0, 1, 0}, 180));
    Host()->SetLocalScale(Vector3(2));
    // A private copy, so that the texture set by Play does not show on other users of the same
    // material.
    if (material) material = material->Copy();
}

void EffectBreakCarPart::Play(const Ref<Object>& part, const Ref<Material>& source) {
    if (!part) return;
    _position(part->Position());
    // Comes before the copy is made, so that whatever it removes is not duplicated.
    Utility::RemoveProjectiles(part);
    const Ref<Object> copy = part->Copy(Host());
    Utility::Reset(copy);
    copy->SetActive(true);
    // The flying copy must not take hits or push other bodies.
    if (const Ref<Collider> collider = copy->Get<Collider>()) collider->SetEnabled(false);
    const Ref<MeshRenderer> renderer = copy->Get<MeshRenderer>();
    if (material && renderer) {
        if (source) {
            material->values.Set("_MainTex", source->values.GetTexture("_MainTex"));
            material->values.Set("_IsEnemy", source->values.GetFloat("_IsEnemy"));
        }
        renderer->materials = {material};
    }
    // Without a clip there is no length to time the removal by, so the effect ends at once.
    if (!clip) return Host()->Destroy();
    const Ref<ClipPlayer> clipPlayer = copy->Add<ClipPlayer>();
    clipPlayer->defaultClip = clip;
    if (const Ref<ClipState> state = clipPlayer->Play()) state->speed = 1.5f;
    // This is the length at normal speed. At 1.5 times the speed a clip of 3 seconds ends after 2,
    // and the object stays for one more second.
    Host()->DestroyAfter(clip->length);
}

void EffectExpolsionCar::EnableCoin(bool enable) { Utility::SetActive(m_objCoin, enable); }
