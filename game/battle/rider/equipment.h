// Base of a rider's equipment: helmet, body armour or loose plates. It can break and flash.
#pragma once
#include <vector>

#include "game/foundation/mono_behaviour_object.h"
#include "render/render.h"

class Equipment : public MonoBehaviourObject {
public:
    Ref<Material> damageMaterial;  // shown during a flash
    int32_t damageEffectCount = 1;
    float damageEffectLifeTime = 0.06f;  // seconds of each flash, and of each pause
    Color damageEffectColor;
    FIELDS(damageMaterial, damageEffectCount, damageEffectLifeTime, damageEffectColor)

    virtual void Equip(const Ref<Object>& parent) = 0;
    virtual void UnEquip() = 0;
    virtual void Delete() = 0;            // hides the broken equipment until `Refresh`
    virtual void ImmediateDestroy() = 0;  // destroys the object
    virtual Vector3 GetPosition() const = 0;
    virtual void Refresh() = 0;  // shows it again, with its normal materials

    void AddMesh(const Ref<Renderer>& mesh);  // adds a mesh that flashes
    void ListClear() { m_meshList.clear(); }
    void SaveMaterials();  // Respawn restores the materials saved here
    void Respawn();
    void PlayDamageRender();

private:
    struct Part {
        Ref<Renderer> mesh;
        std::vector<Ref<Material>> materials;
    };
    Routine CoDamage();
    std::vector<Part> m_meshList;
};
